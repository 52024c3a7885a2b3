import { useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useAuth } from '../../shell/session/useAuth';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { FollowSheet } from './FollowSheet';
import { useEventFollow } from './useEventFollow';

export interface EventFollowButtonProps {
  eventId: string;
  isSport?: boolean;
  /** The team that a follower of a sport event backs. */
  teamId?: string | null;
  style?: StyleProp<ViewStyle>;
}

/** Follows one event, and says what of it the viewer wants to hear. Guests have nothing to follow with. */
export function EventFollowButton(props: EventFollowButtonProps) {
  const userId = useAuth().user?.id;
  return userId && props.eventId ? <Follow {...props} userId={userId} /> : null;
}

function Follow({
  eventId,
  userId,
  isSport = false,
  teamId,
  style,
}: EventFollowButtonProps & { userId: string }) {
  const [isOpen, setOpen] = useState(false);
  const { isReading, isFollowing, preferences, toggle, save } = useEventFollow({
    eventId,
    userId,
    isSport,
    teamId,
  });
  return (
    <View style={[styles.row, style]}>
      {isFollowing && (
        <IconButton
          kind="plain"
          icon="settings"
          iconSize={18}
          label="Notification preferences"
          style={styles.gear}
          onPress={() => setOpen(true)}
        />
      )}
      <Button
        kind={isFollowing ? 'smallDone' : 'smallOutline'}
        label={isFollowing ? 'Following' : 'Follow'}
        accessibilityLabel={isFollowing ? 'Unfollow event' : 'Follow event'}
        haptic="light"
        busy={isReading}
        onPress={() => void toggle()}
      />
      {isOpen && (
        <FollowSheet
          isSport={isSport}
          preferences={preferences}
          onSave={save}
          onClose={() => setOpen(false)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  gear: { marginLeft: -8, marginRight: -4 },
});
