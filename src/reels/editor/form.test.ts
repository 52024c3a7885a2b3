import { endSecond, firstTrim, startSecond, withTag } from './form';

test.each([
  ['a clip of 12.7 seconds', firstTrim(12_700), { start: 0, end: 12 }],
  ['one of 45 seconds', firstTrim(45_000), { start: 0, end: 30 }],
  ['one of no full second', firstTrim(600), { start: 0, end: 0 }],
  ['one that doesn’t say', firstTrim(), { start: 0, end: 30 }],
  ['45 as the end', endSecond('45'), 30],
  ['no end', endSecond(''), 30],
  ['18 as the end', endSecond('18'), 18],
  ['-3 as the start', startSecond('-3'), 0],
  ['no start', startSecond('now'), 0],
  ['a tag behind blanks', withTag('What a night  ', '#party'), 'What a night #party '],
  ['a tag alone', withTag('  ', '#party'), '#party '],
])('%s', (_, given, expected) => expect(given).toEqual(expected));
