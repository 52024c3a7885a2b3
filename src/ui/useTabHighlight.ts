import { useEffect, useState } from 'react';
import { useOffsetStyle } from './motion/useOffsetStyle';

/** Animates the highlight of a row of equal tabs. The first position isn't animated. */
export function useTabHighlight(count: number, selectedIndex: number) {
  const [width, setWidth] = useState(0);
  const tabWidth = count ? width / count : 0;
  const [hasPosition, setHasPosition] = useState(false);
  useEffect(() => {
    if (tabWidth) setHasPosition(true);
  }, [tabWidth]);
  const style = useOffsetStyle(Math.max(0, selectedIndex) * tabWidth, 'x', !hasPosition);
  return { tabWidth, style, measure: setWidth, visible: selectedIndex >= 0 && tabWidth > 0 };
}
