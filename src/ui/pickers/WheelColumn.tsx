/*
 * Draws a column of numbers inside a scroller, with a band marking the middle row. A tap and a
 * settled scroll both report through `onSelect`; the new `selected` then comes back from the
 * parent and moves the wheel if needed.
 */
import { Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import { useColors } from '../../theme';
import { Text } from '../Text';
import { WheelScroller } from './WheelScroller';
import { twoDigits, WHEEL_HEIGHT, WHEEL_PADDING, WHEEL_ROW_HEIGHT } from './wheel';

export type WheelColumnProps = {
  /** Screen reader label. */
  label: string;
  /** Number of values, starting at 0. */
  items: number;
  /**
   * Belongs to the parent: the column keeps no copy, so a parent that ignores `onSelect` leaves
   * the highlight where it was.
   */
  selected: number;
  onSelect: (value: number) => void;
};

/** A wheel of two-digit numbers. The one in the middle is selected. */
export function WheelColumn({ label, items, selected, onSelect }: WheelColumnProps) {
  const colors = useColors();
  // The rows are hidden from screen readers and the keyboard because the scroller acts as one
  // adjustable control. Their text doesn't scale with the system font, since the row height is
  // fixed.
  return (
    <View style={styles.wheel}>
      <WheelScroller label={label} row={selected} rows={items} onSettle={onSelect}>
        {Array.from({ length: items }, (_, value) => (
          <Pressable
            key={value}
            accessible={false}
            focusable={false}
            tabIndex={-1}
            aria-hidden
            onPress={() => onSelect(value)}
            style={styles.row}
          >
            <Text
              allowFontScaling={false}
              color={value === selected ? 'primaryInk' : 'muted'}
              style={value === selected ? styles.chosen : styles.other}
            >
              {twoDigits(value)}
            </Text>
          </Pressable>
        ))}
      </WheelScroller>
      <View style={[styles.band, { borderColor: colors.tintLine }]} />
    </View>
  );
}

/**
 * The band lies on top of the rows and must ignore the pointer, or the middle row couldn't be
 * tapped or dragged.
 */
const styles = StyleSheet.create({
  wheel: { flex: 1, height: WHEEL_HEIGHT, overflow: 'hidden' },
  row: {
    height: WHEEL_ROW_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
    scrollSnapAlign: 'start',
  } as ViewStyle,
  chosen: { fontSize: 28, lineHeight: 34, fontWeight: '900', fontVariant: ['tabular-nums'] },
  other: { fontSize: 20, lineHeight: 26, fontVariant: ['tabular-nums'] },
  band: {
    position: 'absolute',
    top: WHEEL_PADDING,
    left: 0,
    right: 0,
    height: WHEEL_ROW_HEIGHT,
    borderTopWidth: 1.5,
    borderBottomWidth: 1.5,
    pointerEvents: 'none',
  },
});
