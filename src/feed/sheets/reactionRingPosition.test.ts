import { reactionRingPosition } from './reactionRingPosition';

test.each([
  ['above the finger', { x: 300, y: 400 }, 800, { width: 368, left: 116, top: 322 }],
  ['12 px from the left edge', { x: 5, y: 400 }, 800, { width: 368, left: 12, top: 322 }],
  ['12 px from the right edge, below the top', { x: 790, y: 20 }, 800, { width: 368, left: 420, top: 70 }],
  ['narrower on a small phone', { x: 180, y: 400 }, 360, { width: 336, left: 12, top: 322 }],
])('positions the reaction ring %s', (_, touch, window, expected) =>
  expect(reactionRingPosition(touch, window)).toEqual(expected),
);
