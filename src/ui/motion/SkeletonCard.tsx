// Opts out of the React Compiler: memoising this component would only enlarge the initial bundle.
'use no memo';

import { StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Block } from './Block';
import { SkeletonPanel } from './SkeletonPanel';

/**
 * Stands in for an event card that is still loading: a picture, an avatar beside two name lines,
 * and two lines of text. `primary` isn't read here but goes unchanged to each Block. The panel is
 * one accessible progress bar, so screen readers announce its label instead of the separate
 * shapes.
 */
export function SkeletonCard({ primary }: { primary?: string }) {
  // Needed for the border only, since SkeletonPanel sets the background itself.
  const colors = useColors();
  return (
    <SkeletonPanel
      label="Loading event"
      style={[styles.card, { borderColor: colors.edge, borderTopColor: colors.edgeTop }]}
    >
      <Block primary={primary} style={styles.picture} />
      <View style={styles.body}>
        <View style={styles.author}>
          <Block primary={primary} style={styles.avatar} />
          <View style={styles.names}>
            <Block primary={primary} style={{ width: '70%', height: 14 }} />
            <Block primary={primary} style={{ width: '45%', height: 10 }} />
          </View>
        </View>
        <Block primary={primary} style={{ width: '90%', height: 12 }} />
        <Block primary={primary} style={{ width: '75%', height: 10 }} />
      </View>
    </SkeletonPanel>
  );
}

/**
 * SkeletonPanel applies `card` after its own style, so this radius replaces the panel's. `names`
 * fills what the avatar leaves of the row, and its 70% and 45% bars are measured against that
 * rest.
 */
const styles = StyleSheet.create({
  card: {
    marginHorizontal: GUTTER,
    marginBottom: GUTTER,
    padding: SPACING.sm,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    overflow: 'hidden',
  },
  picture: { height: 200, borderRadius: 14 },
  body: { gap: ROW_GAP, paddingTop: SPACING.md, paddingHorizontal: 7, paddingBottom: SPACING.md },
  author: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  avatar: { width: 36, height: 36, borderRadius: 18 },
  names: { flex: 1, gap: SPACING.sm },
});
