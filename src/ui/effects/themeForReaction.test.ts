/*
 * Checks which effect a reaction key leads to, including the fallback, and the colours and reach
 * of generated sparks.
 */
import { REACTION_LIST } from '../reactions';
import { createSparks } from './createSparks';
import { themeForReaction } from './themeForReaction';

// The key "constructor" is a property that plain objects inherit, so it would expose a lookup that
// doesn't use a `Map`.
test.each([
  ['fire', 'BLACK FIRE'],
  ['100', 'ANTIGRAVITY GOLD'],
  ['party', 'ERUPT'],
  ['hype', 'SURGE'],
  ['constructor', 'SURGE'],
  [undefined, 'SURGE'],
])('%s has the effect %s', (key, name) => expect(themeForReaction(key).name).toBe(name));

// A reaction added to the list without an effect falls back to "SURGE" and fails this test.
test('only the intended reactions use the default effect', () => {
  const surging = REACTION_LIST.filter(({ key }) => themeForReaction(key).name === 'SURGE');
  expect(surging.map(({ key }) => key)).toEqual([
    'hype',
    'rocket',
    'electric',
    'pulse',
    'cool',
    'up',
    'salute',
  ]);
});

// Seven sparks and three colours make the cycle wrap twice. The limit of 50 is half the size of
// 100, and it holds despite the random offsets.
test('sparks cycle through the colours and stay inside their square', () => {
  const sparks = createSparks(7, 100, ['red', 'green', 'blue']);
  expect(sparks.map(({ color }) => color)).toEqual(['red', 'green', 'blue', 'red', 'green', 'blue', 'red']);
  for (const { x, y } of sparks) expect(Math.hypot(x, y)).toBeLessThanOrEqual(50);
});
