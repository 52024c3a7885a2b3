import { useIsHidden } from '../../shell/identity/useIsHidden';
import { Text } from '../../ui/Text';

/** The door needs names. Whoever hides has to know it before they answer: the host may be the one they hide from. */
export function HiddenGuestNote() {
  if (!useIsHidden()) return null;
  return (
    <Text variant="caption">
      You are hidden from guests, but the host's team reads your name on its list.
    </Text>
  );
}
