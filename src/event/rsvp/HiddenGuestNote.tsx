import { useIsHidden } from '../../shell/identity/useIsHidden';
import { Text } from '../../ui/Text';

/**
 * Tells hidden users that the host can see their name, which is needed at the door. They may be hiding from
 * the host.
 */
export function HiddenGuestNote() {
  if (!useIsHidden()) return null;
  return (
    <Text variant="caption">
      You are hidden from guests, but the host's team reads your name on its list.
    </Text>
  );
}
