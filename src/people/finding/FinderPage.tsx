import { FlashList } from '@shopify/flash-list';
import type { ReactElement, ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { COLUMN, GUTTER, PAGE_END, ROW_GAP, SIDE_COLUMN_FROM, SPACING, useRoles } from '../../theme';
import { usePanelWidth, useSidebarWidth } from '../../ui/overlay/beside';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { rowNames } from '../../ui/rowNames';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { useHeaderAnchor } from '../../ui/useHeaderAnchor';
import { useReadingOrder } from '../../ui/useReadingOrder';
import { useWindow } from '../../ui/useWindow';

interface Found<P> {
  people: readonly P[];
  renderPerson: (person: P) => ReactElement;
  /** In place of people. */
  empty: ReactElement | null;
  /** The end of what is there is near. */
  onMore?: () => void;
  /** Reads the list anew when it is pulled down. */
  refresh?: { isRunning: boolean; start: () => void };
}

interface Props<P> extends Found<P> {
  title: string;
  caption: string;
  /** One action or figure at the right of the title. */
  end?: ReactNode;
  /** Told whether the filters stand beside the list: what is above it then needs no way to them. */
  head: (isBeside: boolean) => ReactNode;
  filters: (isBeside: boolean) => ReactNode;
  areFiltersOpen: boolean;
  /** Between the filters and the list. */
  summary?: ReactNode;
  onClose: () => void;
}

/** A page that finds people: what they are looked for by, and who it is. Wide windows keep the filters in view. */
export function FinderPage<P extends { id: string }>({
  title,
  caption,
  end,
  head,
  filters,
  areFiltersOpen,
  summary,
  onClose,
  ...found
}: Props<P>) {
  const roles = useRoles();
  const isBeside = useWindow().width - useSidebarWidth() - usePanelWidth() >= SIDE_COLUMN_FROM;
  const width = COLUMN.feed + (isBeside ? COLUMN.gap + COLUMN.side : 0);
  return (
    <Sheet
      kind="full"
      label={title}
      scroll={false}
      padded={false}
      width={width}
      onClose={onClose}
      header={
        <View style={[styles.header, { maxWidth: width }]}>
          <ScreenHeader title={title} caption={caption} onBack={onClose} actions={end} />
        </View>
      }
    >
      <View style={styles.page}>
        {isBeside && (
          // In the order in which the keyboard reaches them.
          <>
            <View style={[styles.head, styles.top, styles.besideFilters]}>{head(true)}</View>
            <ScrollView style={styles.aside} contentContainerStyle={styles.filters}>
              {filters(true)}
            </ScrollView>
          </>
        )}
        <View style={[styles.list, isBeside && styles.besideFilters]}>
          <People {...found}>
            {!isBeside && head(false)}
            {!isBeside && areFiltersOpen && (
              <View style={[styles.panel, { backgroundColor: roles.surface, borderColor: roles.edge }]}>
                {filters(false)}
              </View>
            )}
            {summary}
          </People>
        </View>
      </View>
    </Sheet>
  );
}

const NAMES = rowNames<{ id: string }>(({ id }) => id);

/** Whoever was found, below what scrolls with them. */
function People<P extends { id: string }>({
  people,
  renderPerson,
  empty,
  onMore,
  refresh,
  children,
}: Found<P> & { children: ReactNode }) {
  const head = useHeaderAnchor();
  useReadingOrder(head, String(people.length));
  return (
    <FlashList
      data={people}
      {...NAMES}
      renderItem={({ item }) => renderPerson(item)}
      ListHeaderComponent={
        <View ref={head} style={styles.head}>
          {children}
        </View>
      }
      ListEmptyComponent={empty}
      onEndReached={onMore}
      onEndReachedThreshold={1}
      maintainVisibleContentPosition={{ disabled: true }}
      refreshControl={refresh && <PullToRefresh refreshing={refresh.isRunning} onRefresh={refresh.start} />}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      contentContainerStyle={styles.end}
    />
  );
}

const styles = StyleSheet.create({
  header: { width: '100%', alignSelf: 'center' },
  page: { flex: 1, minHeight: 0 },
  list: { flex: 1, minHeight: 0 },
  besideFilters: { marginRight: COLUMN.side + COLUMN.gap },
  top: { paddingHorizontal: GUTTER, paddingBottom: SPACING.sm },
  end: { paddingHorizontal: GUTTER, paddingBottom: PAGE_END },
  head: { gap: ROW_GAP, paddingTop: SPACING.sm, paddingBottom: SPACING.xs },
  // The filters begin with a line as high as its button.
  panel: { borderWidth: 1, borderRadius: 18, padding: SPACING.md, paddingTop: 2, gap: GUTTER },
  aside: { position: 'absolute', top: 0, right: 0, bottom: 0, width: COLUMN.side },
  filters: { gap: GUTTER, paddingTop: SPACING.sm, paddingBottom: PAGE_END, paddingRight: GUTTER },
});
