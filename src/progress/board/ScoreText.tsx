import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { floorScore } from '../../data/people/ranks';
import { alpha, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { getTier } from './tiers';

export function ScoreText({ score, isLarge = false }: { score: number | null; isLarge?: boolean }) {
  return (
    <View style={styles.score}>
      <Icon name="zap" size={isLarge ? 16 : 14} color="primaryInk" />
      <Text variant="number" style={!isLarge && styles.figure}>
        {groupThousands(floorScore(score))}
      </Text>
    </View>
  );
}

export function ScoreTierChip({ score }: { score: number | null }) {
  const colors = useColors();
  const { name, color, mark } = getTier(floorScore(score));
  return (
    <View style={[styles.tier, { backgroundColor: colors.soft(color), borderColor: alpha(color, 0.5) }]}>
      <Text variant="small" color={colors.softInk(color)} style={styles.name}>
        {`${mark} ${name}`}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  score: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  figure: { fontSize: 16, lineHeight: 20 },
  tier: { paddingHorizontal: 6, paddingVertical: 2, borderRadius: 11, borderWidth: 1 },
  name: { fontWeight: '800' },
});
