/*
 * Frames the whole business hub in a full-size sheet: header, tab chips, the selected tab, and a
 * side column where there is room. `useBusinessHub` owns the data, the selected tab and the open
 * sheet; this component turns them into a layout and hands the `hub` object to every child.
 * Children act by calling functions on `hub`, which change the hook's state and render this screen
 * again. An owner without a business gets the creation form instead.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import {
  COLUMN_WIDTH,
  GUTTER,
  PAGE_BOTTOM_SPACE,
  ROW_GAP,
  SIDE_COLUMN_MIN_WIDTH,
  SPACING,
} from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { ErrorState } from '../../ui/ErrorState';
import { InlineError } from '../../ui/InlineError';
import { LazySection } from '../../ui/LazySection';
import { LiquidBackground } from '../../ui/motion/LiquidBackground';
import { LazySheet } from '../../ui/overlay/LazySheet';
import { usePanelWidth, useSidebarWidth } from '../../ui/overlay/reservedWidth';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Skeleton } from '../../ui/Skeleton';
import { useWindow } from '../../ui/useWindow';
import { BusinessForm } from '../profile/BusinessForm';
import { HubHeader } from './HubHeader';
import { HubSidePanel } from './HubSidePanel';
import { HUB_SHEETS } from './hubSheets';
import { HUB_TABS } from './hubTabs';
import { useBusinessHub } from './useBusinessHub';

/**
 * Keeps only what the chips display. Built once, outside the component, so the array stays the
 * same across renders.
 */
const TAB_OPTIONS = HUB_TABS.map(({ key, label, icon }) => ({ key, label, icon }));

/** Dashboard of a business owner: missions, store page, audience, analytics and finances. */
export default function BusinessDashboardScreen({ onClose }: ScreenProps<'businessHub'>) {
  const userId = useAuth().user?.id ?? '';
  const windowSize = useWindow();
  // Measures the room left for the hub, not the window: with a 1400 window, a 240 sidebar and a
  // 300 panel, 860 is compared with the minimum. Both hooks run on every render, as React
  // requires.
  const isTwoPane = windowSize.width - useSidebarWidth() - usePanelWidth() >= SIDE_COLUMN_MIN_WIDTH;
  const { hub, state, isNew, isOld, reload, refresh, tab, sheet, closeSheet } = useBusinessHub(
    userId,
    isTwoPane,
  );
  // Two panes need the feed column, the gap and the side column; otherwise the feed column alone
  // sets the width. The sheet and its header share this value so that they line up.
  const width = COLUMN_WIDTH.feed + (isTwoPane ? COLUMN_WIDTH.gap + COLUMN_WIDTH.side : 0);
  // Falls back to the first tab if no entry has the selected key.
  const page = HUB_TABS.find(({ key }) => key === tab) ?? HUB_TABS[0];
  // Undefined while no sheet is open, and also when the opened name has no loader; in both cases
  // nothing is rendered.
  const openSheet = sheet && HUB_SHEETS[sheet.name];

  // Must stay below all hooks, because an early return above one would change the hook order
  // between renders. `isNew` requires a business of exactly null, so a failed read (undefined)
  // doesn't offer to create one. After saving, `reload` fetches the new business, which ends this
  // branch.
  if (isNew) return <BusinessForm userId={userId} onClose={onClose} onSaved={reload} />;

  // The key remounts the section when the tab changes, so no state of one tab carries over into
  // the next.
  const body = hub && page && (
    <LazySection key={page.key} load={page.load} label={page.label} props={{ hub }} />
  );
  // An existing `hub` wins over the error state: old data stays visible under a notice, and the
  // full error page appears only when there is nothing to show. The sheet itself doesn't scroll,
  // because the tab does: `fillsHeight` tabs scroll on their own, the others get a `ScrollView`
  // keyed by tab, so each starts at the top. Pulling calls `refresh`, which also raises
  // `hub.refreshes` for panels with their own data; retry buttons call only `reload`. `hub` and
  // `onClose` are spread last, so sheet props can't replace them.
  return (
    <Sheet
      kind="full"
      label="Business hub"
      scroll={false}
      padded={false}
      width={width}
      onClose={onClose}
      header={
        <View style={[styles.header, { maxWidth: width }]}>
          {hub ? (
            <HubHeader hub={hub} onClose={onClose} />
          ) : (
            <ScreenHeader title="Business" onBack={onClose} />
          )}
        </View>
      }
    >
      {/* Only in narrow windows: in wide ones the background would end at the edge of the column. */}
      {windowSize.width <= width && <LiquidBackground intensity={0.7} />}
      {hub ? (
        <View style={styles.columns}>
          <View style={styles.column}>
            <ChipRow
              view
              label="Pages of the hub"
              options={TAB_OPTIONS}
              value={tab}
              onChange={hub.show}
              // Desktop: the tabs wrap, because a mouse can't swipe.
              wrap={windowSize.isWide}
              gutter={GUTTER}
              style={styles.tabs}
            />
            {isOld && (
              <InlineError title="Could not load the latest" onRetry={reload} style={styles.notice} />
            )}
            {page?.fillsHeight ? (
              body
            ) : (
              <ScrollView
                key={tab}
                // Makes the page scrollable by keyboard: it contains no focusable elements.
                tabIndex={0}
                keyboardShouldPersistTaps="handled"
                refreshControl={<PullToRefresh refreshing={state === 'loading'} onRefresh={refresh} />}
                contentContainerStyle={styles.page}
              >
                {body}
              </ScrollView>
            )}
          </View>
          {isTwoPane && <HubSidePanel hub={hub} />}
        </View>
      ) : state === 'error' ? (
        <ErrorState
          title="Failed to load business profile."
          message="Check your connection and try again."
          onRetry={reload}
        />
      ) : (
        <View role="status" aria-busy aria-label="Loading your dashboard..." style={styles.page}>
          <Skeleton height={36} radius={18} />
          <Skeleton height={56} radius={18} />
          <Skeleton height={100} radius={18} />
          <Skeleton height={220} radius={18} />
        </View>
      )}
      {hub && openSheet && (
        <LazySheet load={openSheet} props={{ ...sheet.props, hub, onClose: closeSheet } as never} />
      )}
    </Sheet>
  );
}

/**
 * `minHeight: 0` and `minWidth: 0` let the columns shrink below the size of their content on the
 * web, which inner scrolling and text truncation need.
 */
const styles = StyleSheet.create({
  header: { width: '100%', alignSelf: 'center' },
  columns: { flex: 1, minHeight: 0, flexDirection: 'row', gap: COLUMN_WIDTH.gap },
  column: { flex: 1, minWidth: 0 },
  tabs: { marginTop: SPACING.sm },
  notice: { marginHorizontal: GUTTER, marginTop: ROW_GAP },
  page: { gap: ROW_GAP, paddingHorizontal: GUTTER, paddingTop: GUTTER, paddingBottom: PAGE_BOTTOM_SPACE },
});
