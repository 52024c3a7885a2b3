import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, View } from 'react-native';
import { PAD, ROW, rowAt, twoDigits, WHEEL } from './wheel';

export type WheelScrollerProps = {
  label: string;
  /** The row in the middle. */
  row: number;
  rows: number;
  /** Told where the wheel came to rest. */
  onSettle: (row: number) => void;
  children: ReactNode;
};

/** A column that comes to rest with a row in its middle. */
export function WheelScroller({ label, row, rows, onSettle, children }: WheelScrollerProps) {
  const scroller = useRef<ScrollViewInstance>(null);
  const settled = useRef(row);
  // A new offset would stop the wheel while it still runs out.
  const [begin] = useState({ x: 0, y: row * ROW });
  useEffect(() => {
    if (settled.current === row) return;
    settled.current = row;
    scroller.current?.scrollTo({ y: row * ROW, animated: true });
  }, [row]);
  const settle = (offset: number) => {
    settled.current = rowAt(offset, rows);
    onSettle(settled.current);
  };
  return (
    // An Android phone takes no such actions from a scroller: it would roll on, and choose nothing.
    <View
      accessible
      accessibilityRole="adjustable"
      accessibilityLabel={label}
      accessibilityValue={{ text: twoDigits(row) }}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) =>
        onSettle(rowAt((row + (nativeEvent.actionName === 'increment' ? 1 : -1)) * ROW, rows))
      }
      style={{ height: WHEEL }}
    >
      <ScrollView
        ref={scroller}
        importantForAccessibility="no-hide-descendants"
        nestedScrollEnabled
        showsVerticalScrollIndicator={false}
        snapToInterval={ROW}
        decelerationRate="fast"
        contentOffset={begin}
        onScrollEndDrag={({ nativeEvent }) => settle(nativeEvent.contentOffset.y)}
        onMomentumScrollEnd={({ nativeEvent }) => settle(nativeEvent.contentOffset.y)}
        contentContainerStyle={{ paddingVertical: PAD }}
      >
        {children}
      </ScrollView>
    </View>
  );
}
