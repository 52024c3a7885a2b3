import { coverFontSize } from './coverFontSize';

test.each([
  ['uses large text for a short name', 'Groove', 358, 270, 51],
  ['shrinks the text for a long word', 'Braai & Boeremusiek', 358, 270, 38],
  ['shrinks the text for wide letters', 'Walkabout Jazz', 342, 358, 42],
  ['shrinks the text on a low cover', 'Sunday Chillas vol 4', 328, 113, 21],
  ['uses the minimum size for endless names', 'Umcimbi '.repeat(20), 150, 100, 14],
])('%s', (_, title, width, height, size) => expect(coverFontSize(title, width, height)).toBe(size));
