import { maskSecrets } from '../text/mask';

/** Parts of field names whose values may identify or locate a user, or contain their texts. */
export const PRIVATE_FIELDS = 'email token password phone lat lon address body caption jwt secret'.split(' ');

/** Returns the fields that may be sent with a report: plain values without personal data. */
export function pickSafeFields(record: unknown, hiddenFragments: string[], maxLength: number) {
  const safeFields: Record<string, string | number | boolean> = {};
  if (!record || typeof record !== 'object' || Array.isArray(record)) return safeFields;
  for (const [key, value] of Object.entries(record)) {
    const name = key.toLowerCase();
    if (hiddenFragments.some((fragment) => name.includes(fragment))) continue;
    if (typeof value === 'string') safeFields[key] = maskSecrets(value).slice(0, maxLength);
    else if (typeof value === 'number' || typeof value === 'boolean') safeFields[key] = value;
  }
  return safeFields;
}
