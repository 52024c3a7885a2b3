/*
 * Square tile whose background and icon colour both come from the given colour, or from the
 * theme's defaults without one.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';

/** Icon on a tinted background, shown at the start of a card. */
export function IconTile({ icon, color }: { icon: string; color?: string }) {
  const colors = useColors();
  return (
    <View style={[styles.sign, { backgroundColor: color ? colors.soft(color) : colors.tint }]}>
      <Icon name={icon} size={20} color={color ? colors.softInk(color) : 'primaryInk'} />
    </View>
  );
}

/**
 * The 20-point icon is centred in 44 points, which leaves 12 on each side.
 */
const styles = StyleSheet.create({
  sign: {
    width: 44,
    height: 44,
    borderRadius: RADIUS.input,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
