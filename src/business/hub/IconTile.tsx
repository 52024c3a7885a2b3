import { StyleSheet, View } from 'react-native';
import { RADIUS, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';

/** What stands at the left of a card: an icon on a ground in its colour, or in the theme's. */
export function IconTile({ icon, color }: { icon: string; color?: string }) {
  const colors = useColors();
  return (
    <View style={[styles.sign, { backgroundColor: color ? colors.soft(color) : colors.tint }]}>
      <Icon name={icon} size={20} color={color ? colors.softInk(color) : 'primaryInk'} />
    </View>
  );
}

const styles = StyleSheet.create({
  sign: {
    width: 44,
    height: 44,
    borderRadius: RADIUS.input,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
