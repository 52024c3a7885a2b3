import { StyleSheet, View } from 'react-native';
import { ROW_GAP, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { lookOf, shareOf } from './shelves';

interface CategoryHeaderProps {
  category: string;
  count: number;
  doneCount: number;
}

export function CategoryHeader({ category, count, doneCount }: CategoryHeaderProps) {
  const roles = useRoles();
  const { icon, color } = lookOf(category);
  const share = shareOf(doneCount, count);
  return (
    <View style={styles.row}>
      <View style={[styles.tile, { backgroundColor: roles.soft(color) }]}>
        <Icon name={icon} size={16} color={roles.softInk(color)} />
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
