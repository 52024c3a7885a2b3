/*
 * Assembles the full-screen event page from the hero, the header buttons, the body and the action
 * bar. useEventPage supplies the page object that these parts share, and eventPageLayout decides
 * between one and two panes from the space available. The scroll view reports through onPinned
 * when its header is pinned; that flag then changes the hero, the buttons and the body's
 * preloading.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { HAS_PULL_TO_REFRESH } from '../device/pullToRefresh';
import { openScreen, type ScreenProps } from '../shell/screens';
import { alpha, COLUMN_WIDTH, PAGE_BOTTOM_SPACE, SPACING, useColors } from '../theme';
import { CollapsingHeaderScroll } from '../ui/CollapsingHeaderScroll';
import { ColumnWidthContext } from '../ui/Column';
import { gradient } from '../ui/gradient';
import { usePanelWidth, useSidebarWidth } from '../ui/overlay/reservedWidth';
import { Sheet } from '../ui/overlay/Sheet';
import { PullToRefresh } from '../ui/PullToRefresh';
import { useWindow } from '../ui/useWindow';
import { EventBody } from './EventBody';
import { EventHero } from './EventHero';
import { eventPageLayout } from './eventPageLayout';
import { HERO_BAR_HEIGHT, HeroButtons } from './HeroButtons';
import { RsvpBar } from './rsvp/RsvpBar';
import { useEventPage } from './useEventPage';
import { WIDE_HEADER_HEIGHT, WideEventHeader } from './WideEventHeader';

/**
 * The event passed in is just the starting point: the code below reads the event from
 * useEventPage, which may hold newer data.
 */
export default function EventScreen({
  event: initialEvent,
  targetSection,
  openedAt,
  onClose,
}: ScreenProps<'event'>) {
  const colors = useColors();
  const windowSize = useWindow();
  const sidebar = useSidebarWidth();
  const panel = usePanelWidth();
  const insets = useSafeAreaInsets();
  const page = useEventPage(initialEvent, targetSection);
  const [isRefreshing, setRefreshing] = useState(false);
  // Set by the scroll view's onPinned. On phones it turns the hero into a title bar and gives the
  // floating buttons their plain look.
  const [isScrolled, setScrolled] = useState(false);
  const { event, userId, canAnswer, holdsTicket, isScanning } = page;
  // Width left for the page. The sidebar takes space only in a wide window: 1280 with a sidebar of
  // 240 leaves 1040, while a narrow window counts in full.
  const area = windowSize.width - (windowSize.isWide ? sidebar : 0);
  const layout = eventPageLayout(area, windowSize.height, event.poster_mode, panel);
  const { isTwoPane, hero } = layout;
  // Phones show the RSVP, ticket or scan actions in a bar at the bottom; the two-pane layout has
  // them in the body. With the bar, the floating chat button is left out and the scroll view needs
  // less bottom padding.
  const hasActionBar = (canAnswer || holdsTicket || isScanning) && !isTwoPane;
  // Height of the collapsed hero, including the status bar. With an inset of 44 it is 100, so a
  // hero of 400 collapses over a scroll distance of 300.
  const bar = insets.top + HERO_BAR_HEIGHT;
  // Organisers open the chat from their own panel.
  const openChat =
    userId && !page.isClosed && !page.rights.isOrganiser
      ? () => openScreen('eventChat', { event })
      : undefined;

  // Keeps the pull-to-refresh indicator visible until the page's data has been fetched again.
  const refresh = async () => {
    setRefreshing(true);
    await page.refresh();
    setRefreshing(false);
  };
  // Show the gradient only if the page fills the window. Otherwise it would end abruptly at the page's edge.
  const light =
    layout.width + panel >= area &&
    gradient(
      `radial-gradient(circle at 100% 85%, ${alpha(colors.primary, 0.11)}, ${alpha(colors.primary, 0)} 40%)`,
    );

  // The sheet's own header, scrolling and padding are off because CollapsingHeaderScroll and the
  // header components take over. In a single-column two-pane layout the hero is hidden by style
  // but stays mounted. barButtons must match what HeroButtons shows at its right end: share, plus
  // chat if there is no action bar.
  return (
    <Sheet
      kind="full"
      label={event.title ? `Event details: ${event.title}` : 'Event details'}
      header={null}
      scroll={false}
      padded={false}
      width={isTwoPane ? layout.width : COLUMN_WIDTH.feed}
      onClose={onClose}
    >
      <View style={[styles.fill, isTwoPane && light]}>
        {/* Wide layout: floating buttons would cover controls in the text. */}
        {isTwoPane ? (
          <WideEventHeader page={page} width={layout.column} isScrolled={isScrolled} onClose={onClose} />
        ) : (
          <HeroButtons
            page={page}
            top={insets.top}
            hasPlainButtons={isScrolled}
            onClose={onClose}
            onChat={hasActionBar ? undefined : openChat}
          />
        )}
        <CollapsingHeaderScroll
          refreshControl={
            HAS_PULL_TO_REFRESH ? (
              <PullToRefresh
                refreshing={isRefreshing}
                progressViewOffset={isTwoPane ? 0 : insets.top}
                onRefresh={() => void refresh()}
              />
            ) : undefined
          }
          keyboardShouldPersistTaps="handled"
          isTwoPane={isTwoPane}
          head={
            <View style={isTwoPane && [hero, layout.isSingleColumn && styles.away]}>
              <EventHero
                page={page}
                {...hero}
                isTwoPane={isTwoPane}
                bar={isScrolled && !isTwoPane ? bar : undefined}
                barButtons={!hasActionBar && openChat ? 2 : 1}
              />
            </View>
          }
          collapseDistance={isTwoPane ? 0 : hero.height - bar}
          barHeight={isTwoPane ? WIDE_HEADER_HEIGHT : bar}
          barFrom={isTwoPane ? WIDE_HEADER_HEIGHT : undefined}
          bottomPadding={hasActionBar ? SPACING.xl : PAGE_BOTTOM_SPACE + insets.bottom}
          onPinned={setScrolled}
          navigatedAt={openedAt}
        >
          <ColumnWidthContext value={layout.column}>
            <EventBody
              page={page}
              isTwoPane={isTwoPane}
              hasScrolled={isScrolled}
              onChat={isTwoPane ? openChat : undefined}
            />
          </ColumnWidthContext>
        </CollapsingHeaderScroll>
        {hasActionBar && <RsvpBar page={page} />}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  away: { display: 'none' },
  fill: { flex: 1 },
});
