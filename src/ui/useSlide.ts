import { useEffect, useState } from 'react';
import { useGlide } from './motion/useGlide';

/** The highlight of equal fields in a row: moves to the chosen one, stands still on first showing. */
export function useSlide(count: number, chosen: number) {
  const [width, setWidth] = useState(0);
  const field = count ? width / count : 0;
  const [placed, setPlaced] = useState(false);
  useEffect(() => {
    if (field) setPlaced(true);
  }, [field]);
  const style = useGlide(Math.max(0, chosen) * field, 'x', !placed);
  return { field, style, measure: setWidth, visible: chosen >= 0 && field > 0 };
}
