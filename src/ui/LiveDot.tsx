/*
 * Draws a dot in the theme's danger colour inside a translucent halo, hidden from screen readers.
 */
import { StyleSheet, View } from 'react-native';
import { alpha, useColors } from '../theme';

/**
 * Padding on each side: a dot of 8 gets a halo 16 wide with radius 8 / 2 + 4 = 8, a circle.
 */
const HALO_WIDTH = 4;

/** Marks live content. */
export function LiveDot({ size = 8 }: { size?: number }) {
  const { danger } = useColors();
  return (
    <View
      aria-hidden
      style={[styles.halo, { borderRadius: size / 2 + HALO_WIDTH, backgroundColor: alpha(danger, 0.3) }]}
    >
      <View style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: danger }} />
    </View>
  );
}

const styles = StyleSheet.create({ halo: { padding: HALO_WIDTH, flexShrink: 0 } });
