import { toastPositionOf } from './toastPosition';

test.each([
  ['nothing in the way', [], 56],
  ['above a sheet that begins further down', [{ from: 130, to: 200 }], 56],
  [
    "below a high sheet's title and its tabs",
    [
      { from: 126, to: 174 },
      { from: 50, to: 126 },
    ],
    174,
  ],
  [
    'between two of them, where there is room',
    [
      { from: 0, to: 80 },
      { from: 140, to: 190 },
    ],
    80,
  ],
  ['not in the lower half, where nobody looks for it', [{ from: 50, to: 500 }], 56],
  ['what has scrolled away', [{ from: -90, to: -10 }], 56],
])('toast position: %s', (_, strips, at) => expect(toastPositionOf(strips, 56, 422)).toBe(at));
