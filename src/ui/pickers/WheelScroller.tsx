import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, View } from 'react-native';
import { twoDigits, WHEEL_HEIGHT, WHEEL_PADDING, WHEEL_ROW_HEIGHT, wheelRowAt } from './wheel';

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
  const settledRow = useRef(row);
  // A new offset would stop the wheel while it still runs out.
  const [initialOffset] = useState({ x: 0, y: row * WHEEL_ROW_HEIGHT });
  useEffect(() => {
    if (settledRow.current === row) return;
    settledRow.current = row;
    scroller.current?.scrollTo({ y: row * WHEEL_ROW_HEIGHT, animated: true });
  }, [row]);
  const settle = (offset: number) => {
    settledRow.current = wheelRowAt(offset, rows);
    onSettle(settledRow.current);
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
        onSettle(
          wheelRowAt((row + (nativeEvent.actionName === 'increment' ? 1 : -1)) * WHEEL_ROW_HEIGHT, rows),
        )
      }
      style={{ height: WHEEL_HEIGHT }}
    >
      <ScrollView
        ref={scroller}
        importantForAccessibility="no-hide-descendants"
        nestedScrollEnabled
        showsVerticalScrollIndicator={false}
        snapToInterval={WHEEL_ROW_HEIGHT}
        decelerationRate="fast"
        contentOffset={initialOffset}
        onScrollEndDrag={({ nativeEvent }) => settle(nativeEvent.contentOffset.y)}
        onMomentumScrollEnd={({ nativeEvent }) => settle(nativeEvent.contentOffset.y)}
        contentContainerStyle={{ paddingVertical: WHEEL_PADDING }}
      >
        {children}
      </ScrollView>
    </View>
  );
}
