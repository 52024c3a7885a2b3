import { StyleSheet, View } from 'react-native';
import type { SuggestedPerson } from '../../data/ranking/discoveryManager';
import { toggleFollowHost } from '../../eventkit/eventActions';
import { useIsFollowingHost } from '../../eventkit/eventStore';
import { openProfile } from '../../shell/screens';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';

export function SuggestedPeopleRail({
  people,
  userId,
}: {
  people: readonly SuggestedPerson[];
  userId: string;
}) {
  return (
    <View style={styles.rail}>
      <Text variant="over" role="heading">
        Suggested for you
      </Text>
      <Rail label="Suggested for you" bleed={GUTTER}>
        {people.map((person) => (
          <SuggestedPersonCard key={person.suggested_id} person={person} userId={userId} />
        ))}
      </Rail>
    </View>
  );
}

function SuggestedPersonCard({ person, userId }: { person: SuggestedPerson; userId: string }) {
  const colors = useColors();
  const { suggested_id: id, username, avatar_url, is_verified, mutual_count } = person;
  const isFollowing = useIsFollowingHost(id);
  const mutuals = `${mutual_count} ${mutual_count === 1 ? 'mutual' : 'mutuals'}`;
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <PressableScale
        accessibilityLabel={`Open @${username}, ${mutuals}`}
        onPress={() => openProfile(id, { id, username, avatar_url, is_verified })}
        style={styles.person}
      >
        <Avatar name={username} url={avatar_url} size={54} />
        <Text variant="row" numberOfLines={1} style={styles.name}>
          @{username}
        </Text>
        <Text variant="caption">{mutuals}</Text>
      </PressableScale>
      <Button
        kind={isFollowing ? 'smallDone' : 'smallOutline'}
        label={isFollowing ? 'Following' : 'Follow'}
        accessibilityLabel={isFollowing ? `Following @${username}` : `Follow @${username}`}
        haptic="select"
        onPress={() => void toggleFollowHost(id, userId)}
        wide
      />
    </View>
  );
}

const styles = StyleSheet.create({
  rail: { gap: ROW_GAP, paddingVertical: SPACING.xs },
  card: { width: 138, borderRadius: RADIUS.glass, borderWidth: 1, padding: ROW_GAP, gap: ROW_GAP },
  person: { alignItems: 'center', gap: 2, borderRadius: RADIUS.input },
  name: { maxWidth: '100%', marginTop: SPACING.xs },
});
