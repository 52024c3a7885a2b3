import { buttonPlacement, visiblePageIndex } from './viewerLayout';

test.each([
  [0.3, 0, 0],
  [0.5, 0, 0],
  [0.7, 0, 1],
  [1.5, 2, 2],
  [2.6, 2, 2],
  [-0.2, 0, 0],
])('at scroll position %d after page %d, page %d counts as visible', (position, before, page) =>
  expect(visiblePageIndex(position, before, 3)).toBe(page),
);

test.each([
  ['a phone', 390, 366, 3 / 4, 'column'],
  ['a phone with an update below', 390, 274, 3 / 4, 'column'],
  ['a low card', 326, 124, 3 / 4, 'row'],
  ['a square poster on a card', 326, 295, 1, 'below'],
  ['a landscape poster', 390, 366, 16 / 9, 'row'],
  ['a frame with the same aspect ratio', 420, 560, 3 / 4, 'below'],
])("places a poster's buttons without covering its text: %s", (_, width, height, shape, expected) =>
  expect(buttonPlacement(width, height, shape)).toBe(expected),
);
