import { alpha } from '../../theme/colorMath';

/** Stands in for the toolkit's reader of colours (`metro.config.js`): a browser reads them by itself. */
export default (colour?: string | null, strength = 1) =>
  colour && strength < 1 ? alpha(colour, strength) : (colour ?? undefined);
