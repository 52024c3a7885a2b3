import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { toggleFollowHost } from '../../eventkit/eventActions';
import { useIsFollowingHost } from '../../eventkit/eventStore';
import { openProfile } from '../../shell/screens';
import type { FeedSlotProps } from '../../shell/slots';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { FeedPeopleData, FeedPerson } from '../feedPeople';
import { FeedRail } from './FeedRail';
import { StripHeader } from './StripHeader';

const PICTURE_COLORS = [
  '#8b5cf6',
  '#ec4899',
  '#f97316',
  '#10b981',
  '#3b82f6',
  '#f59e0b',
  '#06b6d4',
  '#a78bfa',
];

/** Suggests people to follow, those with the most mutual followers first. */
export default function SuggestedFollows({
  section,
  people,
}: {
  section: FeedSlotProps;
  people: FeedPeopleData | null;
}) {
  const { userId } = section;
  if (!people?.suggestions.length || !userId) return null;
  return (
    <View style={styles.strip}>
      <StripHeader icon="user-plus" title="Suggested for you" />
      <FeedRail label="Suggested for you">
        {people.suggestions.map((person) => (
          <PersonCard key={person.id} person={person} userId={userId} />
        ))}
      </FeedRail>
    </View>
  );
}

const mutualsText = (count: number) => count > 0 && `${count} ${count === 1 ? 'mutual' : 'mutuals'}`;

function PersonCard({ person, userId }: { person: FeedPerson; userId: string }) {
  const colors = useColors();
  const isFollowing = useIsFollowingHost(person.id);
  const [burstCount, setBurstCount] = useState(0);
  const name = person.display_name || person.username || 'Raroz';
  const caption = person.career_title || person.bio || mutualsText(person.mutual_count) || 'On Dav Orozo';
  return (
    <View style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
      <PressableScale
        accessibilityLabel={`Open ${name}, ${caption}`}
        onPress={() => void openProfile(person.id, person)}
        style={styles.person}
      >
        <Avatar name={name} url={person.avatar_url} size={64} palette={PICTURE_COLORS} />
        <View style={styles.line}>
          <Text variant="row" numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          {person.is_verified && <Icon name="check-circle" size={14} color="primaryInk" />}
        </View>
        <Text variant="caption" center numberOfLines={2} style={styles.words}>
          {caption}
        </Text>
      </PressableScale>
      <View>
        <Button
          kind={isFollowing ? 'smallDone' : 'smallSoft'}
          icon={isFollowing ? 'check' : 'plus'}
          label={isFollowing ? 'Following' : 'Follow'}
          accessibilityLabel={isFollowing ? `Following ${name}` : `Follow ${name}`}
          haptic="select"
          // Disabled after following, so that a double tap doesn't unfollow. Unfollowing is possible on the
          // profile.
          disabled={isFollowing}
          onPress={() => {
            setBurstCount(Date.now());
            void toggleFollowHost(person.id, userId);
          }}
          wide
        />
        <View style={styles.burst}>
          <GlitterBurst trigger={burstCount} size={110} />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { gap: ROW_GAP },
  card: { width: 150, padding: ROW_GAP, gap: ROW_GAP, borderRadius: RADIUS.glass, borderWidth: 1 },
  person: { flexGrow: 1, alignItems: 'center', gap: SPACING.xs, borderRadius: RADIUS.input },
  line: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: SPACING.xs, marginTop: 4 },
  name: { flexShrink: 1 },
  // Reserve two lines, so that the buttons are aligned.
  words: { minHeight: 36 },
  burst: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
});
