import { createContext, type ReactNode, useContext, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { COLUMN_WIDTH } from '../theme';
import { useWindow } from './useWindow';

/** Width of the surrounding column, or null outside a column. */
export const ColumnWidthContext = createContext<number | null>(null);

export type ColumnProps = {
  /** Maximum width: 664 for feeds and pages, 1012 for browsing pages. */
  max?: number;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** A centred column. Its content derives sizes from the column's width, not the window's. */
export function Column({ max = COLUMN_WIDTH.feed, children, style }: ColumnProps) {
  const window = useWindow();
  const [measured, setMeasured] = useState(0);
  return (
    <View
      onLayout={({ nativeEvent }) => setMeasured(nativeEvent.layout.width)}
      style={[{ width: '100%', maxWidth: max, alignSelf: 'center' }, style]}
    >
      <ColumnWidthContext value={measured || Math.min(window.width, max)}>{children}</ColumnWidthContext>
    </View>
  );
}

export function useColumnWidth() {
  const window = useWindow();
  return useContext(ColumnWidthContext) ?? window.width;
}
