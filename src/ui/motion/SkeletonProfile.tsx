/*
 * Shows a centred column while a profile loads: a round avatar, three text bars and a row of three
 * statistics. The shapes share one SkeletonPanel, whose label is what screen readers announce.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Block } from './Block';
import { SkeletonPanel } from './SkeletonPanel';

export function SkeletonProfile({ primary }: { primary?: string }) {
  return (
    <SkeletonPanel label="Loading profile" style={styles.panel}>
      <Block primary={primary} style={styles.avatar} />
      <Block primary={primary} style={{ width: 140, height: 20, borderRadius: 10, marginBottom: 12 }} />
      <Block primary={primary} style={{ width: 220, height: 13, borderRadius: 6, marginBottom: 8 }} />
      <Block primary={primary} style={{ width: 170, height: 13, borderRadius: 6, marginBottom: 18 }} />
      <View style={styles.stats}>
        {[0, 1, 2].map((index) => (
          <Block key={index} primary={primary} style={{ width: 64, height: 40, borderRadius: 10 }} />
        ))}
      </View>
    </SkeletonPanel>
  );
}

/**
 * The shapes have fixed widths, so `alignItems` is what centres them. The avatar is a circle
 * because its radius, 44, is half of 88.
 */
const styles = StyleSheet.create({
  panel: { padding: SPACING.lg, alignItems: 'center' },
  avatar: { width: 88, height: 88, borderRadius: 44, marginBottom: 14 },
  stats: { flexDirection: 'row', gap: SPACING.lg },
});
