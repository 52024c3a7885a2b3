import { useWindowDimensions } from 'react-native';
import { BREAKPOINT, SHEET_CARD_MIN_WIDTH } from '../theme';

/** The window as it is now: follows rotation and resizing. */
export function useWindow() {
  const { width, height } = useWindowDimensions();
  return {
    width,
    height,
    /** A sidebar navigates. */
    wide: width >= BREAKPOINT.wide,
    /** Sheets are cards in the middle. */
    cards: width >= SHEET_CARD_MIN_WIDTH,
    /** As on a small phone: between a head and the keyboard remains little. */
    low: height < 740,
  };
}
