import { openBirthday } from '../../shell/screens';
import { useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { RsvpVisibility } from './RsvpVisibility';
import type { RsvpSheetState } from './useRsvpSheet';

/**
 * Shows the confirm button, which stays visible below the options. Selecting an option doesn't save it yet.
 */
export function ConfirmRsvp({ rsvp }: { rsvp: RsvpSheetState }) {
  const colors = useColors();
  const { selected, refusalReason } = rsvp;
  return (
    <>
      <RsvpVisibility />
      {!!refusalReason && (
        <Text role="alert" variant="caption" color={colors.ink(colors.danger)}>
          {refusalReason}
        </Text>
      )}
      {rsvp.isTooYoung && <Button kind="smallOutline" label="Check my birthday" onPress={openBirthday} />}
      <Button
        wide
        label={rsvp.isFull ? 'Event Full' : rsvp.isUnchanged ? 'Show Ticket' : 'Confirm RSVP'}
        busy={rsvp.isSaving}
        disabled={!selected || !!refusalReason}
        onPress={rsvp.confirm}
      />
    </>
  );
}
