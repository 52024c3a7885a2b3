import { MIN_AGE } from '../../core/settings/minAge';
import { storage } from '../../core/store/storage';
import { DAY_MS } from '../../core/time/time';
import { parseBirthday, parseSignUpBirthday } from './accountRules';

const STORAGE_KEY = 'zuzez_age_refused_at';
/** A lower age is a typo, such as this year instead of the year of birth. */
const MIN_CHILD_AGE = 4;

let refusedAt = 0;
void storage.get(STORAGE_KEY).then((time) => {
  refusedAt ||= Number(time);
});

/**
 * Parses a birthday that the user submits. After one below the minimum age, this device refuses all others
 * for a day: a child would otherwise just enter an earlier year.
 */
export function submitBirthday(
  input: string[],
  now: Date,
  isRequired?: boolean,
): ReturnType<typeof parseSignUpBirthday> {
  if (Math.abs(Number(now) - refusedAt) < DAY_MS)
    return {
      problem: `You must be ${MIN_AGE} or older to use Dav Orozo. If you mistyped your birthday, try again tomorrow.`,
    };
  const birthday = parseSignUpBirthday(input, now, isRequired);
  if ('problem' in birthday && 'birth_date' in parseBirthday(input, now, MIN_CHILD_AGE)) {
    refusedAt = Number(now);
    void storage.set(STORAGE_KEY, String(refusedAt));
  }
  return birthday;
}
