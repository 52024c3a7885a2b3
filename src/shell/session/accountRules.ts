import { IS_BIRTHDAY_REQUIRED, MIN_AGE } from '../../core/settings/minAge';
import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import { fromDeviceDate } from '../../core/time/time';

/** Removes a leading "@", which users may type, but which isn't part of the username. */
export const normalizeUsername = (input: string) => input.trim().replace(/^@/, '');

export const isValidUsername = (input: string) => /^[A-Za-z0-9_.]{3,24}$/.test(normalizeUsername(input));
export const isValidEmail = (input: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(input.trim());
export const isValidPassword = (input: string) => input.length >= 6;

export const USERNAME_RULE = 'Username must be 3–24 characters — letters, numbers, dots or underscores.';
const EMAIL_RULE = 'Please enter a valid email address.';
const PASSWORD_RULE = 'Password must be at least 6 characters.';

interface Account {
  username: string;
  email: string;
  password: string;
}

const isIncomplete = ({ username, email, password }: Account) =>
  !normalizeUsername(username) || !email.trim() || !password.trim();

/** Returns what is wrong in the first step of the sign-up, or null. */
export function accountProblem(account: Account) {
  if (isIncomplete(account)) return 'Username, email and password are required.';
  if (!isValidUsername(account.username)) return USERNAME_RULE;
  if (!isValidEmail(account.email)) return EMAIL_RULE;
  return isValidPassword(account.password) ? null : PASSWORD_RULE;
}

/** Returns what is wrong with the texts of the second step, or null. */
export function profileProblem({ name, city }: { name: string; city: string }) {
  const excess = excessLengthText(name, MAX_LENGTHS['profiles.display_name']);
  if (excess) return `Your name is ${excess}.`;
  const cityExcess = excessLengthText(city, MAX_LENGTHS['profiles.city']);
  return cityExcess ? `The city is ${cityExcess}.` : null;
}

export function signInProblem({ email, password }: Omit<Account, 'username'>) {
  if (!email.trim() || !password.trim()) return 'Please enter your email and password.';
  return isValidEmail(email) ? null : EMAIL_RULE;
}

/** Must match the month in `public/terms.html`. Each account stores the version that was accepted. */
export const TERMS_VERSION = '2026-12';

const MIN_BIRTH_YEAR = 1920;

export interface Birthday {
  birth_date: string | null;
  birth_year: number | null;
}

/** Parses a birthday typed as day, month and year, or returns the problem. */
export function parseBirthday(
  input: string[],
  today: Date,
  minAge = MIN_AGE,
): Birthday | { problem: string } {
  if (input.every((part) => !part.trim())) return { birth_date: null, birth_year: null };
  if (!input.every((part) => /^\d+$/.test(part.trim())))
    return { problem: 'Please enter your full birthday (day, month and year).' };
  const [day, month, year] = input.map(Number);
  const thisYear = today.getFullYear();
  if (year < MIN_BIRTH_YEAR || year > thisYear - minAge || month < 1 || month > 12 || day < 1 || day > 31)
    return { problem: `Please enter a valid birthday (you must be ${minAge} or older).` };
  const date = new Date(year, month - 1, day);
  if (date.getMonth() !== month - 1) return { problem: 'That birthday isn’t a real date — please check it.' };
  if (date > new Date(thisYear - minAge, today.getMonth(), today.getDate()))
    return { problem: `You must be ${minAge} or older to use Dav Orozo.` };
  return { birth_date: fromDeviceDate(date), birth_year: year };
}

/** Parses the birthday in the sign-up, where the minimum age may require one. */
export function parseSignUpBirthday(input: string[], today: Date, isRequired = IS_BIRTHDAY_REQUIRED) {
  const birthday = parseBirthday(input, today);
  return isRequired && 'birth_date' in birthday && !birthday.birth_date
    ? { problem: `Please enter your birthday. You must be ${MIN_AGE} or older to use Dav Orozo.` }
    : birthday;
}
