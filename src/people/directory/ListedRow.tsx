import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { getRank, wholeScore } from '../../data/people/ranks';
import { awayText } from '../../data/ranking/discoveryManager';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { FoundRow } from '../finding/FoundRow';
import type { ListedPerson } from './useDirectory';

/** One of those who let themselves be found. */
export function ListedRow({ person }: { person: ListedPerson }) {
  const roles = useRoles();
  const rank = getRank(person.vibe_score);
  const away = typeof person.distance_km === 'number' && awayText(person.distance_km);
  const score = grouped(wholeScore(person.vibe_score));
  return (
    <FoundRow
      person={person}
      says={[rank.name, away, `${score} vibes`].filter(Boolean).join(', ')}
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
        <Text variant="small" color={roles.ink(rank.color)}>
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
    </FoundRow>
  );
}

const styles = StyleSheet.create({
  score: { alignItems: 'flex-end' },
  rank: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.xs },
  figure: { fontWeight: '900', fontVariant: ['tabular-nums'] },
});
