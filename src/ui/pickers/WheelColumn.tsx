import { Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import { useRoles } from '../../theme';
import { Text } from '../Text';
import { WheelScroller } from './WheelScroller';
import { PAD, ROW, twoDigits, WHEEL } from './wheel';

export type WheelColumnProps = {
  /** What is chosen with it, for screen readers. */
  label: string;
  /** How many numbers, from 0. */
  items: number;
  selected: number;
  onSelect: (value: number) => void;
};

/** A wheel of two-digit numbers; the one in the band is chosen. */
export function WheelColumn({ label, items, selected, onSelect }: WheelColumnProps) {
  const roles = useRoles();
  return (
    <View style={styles.wheel}>
      <WheelScroller label={label} row={selected} rows={items} onSettle={onSelect}>
        {Array.from({ length: items }, (_, value) => (
          <Pressable
            key={value}
            accessible={false}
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
      <View style={[styles.band, { borderColor: roles.tintLine }]} />
    </View>
  );
}

const styles = StyleSheet.create({
  wheel: { flex: 1, height: WHEEL, overflow: 'hidden' },
  row: {
    height: ROW,
    alignItems: 'center',
    justifyContent: 'center',
    scrollSnapAlign: 'start',
  } as ViewStyle,
  chosen: { fontSize: 28, lineHeight: 34, fontWeight: '900', fontVariant: ['tabular-nums'] },
  other: { fontSize: 20, lineHeight: 26, fontVariant: ['tabular-nums'] },
  band: {
    position: 'absolute',
    top: PAD,
    left: 0,
    right: 0,
    height: ROW,
    borderTopWidth: 1.5,
    borderBottomWidth: 1.5,
    pointerEvents: 'none',
  },
});
