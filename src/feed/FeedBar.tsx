/*
 * Draws the bar at the top of the feed and decides when it moves out of the way. The scroll
 * direction comes from the parent, while the bar itself tracks whether the search is in use;
 * together they set the slide offset and whether the content is inert. Typed text goes to setText,
 * and a submitted or picked search goes to searchFor. The search history opens below the field,
 * and both share one hide timer, so that focus can move between them without closing it.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useIdentity } from '../shell/identity/useIdentity';
import type { FeedSlotProps } from '../shell/slots';
import { ROW_GAP, SPACING, useColors, Z_INDEX } from '../theme';
import { BrandLogo } from '../ui/BrandLogo';
import { IconButton } from '../ui/IconButton';
import { Lazy } from '../ui/lazyComponent';
import { MotionView } from '../ui/motion/MotionView';
import { useOffsetStyle } from '../ui/motion/useOffsetStyle';
import { InertView } from '../ui/overlay/InertView';
import { SearchField } from '../ui/SearchField';
import { Text } from '../ui/Text';
import { useWindow } from '../ui/useWindow';
import { FEED_BAR_HEIGHT, type FeedColumnLayout, feedBarTop } from './feedColumnLayout';
import { JourneyButton } from './JourneyButton';
import { saveSearch } from './search/searchHistory';
import type { FeedController } from './useFeed';

/**
 * Imported on demand: the history's code is requested once the panel is rendered, not with the
 * bar.
 */
const loadSearchHistory = () => import('./search/SearchHistoryBar');

/**
 * Below this width, typing hides the wordmark and the buttons to give the field their space, and
 * pinned events remove the placeholder. At 358 both apply; at 480 neither does.
 */
const ROOMY_WIDTH = 480;
/** Below this width, as in a zoomed browser window, there is only space for the buttons. */
const NARROW_WIDTH = 240;
/** Delay before hiding the search history: tapping an entry blurs the field first. */
const HIDE_DELAY_MS = 200;

interface FeedBarProps {
  feed: Pick<FeedController, 'text' | 'setText' | 'searchFor'>;
  section: Pick<FeedSlotProps, 'onNavigateToReels' | 'onPostEvent'>;
  space: FeedColumnLayout;
  /** True if the bar overlaps the cards. */
  isOverCards: boolean;
  /** True while the user scrolls down, which hides the bar. */
  isScrollingDown: boolean;
  /** True if there are unseen stories. */
  hasNewStories?: boolean;
  /** Called when the logo is pressed, to scroll to the top. */
  onScrollToTop?: () => void;
  /** Number of events in the user's journey. 0 if a floating button shows it instead. */
  pinned?: number;
  /**
   * Reachable only while pinned is above 0, as the journey button isn't rendered otherwise.
   */
  onOpenJourney?: () => void;
}

/** Shows the logo, the search field and the feed's buttons. Hides when the user scrolls down. */
export function FeedBar({
  feed,
  section,
  space,
  isOverCards,
  isScrollingDown,
  hasNewStories,
  onScrollToTop,
  pinned = 0,
  onOpenJourney,
}: FeedBarProps) {
  const { text, setText, searchFor } = feed;
  const colors = useColors();
  // In wide windows, the sidebar has the logo and the post button.
  const { isWide } = useWindow();
  // Spreading false or undefined adds no props, so without new stories the logo gets neither role
  // nor label. The same props serve the dot in wide windows.
  const newStoriesProps = hasNewStories && ({ role: 'img', 'aria-label': 'New stories' } as const);
  const inset = useSafeAreaInsets().top;
  const top = feedBarTop(inset);
  // True from focusing the field until the delayed hide or a picked entry. It opens the history
  // and also holds the bar in place during scrolling.
  const [isSearching, setSearching] = useState(false);
  // Kept in a ref so that the handlers of later renders can cancel a timer started in an earlier
  // one.
  const hideTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isHidden = isScrollingDown && !isSearching;
  // The distance covers the top padding, the bar and the bottom padding it has over cards, plus
  // the inset once more. Without these additions a strip of the background could stay visible.
  const slide = useOffsetStyle(isHidden ? -(inset + top + FEED_BAR_HEIGHT + SPACING.sm) : 0, 'y');
  // On phones, hide the buttons while the user types.
  const isTyping = !!text && space.width < ROOMY_WIDTH;
  const hideHistory = () => setSearching(false);

  // The outer view starts at left minus bleed and pads by bleed, so its background reaches past
  // the content. With left 16, bleed 16 and width 358 it spans 0 to 390, while the content still
  // starts at 16. The button to the top takes the logo's place when its callback is given, in wide
  // windows too.
  return (
    <MotionView
      style={[
        styles.place,
        { left: space.left - space.bleed, paddingHorizontal: space.bleed, paddingTop: top },
        // At the top, the filter pills below provide the spacing.
        isOverCards && { backgroundColor: colors.background, paddingBottom: SPACING.sm },
        slide,
      ]}
    >
      <InertView isInert={isHidden} style={{ width: space.width }}>
        <View style={styles.bar}>
          {onScrollToTop ? (
            <IconButton
              size={FEED_BAR_HEIGHT}
              icon="chevrons-up"
              label="Back to the top"
              onPress={onScrollToTop}
            />
          ) : (
            !isWide && (
              <View
                style={[styles.mark, hasNewStories && { borderColor: colors.primary }]}
                {...newStoriesProps}
              >
                <BrandLogo size={hasNewStories ? 32 : 36} showGlow />
              </View>
            )
          )}
          <View
            style={[
              styles.words,
              isWide && styles.apart,
              (isTyping || space.width < NARROW_WIDTH) && styles.away,
            ]}
          >
            <Text color="primaryInk" maxFontSizeMultiplier={1.1} style={styles.wordmark}>
              ZUZEZ
            </Text>
            <IdentityModeLabel />
            {isWide && hasNewStories && (
              <View style={[styles.dot, { backgroundColor: colors.primary }]} {...newStoriesProps} />
            )}
          </View>
          <SearchField
            pill
            // With an additional button, there is only space for the search icon.
            placeholder={pinned && space.width < ROOMY_WIDTH ? '' : 'Search...'}
            label="Search..."
            value={text}
            onChangeText={setText}
            onFocus={() => {
              // Cancels a hide still pending from a blur, which would otherwise close the history
              // while the field has focus again.
              clearTimeout(hideTimer.current);
              setSearching(true);
            }}
            onBlur={() => {
              // Focus that lands in the history within the delay clears this timer through the
              // panel's onFocus, so the panel stays open.
              hideTimer.current = setTimeout(hideHistory, HIDE_DELAY_MS);
            }}
            onKeyPress={({ nativeEvent, currentTarget }) => {
              // Escape works in two steps: the first press clears the text and keeps the focus,
              // the next one, on an empty field, leaves it. The type check is needed because a
              // numeric target has no blur method.
              if (nativeEvent.key !== 'Escape') return;
              if (text) setText('');
              else if (typeof currentTarget !== 'number') currentTarget.blur();
            }}
            onSubmitEditing={() => {
              // Searches at once; saving the entry runs alongside and isn't waited for.
              searchFor(text);
              void saveSearch(text);
            }}
            style={styles.search}
          />
          <View style={[styles.buttons, isTyping && styles.away]}>
            {pinned > 0 && <JourneyButton kind="plain" pinned={pinned} onPress={onOpenJourney} />}
            <IconButton
              kind={isWide ? 'fill' : 'plain'}
              size={FEED_BAR_HEIGHT}
              icon="film"
              label="Reels"
              onPress={() => section.onNavigateToReels()}
            />
            {!isWide && (
              <IconButton
                kind="framed"
                size={FEED_BAR_HEIGHT}
                icon="plus"
                label="Post a Yolv"
                onPress={section.onPostEvent}
              />
            )}
          </View>
        </View>
        {isSearching && (
          <View
            style={[
              styles.before,
              {
                backgroundColor: colors.background,
                marginHorizontal: -space.bleed,
                paddingHorizontal: space.bleed,
              },
            ]}
            onFocus={() => clearTimeout(hideTimer.current)}
            onBlur={() => {
              // Focus moving from one entry to another blurs the first and then focuses the
              // second, which cancels this timer. Only leaving the panel lets it run out.
              hideTimer.current = setTimeout(hideHistory, HIDE_DELAY_MS);
            }}
          >
            <Lazy
              load={loadSearchHistory}
              props={{
                currentQuery: text,
                onSelect: (selectedText) => {
                  // Hides the panel without the delay, since the choice is made. A timer still
                  // pending from the blur merely sets the same value again.
                  searchFor(selectedText);
                  hideHistory();
                },
                bleed: space.bleed,
              }}
            />
          </View>
        )}
      </InertView>
    </MotionView>
  );
}

/** Shows the user's current identity mode. */
function IdentityModeLabel() {
  const colors = useColors();
  // modeConfig is read only outside public mode, so in public mode it may be missing, as in the
  // bar's test.
  const { identityMode, modeConfig } = useIdentity();
  return (
    <View style={styles.under}>
      <Text variant="tab" color="muted" maxFontSizeMultiplier={1.1} style={styles.drop}>
        DROP
      </Text>
      {identityMode !== 'public' && (
        <Text
          variant="tab"
          color={colors.softInk(modeConfig.color)}
          style={[styles.mode, { backgroundColor: colors.soft(modeConfig.color) }]}
        >
          {modeConfig.label.toUpperCase()}
        </Text>
      )}
    </View>
  );
}

/**
 * The dot sticks out 8 to the right of the words, which the margin of 10 in "apart" makes room
 * for. "away" hides views but keeps them mounted. "before" is positioned absolutely, so opening
 * the history doesn't change the bar's height. The minWidth of 0 lets the search field shrink
 * below the width of its content.
 */
const styles = StyleSheet.create({
  place: { position: 'absolute', top: 0, zIndex: Z_INDEX.sticky },
  bar: { height: FEED_BAR_HEIGHT, flexDirection: 'row', alignItems: 'center', gap: 10 },
  mark: {
    width: FEED_BAR_HEIGHT,
    height: FEED_BAR_HEIGHT,
    borderRadius: 12,
    borderWidth: 2,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flexShrink: 0 },
  apart: { marginRight: 10 },
  dot: { position: 'absolute', top: 0, right: -8, width: 7, height: 7, borderRadius: 4 },
  away: { display: 'none' },
  wordmark: { fontSize: 16, lineHeight: 18, fontWeight: '900', letterSpacing: 1 },
  under: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  drop: { fontSize: 11, fontWeight: '800', letterSpacing: 2 },
  mode: { borderRadius: 4, paddingHorizontal: 4, fontWeight: '800' },
  search: { flex: 1, minWidth: 0 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP - SPACING.sm },
  before: { position: 'absolute', top: FEED_BAR_HEIGHT + SPACING.sm, left: 0, right: 0 },
});
