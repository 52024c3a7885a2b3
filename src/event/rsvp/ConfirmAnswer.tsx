import { openBirthday } from '../../eventkit/answer/tellTooYoung';
import { useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { NamedToHost } from './NamedToHost';
import type { Rsvp } from './useRsvp';

/** Stays in sight below the question: a chosen answer looks given, and counts only once it is confirmed. */
export function ConfirmAnswer({ rsvp }: { rsvp: Rsvp }) {
  const roles = useRoles();
  const { chosen, obstacle } = rsvp;
  return (
    <>
      <NamedToHost />
      {!!obstacle && (
        <Text role="alert" variant="caption" color={roles.ink(roles.danger)}>
          {obstacle}
        </Text>
      )}
      {rsvp.isTooYoung && <Button kind="smallOutline" label="Check my birthday" onPress={openBirthday} />}
      <Button
        wide
        label={rsvp.isRefused ? 'Event Full' : rsvp.isKept ? 'Show Ticket' : 'Confirm RSVP'}
        busy={rsvp.isSaving}
        disabled={!chosen || !!obstacle}
        onPress={rsvp.confirm}
      />
    </>
  );
}
