import { instantAt, localDay } from '../../core/time/time';

interface AgeFields {
  birth_date?: string | Date | null;
  age?: number | string | null;
  birth_year?: number | string | null;
}

function parseDate(value: string | Date) {
  if (value instanceof Date) return value;
  return /^\d{4}-\d\d-\d\d$/.test(value) ? instantAt(value) : new Date(value);
}

/** Returns the age in years; null if the date is missing or implausible. */
export function computeAge(birthDate: string | Date | null | undefined, now: Date): number | null {
  const born = birthDate ? parseDate(birthDate) : null;
  if (!born || Number.isNaN(born.getTime())) return null;
  const [birthday, today] = [localDay(born), localDay(now)];
  const isBefore = today.slice(5) < birthday.slice(5);
  const years = Number(today.slice(0, 4)) - Number(birthday.slice(0, 4)) - (isBefore ? 1 : 0);
  return years >= 0 && years < 130 ? years : null;
}

/** Returns the age from the birth date, the stated age or the birth year, in this order. */
export function profileAge(profile: AgeFields | null | undefined, now: Date): number | null {
  if (!profile) return null;
  const exact = computeAge(profile.birth_date, now);
  if (exact !== null) return exact;
  const { age } = profile;
  if (typeof age === 'number' && age > 0 && age < 130) return age;
  const year = Number(profile.birth_year);
  return year > 1900 && year <= now.getFullYear() ? now.getFullYear() - year : null;
}

/**
 * Returns whether the user is under 18. Minors are hidden from strangers by the backend. With only a birth
 * year, the user may turn 18 as late as 31 December.
 */
export function isMinor(profile: AgeFields | null | undefined, now: Date) {
  const exactAge = profileAge({ ...profile, birth_year: null }, now);
  const thisYear = profileAge(profile, now);
  return exactAge === null ? thisYear !== null && thisYear <= 18 : exactAge < 18;
}

/** Second half of a sentence that begins with "Without it" or "Without your birthday". */
export const NO_BIRTHDAY_EFFECT = "strangers can't find you, and only people you follow can write to you.";

/** Shown to users under 18. */
export const UNDER_18_EFFECT =
  'Until you turn 18, friends find you by your whole username, and only people you follow can write to you.';

/** Returns whether a refusal is caused by a missing or wrong birthday (`app.birthday_hint`). */
export const isBirthdayRefusal = (refusal: string) => /add your birthday on your profile/i.test(refusal);

/**
 * Returns why minors and users without an age can't book, post or take jobs, as the database words it; null
 * for adults.
 */
export function servicesAgeRefusal(profile: AgeFields | null | undefined, now: Date) {
  if (!profile) return null;
  const isUnknown = profileAge(profile, now) === null;
  if (!isUnknown && !isMinor(profile, now)) return null;
  const reason = isUnknown ? 'first' : 'if this is a mistake';
  const hint = profile.birth_date ? '' : ` Add your birthday on your profile ${reason}.`;
  return `Services and gigs are for people of 18 and over.${hint}`;
}

export interface EventAgeCheck {
  allowed: boolean;
  /** 0 if the event is open to all ages. */
  requiredAge: number;
  userAge: number | null;
  unknownAge?: true;
  /** Message for a rejected user. */
  reason?: string | null;
}

/** Checks the user's age against the event's limit. An unknown age is allowed and flagged as `unknownAge`. */
export function checkEventAge(
  profile: AgeFields | null | undefined,
  event: { age_restriction?: number | string | null } | null | undefined,
  now: Date,
): EventAgeCheck {
  const requiredAge = Math.max(0, Number(event?.age_restriction) || 0);
  const userAge = profileAge(profile, now);
  if (!requiredAge) return { allowed: true, requiredAge, userAge };
  if (userAge === null) return { allowed: true, requiredAge, userAge, unknownAge: true };
  const allowed = userAge >= requiredAge;
  const reason = allowed
    ? null
    : `This Yolv is ${requiredAge}+. Add your birthday on your profile if this is a mistake.`;
  return { allowed, requiredAge, userAge, reason };
}
