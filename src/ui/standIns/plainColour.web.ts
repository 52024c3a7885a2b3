import { alpha } from '../../theme/colorMath';

/** Replaces React Native Web's colour parser (`metro.config.js`), since browsers parse colours themselves. */
export default (colour?: string | null, strength = 1) =>
  colour && strength < 1 ? alpha(colour, strength) : (colour ?? undefined);
