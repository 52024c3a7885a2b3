import { useNow } from '../../core/hooks/useMinute';
import { isMinor } from '../../data/people/age';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { useAuth } from '../../shell/session/useAuth';
import { Text } from '../../ui/Text';

/** Tells minors who can see their photos and videos at an event. */
export function MinorVisibilityNote() {
  const { profile } = useAuth();
  const isHidden = useIsHidden();
  const isMinorUser = useNow((now) => isMinor(profile, now));
  return (
    isMinorUser && (
      <Text variant="caption" role="note">
        {isHidden
          ? 'While you hide, the event’s team alone sees it.'
          : 'As you are under 18, only your friends and the event’s team see it.'}
      </Text>
    )
  );
}
