import { StyleSheet, View } from 'react-native';
import { timeAgo } from '../../core/time/ago';
import type { ActivityItem } from '../../data/people/activityFeedManager';
import { openProfile } from '../../shell/screens';
import { ROW_GAP, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const ACTIVITY_STYLES: Record<ActivityItem['type'], { text: string; icon: string; color?: string }> = {
  rsvp: { text: 'is going to', icon: 'check-circle', color: '#10b981' },
  checkin: { text: 'just touched down at', icon: 'map-pin', color: '#f97316' },
  vibe: { text: 'vibed at', icon: 'zap' },
};

interface Props {
  item: ActivityItem;
  now: Date;
  onPress: () => void;
}

/** Activity of a followed user: the picture opens their profile, the text the event. */
export function ActivityRow({ item: { type, actor, event, timestamp }, now, onPress }: Props) {
  const colors = useColors();
  const { text, icon, color = colors.primary } = ACTIVITY_STYLES[type];
  const age = timeAgo(timestamp, now.getTime());
  return (
    <View style={[styles.row, { borderBottomColor: colors.line }]}>
      <Avatar
        name={actor.username}
        url={actor.avatar_url}
        size={44}
        badge={{ icon, color }}
        background={colors.background}
        accessibilityLabel={`Open @${actor.username}`}
        onPress={() => void openProfile(actor.id, actor)}
      />
      <PressableScale
        accessibilityLabel={`@${actor.username} ${text} ${event.title}, ${age}`}
        scaleTo={0.98}
        onPress={onPress}
        style={styles.deed}
      >
        <View style={styles.text}>
          <Text variant="cardBody" numberOfLines={2}>
            <Text variant="cardBody" style={styles.bold}>
              @{actor.username}
            </Text>{' '}
            {text}{' '}
            <Text variant="cardBody" style={styles.bold}>
              {event.title}
            </Text>
          </Text>
          <Text variant="small">{age}</Text>
        </View>
      </PressableScale>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, paddingVertical: 8, borderBottomWidth: 1 },
  deed: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    borderRadius: 14,
  },
  text: { flex: 1, minWidth: 0, gap: 2 },
  bold: { fontWeight: '700' },
});
