const MASKS: [RegExp, string][] = [
  [/[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}/g, '[EMAIL]'],
  [/eyJ[A-Za-z0-9._-]{20,}/g, '[JWT]'],
  [/sb-[A-Za-z0-9-]{20,}/g, '[TOKEN]'],
  [/[ps]k_live_[A-Za-z0-9]{20,}/g, '[KEY]'],
];

/** Masks email addresses, session tokens and payment keys in text that is logged or sent. */
export const maskSecrets = (text: string) =>
  MASKS.reduce((masked, [pattern, name]) => masked.replace(pattern, name), text);

/** Returns the message of an error value of any type. */
export function messageOf(error: unknown): string {
  if (!error) return 'unknown';
  if (typeof error !== 'object') return String(error);
  const { message, error_description, code } = error as Record<string, unknown>;
  return String(message ?? error_description ?? code ?? error);
}
