import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { floorScore, getRank } from '../../data/people/ranks';
import { personDistanceText } from '../../data/ranking/discoveryManager';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { PersonResultRow } from '../search/PersonResultRow';
import type { DirectoryPerson } from './usePeopleDirectory';

export function DirectoryRow({ person }: { person: DirectoryPerson }) {
  const colors = useColors();
  const rank = getRank(person.vibe_score);
  const away = typeof person.distance_km === 'number' && personDistanceText(person.distance_km);
  const score = groupThousands(floorScore(person.vibe_score));
  return (
    <PersonResultRow
      person={person}
      detailsLabel={[rank.name, away, `${score} vibes`].filter(Boolean).join(', ')}
      side={
        <View style={styles.score}>
          <Text variant="row" style={styles.figure}>
            {score}
          </Text>
          <Text variant="over">vibes</Text>
        </View>
      }
    >
      <View style={styles.rank}>
        <Text variant="small" color={colors.ink(rank.color)}>
          {rank.name}
        </Text>
        {away && (
          <>
            <Icon name="map-pin" size={12} color="muted" />
            <Text variant="small">{away}</Text>
          </>
        )}
      </View>
      {!!person.bio && (
        <Text variant="caption" numberOfLines={1}>
          {person.bio}
        </Text>
      )}
    </PersonResultRow>
  );
}

const styles = StyleSheet.create({
  score: { alignItems: 'flex-end' },
  rank: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.xs },
  figure: { fontWeight: '900', fontVariant: ['tabular-nums'] },
});
