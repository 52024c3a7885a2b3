/*
 * Draws a row of tabs in a horizontal scroller and brings the selected tab towards the middle of
 * the strip. Layout callbacks store the strip's width and each tab's position in refs, so
 * measuring causes no extra render. When the selected key changes, an effect reads those
 * measurements and scrolls. The selection itself belongs to the parent: `onChange` reports a key,
 * and the strip moves once it comes back as `value`.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { FOCUS_RING_SPACE, GUTTER, useColors } from '../theme';
import { useColumnWidth } from './Column';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { arrowKeyNavigation } from './rovingFocus';
import type { TabsProps } from './Tabs';
import { Text } from './Text';
import { tabProps } from './tabProps';

/**
 * From this column width, tabs omit their icons so that all labels fit. Mouse users can't swipe to hidden
 * tabs.
 */
const TEXT_ONLY_MIN_WIDTH = 600;

interface ScrollableTabsProps<K extends string> extends TabsProps<K> {
  /** Horizontal padding of the parent, which the strip extends over. */
  bleed?: number;
}

/** Tabs that scroll horizontally, for pages with many of them. */
export function ScrollableTabs<K extends string>({
  items,
  value,
  onChange,
  label,
  bleed = 0,
  style,
}: ScrollableTabsProps<K>) {
  const colors = useColors();
  // At exactly 600 the icons are already gone, and the tabs then use the `words` gap instead of
  // 20.
  const hasIcons = useColumnWidth() < TEXT_ONLY_MIN_WIDTH;
  const scroller = useRef<ScrollViewInstance>(null);
  // Positions are relative to the tablist, not to the screen, so scrolling doesn't make them
  // outdated.
  const tabLayouts = useRef(new Map<K, { x: number; width: number }>());
  const width = useRef(0);
  // As an effect event it can be called from the effect without being one of its dependencies.
  const onChosen = useEffectEvent((key: K) => {
    const tabLayout = tabLayouts.current.get(key);
    // Nothing is scrolled until both the tab and the strip have been measured; a width of 0 counts
    // as unmeasured.
    if (!tabLayout || !width.current) return;
    // Half of the space left beside the tab goes before it. With a strip of 360 and a tab 100 wide
    // at 300, that is 300 - 130 = 170. A tab at 40 would give -90, which becomes 0.
    scroller.current?.scrollTo({
      x: Math.max(0, tabLayout.x - (width.current - tabLayout.width) / 2),
      animated: true,
    });
  });
  // Depends on the key alone, so that a render with the same selection doesn't undo the user's own
  // scrolling.
  useEffect(() => onChosen(value), [value]);
  return (
    <View style={[{ marginHorizontal: -bleed, borderBottomColor: colors.line }, styles.line, style]}>
      <ScrollView
        ref={scroller}
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        onLayout={({ nativeEvent }) => {
          width.current = nativeEvent.layout.width;
        }}
        style={styles.strip}
        contentContainerStyle={{ paddingHorizontal: bleed, paddingTop: FOCUS_RING_SPACE }}
      >
        <View
          role="tablist"
          aria-label={label}
          {...arrowKeyNavigation}
          style={[styles.tabs, !hasIcons && styles.words]}
        >
          {items.map((item) => {
            const selected = item.key === value;
            const color = selected ? colors.primaryInk : colors.muted;
            return (
              <PressableScale
                key={item.key}
                {...tabProps(item, value, onChange)}
                onLayout={({ nativeEvent }) => tabLayouts.current.set(item.key, nativeEvent.layout)}
                style={[styles.tab, { borderBottomColor: selected ? colors.primaryInk : 'transparent' }]}
              >
                {hasIcons && item.icon && (
                  <Icon name={item.icon} material={item.material} size={18} color={color} />
                )}
                <Text color={color} style={styles.text}>
                  {item.label}
                </Text>
              </PressableScale>
            );
          })}
        </View>
      </ScrollView>
    </View>
  );
}

/**
 * The strip's negative top margin cancels the content's top padding: the focus ring gets room
 * inside the clipping scroller without moving the tabs down.
 */
const styles = StyleSheet.create({
  line: { borderBottomWidth: 1 },
  // The selected tab's underline covers the divider.
  strip: { marginBottom: -1, marginTop: -FOCUS_RING_SPACE, flexGrow: 0 },
  tabs: { flexDirection: 'row', gap: 20 },
  words: { gap: GUTTER },
  tab: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8, borderBottomWidth: 3 },
  text: { fontSize: 14, lineHeight: 18, fontWeight: '800' },
});
