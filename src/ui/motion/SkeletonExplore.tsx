/*
 * Draws a full-width hero block above a grid of two rows with two tiles, each tile a picture over
 * two text bars. SkeletonPanel supplies the background and the label for screen readers, while
 * `primary` passes unchanged to each Block.
 */
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP } from '../../theme';
import { Block } from './Block';
import { SkeletonPanel } from './SkeletonPanel';

/** Placeholder of a loading browsing page: a hero and tiles. */
export function SkeletonExplore({ primary }: { primary?: string }) {
  // The index arrays never change, so their numbers are stable keys.
  return (
    <SkeletonPanel label="Loading events">
      <Block primary={primary} style={styles.hero} />
      {[0, 1].map((row) => (
        <View key={row} style={styles.row}>
          {[0, 1].map((tile) => (
            <View key={tile} style={styles.tile}>
              <Block primary={primary} style={{ height: 110, borderRadius: 14, marginBottom: 8 }} />
              <Block
                primary={primary}
                style={{ width: '80%', height: 14, borderRadius: 7, marginBottom: 6 }}
              />
              <Block primary={primary} style={{ width: '55%', height: 11, borderRadius: 5 }} />
            </View>
          ))}
        </View>
      ))}
    </SkeletonPanel>
  );
}

/**
 * `flex: 1` gives both tiles of a row equal widths. Only the rows are inset by GUTTER.
 */
const styles = StyleSheet.create({
  hero: { height: 220, borderRadius: 18, marginBottom: 16 },
  row: { flexDirection: 'row', gap: ROW_GAP, marginHorizontal: GUTTER, marginBottom: ROW_GAP },
  tile: { flex: 1 },
});
