import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import { FaceDoor } from '../../eventkit/FaceDoor';
import { openProfile } from '../../shell/doors';
import type { FeedSection } from '../../shell/slots';
import { alpha, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { type FriendDeed, markActivityRead } from '../people';
import { Rail } from './Rail';
import { StripHead } from './StripHead';

/** How each kind of deed is told. */
const ACTIVITY_ACTIONS: Record<FriendDeed['kind'], { icon: string; color: string; verb: string }> = {
  rsvp: { icon: 'check-circle', color: '#10b981', verb: 'is going to' },
  vibe: { icon: 'zap', color: '#f59e0b', verb: 'vibed' },
  door: { icon: 'map-pin', color: '#8b5cf6', verb: 'checked in at' },
  reel: { icon: 'film', color: '#06b6d4', verb: 'posted a reel' },
  event: { icon: 'calendar', color: '#ef4444', verb: 'created' },
};

interface FriendActivityProps {
  deeds: FriendDeed[];
  unread: number;
  section: Pick<FeedSection, 'userId' | 'onOpenEventById'>;
}

/** What friends did lately, the latest first. */
export function FriendActivity({ deeds, unread, section }: FriendActivityProps) {
  const open = ({ event_id, actor }: FriendDeed) => {
    if (section.userId) markActivityRead(section.userId);
    if (event_id) section.onOpenEventById(event_id);
    else openProfile(actor.id, actor);
  };
  return (
    <View style={styles.part}>
      <StripHead icon="activity" title="Friend Activity" unread={unread} />
      <Rail label="Friend Activity" bleed={SPACING.md}>
        {deeds.map((deed) => (
          <ActivityCard key={deed.id} deed={deed} onPress={() => open(deed)} />
        ))}
      </Rail>
    </View>
  );
}

function ActivityCard({ deed, onPress }: { deed: FriendDeed; onPress: () => void }) {
  const roles = useRoles();
  const { username, avatar_url } = deed.actor;
  const { icon, color, verb } = ACTIVITY_ACTIONS[deed.kind];
  const said = [verb, deed.title].filter(Boolean).join(' ');
  const time = timeAgo(deed.at, useMinute().getTime());
  return (
    <View>
      <PressableScale
        accessibilityLabel={`@${username} ${said}, ${time}`}
        onPress={onPress}
        style={[styles.card, { backgroundColor: roles.surface, borderColor: alpha(color, 0.38) }]}
      >
        <Avatar name={username} url={avatar_url} size={36} sign={{ icon, color }} ground={roles.surface} />
        <View>
          <Text variant="label" numberOfLines={1}>
            @{username}
          </Text>
          <Text variant="caption" numberOfLines={1}>
            {said}
          </Text>
          <Text variant="small">{time}</Text>
        </View>
      </PressableScale>
      <FaceDoor person={deed.actor} size={36} at={{ top: ROW_GAP + 19, left: ROW_GAP + 19 }} />
    </View>
  );
}

const styles = StyleSheet.create({
  part: { padding: SPACING.md, gap: ROW_GAP },
  card: { width: 146, padding: ROW_GAP, gap: ROW_GAP, borderRadius: RADIUS.input, borderWidth: 1 },
});
