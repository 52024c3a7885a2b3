import { isInAgeRange } from '../directory/directoryTraits';
import { matchesPersonName, matchesTraits, type PersonTraits, type SelectedTraits } from './personTraits';

test.each<[string, PersonTraits, SelectedTraits, boolean]>([
  ['unknown traits', {}, { gender: 'male', hair_style: 'Long', body_type: 'Tall' }, true],
  ['same gender under another name', { gender: 'Woman' }, { gender: 'female' }, true],
  ['another gender', { gender: 'male' }, { gender: 'female' }, false],
  ['a private gender', { gender: 'Prefer not to say' }, { gender: 'female' }, true],
  ['any gender', { gender: 'Man' }, { gender: 'any' }, true],
  ['hair style containing the word', { hair_style: 'very short' }, { hair_style: 'Short' }, true],
  ['body type containing the word', { body_type: 'Shortish' }, { body_type: 'Short' }, false],
  [
    'only one of two traits',
    { body_type: 'Slim', skin_tone: 'dark' },
    { body_type: 'Slim', skin_tone: 'tan' },
    false,
  ],
  ['an interest in capitals', { interests: ['MUSIC'] }, { interests: 'Music' }, true],
  ['a subcategory of the interest', { interests: ['soccer', 'football'] }, { interests: 'Sports' }, true],
  ['another interest', { interests: ['gaming'] }, { interests: 'Tech' }, false],
  ['no interests', { interests: [] }, { interests: 'Music' }, false],
  ['a cleared filter', { gender: 'Man' }, { gender: null }, true],
])('matches a person by traits: %s', (_, person, description, expected) =>
  expect(matchesTraits(person, description)).toBe(expected),
);

test('finds a name by username or display name, with or without @', () => {
  const naledi = { username: 'Naledi.m', display_name: 'Queen N' };
  expect(['@naledi', ' queen ', '', 'thabo'].map((text) => matchesPersonName(naledi, text))).toEqual([
    true,
    true,
    true,
    false,
  ]);
  expect(matchesPersonName({ display_name: 'André O’Brien' }, "andre o'b")).toBe(true);
});

test('filters by age only after a change, allowing rounded birth years', () => {
  expect(isInAgeRange(1966, null, 2026)).toBe(true);
  expect([1966, 1980, 1978, null].map((year) => isInAgeRange(year, [18, 46], 2026))).toEqual([
    false,
    true,
    true,
    true,
  ]);
});
