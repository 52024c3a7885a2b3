import { coverFontSize } from './coverFontSize';

test.each([
  ['a short name on a tall cover', 'Groove', 358, 270, 51],
  ['a long word', 'Braai & Boeremusiek', 358, 270, 38],
  ['wide letters', 'Walkabout Jazz', 342, 358, 42],
  ['a low cover', 'Sunday Chillas vol 4', 328, 113, 21],
  ['a tile, and a name without end', 'Umcimbi '.repeat(20), 150, 100, 14],
])('%s', (_, title, width, height, size) => expect(coverFontSize(title, width, height)).toBe(size));
