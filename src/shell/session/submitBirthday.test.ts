/*
 * Checks that one under-age birthday blocks later ones for a day, while typos block nothing; the
 * calls share module state, so their order matters.
 */
import { submitBirthday } from './submitBirthday';

const birthday = (year: number) => ['3', '1', String(year)];
const at = (day: number, hour = 12) => new Date(2026, 11, day, hour);
const adult = { birth_date: '1999-01-03', birth_year: 1999 };
const refused = { problem: expect.stringContaining('You must be 13 or older') };

test('refuses all birthdays for a day after one below the minimum age', () => {
  // A typo isn't remembered.
  for (const typo of [birthday(2026), birthday(1899), ['31', '2', '2015'], ['', '', '2015']]) {
    expect(submitBirthday(typo, at(23))).toHaveProperty('problem');
    expect(submitBirthday(birthday(1999), at(23))).toEqual(adult);
  }
  expect(submitBirthday(birthday(2015), at(23))).toHaveProperty('problem');
  expect(submitBirthday(birthday(1999), at(23))).toEqual(refused);
  // At 11:00 the next day 23 hours have passed, so even empty input is refused; at 13:00 it is 25.
  expect(submitBirthday(['', '', ''], at(24, 11))).toEqual(refused);
  expect(submitBirthday(birthday(1999), at(24, 13))).toEqual(adult);
});
