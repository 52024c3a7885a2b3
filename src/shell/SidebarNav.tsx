// These components render rarely or have few children, so compiled memoization would only add code to the
// initial bundle.
'use no memo';

import { Pressable, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useColors } from '../theme';
import { BrandLogo } from '../ui/BrandLogo';
import { Icon } from '../ui/Icon';
import { useReserveSidebar } from '../ui/overlay/reservedWidth';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { arrowKeyProps } from './arrowKeys';
import { TabIcon, tabAccessibilityLabel, type UnreadCounts } from './TabIcon';
import { type TabKey, VISIBLE_TABS } from './tabs';

/**
 * Leaves room for the labels beside the icons.
 */
const EXPANDED_WIDTH = 220;
/**
 * Fits a centered icon, or the round 44-wide post button with about 6 on either side.
 */
const COLLAPSED_WIDTH = 56;

/**
 * The parent owns both the selected tab and the open state; this component keeps none. Unread
 * counts are collected by the rest parameter, so a new prop that isn't destructured by name would
 * end up among them.
 */
export type SidebarNavProps = {
  /**
   * Compared with the keys of `VISIBLE_TABS`; a tab that isn't in that list leaves every row
   * unmarked.
   */
  currentTab: TabKey;
  /** Called on touch down, before the tab changes. */
  onTabTouch?: (key: TabKey) => void;
  /**
   * Called when a press completes, including on the tab that is already selected; nothing here
   * filters that out.
   */
  onTabChange: (key: TabKey) => void;
  /**
   * Switches between labeled rows and icons only. The accessibility labels stay in both forms, as
   * the collapsed rows have no text to read out.
   */
  isOpen: boolean;
  /**
   * Only reports the press; the width changes once the parent passes a new `isOpen`.
   */
  onToggle: () => void;
  /** Opens the form for a new event. If omitted, the button is hidden. */
  onPost?: () => void;
  /** Called after a long press on the logo. */
  onGodView?: () => void;
} & UnreadCounts;

/** Shows the tabs in wide windows. */
export function SidebarNav({
  currentTab,
  onTabTouch,
  onTabChange,
  isOpen,
  onToggle,
  onPost,
  onGodView,
  ...unread
}: SidebarNavProps) {
  const colors = useColors();
  const insets = useSafeAreaInsets();
  // The left inset is added here and taken up again by `paddingLeft`, so the rows keep their width
  // beside a notch. An inset of 44 makes the open rail 220 + 44 = 264 wide.
  const width = (isOpen ? EXPANDED_WIDTH : COLLAPSED_WIDTH) + insets.left;
  // Must get the same value that the rail is drawn with, insets included, or the reserved width
  // and the visible one would differ.
  useReserveSidebar(width);
  return (
    <View
      role="navigation"
      aria-label="Main navigation"
      style={[
        styles.rail,
        {
          width,
          borderRightColor: colors.edge,
          paddingTop: insets.top,
          paddingLeft: insets.left,
          paddingBottom: insets.bottom,
        },
      ]}
    >
      <Pressable
        accessible={false}
        tabIndex={-1}
        onLongPress={onGodView}
        style={[styles.head, { borderBottomColor: colors.line }, !isOpen && styles.narrow]}
      >
        <BrandLogo size={24} showGlow={isOpen} />
        {isOpen && (
          <View>
            <Text color="primaryInk" numberOfLines={1} style={styles.wordmark}>
              DAV OROZO
            </Text>
            <Text variant="small" color="muted" numberOfLines={1} style={styles.edition}>
              Summit Edition
            </Text>
          </View>
        )}
      </Pressable>
      <View role="tablist" aria-orientation="vertical" {...arrowKeyProps} style={styles.tabs}>
        {VISIBLE_TABS.map((tab) => {
          const { key, label } = tab;
          const selected = key === currentTab;
          // Icon and label share this color. The selected row also gets a tinted background and a
          // bar at its right edge, so selection doesn't rest on the text color alone.
          const color = selected ? colors.primaryInk : colors.muted;
          return (
            <Pressable
              key={key}
              accessibilityRole="tab"
              accessibilityLabel={tabAccessibilityLabel(tab, unread)}
              aria-selected={selected}
              onPressIn={() => onTabTouch?.(key)}
              onPress={() => onTabChange(key)}
              style={[styles.row, !isOpen && styles.narrow, selected && { backgroundColor: colors.tint }]}
            >
              <TabIcon tab={tab} size={19} color={color} unread={unread} />
              {isOpen && (
                <Text variant="label" color={color} numberOfLines={1} style={styles.label}>
                  {label}
                </Text>
              )}
              {selected && <View style={[styles.mark, { backgroundColor: colors.primaryInk }]} />}
            </Pressable>
          );
        })}
      </View>
      {onPost && (
        <PressableScale
          accessibilityLabel="Post a Yolv"
          onPress={onPost}
          style={[styles.post, !isOpen && styles.round, { borderColor: colors.tintLine }]}
        >
          <Icon name="plus" size={19} color="primaryInk" />
          {isOpen && (
            <Text variant="label" color="primaryInk" numberOfLines={1} style={styles.label}>
              Post a Yolv
            </Text>
          )}
        </PressableScale>
      )}
      <View style={styles.space} />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={isOpen ? 'Collapse sidebar' : 'Expand sidebar'}
        aria-expanded={isOpen}
        onPress={onToggle}
        style={[styles.row, styles.toggle, !isOpen && styles.narrow]}
      >
        <Icon name={isOpen ? 'sidebar' : 'menu'} size={19} color="muted" />
        {isOpen && (
          <Text variant="label" color="muted" style={styles.label}>
            Collapse
          </Text>
        )}
      </Pressable>
    </View>
  );
}

/**
 * Order matters where styles are combined: `narrow` and `round` follow the base style and reset
 * its horizontal padding to 0, which lets the icons center in the collapsed rail. `round` also
 * sets the width to 44, which with the height of 44 and the radius of 22 makes the post button a
 * circle. `space` takes up the free height and so pushes the toggle to the bottom, and `mark` is
 * positioned absolutely so that selecting a row doesn't shift its content.
 */
const styles = StyleSheet.create({
  rail: { borderRightWidth: 1 },
  head: {
    height: 76,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 20,
    borderBottomWidth: 1,
  },
  narrow: { justifyContent: 'center', paddingHorizontal: 0 },
  wordmark: { fontSize: 16, lineHeight: 20, fontWeight: '900', letterSpacing: 1.6 },
  edition: { fontWeight: '500' },
  tabs: { flexShrink: 1, paddingTop: 8 },
  space: { flex: 1 },
  post: {
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    marginTop: 12,
    marginHorizontal: 16,
    paddingHorizontal: 16,
    borderWidth: 1.5,
    borderRadius: 22,
  },
  round: {
    width: 44,
    alignSelf: 'center',
    justifyContent: 'center',
    marginHorizontal: 0,
    paddingHorizontal: 0,
  },
  // Rows shrink, so that all of them fit on a phone in landscape.
  row: {
    height: 48,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    paddingHorizontal: 20,
  },
  label: { fontSize: 14, lineHeight: 18, letterSpacing: 0, flexShrink: 1 },
  mark: { position: 'absolute', top: 0, bottom: 0, right: 0, width: 2.5 },
  toggle: { marginBottom: 12 },
});
