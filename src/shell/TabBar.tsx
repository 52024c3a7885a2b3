import { Pressable, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { haptics } from '../device/haptics';
import { alpha, useColors } from '../theme';
import { MotionView } from '../ui/motion/MotionView';
import { useOffsetStyle } from '../ui/motion/useOffsetStyle';
import { Text } from '../ui/Text';
import { usePan } from '../ui/usePan';
import { useWindow } from '../ui/useWindow';
import { arrowKeyProps } from './arrowKeys';
import { TabIcon, tabAccessibilityLabel, type UnreadCounts } from './TabIcon';
import { type TabKey, VISIBLE_TABS } from './tabs';

const HIGHLIGHT_WIDTH = 40;
/** A long label may extend beyond its tab by this much, because the neighbouring ones are short. */
const LABEL_OVERFLOW = 8;
/** Below this width, enlarged labels would touch each other. */
const NARROW_WIDTH = 360;
/**
 * Below this width even short labels would touch, so only icons are shown. Happens in a browser with 150 %
 * zoom.
 */
const MIN_LABELED_TAB_WIDTH = 44;

export type TabBarProps = {
  currentTab: TabKey;
  /** Called on touch down, before the tab changes. */
  onTabTouch?: (key: TabKey) => void;
  onTabChange: (key: TabKey) => void;
} & UnreadCounts;

/** Shows the tabs in narrow windows. The user can tap them or slide a finger along. */
export function TabBar({ currentTab, onTabTouch, onTabChange, ...unread }: TabBarProps) {
  const colors = useColors();
  const { width } = useWindow();
  const { bottom } = useSafeAreaInsets();
  const tabWidth = width / VISIBLE_TABS.length;
  const index = VISIBLE_TABS.findIndex(({ key }) => key === currentTab);
  const glide = useOffsetStyle(index * tabWidth + tabWidth / 2 - HIGHLIGHT_WIDTH / 2);

  const slide = usePan({
    shouldHandle: ({ dx, dy }) => Math.abs(dx) > 10 && Math.abs(dx) > 1.4 * Math.abs(dy),
    onMove: ({ moveX }) => {
      const at = Math.min(Math.max(Math.floor(moveX / tabWidth), 0), VISIBLE_TABS.length - 1);
      if (VISIBLE_TABS[at].key === currentTab) return;
      haptics.select();
      onTabChange(VISIBLE_TABS[at].key);
    },
  });

  return (
    <View role="navigation">
      <View
        role="tablist"
        aria-label="Main navigation"
        {...slide}
        {...arrowKeyProps}
        style={[
          styles.bar,
          {
            backgroundColor: alpha(colors.background, 0.97),
            borderTopColor: colors.edge,
            paddingBottom: bottom || 6,
          },
        ]}
      >
        <View style={[styles.grip, { backgroundColor: colors.fillStrong }]} />
        <MotionView style={[styles.highlight, { backgroundColor: colors.tint }, glide]} />
        {VISIBLE_TABS.map((tab) => {
          const { key, label } = tab;
          const selected = key === currentTab;
          const color = selected ? colors.primaryInk : colors.muted;
          return (
            <Pressable
              key={key}
              accessibilityRole="tab"
              accessibilityLabel={tabAccessibilityLabel(tab, unread)}
              aria-selected={selected}
              onPressIn={() => onTabTouch?.(key)}
              onPress={() => onTabChange(key)}
              style={styles.tab}
            >
              <View style={styles.icon}>
                <TabIcon tab={tab} size={20} color={color} unread={unread} />
              </View>
              {tabWidth >= MIN_LABELED_TAB_WIDTH && (
                <Text
                  variant="tab"
                  color={color}
                  numberOfLines={1}
                  maxFontSizeMultiplier={width < NARROW_WIDTH ? 1 : 1.15}
                  style={[
                    styles.label,
                    { width: tabWidth + LABEL_OVERFLOW, maxWidth: tabWidth + LABEL_OVERFLOW },
                  ]}
                >
                  {label}
                </Text>
              )}
              <View style={[styles.dot, selected && { backgroundColor: colors.primaryInk }]} />
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 62, flexDirection: 'row', borderTopWidth: 1, overflow: 'hidden' },
  grip: {
    position: 'absolute',
    top: 4,
    left: '50%',
    marginLeft: -16,
    width: 32,
    height: 3,
    borderRadius: 2,
    pointerEvents: 'none',
  },
  highlight: {
    position: 'absolute',
    top: 8,
    left: 0,
    width: HIGHLIGHT_WIDTH,
    height: 30,
    borderRadius: 15,
    pointerEvents: 'none',
  },
  tab: { flex: 1, minWidth: 0, alignItems: 'center', paddingTop: 8 },
  icon: {
    width: HIGHLIGHT_WIDTH,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: 3,
  },
  // The label overlaps the neighbouring tabs, which must receive the taps there.
  label: { textAlign: 'center', pointerEvents: 'none' },
  dot: { width: 4, height: 4, borderRadius: 2, marginTop: 3 },
});
