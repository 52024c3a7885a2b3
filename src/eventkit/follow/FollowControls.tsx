import { useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { FollowSheet } from './FollowSheet';
import type { EventFollowState } from './useEventFollow';

interface FollowControlsProps {
  follow: EventFollowState;
  isSport: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Shows buttons to follow or unfollow an event and to select its notifications. */
export function FollowControls({ follow, isSport, style }: FollowControlsProps) {
  const [isOpen, setOpen] = useState(false);
  const { isReading, isFollowing } = follow;
  return (
    <View style={[styles.row, style]}>
      {isFollowing && (
        <IconButton
          kind="plain"
          icon="settings"
          iconSize={18}
          label="Notification preferences"
          onPress={() => setOpen(true)}
          style={styles.gear}
        />
      )}
      <Button
        kind={isFollowing ? 'smallDone' : 'smallSoft'}
        label={isFollowing ? 'Following' : 'Follow'}
        accessibilityLabel={isFollowing ? 'Following, unfollow event' : 'Follow event'}
        haptic="light"
        busy={isReading}
        onPress={() => void follow.toggle()}
      />
      {isOpen && (
        <FollowSheet
          isSport={isSport}
          preferences={follow.preferences}
          onSave={follow.save}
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
