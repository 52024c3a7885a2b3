/*
 * Draws equally wide options in a rounded box, with a coloured highlight behind the selected one.
 * The row reports its width to `useTabHighlight`, which also gets the number of items and the
 * selected index and supplies the highlight's visibility, width and style. Pressing an option goes
 * through `tabProps` and `onChange`; the highlight follows only when the parent passes the new
 * `value`.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { MAX_TITLE_FONT_SCALE, useColors } from '../theme';
import { Icon } from './Icon';
import { MotionView } from './motion/MotionView';
import { PressableScale } from './PressableScale';
import { arrowKeyNavigation } from './rovingFocus';
import { Text } from './Text';
import { tabProps } from './tabProps';
import { useTabHighlight } from './useTabHighlight';

/**
 * The keys, the value and the callback share `K`, so callers with literal keys get them checked by
 * the compiler.
 */
export type SegmentedControlProps<K extends string> = {
  items: readonly { key: K; label: string; icon?: string; material?: boolean }[];
  value: K;
  onChange: (key: K) => void;
  label?: string;
  style?: StyleProp<ViewStyle>;
};

/** Switches between a few views of the same content. */
export function SegmentedControl<K extends string>({
  items,
  value,
  onChange,
  label,
  style,
}: SegmentedControlProps<K>) {
  const colors = useColors();
  // The index is -1 if no item has the selected key.
  const slide = useTabHighlight(
    items.length,
    items.findIndex((item) => item.key === value),
  );
  // The row is measured rather than the box, whose padding of 4 would count as well: a box 308
  // wide has a row of 300, so three options get 100 each.
  return (
    <View style={[styles.box, { backgroundColor: colors.fill }, style]}>
      <View
        role="tablist"
        aria-label={label}
        {...arrowKeyNavigation}
        onLayout={({ nativeEvent }) => slide.measure(nativeEvent.layout.width)}
        style={styles.row}
      >
        {slide.visible && (
          <MotionView
            pointerEvents="none"
            style={[styles.chosen, { width: slide.tabWidth, backgroundColor: colors.primary }, slide.style]}
          />
        )}
        {items.map((item) => {
          const selected = item.key === value;
          // The selected label lies on the primary colour and needs the matching contrast colour.
          const color = selected ? colors.onPrimary : colors.muted;
          // The hit slop adds 4 above and below the minimum height of 36, for a touch height of
          // 44.
          return (
            <PressableScale
              key={item.key}
              {...tabProps(item, value, onChange)}
              hitSlop={{ top: 4, bottom: 4 }}
              style={styles.field}
            >
              {item.icon && <Icon name={item.icon} material={item.material} size={16} color={color} />}
              <Text
                color={color}
                center
                numberOfLines={2}
                maxFontSizeMultiplier={MAX_TITLE_FONT_SCALE}
                style={styles.text}
              >
                {item.label}
              </Text>
            </PressableScale>
          );
        })}
      </View>
    </View>
  );
}

/**
 * The highlight is taken out of the row's flow, so it uses none of the options' width. It is
 * rendered before them and therefore lies beneath their labels.
 */
const styles = StyleSheet.create({
  box: { borderRadius: 14, padding: 4 },
  row: { flexDirection: 'row' },
  chosen: { position: 'absolute', top: 0, bottom: 0, left: 0, borderRadius: 11 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: 11,
    paddingHorizontal: 6,
  },
  text: { fontSize: 14, lineHeight: 18, fontWeight: '800', flexShrink: 1 },
});
