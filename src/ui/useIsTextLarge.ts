import { useWindowDimensions } from 'react-native';

/** From this text size on, a word doesn't fit into a quarter of a phone's width. */
const LARGE_FONT_SCALE = 1.3;

/** Returns whether the user has set much larger text. Grids then show two columns instead of four. */
export const useIsTextLarge = () => useWindowDimensions().fontScale >= LARGE_FONT_SCALE;
