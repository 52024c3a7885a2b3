/*
 * Renders tabs of equal width with one underline that is shared by all of them. The row's layout
 * width goes to `useTabHighlight`, which returns the width of a tab and the style that places the
 * underline. The same tab width decides whether labels use the smaller text. The selected key
 * belongs to the caller, which learns of a choice through `onChange`.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { MAX_TITLE_FONT_SCALE, useColors } from '../theme';
import { Badge } from './Badge';
import { Icon } from './Icon';
import { MotionView } from './motion/MotionView';
import { PressableScale } from './PressableScale';
import { arrowKeyNavigation } from './rovingFocus';
import { Text } from './Text';
import { tabProps } from './tabProps';
import { useTabHighlight } from './useTabHighlight';

/**
 * A `badge` of 0 is treated like a missing one and shows nothing.
 */
type TabItem<K extends string = string> = {
  key: K;
  label: string;
  icon?: string;
  material?: boolean;
  badge?: number;
};

/**
 * `value` should be the key of one of the items. Otherwise no tab is coloured as selected and the
 * highlight gets the index -1.
 */
export type TabsProps<K extends string> = {
  items: readonly TabItem<K>[];
  value: K;
  onChange: (key: K) => void;
  label?: string;
  style?: StyleProp<ViewStyle>;
};

/**
 * Tabs narrower than this use smaller text. Otherwise "⚙️ Manage" would wrap with four tabs on a 360 px
 * screen.
 */
const NARROW_TAB_WIDTH = 88;

/** Tabs that share the width of the page equally. */
export function Tabs<K extends string>({ items, value, onChange, label, style }: TabsProps<K>) {
  const colors = useColors();
  // `tabWidth` can be 0, which counts as not measured, so the labels keep their normal size then.
  // A width of 85 makes them tight, 88 doesn't.
  const slide = useTabHighlight(
    items.length,
    items.findIndex((item) => item.key === value),
  );
  return (
    <View
      role="tablist"
      aria-label={label}
      {...arrowKeyNavigation}
      onLayout={({ nativeEvent }) => slide.measure(nativeEvent.layout.width)}
      style={[styles.row, { borderBottomColor: colors.line }, style]}
    >
      {items.map((item) => {
        const selected = item.key === value;
        const color = selected ? colors.primaryInk : colors.muted;
        return (
          <PressableScale key={item.key} {...tabProps(item, value, onChange)} style={styles.tab}>
            {item.icon && <Icon name={item.icon} material={item.material} size={18} color={color} />}
            <Text
              color={color}
              center
              numberOfLines={2}
              maxFontSizeMultiplier={MAX_TITLE_FONT_SCALE}
              style={[styles.text, slide.tabWidth > 0 && slide.tabWidth < NARROW_TAB_WIDTH && styles.tight]}
            >
              {item.label}
            </Text>
            {!!item.badge && <Badge count={item.badge} />}
          </PressableScale>
        );
      })}
      {slide.visible && (
        <MotionView
          style={[styles.under, { width: slide.tabWidth, backgroundColor: colors.primaryInk }, slide.style]}
          pointerEvents="none"
        />
      )}
    </View>
  );
}

/**
 * `flex: 1` with `minWidth: 0` keeps the tabs equal however long their labels are. The underline's
 * `bottom: -1` lays it over the row's 1 px border instead of above it.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', borderBottomWidth: 1 },
  tab: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 1,
  },
  text: { fontSize: 14, lineHeight: 18, fontWeight: '800', flexShrink: 1 },
  tight: { fontSize: 13, letterSpacing: -0.2 },
  under: { position: 'absolute', left: 0, bottom: -1, height: 3, borderRadius: 2 },
});
