import { isOwnAddress, isValidUrl } from './links';
import { webAddress } from './webAddress';

const PAGE = /^https?:\/\/[^\s@/?#]+\.[a-z]{2,}([:/?#]|$)/i;

/** What is wrong with a typed link; null when it is empty or leads somewhere. */
export function linkFault(typed: string) {
  const address = webAddress(typed);
  const isPage = PAGE.test(address) || isOwnAddress(address); // in development the app has no domain
  return !address || (/^https?:/i.test(address) ? isPage : isValidUrl(address))
    ? null
    : // A whole invitation would cover the form.
      `“${typed.trim().replace(/^(.{40}).{9,}/su, '$1…')}” is no link to a page. Phone numbers and emails have fields of their own.`;
}
