import { isOwnUrl, isValidUrl } from './links';
import { normalizeUrl } from './normalizeUrl';

const PAGE_URL = /^https?:\/\/[^\s@/?#]+\.[a-z]{2,}([:/?#]|$)/i;

/** Returns what is wrong with a typed link; null if it is empty or valid. */
export function linkProblem(input: string) {
  const address = normalizeUrl(input);
  const isPage = PAGE_URL.test(address) || isOwnUrl(address); // in development the app has no domain
  return !address || (/^https?:/i.test(address) ? isPage : isValidUrl(address))
    ? null
    : // Shorten the text: a pasted invitation would cover the form.
      `“${input.trim().replace(/^(.{40}).{9,}/su, '$1…')}” is no link to a page. Phone numbers and emails have fields of their own.`;
}
