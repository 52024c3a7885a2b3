import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { getCategoryLabel } from '../../../eventkit/categories';
import { openProfile, openScreen } from '../../../shell/screens';
import { GUTTER, MAX_FONT_SCALE, RADIUS, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Avatar } from '../../../ui/Avatar';
import { PressableScale } from '../../../ui/PressableScale';
import { Rail } from '../../../ui/Rail';
import { Text } from '../../../ui/Text';
import { ExploreBlock } from '../ExploreSectionBlock';
import { type MatchingPerson, matchingPeopleOf, useNearbyPeople } from '../useNearbyPeople';

/** Nearby people with their interests. The match score is derived from their vibe score. */
export function MatchingPeople() {
  const matches = matchingPeopleOf(useNearbyPeople()?.people ?? []);
  if (!matches.length) return null;
  const services = { label: 'Discover', onPress: () => openScreen('services', {}) };
  return (
    <ExploreBlock title="Voru Matches" action={services}>
      <Text variant="caption">People near you with matching careers and interests.</Text>
      <Rail label="Voru matches" bleed={GUTTER}>
        {matches.map((match) => (
          <MatchCard key={match.id} match={match} />
        ))}
      </Rail>
    </ExploreBlock>
  );
}

function MatchCard({ match }: { match: MatchingPerson }) {
  const colors = useColors();
  const { fontScale } = useWindowDimensions();
  const { username, matchScore, career_title, overlap } = match;
  return (
    <PressableScale
      accessibilityLabel={`Open @${username}, ${matchScore}% match`}
      onPress={() => openProfile(match.id, match)}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      <View>
        <Avatar name={username} url={match.avatar_url} size={64} ring />
        <View style={[styles.score, { backgroundColor: colors.success, borderColor: colors.surface }]}>
          <Text variant="small" color={colors.on(colors.success)} style={styles.heavy}>
            {matchScore}%
          </Text>
        </View>
      </View>
      <Text variant="label" numberOfLines={1} style={styles.line}>
        @{username}
      </Text>
      <Text variant="small" numberOfLines={1} style={styles.line}>
        {career_title || 'Raroz'}
      </Text>
      <View style={[styles.chips, { height: 6 + 16 * Math.min(fontScale, MAX_FONT_SCALE) }]}>
        {[...new Set(overlap.map(getCategoryLabel))].map((interest) => (
          <View key={interest} style={[styles.chip, { backgroundColor: colors.fill }]}>
            <Text variant="small" numberOfLines={1}>
              {interest}
            </Text>
          </View>
        ))}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: {
    width: 146,
    alignItems: 'center',
    gap: SPACING.xs,
    padding: ROW_GAP,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
  },
  score: {
    position: 'absolute',
    right: -8,
    bottom: 0,
    minHeight: 22,
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 11,
    borderWidth: 2,
  },
  heavy: { fontWeight: '800' },
  line: { maxWidth: '100%' },
  // Shows a single line: chips that don't fit are clipped as a whole.
  chips: {
    overflow: 'hidden',
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: SPACING.xs,
    maxWidth: '100%',
  },
  chip: { maxWidth: '100%', paddingHorizontal: 7, paddingVertical: 3, borderRadius: 8 },
});
