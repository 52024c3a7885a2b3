import { REACTION_LIST } from '../reactions';
import { createSparks } from './createSparks';
import { themeForReaction } from './themeForReaction';

test.each([
  ['fire', 'BLACK FIRE'],
  ['100', 'ANTIGRAVITY GOLD'],
  ['party', 'ERUPT'],
  ['hype', 'SURGE'],
  ['constructor', 'SURGE'],
  [undefined, 'SURGE'],
])('%s flies as %s', (key, name) => expect(themeForReaction(key).name).toBe(name));

test('only what is meant to surge falls back to it', () => {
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

test('glitter takes its colours in turn and stays inside its square', () => {
  const sparks = createSparks(7, 100, ['red', 'green', 'blue']);
  expect(sparks.map(({ color }) => color)).toEqual(['red', 'green', 'blue', 'red', 'green', 'blue', 'red']);
  for (const { x, y } of sparks) expect(Math.hypot(x, y)).toBeLessThanOrEqual(50);
});
