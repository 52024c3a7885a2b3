/**
 * Creates the random data of a spark burst: where each spark ends, how it looks and how far it
 * spins. The positions are offsets from the centre, and the glyphs are picked at random while the
 * colours are taken in turn.
 */
const GLYPHS = ['✦', '✧', '⋆', '✨', '★', '❉', '·'];

export const GLITTER_COLORS = ['#fde047', '#f0abfc', '#67e8f9', '#ffffff', '#a78bfa', '#fca5a5', '#fcd34d'];

const randomBetween = (low: number, high: number) => low + Math.random() * (high - low);

export type Spark = {
  x: number;
  y: number;
  glyph: string;
  color: string;
  spin: number;
  fontSize: number;
};

/** Returns the sparks of one burst, spread around the centre with slight random offsets. */
export const createSparks = (count: number, size: number, colors: readonly string[]): Spark[] =>
  Array.from({ length: count }, (_, i) => {
    // Seven sparks are about 0.9 radians apart, so offsets of up to 0.3 either way can't swap
    // neighbours.
    const angle = (2 * Math.PI * i) / count + randomBetween(-0.3, 0.3);
    // For a size of 100 this is 26 to 48, inside the half width of 50. The glyph's own size isn't
    // included.
    const distance = size * randomBetween(0.26, 0.48);
    return {
      x: Math.cos(angle) * distance,
      y: Math.sin(angle) * distance,
      glyph: GLYPHS[Math.floor(Math.random() * GLYPHS.length)],
      color: colors[i % colors.length],
      spin: randomBetween(-300, 300),
      fontSize: randomBetween(9, 20),
    };
  });
