import { StyleSheet, View } from 'react-native';
import { alpha, useRoles } from '../theme';

const HALO = 4;

/** Stands beside what happens at this moment, and nowhere else. */
export function LiveDot({ size = 8 }: { size?: number }) {
  const { danger } = useRoles();
  return (
    <View
      aria-hidden
      style={[styles.halo, { borderRadius: size / 2 + HALO, backgroundColor: alpha(danger, 0.3) }]}
    >
      <View style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: danger }} />
    </View>
  );
}

const styles = StyleSheet.create({ halo: { padding: HALO, flexShrink: 0 } });
