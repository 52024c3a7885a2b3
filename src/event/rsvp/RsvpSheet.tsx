import { useEvent } from '../../eventkit/eventStore';
import type { DoorProps } from '../../shell/doors';
import { Sheet } from '../../ui/overlay/Sheet';
import { AnswerChoice } from './AnswerChoice';
import { AnswerSaved } from './AnswerSaved';
import { ConfirmAnswer } from './ConfirmAnswer';
import { useRsvp } from './useRsvp';

/** Are you going? And then the ticket. */
export default function RsvpSheet({ onClose, ...given }: DoorProps<'rsvp'>) {
  // It may be moved or called off while somebody makes up their mind.
  const event = useEvent(given.event);
  const rsvp = useRsvp({ ...given, event });
  const { saved } = rsvp;
  return (
    <Sheet
      label={`RSVP: ${event.title || 'Yolv'}`}
      header={null}
      footer={!saved && <ConfirmAnswer rsvp={rsvp} />}
      step={saved ? 'saved' : 'choice'}
      onClose={onClose}
    >
      {saved ? (
        <AnswerSaved event={event} saved={saved} rsvp={rsvp} onClose={onClose} />
      ) : (
        <AnswerChoice event={event} rsvp={rsvp} onClose={onClose} />
      )}
    </Sheet>
  );
}
