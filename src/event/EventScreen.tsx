import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CAN_PULL } from '../device/pull';
import { type DoorProps, openDoor } from '../shell/doors';
import { alpha, COLUMN, PAGE_END, SPACING, useRoles } from '../theme';
import { ColumnWidth } from '../ui/Column';
import { gradient } from '../ui/gradient';
import { usePanelWidth, useSidebarWidth } from '../ui/overlay/beside';
import { Sheet } from '../ui/overlay/Sheet';
import { PinnedScroll } from '../ui/PinnedScroll';
import { PullToRefresh } from '../ui/PullToRefresh';
import { useWindow } from '../ui/useWindow';
import { EventBody } from './EventBody';
import { Hero } from './Hero';
import { HERO_BAR, HeroButtons } from './HeroButtons';
import { pageLayout } from './pageLayout';
import { AnswerBar } from './rsvp/AnswerBar';
import { useEventPage } from './useEventPage';
import { WIDE_BAR, WideBar } from './WideBar';

/** The page of one event: the poster come alive. */
export default function EventScreen({ event: given, about, cameAt, onClose }: DoorProps<'event'>) {
  const roles = useRoles();
  const window = useWindow();
  const sidebar = useSidebarWidth();
  const panel = usePanelWidth();
  const insets = useSafeAreaInsets();
  const page = useEventPage(given, about);
  const [isRefreshing, setRefreshing] = useState(false);
  const [isScrolled, setScrolled] = useState(false);
  const { event, userId, canAnswer, holdsTicket, isScanning } = page;
  const area = window.width - (window.wide ? sidebar : 0);
  const layout = pageLayout(area, window.height, event.poster_mode, panel);
  const { isBeside, hero } = layout;
  const hasBar = (canAnswer || holdsTicket || isScanning) && !isBeside;
  const bar = insets.top + HERO_BAR;
  // The organiser has it in their panel.
  const openChat =
    userId && !page.isClosed && !page.rights.isOrganiser ? () => openDoor('eventChat', { event }) : undefined;

  const refresh = async () => {
    setRefreshing(true);
    await page.refresh();
    setRefreshing(false);
  };
  // On a page narrower than its window it would end at an edge.
  const light =
    layout.width + panel >= area &&
    gradient(
      `radial-gradient(circle at 100% 85%, ${alpha(roles.primary, 0.11)}, ${alpha(roles.primary, 0)} 40%)`,
    );

  return (
    <Sheet
      kind="full"
      label={event.title ? `Event details: ${event.title}` : 'Event details'}
      header={null}
      scroll={false}
      padded={false}
      width={isBeside ? layout.width : COLUMN.feed}
      onClose={onClose}
    >
      <View style={[styles.fill, isBeside && light]}>
        {/* On the text it would cover what one presses there. */}
        {isBeside ? (
          <WideBar page={page} width={layout.column} isScrolled={isScrolled} onClose={onClose} />
        ) : (
          <HeroButtons
            page={page}
            top={insets.top}
            isPlain={isScrolled}
            onClose={onClose}
            onChat={hasBar || isScrolled ? undefined : openChat}
          />
        )}
        <PinnedScroll
          refreshControl={
            CAN_PULL ? (
              <PullToRefresh
                refreshing={isRefreshing}
                progressViewOffset={isBeside ? 0 : insets.top}
                onRefresh={() => void refresh()}
              />
            ) : undefined
          }
          keyboardShouldPersistTaps="handled"
          isBeside={isBeside}
          head={
            <View style={isBeside && [hero, layout.isTextAlone && styles.away]}>
              <Hero
                page={page}
                {...hero}
                isBeside={isBeside}
                bar={isScrolled && !isBeside ? bar : undefined}
              />
            </View>
          }
          travel={isBeside ? 0 : hero.height - bar}
          foot={isBeside ? WIDE_BAR : bar}
          barFrom={isBeside ? WIDE_BAR : undefined}
          end={hasBar ? SPACING.xl : PAGE_END + insets.bottom}
          onPinned={setScrolled}
          cameAt={cameAt}
        >
          <ColumnWidth value={layout.column}>
            <EventBody
              page={page}
              isBeside={isBeside}
              isRead={isScrolled}
              onChat={isBeside ? openChat : undefined}
            />
          </ColumnWidth>
        </PinnedScroll>
        {hasBar && <AnswerBar page={page} />}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  away: { display: 'none' },
  fill: { flex: 1 },
});
