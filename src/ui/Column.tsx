import { createContext, type ReactNode, useContext, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { COLUMN } from '../theme';
import { useWindow } from './useWindow';

/** For screens that work out their column themselves. */
export const ColumnWidth = createContext<number | null>(null);

export type ColumnProps = {
  /** 664 for feeds and pages, 1012 for browsing pages. */
  max?: number;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
};

/** A column in the middle. What stands in it takes its sizes from it, never from the window. */
export function Column({ max = COLUMN.feed, children, style }: ColumnProps) {
  const window = useWindow();
  const [measured, setMeasured] = useState(0);
  return (
    <View
      onLayout={({ nativeEvent }) => setMeasured(nativeEvent.layout.width)}
      style={[{ width: '100%', maxWidth: max, alignSelf: 'center' }, style]}
    >
      <ColumnWidth value={measured || Math.min(window.width, max)}>{children}</ColumnWidth>
    </View>
  );
}

/** The width of the column it stands in. */
export function useColumn() {
  const window = useWindow();
  return useContext(ColumnWidth) ?? window.width;
}
