import type { DoorProps } from '../../shell/doors';
import { Sheet } from '../../ui/overlay/Sheet';
import { AnswerChoice } from './AnswerChoice';
import { AnswerSaved } from './AnswerSaved';
import { useRsvp } from './useRsvp';

/** Are you going? And then the ticket. */
export default function RsvpSheet({ onClose, ...given }: DoorProps<'rsvp'>) {
  const { event } = given;
  const rsvp = useRsvp(given);
  const { saved } = rsvp;
  return (
    <Sheet label={`RSVP: ${event.title || 'Yolv'}`} header={null} onClose={onClose}>
      {saved ? (
        <AnswerSaved event={event} saved={saved} rsvp={rsvp} onClose={onClose} />
      ) : (
        <AnswerChoice event={event} rsvp={rsvp} onClose={onClose} />
      )}
    </Sheet>
  );
}
