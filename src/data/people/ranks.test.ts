import { floorScore, getRank } from './ranks';

test.each([
  [undefined, 'Raroz'],
  [null, 'Raroz'],
  [-5, 'Raroz'],
  [100.5, 'Raroz'],
  [101, 'Elite Raroz'],
  [500, 'Elite Raroz'],
  [501, 'Royal Raroz'],
  [2000.5, 'Royal Raroz'],
  [2001, 'Yolv Master'],
  [10000, 'Yolv Master'],
  [10001, 'Grand Raroz'],
])('getRank: a score of %s is %s', (score, name) => expect(getRank(score).name).toBe(name));

test.each([
  ['527.60000000', 527],
  [2000.9, 2000],
  [null, 0],
])('floorScore: %s is %i', (score, points) => expect(floorScore(score)).toBe(points));
