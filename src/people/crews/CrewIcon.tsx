/*
 * Draws a crew's icon centered on a rounded tile filled with the crew's color.
 */
import { StyleSheet, View } from 'react-native';
import { on } from '../../theme';
import { Icon } from '../../ui/Icon';

/**
 * Corners and glyph scale with `size`: 44 gives a radius of 12 and a glyph of 22.
 */
export function CrewIcon({ icon, color, size = 44 }: { icon: string; color: string; size?: number }) {
  return (
    <View
      style={[
        styles.tile,
        { width: size, height: size, borderRadius: Math.round(size * 0.28), backgroundColor: color },
      ]}
    >
      <Icon material name={icon} size={Math.round(size / 2)} color={on(color)} />
    </View>
  );
}

const styles = StyleSheet.create({ tile: { alignItems: 'center', justifyContent: 'center' } });
