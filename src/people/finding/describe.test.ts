import { ANY_AGE, isOfAge } from '../directory/traits';
import { type Described, type Description, fits, hasName } from './describe';

test.each<[string, Described, Description, boolean]>([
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
])('described: %s', (_, person, description, expected) => expect(fits(person, description)).toBe(expected));

test('a name is found in username and display name, with or without its sign', () => {
  const naledi = { username: 'Naledi.m', display_name: 'Queen N' };
  expect(['@naledi', ' queen ', '', 'thabo'].map((text) => hasName(naledi, text))).toEqual([
    true,
    true,
    true,
    false,
  ]);
  expect(hasName({ display_name: 'André O’Brien' }, "andre o'b")).toBe(true);
});

test('ages narrow once they were moved, and a rounded year of birth loses nobody', () => {
  expect(isOfAge(1966, ANY_AGE, 2026)).toBe(true);
  expect([1966, 1980, 1978, null].map((year) => isOfAge(year, [18, 46], 2026))).toEqual([
    false,
    true,
    true,
    true,
  ]);
});
