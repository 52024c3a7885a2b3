const LOWEST_MIN_AGE = 13;

/**
 * Returns the minimum age for an account, as set in `.env`: 13 if it is missing, null if it isn't a whole
 * number from 13 to 21.
 */
export function parseMinAge(setting: string | undefined) {
  const age = setting?.trim() ? Number(setting) : LOWEST_MIN_AGE;
  return Number.isInteger(age) && age >= LOWEST_MIN_AGE && age <= 21 ? age : null;
}

/** `npm run live` and `npm start` store it in the database too (`app.settings`). */
export const MIN_AGE = parseMinAge(process.env.EXPO_PUBLIC_MIN_AGE) ?? LOWEST_MIN_AGE;
/** An empty birthday would bypass a minimum age above 13. */
export const IS_BIRTHDAY_REQUIRED = MIN_AGE > LOWEST_MIN_AGE;
