import { DEFAULT_AGE_RANGE, isInAgeRange } from '../directory/directoryTraits';
import { matchesPersonName, matchesTraits, type PersonTraits, type SelectedTraits } from './personTraits';

test.each<[string, PersonTraits, SelectedTraits, boolean]>([
  [
    'what was never said speaks for them',
    {},
    { gender: 'male', hair_style: 'Long', body_type: 'Tall' },
    true,
  ],
  ['a gender as sign-up stores it', { gender: 'Woman' }, { gender: 'female' }, true],
  ['another gender', { gender: 'male' }, { gender: 'female' }, false],
  ['a gender that is kept private', { gender: 'Prefer not to say' }, { gender: 'female' }, true],
  ['any gender', { gender: 'Man' }, { gender: 'any' }, true],
  ['hair that contains the word', { hair_style: 'very short' }, { hair_style: 'Short' }, true],
  ['a body that only contains it', { body_type: 'Shortish' }, { body_type: 'Short' }, false],
  [
    'one trait of two',
    { body_type: 'Slim', skin_tone: 'dark' },
    { body_type: 'Slim', skin_tone: 'tan' },
    false,
  ],
  ['a liking in capitals', { interests: ['MUSIC'] }, { interests: 'Music' }, true],
  ['a liking within the wanted one', { interests: ['soccer', 'football'] }, { interests: 'Sports' }, true],
  ['a liking of another kind', { interests: ['gaming'] }, { interests: 'Tech' }, false],
  ['no liking at all', { interests: [] }, { interests: 'Music' }, false],
  ['a choice that was taken back', { gender: 'Man' }, { gender: null }, true],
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
  expect(isInAgeRange(1966, DEFAULT_AGE_RANGE, 2026)).toBe(true);
  expect([1966, 1980, 1978, null].map((year) => isInAgeRange(year, [18, 46], 2026))).toEqual([
    false,
    true,
    true,
    true,
  ]);
});
