import { appendTag, defaultTrimOf, parseEndSecond, parseStartSecond } from './reelForm';

test.each([
  ['a clip of 12.7 seconds', defaultTrimOf(12_700), { start: 0, end: 12 }],
  ['a clip of 45 seconds', defaultTrimOf(45_000), { start: 0, end: 30 }],
  ['a clip shorter than a second', defaultTrimOf(600), { start: 0, end: 0 }],
  ['a clip of unknown length', defaultTrimOf(), { start: 0, end: 30 }],
  ['45 as the end', parseEndSecond('45'), 30],
  ['no end', parseEndSecond(''), 30],
  ['18 as the end', parseEndSecond('18'), 18],
  ['-3 as the start', parseStartSecond('-3'), 0],
  ['an invalid start', parseStartSecond('now'), 0],
  ['a tag after trailing spaces', appendTag('What a night  ', '#party'), 'What a night #party '],
  ['a tag alone', appendTag('  ', '#party'), '#party '],
])('calculates the form value for %s', (_, actual, expected) => expect(actual).toEqual(expected));
