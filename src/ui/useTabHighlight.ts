import { useEffect, useState } from 'react';
import { useOffsetStyle } from './motion/useOffsetStyle';

/** The highlight of equal fields in a row: moves to the chosen one, stands still on first showing. */
export function useTabHighlight(count: number, selectedIndex: number) {
  const [width, setWidth] = useState(0);
  const tabWidth = count ? width / count : 0;
  const [hasPosition, setHasPosition] = useState(false);
  useEffect(() => {
    if (tabWidth) setHasPosition(true);
  }, [tabWidth]);
  const style = useOffsetStyle(Math.max(0, selectedIndex) * tabWidth, 'x', !hasPosition);
  return { field: tabWidth, style, measure: setWidth, visible: selectedIndex >= 0 && tabWidth > 0 };
}
