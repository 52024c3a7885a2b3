import { getVibeLevel, nextUnlocks, unlockedSoFar, unlocksForLevel } from './levels';

test.each([
  [0, { name: 'Raroz', next: 'Elite Raroz', toNext: 101, progress: 0 }],
  [100, { name: 'Raroz', toNext: 1, progress: (100 / 101) * 100 }],
  [100.5, { name: 'Raroz', toNext: 0.5 }],
  [101, { name: 'Elite Raroz', progress: 0 }],
  ['300', { name: 'Elite Raroz', next: 'Royal Raroz', toNext: 201, progress: 49.75 }],
  [501, { name: 'Royal Raroz' }],
  [2001, { name: 'Yolv Master', next: 'Grand Raroz' }],
  [10_001, { name: 'Grand Raroz', next: null, toNext: 0, progress: 100 }],
  [-5, { name: 'Raroz', progress: 0 }],
  [null, { name: 'Raroz', progress: 0 }],
  ['many', { name: 'Raroz', progress: 0 }],
])('getVibeLevel for a score of %s', (score, level) => expect(getVibeLevel(score)).toMatchObject(level));

test.each([
  [0, 1, 6],
  [101, 7, 8],
  [501, 15, 6],
  [2001, 21, 4],
  [10_001, 25, 0],
])('a score of %d has %d powers and %d at the next level', (score, minScore, more) => {
  expect(unlockedSoFar(score)).toHaveLength(minScore);
  expect(nextUnlocks(score)).toHaveLength(more);
});

test('returns no powers for an unknown level', () => {
  expect(unlocksForLevel('toString')).toEqual([]);
});
