/*
 * Checks where a toast lands for various obstacles, starting at 56 with a limit of 422.
 */
import { toastPositionOf } from './toastPosition';

// The sheet case is unsorted on purpose: sorted, 50–126 pushes the toast to 126, then 126–174
// pushes it to 174.
test.each([
  ['no obstacles', [], 56],
  ['above a lower sheet', [{ from: 130, to: 200 }], 56],
  [
    "below a high sheet's title and its tabs",
    [
      { from: 126, to: 174 },
      { from: 50, to: 126 },
    ],
    174,
  ],
  [
    'between two obstacles',
    [
      { from: 0, to: 80 },
      { from: 140, to: 190 },
    ],
    80,
  ],
  ['never in the lower half', [{ from: 50, to: 500 }], 56],
  ['ignores content scrolled off screen', [{ from: -90, to: -10 }], 56],
])('toast position: %s', (_, strips, at) => expect(toastPositionOf(strips, 56, 422)).toBe(at));
