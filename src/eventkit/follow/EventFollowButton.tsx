import type { StyleProp, ViewStyle } from 'react-native';
import { useAuth } from '../../shell/session/useAuth';
import { FollowControls } from './FollowControls';
import { useEventFollow } from './useEventFollow';

export interface EventFollowButtonProps {
  eventId: string;
  isSport?: boolean;
  /** Team supported by the follower of a sport event. */
  teamId?: string | null;
  style?: StyleProp<ViewStyle>;
}

/** Shows the follow button of an event. Renders nothing when signed out. */
export function EventFollowButton(props: EventFollowButtonProps) {
  const userId = useAuth().user?.id;
  return userId && props.eventId ? <Follow {...props} userId={userId} /> : null;
}

function Follow({ isSport = false, style, ...followed }: EventFollowButtonProps & { userId: string }) {
  const follow = useEventFollow({ ...followed, isSport });
  return <FollowControls follow={follow} isSport={isSport} style={style} />;
}
