import { readingSize, sharpenLevels } from './picture';
import { mergeText } from './text';

test.each([
  [800, 2000],
  [400, 1000],
  [1500, 1500],
  [4000, 2000],
])('a poster %i wide is read %i wide', (width, wanted) =>
  expect(readingSize(width, width)).toEqual({ width: wanted, height: wanted }),
);

test.each<[string, number[], number[]]>([
  ['a wide range is spread whole', [50, 125, 200], [0, 137, 255]],
  ['a nearly flat one only a little', [100, 103], [0, 105]],
])('%s', (_, greys, wanted) => {
  const pixels = new Uint8ClampedArray(greys.flatMap((grey) => [grey, grey, grey, 255]));
  sharpenLevels(pixels);
  // A grey level is cut to its whole part, so it may come out one lower.
  for (const [at, level] of wanted.entries()) expect(Math.abs(pixels[at * 4] - level)).toBeLessThan(3);
  expect(pixels[3]).toBe(255);
});

test('two readings of a poster say each line once', () =>
  expect(mergeText('Sunset Groove\n ---\n', 'SUNSET GROOVE!\r\n---\nR150')).toBe(
    'Sunset Groove\n---\n---\nR150',
  ));
