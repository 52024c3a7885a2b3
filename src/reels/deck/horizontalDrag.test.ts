import { horizontalStepOf, isHorizontalDrag } from './horizontalDrag';

test.each([
  ['clearly to the right', { dx: 90, dy: 20, vx: 0.1 }, true, 1],
  ['to the left', { dx: -90, dy: 20, vx: -0.1 }, true, -1],
  ['short and slow', { dx: 50, dy: 0, vx: 0.2 }, true, 0],
  ['short and quick', { dx: 50, dy: 0, vx: 0.3 }, true, 1],
  ['diagonally down', { dx: 40, dy: 25, vx: 1 }, false, 1],
  ['vertical flick to the next reel', { dx: 10, dy: -200, vx: 0.4 }, false, 0],
])('recognizes horizontal drags: %s', (_, move, isAside, step) => {
  expect([isHorizontalDrag(move), horizontalStepOf(move)]).toEqual([isAside, step]);
});
