import type { StyleProp, ViewStyle } from 'react-native';
import { useAuth } from '../../shell/session/useAuth';
import { FollowControls } from './FollowControls';
import { useEventFollow } from './useEventFollow';

export interface EventFollowButtonProps {
  eventId: string;
  isSport?: boolean;
  /** The team that a follower of a sport event backs. */
  teamId?: string | null;
  style?: StyleProp<ViewStyle>;
}

/** The follow buttons by themselves, for other screens. Guests have nothing to follow with. */
export function EventFollowButton(props: EventFollowButtonProps) {
  const userId = useAuth().user?.id;
  return userId && props.eventId ? <Follow {...props} userId={userId} /> : null;
}

function Follow({ isSport = false, style, ...followed }: EventFollowButtonProps & { userId: string }) {
  const follow = useEventFollow({ ...followed, isSport });
  return <FollowControls follow={follow} isSport={isSport} style={style} />;
}
