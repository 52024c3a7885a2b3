import { ScrollView, StyleSheet } from 'react-native';
import { COLUMN_WIDTH, GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP, SPACING } from '../../theme';
import { QuickActions } from '../overview/QuickActions';
import { WeekStats } from '../overview/WeekStats';
import type { BusinessHub } from './businessHub';

/** Side column of wide layouts: shows the week's stats and the quick actions beside every tab. */
export const HubSidePanel = ({ hub }: { hub: BusinessHub }) => (
  <ScrollView style={styles.side} contentContainerStyle={styles.inside}>
    {hub.business.campaigns.length > 0 && <WeekStats hub={hub} />}
    <QuickActions hub={hub} />
  </ScrollView>
);

const styles = StyleSheet.create({
  side: { flexGrow: 0, width: COLUMN_WIDTH.side },
  inside: { gap: ROW_GAP, paddingTop: SPACING.sm, paddingRight: GUTTER, paddingBottom: PAGE_BOTTOM_SPACE },
});
