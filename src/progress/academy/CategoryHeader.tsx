import { StyleSheet, View } from 'react-native';
import { ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { categoryStyleOf, toPercentage } from './tutorialGroups';

interface CategoryHeaderProps {
  category: string;
  count: number;
  doneCount: number;
}

export function CategoryHeader({ category, count, doneCount }: CategoryHeaderProps) {
  const colors = useColors();
  const { icon, color } = categoryStyleOf(category);
  const share = toPercentage(doneCount, count);
  return (
    <View style={styles.row}>
      <View style={[styles.tile, { backgroundColor: colors.soft(color) }]}>
        <Icon name={icon} size={16} color={colors.softInk(color)} />
      </View>
      <View style={styles.words}>
        <Text variant="heading">{category}</Text>
        <Text variant="caption">{`${doneCount}/${count} completed`}</Text>
      </View>
      <ProgressBar
        label={`${category} completed`}
        value={doneCount / count}
        color={color}
        style={styles.bar}
      />
      <Text variant="label" aria-hidden style={styles.share}>{`${share}%`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  tile: { width: 32, height: 32, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0 },
  bar: { width: 60, alignSelf: 'center' },
  share: { minWidth: 38, textAlign: 'right', letterSpacing: 0 },
});
