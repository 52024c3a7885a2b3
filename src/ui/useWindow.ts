import { useWindowDimensions } from 'react-native';
import { BREAKPOINT, SHEET_CARD_MIN_WIDTH } from '../theme';

/** Returns the current window size and layout, following rotation and resizing. */
export function useWindow() {
  const { width, height } = useWindowDimensions();
  return {
    width,
    height,
    /** A sidebar replaces the tab bar. */
    isWide: width >= BREAKPOINT.wide,
    /** Sheets are centred cards. */
    hasSheetCards: width >= SHEET_CARD_MIN_WIDTH,
    /** A small phone, with little space between a header and the keyboard. */
    isLow: height < 740,
  };
}
