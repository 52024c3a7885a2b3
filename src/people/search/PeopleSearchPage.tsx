/*
 * Lays out a full-height search page whose caller supplies the people, the row renderer, the head
 * and the filters. The width left for the page decides between two layouts. With two panes, the
 * head stays fixed above the list and the filters scroll in their own column. With one, both move
 * into the list's header and scroll away with the results, the filters only while they are open.
 * The remaining props pass unchanged to the inner list, which handles keys, paging and refreshing.
 */
import { FlashList } from '@shopify/flash-list';
import type { ReactElement, ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import {
  COLUMN_WIDTH,
  GUTTER,
  PAGE_BOTTOM_SPACE,
  ROW_GAP,
  SIDE_COLUMN_MIN_WIDTH,
  SPACING,
  useColors,
} from '../../theme';
import { listRowKeys } from '../../ui/listRowKeys';
import { usePanelWidth, useSidebarWidth } from '../../ui/overlay/reservedWidth';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { useDomOrder } from '../../ui/useDomOrder';
import { useHeaderAnchor } from '../../ui/useHeaderAnchor';
import { useWindow } from '../../ui/useWindow';

interface PeopleListProps<P> {
  people: readonly P[];
  /**
   * Gets the person alone, without an index, so a row can't depend on its position.
   */
  renderPerson: (person: P) => ReactElement;
  /** Shown instead of an empty list. */
  empty: ReactElement | null;
  /** Called near the end of the list. */
  onMore?: () => void;
  /** Pull to refresh. */
  refresh?: { isRunning: boolean; start: () => void };
}

interface Props<P> extends PeopleListProps<P> {
  title: string;
  caption: string;
  /** Action or value at the right of the title. */
  end?: ReactNode;
  /** Receives whether the filters are visible beside the list; if not, it needs a button for them. */
  head: (isTwoPane: boolean) => ReactNode;
  /**
   * Called with true for the side column and with false for the bordered panel inside the list.
   * Only one of the two is rendered at a time.
   */
  filters: (isTwoPane: boolean) => ReactNode;
  /**
   * Matters only with one pane; beside the list the filters show whatever its value.
   */
  areFiltersOpen: boolean;
  /** Shown between the filters and the list. */
  summary?: ReactNode;
  /**
   * Used by both the sheet and the back button of the header.
   */
  onClose: () => void;
}

/** Search page for people. Wide windows show the filters beside the list. */
export function PeopleSearchPage<P extends { id: string }>({
  title,
  caption,
  end,
  head,
  filters,
  areFiltersOpen,
  summary,
  onClose,
  ...listProps
}: Props<P>) {
  const colors = useColors();
  // Sidebar and panel take their width from the same window, so only what remains counts. Opening
  // a panel can therefore switch a page to one pane although the window keeps its size.
  const isTwoPane = useWindow().width - useSidebarWidth() - usePanelWidth() >= SIDE_COLUMN_MIN_WIDTH;
  // The feed column alone, or feed, gap and side column together. Sheet and header share this
  // value, which keeps the title aligned with the content below.
  const width = COLUMN_WIDTH.feed + (isTwoPane ? COLUMN_WIDTH.gap + COLUMN_WIDTH.side : 0);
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
        {isTwoPane && (
          // DOM order is the keyboard's tab order.
          <>
            <View style={[styles.head, styles.top, styles.besideFilters]}>{head(true)}</View>
            <ScrollView style={styles.aside} contentContainerStyle={styles.filters}>
              {filters(true)}
            </ScrollView>
          </>
        )}
        <View style={[styles.list, isTwoPane && styles.besideFilters]}>
          <PeopleList {...listProps}>
            {!isTwoPane && head(false)}
            {!isTwoPane && areFiltersOpen && (
              <View style={[styles.panel, { backgroundColor: colors.surface, borderColor: colors.edge }]}>
                {filters(false)}
              </View>
            )}
            {summary}
          </PeopleList>
        </View>
      </View>
    </Sheet>
  );
}

/**
 * Created once outside the component, so renders share the same functions. Keys come from `id`,
 * which must be unique within `people`.
 */
const PERSON_ROW_KEYS = listRowKeys<{ id: string }>(({ id }) => id);

/** Results with a header that scrolls with them. */
function PeopleList<P extends { id: string }>({
  people,
  renderPerson,
  empty,
  onMore,
  refresh,
  children,
}: PeopleListProps<P> & { children: ReactNode }) {
  // The ref sits on the view around the header's children, and `useDomOrder` receives the same
  // ref.
  const head = useHeaderAnchor();
  // The row count goes along as a string, so the value changes when a further page adds rows.
  useDomOrder(head, String(people.length));
  return (
    <FlashList
      data={people}
      {...PERSON_ROW_KEYS}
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

/**
 * `aside` is positioned absolutely and takes no room in the layout. `besideFilters` reserves that
 * room with a margin of side column plus gap, so the two must change together. `top` repeats the
 * list's side padding, because the fixed head lies outside the list's content.
 */
const styles = StyleSheet.create({
  header: { width: '100%', alignSelf: 'center' },
  page: { flex: 1, minHeight: 0 },
  list: { flex: 1, minHeight: 0 },
  besideFilters: { marginRight: COLUMN_WIDTH.side + COLUMN_WIDTH.gap },
  top: { paddingHorizontal: GUTTER, paddingBottom: SPACING.sm },
  end: { paddingHorizontal: GUTTER, paddingBottom: PAGE_BOTTOM_SPACE },
  head: { gap: ROW_GAP, paddingTop: SPACING.sm, paddingBottom: SPACING.xs },
  // Less top padding, because the header of the filters includes the height of its button.
  panel: { borderWidth: 1, borderRadius: 18, padding: SPACING.md, paddingTop: 2, gap: GUTTER },
  aside: { position: 'absolute', top: 0, right: 0, bottom: 0, width: COLUMN_WIDTH.side },
  filters: { gap: GUTTER, paddingTop: SPACING.sm, paddingBottom: PAGE_BOTTOM_SPACE, paddingRight: GUTTER },
});
