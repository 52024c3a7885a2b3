import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, View } from 'react-native';
import { twoDigits, WHEEL_HEIGHT, WHEEL_PADDING, WHEEL_ROW_HEIGHT, wheelRowAt } from './wheel';

export type WheelScrollerProps = {
  label: string;
  /** Index of the selected row. */
  row: number;
  rows: number;
  /** Called with the row where the wheel stops. */
  onSettle: (row: number) => void;
  children: ReactNode;
};

/** A scrollable column that snaps to a row. */
export function WheelScroller({ label, row, rows, onSettle, children }: WheelScrollerProps) {
  const scroller = useRef<ScrollViewInstance>(null);
  const settledRow = useRef(row);
  // Set only the initial offset: changing `contentOffset` would stop a wheel that is still moving.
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
    // Android: a `ScrollView` doesn't support the adjustable role, so screen readers would scroll without
    // selecting a value.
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
