import { useEvent } from '../../eventkit/eventStore';
import type { ScreenProps } from '../../shell/screens';
import { Sheet } from '../../ui/overlay/Sheet';
import { ConfirmRsvp } from './ConfirmRsvp';
import { RsvpChoices } from './RsvpChoices';
import { SavedRsvp } from './SavedRsvp';
import { useRsvpSheet } from './useRsvpSheet';

/** Asks for the RSVP and then shows the ticket. */
export default function RsvpSheet({ onClose, ...params }: ScreenProps<'rsvp'>) {
  // The event may change while the sheet is open.
  const event = useEvent(params.event);
  const rsvp = useRsvpSheet({ ...params, event });
  const { saved } = rsvp;
  return (
    <Sheet
      label={`RSVP: ${event.title || 'Yolv'}`}
      header={null}
      footer={!saved && <ConfirmRsvp rsvp={rsvp} />}
      step={saved ? 'saved' : 'choice'}
      onClose={onClose}
    >
      {saved ? (
        <SavedRsvp event={event} saved={saved} rsvp={rsvp} onClose={onClose} />
      ) : (
        <RsvpChoices event={event} rsvp={rsvp} onClose={onClose} />
      )}
    </Sheet>
  );
}
