const DANGEROUS_MARKUP: RegExp[] = [
  /<script\b[^>]*>[\s\S]*?<\/script\s*>/gi,
  /<\s*svg[^>]*>[\s\S]*?<\/svg\s*>/gi,
  /<\s*img[^>]+>/gi,
  /javascript\s*:/gi,
  /vbscript\s*:/gi,
  /data\s*:\s*text\/html/gi,
];

const TAG = /<\s*\/?[a-z][^>]*>?/gi;
const EVENT_HANDLER_ATTRIBUTE = /\bon\w+\s*=\s*(?:"[^"]*"|'[^']*'|[^"'\s>]+)/gi;

/** Removes scripts, images and event handlers from user text. Ordinary words such as "money=500" stay. */
export function sanitizeContent(text: string | null | undefined): string {
  let clean = String(text ?? '');
  for (let before = ''; before !== clean; ) {
    before = clean;
    clean = clean.replace(TAG, (tag) => tag.replace(EVENT_HANDLER_ATTRIBUTE, ''));
    for (const pattern of DANGEROUS_MARKUP) clean = clean.replace(pattern, '');
  }
  return clean;
}

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value);

const DANGEROUS_KEYS = ['__proto__', 'constructor', 'prototype'];

export function sanitizePayload<T>(record: T): T {
  if (!record || typeof record !== 'object' || Array.isArray(record)) return record;
  return Object.fromEntries(
    Object.entries(record)
      .filter(([key]) => !DANGEROUS_KEYS.includes(key))
      .map(([key, value]) => [key, sanitizePayload(value)]),
  ) as T;
}

const SENSITIVE_KEYS =
  'password passwd token secret key apikey api_key auth credential email phone ssn card cvv pin refresh access bearer oauth jwt'.split(
    ' ',
  );

export const redactObject = (record: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(record).map(([key, value]) => [
      key,
      SENSITIVE_KEYS.some((fragment) => key.toLowerCase().includes(fragment)) ? '[REDACTED]' : value,
    ]),
  );

export function maskEmail(address: string): string {
  const at = address.lastIndexOf('@');
  if (at < 0) return address;
  return `${at <= 2 ? '*' : `${address.slice(0, 2)}***`}${address.slice(at)}`;
}

export const obfuscateIdentity = <T extends Record<string, unknown>>(record: T): T =>
  record && 'user_agent' in record ? { ...record, user_agent: 'DezozuDadu/android' } : record;

/**
 * Returns a score from 0 to 1, based on capital letters, repeated characters, exclamation marks and links.
 */
export function spamScore(text: string): number {
  if (!text) return 0;
  let score = /(.)\1{6}/su.test(text) ? 4 : 0;
  // Emojis have no upper and lower case.
  if (text.length > 10 && text === text.toUpperCase() && text !== text.toLowerCase()) score += 2;
  if ((text.match(/[!?]{3,}/g) ?? []).length > 1) score += 2;
  if ((text.match(/https?:\/\//gi) ?? []).length > 3) score += 5;
  return Math.min(10, score) / 10;
}

/** A link, or nine digits as in a phone number. */
const LINK_OR_PHONE = /https?:|www\.|(?:\d[\s-]?){9}/i;

/**
 * Returns whether a text is spam. "HAPPY NEW YEAR!!!!!!!" isn't: the text must also contain a link or a phone
 * number.
 */
export const isSpam = (text: string, threshold = 0.6) =>
  spamScore(text) >= threshold && LINK_OR_PHONE.test(text);
