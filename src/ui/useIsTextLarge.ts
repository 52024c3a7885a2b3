import { useWindowDimensions } from 'react-native';

/** From this text size on, a word no longer fits into a quarter of a phone's width. */
const LARGE_FONT_SCALE = 1.3;

/** Whether the user has set much larger text: rows of four show two. */
export const useIsTextLarge = () => useWindowDimensions().fontScale >= LARGE_FONT_SCALE;
