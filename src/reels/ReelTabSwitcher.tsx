/*
 * Renders the bar above the reels, with an optional back button, the tabs and an optional post
 * button. While a hashtag is set, a pill that removes it takes the place of the tabs. The
 * component holds no state of its own: the parent passes the current tab and hashtag and changes
 * them through the callbacks. `onPost` also stands for being signed in, so it decides on the saved
 * tab and on the width at which the bar turns compact.
 */
import { StyleSheet, View } from 'react-native';
import type { ReelsTab } from '../data/reels/reelsRepository';
import { BREAKPOINT, SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { PicturePill } from '../ui/PicturePill';
import { PressableScale } from '../ui/PressableScale';
import { arrowKeyNavigation } from '../ui/rovingFocus';
import { Text } from '../ui/Text';
import { tabProps } from '../ui/tabProps';
import { useWindow } from '../ui/useWindow';

/**
 * The order here is the order on screen. The keys go back to the parent through `onTab`, while the
 * labels are only shown or read out.
 */
const TABS: readonly { key: ReelsTab; label: string }[] = [
  { key: 'foryou', label: 'For You' },
  { key: 'following', label: 'Following' },
  { key: 'trending', label: '🔥 Trending' },
  // Icon only: a fourth label doesn't fit on phones.
  { key: 'saved', label: 'Saved' },
];

interface ReelTabSwitcherProps {
  tab: ReelsTab;
  /**
   * Null shows the tabs; a hashtag is shown just as it is passed, with nothing added or removed.
   */
  hashtag: string | null;
  /**
   * Distance from the top of the parent, as the bar is positioned absolutely.
   */
  top: number;
  /** Selecting the current tab refetches it. */
  onTab: (tab: ReelsTab) => void;
  onClearHashtag: () => void;
  /** Undefined if the sidebar handles navigation. */
  onBack?: () => void;
  /** Undefined for signed-out users. */
  onPost?: () => void;
}

/** Tabs over the top edge of the reels. */
export function ReelTabSwitcher({
  tab,
  hashtag,
  top,
  onTab,
  onClearHashtag,
  onBack,
  onPost,
}: ReelTabSwitcherProps) {
  const colors = useColors();
  // Signed-in users have an additional tab and button, which need more width.
  const isSmall = useWindow().width < (onPost ? 430 : BREAKPOINT.small);
  // Both side boxes are rendered even when they hold no button. Their fixed width of 44 keeps the
  // middle centred, which would otherwise shift as buttons come and go.
  return (
    <View style={[styles.bar, { top }]}>
      <View style={styles.side}>
        {onBack && (
          <IconButton
            kind="plain"
            color="#ffffff"
            icon="arrow-left"
            iconSize={24}
            label="Back"
            onPress={onBack}
          />
        )}
      </View>
      {hashtag ? (
        <PicturePill
          icon="x"
          label={hashtag}
          accessibilityLabel={`Remove ${hashtag}`}
          onPress={onClearHashtag}
          style={styles.shrink}
        />
      ) : (
        <View
          role="tablist"
          aria-label="Reels"
          {...arrowKeyNavigation}
          style={[styles.tabs, isSmall && styles.close]}
        >
          {TABS.filter(({ key }) => key !== 'saved' || onPost).map((item) => {
            // The chosen tab has full opacity and a coloured line. If `tab` is 'saved' while
            // `onPost` is undefined, that tab is filtered out and none is marked.
            const isChosen = item.key === tab;
            return (
              <PressableScale key={item.key} {...tabProps(item, tab, onTab)} hitSlop={4} style={styles.tab}>
                {item.key === 'saved' ? (
                  <Icon
                    name="bookmark"
                    size={isSmall ? 18 : 20}
                    color="#ffffff"
                    style={!isChosen && styles.quiet}
                  />
                ) : (
                  <Text
                    variant={isSmall ? 'label' : 'row'}
                    color="#ffffff"
                    numberOfLines={1}
                    maxFontSizeMultiplier={1.15}
                    style={[styles.words, !isChosen && styles.quiet]}
                  >
                    {item.label}
                  </Text>
                )}
                <View
                  style={[styles.line, isChosen && { backgroundColor: colors.scrimInk(colors.primary) }]}
                />
              </PressableScale>
            );
          })}
        </View>
      )}
      <View style={[styles.side, styles.end]}>
        {onPost && (
          <IconButton
            kind="plain"
            color="#ffffff"
            icon="plus"
            iconSize={26}
            label="Post a reel"
            onPress={onPost}
          />
        )}
      </View>
    </View>
  );
}

/**
 * The bar itself lets touches through to the reel and only its children take them. Tabs may shrink
 * below the width of their text, which is then cut to one line instead of pushing the side buttons
 * out. The line below a tab takes its 3 points of height even when it has no colour, so the labels
 * don't move when the choice changes.
 */
const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: 6,
    right: 6,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    pointerEvents: 'box-none',
  },
  side: { width: 44 },
  end: { alignItems: 'flex-end' },
  shrink: { flexShrink: 1 },
  tabs: { flexShrink: 1, flexDirection: 'row', gap: SPACING.md },
  close: { gap: SPACING.sm },
  tab: { flexShrink: 1, minWidth: 0, minHeight: 44, justifyContent: 'center', gap: 3 },
  words: {
    letterSpacing: 0,
    fontWeight: '800',
    textShadowColor: 'rgba(0,0,0,0.6)',
    textShadowRadius: 6,
    textShadowOffset: { width: 0, height: 1 },
  },
  quiet: { opacity: 0.78 },
  line: { height: 3, borderRadius: 2 },
});
