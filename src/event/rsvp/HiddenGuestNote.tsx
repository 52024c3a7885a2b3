import { useIsHidden } from '../../shell/identity/useIsHidden';
import { Text } from '../../ui/Text';

/**
 * Tells users whose name is hidden from others that the host's team can still see it, as the door needs it.
 */
export function HiddenGuestNote() {
  if (!useIsHidden()) return null;
  return (
    <Text variant="caption">
      You are hidden from guests, but the host's team reads your name on its list.
    </Text>
  );
}
