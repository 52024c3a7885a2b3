/*
 * Lays out tabs in a row that scrolls sideways and brings the chosen one towards the middle.
 * Layout callbacks record the strip's width and each tab's place in refs, so measuring causes no
 * render, and an effect reads them when `value` changes. The caller owns the chosen key; the strip
 * keeps no copy of it.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { GUTTER, RING, useRoles } from '../theme';
import { asTab } from './asTab';
import { useColumn } from './Column';
import { choiceKeys } from './choiceKeys';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import type { TabsProps } from './Tabs';
import { Text } from './Text';

/** From this column on the words alone fit side by side, which counts for more: a mouse can't swipe. */
const WORDS_FROM = 600;

/**
 * `bleed` becomes a negative margin outside and an equal padding inside the scroller. The first
 * tab therefore still starts in line with the container's content, while scrolled tabs run up to
 * its edge.
 */
interface TabStripProps<K extends string> extends TabsProps<K> {
  /** The strip reaches the edge of a container that is padded by this much. */
  bleed?: number;
}

/** The pages of a page, where there are more than fit side by side. */
export function TabStrip<K extends string>({
  items,
  value,
  onChange,
  label,
  bleed = 0,
  style,
}: TabStripProps<K>) {
  const roles = useRoles();
  const hasIcons = useColumn() < WORDS_FROM;
  const strip = useRef<ScrollViewInstance>(null);
  const places = useRef(new Map<K, { x: number; width: number }>());
  const width = useRef(0);
  // Centres the tab by leaving half of the spare width on its left. In a strip 300 wide, a tab 80
  // wide at x 200 gives 200 - 110 = 90; one at x 40 would give -70, which is raised to 0. Nothing
  // happens until both the strip and the tab have been measured.
  const onChosen = useEffectEvent((key: K) => {
    const place = places.current.get(key);
    if (!place || !width.current) return;
    strip.current?.scrollTo({ x: Math.max(0, place.x - (width.current - place.width) / 2), animated: true });
  });
  // Only a new `value` scrolls. A resize or a new `items` array leaves the strip where the user
  // put it.
  useEffect(() => onChosen(value), [value]);
  return (
    <View style={[{ marginHorizontal: -bleed, borderBottomColor: roles.line }, styles.line, style]}>
      <ScrollView
        ref={strip}
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        onLayout={({ nativeEvent }) => {
          width.current = nativeEvent.layout.width;
        }}
        style={styles.strip}
        contentContainerStyle={{ paddingHorizontal: bleed, paddingTop: RING }}
      >
        <View
          role="tablist"
          aria-label={label}
          {...choiceKeys}
          style={[styles.tabs, !hasIcons && styles.words]}
        >
          {items.map((item) => {
            // The tabs that aren't chosen keep a transparent bar, so choosing one doesn't shift
            // its label.
            const selected = item.key === value;
            const color = selected ? roles.primaryInk : roles.muted;
            return (
              <PressableScale
                key={item.key}
                {...asTab(item, value, onChange)}
                onLayout={({ nativeEvent }) => places.current.set(item.key, nativeEvent.layout)}
                style={[styles.tab, { borderBottomColor: selected ? roles.primaryInk : 'transparent' }]}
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
 * The negative top margin of `strip` cancels the `RING` padding inside the scroller, which leaves
 * room above the tabs without moving them down.
 */
const styles = StyleSheet.create({
  line: { borderBottomWidth: 1 },
  // The chosen one's bar lies on the line.
  strip: { marginBottom: -1, marginTop: -RING, flexGrow: 0 },
  tabs: { flexDirection: 'row', gap: 20 },
  words: { gap: GUTTER },
  tab: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8, borderBottomWidth: 3 },
  text: { fontSize: 14, lineHeight: 18, fontWeight: '800' },
});
