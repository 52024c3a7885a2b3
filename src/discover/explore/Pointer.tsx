import { StyleSheet, View } from 'react-native';
import { alpha, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  icon: string;
  title: string;
  line: string;
  /** In place of the main colour. */
  color?: string;
  /** What a press leads to, at the row's end. */
  end?: string;
  onPress: () => void;
}

/** A card that leads to another part of the app. */
export function Pointer({ icon, title, line, color: own, end, onPress }: Props) {
  const roles = useRoles();
  const color = own ?? roles.primary;
  const ink = roles.softInk(color);
  return (
    <PressableScale
      accessibilityLabel={`${title}. ${line}`}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.card, { backgroundColor: alpha(color, 0.1), borderColor: alpha(color, 0.3) }]}
    >
      <Icon name={icon} size={20} color={ink} />
      <View style={styles.text}>
        <Text variant="row" numberOfLines={3}>
          {title}
        </Text>
        <Text variant="small" numberOfLines={2} style={styles.line}>
          {line}
        </Text>
      </View>
      {end && (
        <View style={[styles.end, { backgroundColor: alpha(color, 0.16) }]}>
          <Icon name={end} size={18} color={ink} />
        </View>
      )}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: {
    flex: 1,
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm + 2,
    paddingHorizontal: SPACING.md,
    paddingVertical: ROW_GAP,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
  },
  text: { flex: 1, minWidth: 0 },
  line: { fontWeight: '500' },
  end: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
});
