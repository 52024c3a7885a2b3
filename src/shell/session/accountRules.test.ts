import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseMinAge } from '../../core/settings/minAge';
import {
  accountProblem,
  normalizeUsername,
  parseBirthday,
  parseSignUpBirthday,
  profileProblem,
  signInProblem,
  TERMS_VERSION,
} from './accountRules';

const good = { username: 'lebo.m', email: 'lebo@example.com', password: 'secret' };
const REQUIRED = 'Username, email and password are required.';
const USERNAME = 'Username must be 3–24 characters — letters, numbers, dots or underscores.';
const EMAIL = 'Please enter a valid email address.';
const PASSWORD = 'Password must be at least 6 characters.';

test.each<[string, Partial<typeof good>, string | null]>([
  ['valid input', {}, null],
  ['an @ in front of the username', { username: ' @lebo ' }, null],
  ['the longest username', { username: 'a'.repeat(24) }, null],
  ['an @ alone', { username: '@' }, REQUIRED],
  ['a blank password', { password: '       ' }, REQUIRED],
  ['a username of two letters', { username: 'le' }, USERNAME],
  ['a username of 25 letters', { username: 'a'.repeat(25) }, USERNAME],
  ['a hyphen in the username', { username: 'le-bo' }, USERNAME],
  ['a space in the username', { username: 'le bo' }, USERNAME],
  ['two @ before the username', { username: '@@lebo' }, USERNAME],
  ['username error before email error', { username: 'le', email: 'x' }, USERNAME],
  ['no dot in the domain', { email: 'lebo@example' }, EMAIL],
  ['two @ in the address', { email: 'lebo@home@example.com' }, EMAIL],
  ['a space in the address', { email: 'le bo@example.com' }, EMAIL],
  ['spaces around the address', { email: ' lebo@mail.example.com ' }, null],
  ['email error before password error', { email: 'x', password: 'short' }, EMAIL],
  ['a password of five characters', { password: 'short' }, PASSWORD],
  ['a password with spaces', { password: ' four ' }, null],
])('accountProblem: %s', (_, changes, problem) =>
  expect(accountProblem({ ...good, ...changes })).toBe(problem),
);

test.each([
  ['Lebo', 'Durban', null],
  ['L'.repeat(61), 'Durban', 'Your name is 1 letter too long, at most 60.'],
  ['Lebo', 'D'.repeat(90), 'The city is 10 letters too long, at most 80.'],
])('profileProblem for "%s" in "%s"', (name, city, problem) =>
  expect(profileProblem({ name, city })).toBe(problem),
);

test.each([
  ['', 'secret', 'Please enter your email and password.'],
  ['lebo', 'secret', EMAIL],
  ['lebo@example.com', 'x', null],
])('signInProblem for "%s" and "%s"', (email, password, problem) =>
  expect(signInProblem({ email, password })).toBe(problem),
);

test('normalizeUsername removes only one leading @', () =>
  expect([' @lebo', 'lebo@x', '@@lebo'].map(normalizeUsername)).toEqual(['lebo', 'lebo@x', '@lebo']));

const INVALID = 'Please enter a valid birthday (you must be 13 or older).';
const UNREAL = 'That birthday isn’t a real date — please check it.';
const YOUNG = 'You must be 13 or older to use Dav Orozo.';

test.each([
  ['', '', '', { birth_date: null, birth_year: null }],
  ['', '', '1999', { problem: 'Please enter your full birthday (day, month and year).' }],
  ['3', '1', '1999', { birth_date: '1999-01-03', birth_year: 1999 }],
  ['29', '2', '2004', { birth_date: '2004-02-29', birth_year: 2004 }],
  ['29', '2', '2003', { problem: UNREAL }],
  ['31', '4', '1999', { problem: UNREAL }],
  ['0', '4', '1999', { problem: INVALID }],
  ['1', '13', '1999', { problem: INVALID }],
  ['1', '1', '1919', { problem: INVALID }],
  ['1', '1', '2014', { problem: INVALID }],
  ['23', '12', '2013', { birth_date: '2013-12-23', birth_year: 2013 }],
  ['24', '12', '2013', { problem: YOUNG }],
])('parseBirthday for %s/%s/%s on 23 December 2026', (day, month, year, expected) =>
  expect(parseBirthday([day, month, year], new Date(2026, 11, 23, 18))).toEqual(expected),
);

test('applies a minimum age of 18 and requires the birthday', () => {
  const today = new Date(2026, 11, 23);
  expect(parseBirthday(['23', '12', '2008'], today, 18)).toEqual({
    birth_date: '2008-12-23',
    birth_year: 2008,
  });
  expect(parseBirthday(['24', '12', '2008'], today, 18)).toEqual({
    problem: 'You must be 18 or older to use Dav Orozo.',
  });
  expect(parseSignUpBirthday(['', '', ''], today, true)).toEqual({
    problem: expect.stringMatching(/^Please enter your birthday/),
  });
  expect(parseSignUpBirthday(['', '', ''], today, false)).toEqual({ birth_date: null, birth_year: null });
});

test.each([undefined, '', '13', ' 18 '])('accepts "%s" as minimum age', (setting) =>
  expect(parseMinAge(setting)).toBe(Number(setting) || 13),
);
test.each(['12', '22', '16.5', 'eighteen'])('rejects "%s" as minimum age', (setting) =>
  expect(parseMinAge(setting)).toBeNull(),
);

test('stores the version of the terms shown on the website', () => {
  const page = readFileSync(join(__dirname, '../../../public/terms.html'), 'utf8');
  const month = new Date(`${TERMS_VERSION}-15`).toLocaleDateString('en-ZA', {
    month: 'long',
    year: 'numeric',
  });
  expect(page).toContain(month);
});
