import { ScrollView, StyleSheet } from 'react-native';
import { COLUMN, GUTTER, PAGE_END, ROW_GAP, SPACING } from '../../theme';
import { QuickMoves } from '../intel/QuickMoves';
import { Week } from '../intel/Week';
import type { Hub } from './hub';

/** Where there is room, what the first page shows last stands beside every page. */
export const HubSide = ({ hub }: { hub: Hub }) => (
  <ScrollView style={styles.side} contentContainerStyle={styles.inside}>
    {hub.business.campaigns.length > 0 && <Week hub={hub} />}
    <QuickMoves hub={hub} />
  </ScrollView>
);

const styles = StyleSheet.create({
  side: { flexGrow: 0, width: COLUMN.side },
  inside: { gap: ROW_GAP, paddingTop: SPACING.sm, paddingRight: GUTTER, paddingBottom: PAGE_END },
});
