import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { BadgeInfo } from './badgeCatalogue';

export function BadgeCard({ badge, isEarned }: { badge: BadgeInfo; isEarned: boolean }) {
  const colors = useColors();
  const { icon, name, description } = badge;
  return (
    <View
      accessible
      role="img"
      aria-label={`${name}, ${isEarned ? 'earned' : 'locked'}: ${description}`}
      style={[
        styles.card,
        isEarned
          ? { backgroundColor: colors.tint, borderColor: colors.tintLine }
          : { backgroundColor: colors.surface, borderColor: colors.line },
      ]}
    >
      <Icon name={icon} material size={30} color={isEarned ? 'primaryInk' : 'muted'} />
      {!isEarned && <Icon name="lock" size={14} color="muted" style={styles.lock} />}
      <View style={styles.words}>
        <Text variant="label" color={isEarned ? 'text' : 'muted'} numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text variant="small" numberOfLines={2} style={styles.light}>
          {description}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    width: 134,
    minHeight: 136,
    gap: SPACING.sm,
    padding: ROW_GAP,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
  },
  lock: { position: 'absolute', top: 14, right: 14 },
  words: { gap: 2 },
  name: { letterSpacing: 0 },
  light: { fontWeight: '500' },
});
