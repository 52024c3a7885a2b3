/*
 * Renders the top picture of the event page: a match card if the event has one, otherwise its
 * media or a title cover. The flags isPoster and isFree, derived from the event and the layout,
 * decide how the viewer is set up and how much of its bottom edge is covered. Slot rows lie over
 * the picture; their measured height flows back through overlayHeight into the space the viewer or
 * poster keeps free. Once a bar height is passed, the rows are hidden and a title bar covers the
 * bottom of the hero.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { cardTitle } from '../eventkit/card/cardText';
import { getCategoryColor, getEventCategoryLabel } from '../eventkit/categories';
import { eventMedia } from '../eventkit/eventMedia';
import { MatchVersus } from '../eventkit/matchCard/MatchVersus';
import { useEventMatch } from '../eventkit/matchCard/useEventMatch';
import { MediaViewer } from '../eventkit/media/MediaViewer';
import { BUTTON_STRIP_HEIGHT } from '../eventkit/media/viewerLayout';
import { TitleCover } from '../eventkit/TitleCover';
import { SlotRows } from '../shell/SlotRows';
import { GUTTER, RADIUS, SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { AvatarViewerModal } from '../ui/media/AvatarViewerModal';
import { FadeInView } from '../ui/motion/FadeInView';
import { MotionView } from '../ui/motion/MotionView';
import { useOffsetStyle } from '../ui/motion/useOffsetStyle';
import { PictureLabel } from '../ui/PictureLabel';
import { Text } from '../ui/Text';
import { POSTER_ASPECT_RATIO } from './eventPageLayout';
import { HERO_BAR_HEIGHT, HERO_BUTTON_SIZE } from './HeroButtons';
import type { EventPageProps } from './useEventPage';

/**
 * EventScreen takes width and height from its page layout. It passes bar only on phones, so in the
 * two-pane layout the hero never shows the collapsed title.
 */
type EventHeroProps = EventPageProps & {
  width: number;
  height: number;
  /** The picture is beside the text instead of above it. */
  isTwoPane: boolean;
  /** Height of the collapsed header; undefined until the page has scrolled. */
  bar?: number;
  /** Number of buttons at the right end of the collapsed header. */
  barButtons: number;
};

/** Space for the category label and the page's rounded corners at the bottom of a title cover. */
const COVER_BOTTOM_SPACE = 56;
/** Gap between the sections on the picture and the picture's bottom edge. */
const COVER_BOTTOM_GAP = 10;

/** Shows the event's media or match card at the top of the page. */
export function EventHero({ page, width, height, isTwoPane, bar, barButtons }: EventHeroProps) {
  const colors = useColors();
  const insets = useSafeAreaInsets();
  // URL of the picture open in the full-size viewer. Null keeps the viewer closed.
  const [picture, setPicture] = useState<string | null>(null);
  // Height of the slot rows plus the 10 gap below them, or 0 if they are empty. Rows of 40 give
  // 50. It keeps its last value while the rows are hidden, so the picture's insets don't jump when
  // the header collapses.
  const [overlayHeight, setOverlayHeight] = useState(0);
  const { event } = page;
  const match = useEventMatch(event);
  // The event's own colour wins. An empty string also falls back to the category's colour, because
  // || is used instead of ??.
  const color = event.category_color || getCategoryColor(event.category);
  const media = eventMedia(event);
  // A match card replaces the media, and without media there is only the title cover, so neither
  // case gets the poster setup even if poster_mode is set.
  const isPoster = !!event.poster_mode && !match && media.length > 0;
  // Two-pane layout: a poster has no frame, and its buttons are below it.
  const isFree = isTwoPane && isPoster;
  // Height at the bottom that isn't free for content: the button strip below a free poster,
  // nothing for other pictures in the two-pane layout, and on phones the strip that
  // RoundedPageCorners covers.
  const end = isFree ? BUTTON_STRIP_HEIGHT : isTwoPane ? 0 : RADIUS.card;
  // Tells the viewer how far its edges are covered, so that labels and controls move inwards. On
  // phones the picture runs under the status bar, hence the top inset. With a card radius of 24
  // and rows of 40, the bottom would be 24 + 50 = 74.
  const bleeds = { top: isTwoPane ? 0 : insets.top, bottom: end + overlayHeight };
  // Posters have no category label, as it would cover their text.
  const category = !!event.category && !isPoster && (
    <PictureLabel label={getEventCategoryLabel(event)} color={color} />
  );
  // Later children are drawn on top: the rows over the picture, then the rounded corners, then the
  // collapsed title bar. The bar has equal padding on both sides, although only one side may hold
  // several buttons, so the title stays centred. Two buttons take 2 × 44 = 88 plus twice
  // SPACING.md per side.
  return (
    <View style={[styles.hero, { width, height }, isTwoPane && styles.beside, isFree && styles.free]}>
      {match ? (
        <>
          <MatchVersus match={match} height={height} />
          {!bar && <View style={[styles.start, { bottom: bleeds.bottom + 10 }]}>{category}</View>}
        </>
      ) : (
        <MediaViewer
          fillsParent={isFree ? false : height}
          media={media}
          containerWidth={width}
          {...(isPoster && {
            isPoster: true,
            aspectRatio: POSTER_ASPECT_RATIO,
            fitToImage: true,
          })}
          // The wide layout crops photos and has no preview below.
          {...((isPoster || isTwoPane) && {
            // Videos don't open in the picture viewer. An item without a URL sets null, which
            // leaves the viewer closed. Phones get no handler for ordinary photos, because
            // EventBody has a preview section for them.
            onOpen: ({ url, type }) => type !== 'video' && setPicture(url ?? null),
            press: {
              accessibilityRole: 'button',
              accessibilityLabel: `See the whole ${isPoster ? 'poster' : 'picture'}`,
            },
          })}
          bleeds={isFree ? undefined : bleeds}
          {...(isFree && {
            // Stacks the viewer's parts for a free poster: the pages fill the height, the counter
            // floats over them, and the controls get their own strip below. The margin makes room
            // for the slot rows. With rows of 40 it is 50, and since the rows sit directly on the
            // strip, a gap of 10 remains under the poster.
            arrange: ({ pages, counter, controls }) => (
              <>
                <View style={[styles.poster, { marginBottom: overlayHeight }]}>{pages}</View>
                <View style={styles.counter}>{counter}</View>
                <View style={styles.controls}>{controls}</View>
              </>
            ),
            hasControlsBeside: true,
          })}
          cover={
            page.isClosed ? (
              <Icon name="eye-off" size={32} color="muted" />
            ) : (
              <TitleCover
                title={cardTitle(event)}
                color={color}
                width={width}
                topSpace={isTwoPane ? 0 : insets.top + HERO_BAR_HEIGHT}
                bottomSpace={isTwoPane ? 0 : COVER_BOTTOM_SPACE}
              />
            )
          }
          hidesControls={!!bar}
          eventId={event.id}
          topEnd={<View style={styles.button} />}
          bottomStart={category}
        />
      )}
      <View
        style={[
          styles.foot,
          { bottom: end + COVER_BOTTOM_GAP },
          isFree && styles.below,
          !!bar && styles.away,
        ]}
      >
        <View
          style={styles.rows}
          onLayout={({ nativeEvent: { layout } }) => {
            // Ignore the layout while the element is hidden: its height is 0.
            if (!bar) setOverlayHeight(layout.height > 1 ? layout.height + COVER_BOTTOM_GAP : 0);
          }}
        >
          {!page.isClosed && <SlotRows host="eventPicture" sectionProps={page.section} gap={SPACING.sm} />}
        </View>
      </View>
      {!isTwoPane && <RoundedPageCorners isHidden={!!bar} />}
      {!!bar && (
        <FadeInView
          direction="none"
          style={[
            styles.bar,
            { height: bar, paddingTop: insets.top },
            { paddingHorizontal: barButtons * HERO_BUTTON_SIZE + 2 * SPACING.md },
            { backgroundColor: colors.background },
          ]}
        >
          <Text variant="heading" numberOfLines={1}>
            {event.title || 'Untitled Yolv'}
          </Text>
        </FadeInView>
      )}
      <AvatarViewerModal
        visible={!!picture}
        uri={picture}
        title={event.title || 'Poster'}
        onClose={() => setPicture(null)}
      />
    </View>
  );
}

/** Draws the page's rounded top corners over the bottom of the picture. */
function RoundedPageCorners({ isHidden }: { isHidden: boolean }) {
  const colors = useColors();
  // Hiding moves the corners down by exactly their own height, so the hero's hidden overflow cuts
  // them off completely. They stay mounted, which lets them slide back.
  const slide = useOffsetStyle(isHidden ? RADIUS.card : 0, 'y');
  return (
    <MotionView
      style={[styles.corners, { backgroundColor: colors.background, borderTopColor: colors.edgeTop }, slide]}
    />
  );
}

/**
 * The order in the style arrays matters: free must follow beside to remove its radius, and below
 * must follow the computed bottom to replace it. The foot uses box-none so that touches beside the
 * rows still reach the picture.
 */
const styles = StyleSheet.create({
  hero: { overflow: 'hidden', backgroundColor: '#000000' },
  beside: { borderRadius: RADIUS.card },
  free: { backgroundColor: 'transparent', borderRadius: 0 },
  poster: { flex: 1, borderRadius: RADIUS.card, overflow: 'hidden' },
  counter: { position: 'absolute', top: SPACING.sm, right: SPACING.sm },
  controls: { height: BUTTON_STRIP_HEIGHT, alignItems: 'flex-end' },
  button: { width: HERO_BUTTON_SIZE, height: HERO_BUTTON_SIZE },
  start: { position: 'absolute', left: 10 },
  foot: { position: 'absolute', left: GUTTER, right: GUTTER, pointerEvents: 'box-none' },
  // Below the poster, at the same width.
  below: { left: 0, right: 0, bottom: BUTTON_STRIP_HEIGHT },
  rows: { gap: SPACING.sm },
  away: { display: 'none' },
  corners: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: RADIUS.card,
    borderTopLeftRadius: RADIUS.card,
    borderTopRightRadius: RADIUS.card,
    borderTopWidth: 1,
    pointerEvents: 'none',
  },
  bar: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
