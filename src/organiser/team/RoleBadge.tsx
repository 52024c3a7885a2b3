/*
 * Shows a team role as a small icon with its label, either on a tinted pill or bare. Wording, icon
 * and base colour come from `TEAM_ROLES`, and the theme turns that colour into shades.
 */
import { StyleSheet, View } from 'react-native';
import type { EventRole } from '../../data/events/eventRoles';
import { useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { TEAM_ROLES } from './teamRoles';

interface RoleBadgeProps {
  role: EventRole;
  /** Without a background, for lists of roles. */
  plain?: boolean;
}

export function RoleBadge({ role, plain }: RoleBadgeProps) {
  const colors = useColors();
  const { label, color, icon, material } = TEAM_ROLES[role];
  // Icon and label share this shade. It must suit what lies behind it: `softInk` is paired with
  // the `soft` fill of the pill, `ink` with no fill at all.
  const ink = plain ? colors.ink(color) : colors.softInk(color);
  return (
    <View style={[styles.badge, !plain && [styles.pill, { backgroundColor: colors.soft(color) }]]}>
      <Icon name={icon} material={material} size={13} color={ink} />
      <Text variant="over" color={ink} numberOfLines={1} style={styles.label}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  pill: { height: 22, borderRadius: 11, paddingHorizontal: 8 },
  label: { letterSpacing: 0 },
});
