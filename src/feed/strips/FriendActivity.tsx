import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import { ProfilePictureLink } from '../../eventkit/ProfilePictureLink';
import { openProfile } from '../../shell/screens';
import type { FeedSlotProps } from '../../shell/slots';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { type FriendActivityItem, markActivityRead } from '../feedPeople';
import { FeedRail } from './FeedRail';
import { StripHeader } from './StripHeader';

/** Icon, color and verb for each type of activity. */
const ACTIVITY_ACTIONS: Record<FriendActivityItem['kind'], { icon: string; color: string; verb: string }> = {
  rsvp: { icon: 'check-circle', color: '#10b981', verb: 'is going to' },
  vibe: { icon: 'zap', color: '#f59e0b', verb: 'vibed' },
  door: { icon: 'map-pin', color: '#8b5cf6', verb: 'checked in at' },
  reel: { icon: 'film', color: '#06b6d4', verb: 'posted a reel' },
  event: { icon: 'calendar', color: '#ef4444', verb: 'created' },
};

interface FriendActivityProps {
  activities: FriendActivityItem[];
  unread: number;
  section: Pick<FeedSlotProps, 'userId' | 'onOpenEventById'>;
}

/** Shows the latest activity of friends. */
export function FriendActivity({ activities, unread, section }: FriendActivityProps) {
  const open = ({ event_id, actor }: FriendActivityItem) => {
    if (section.userId) markActivityRead(section.userId);
    if (event_id) section.onOpenEventById(event_id);
    else openProfile(actor.id, actor);
  };
  return (
    <View style={styles.part}>
      <StripHeader icon="activity" title="Friend Activity" unread={unread} />
      <FeedRail label="Friend Activity" bleed={SPACING.md}>
        {activities.map((activity) => (
          <ActivityCard key={activity.id} activity={activity} onPress={() => open(activity)} />
        ))}
      </FeedRail>
    </View>
  );
}

function ActivityCard({ activity, onPress }: { activity: FriendActivityItem; onPress: () => void }) {
  const colors = useColors();
  const { username, avatar_url } = activity.actor;
  const { icon, color, verb } = ACTIVITY_ACTIONS[activity.kind];
  const description = [verb, activity.title].filter(Boolean).join(' ');
  const time = timeAgo(activity.at, useMinute().getTime());
  return (
    <View>
      <PressableScale
        accessibilityLabel={`@${username} ${description}, ${time}`}
        onPress={onPress}
        style={[styles.card, { backgroundColor: colors.surface, borderColor: alpha(color, 0.38) }]}
      >
        <Avatar
          name={username}
          url={avatar_url}
          size={36}
          badge={{ icon, color }}
          background={colors.surface}
        />
        <View>
          <Text variant="label" numberOfLines={1}>
            @{username}
          </Text>
          <Text variant="caption" numberOfLines={1}>
            {description}
          </Text>
          <Text variant="small">{time}</Text>
        </View>
      </PressableScale>
      <ProfilePictureLink
        person={activity.actor}
        size={36}
        position={{ top: ROW_GAP + 19, left: ROW_GAP + 19 }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  part: { padding: SPACING.md, gap: ROW_GAP },
  card: { width: 146, padding: ROW_GAP, gap: ROW_GAP, borderRadius: RADIUS.input, borderWidth: 1 },
});
