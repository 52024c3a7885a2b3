import { confirmAction } from '../confirm';
import { APP_SCHEME, APP_WEB_URL, BACKEND_URL } from '../settings/settings';
import { canOpenUrl, openUrl } from './openUrl';

const parse = (address: string) => {
  try {
    return new URL(address);
  } catch {
    return null;
  }
};

const hostOf = (address: string) => parse(address)?.hostname.toLowerCase() ?? '';
const productHost = hostOf(APP_WEB_URL).replace(/^www\./, '');
const ownHosts = productHost ? [productHost, `www.${productHost}`] : [];
const backendParent = hostOf(BACKEND_URL).split('.').slice(-2).join('.');

/** Hosts that `isTrustedExternalUrl` accepts, with their subdomains. */
export const ALLOWED_HOSTS = [
  ...ownHosts,
  productHost && `app.${productHost}`,
  'open.spotify.com',
  'youtube.com',
  'www.youtube.com',
  backendParent.includes('.') && !/^[\d.]+$/.test(backendParent) ? backendParent : '',
  'wa.me',
  'maps.google.com',
].filter(Boolean);

const OPENABLE_HOSTS = [
  ...ownHosts,
  'spotify.com',
  'open.spotify.com',
  'youtube.com',
  'www.youtube.com',
  'youtu.be',
  'google.com',
  'maps.google.com',
  'www.google.com',
  'twitter.com',
  'x.com',
];

const isWithin = (host: string, hosts: string[]) =>
  hosts.some((allowed) => host === allowed || host.endsWith(`.${allowed}`));

const startsWithScheme = (address: string, schemes: string[]) =>
  schemes.some((scheme) => address.toLowerCase().startsWith(scheme));

const isWeb = (address: string) => /^https?:/i.test(address);

/** Returns whether a URL opens in this app: its own scheme or its web pages. */
export const isOwnUrl = (address: string) =>
  startsWithScheme(address, [`${APP_SCHEME}:`]) || ownHosts.includes(hostOf(address));

/**
 * Returns whether a URL starts with "//" and leads to another site. Browsers treat "\" like "/" and ignore
 * line breaks.
 */
const isProtocolRelative = (address: string) => /^[/\\]{2}/.test(address.replace(/[\t\r\n]/g, ''));

const DIRECT_SCHEMES = ['tel:', 'mailto:', 'geo:', 'maps:', 'whatsapp:'];

export function isValidUrl(address: string | null | undefined): boolean {
  const text = (address ?? '').trim();
  if (!text) return false;
  if (text.startsWith('/') && !isProtocolRelative(text)) return true;
  if (startsWithScheme(text, [`${APP_SCHEME}:`, ...DIRECT_SCHEMES])) return true;
  return isWeb(parse(isProtocolRelative(text) ? `https:${text}` : text)?.protocol ?? '');
}

export function isTrustedExternalUrl(address: string): boolean {
  const url = parse(address);
  return url !== null && isWeb(url.protocol) && isWithin(url.hostname.toLowerCase(), ALLOWED_HOSTS);
}

const EXTERNAL_LINK_WARNING =
  'To keep your account secure, never enter your password or share sensitive information on unverified external sites.';

const EXTERNAL_SCHEMES = ['https:', 'http:', 'mailto:', 'tel:'];

/** Opens an external link. Asks for confirmation before opening a web page. */
export async function safeOpenExternal(address: unknown): Promise<boolean> {
  if (typeof address !== 'string' || !address.trim()) return false;
  let target = address.trim();
  if (isProtocolRelative(target)) target = `https:${target}`;
  else if (!/^[a-z][a-z\d+.-]*:/i.test(target)) target = `https://${target}`;
  const scheme = parse(target)?.protocol.toLowerCase();
  if (scheme && !EXTERNAL_SCHEMES.includes(scheme)) {
    console.warn(`safeOpenExternal: blocked scheme ${scheme}`);
    return false;
  }
  if (!scheme && !startsWithScheme(target, EXTERNAL_SCHEMES)) return false;
  if (isWeb(target)) {
    const isConfirmed = await confirmAction({
      title: 'Security Warning',
      message: `You are leaving Dav Orozo to visit:\n\n${target}\n\n${EXTERNAL_LINK_WARNING}`,
      action: 'Proceed',
    });
    if (!isConfirmed) return false;
  }
  try {
    await openUrl(target);
    return true;
  } catch (error) {
    console.warn('safeOpenExternal: failed to open', error);
    return false;
  }
}

/** Opens a link in user content: web pages after a warning, calls, emails and maps directly. */
export async function openLink(address: string): Promise<boolean> {
  if (!isValidUrl(address)) return false;
  const target = address.trim();
  if (isWeb(target) || isProtocolRelative(target)) return safeOpenExternal(target);
  try {
    await openUrl(target);
    return true;
  } catch {
    return false;
  }
}

const LISTED_SCHEMES = ['https:', 'http:', 'maps:', 'mailto:', 'tel:'];

/** Opens calls, emails, maps and web pages of well-known hosts, without asking for confirmation. */
export async function openListedURL(address: unknown): Promise<boolean> {
  if (typeof address !== 'string') {
    console.warn('openListedURL: Input url must be a string.');
    return false;
  }
  const url = parse(address);
  const scheme = url?.protocol.toLowerCase();
  if (scheme && !LISTED_SCHEMES.includes(scheme)) {
    console.warn(`openListedURL: Scheme ${scheme} is not allowed.`);
    return false;
  }
  const host = url?.hostname.toLowerCase() ?? '';
  if (scheme && isWeb(scheme) && !isWithin(host, OPENABLE_HOSTS)) {
    console.warn(`openListedURL: Host ${host} is not whitelisted.`);
    return false;
  }
  if (!url && (isWeb(address) || !startsWithScheme(address, LISTED_SCHEMES))) {
    console.warn('openListedURL: Invalid URL format or scheme.');
    return false;
  }
  try {
    if (await canOpenUrl(address)) {
      await openUrl(address);
      return true;
    }
    console.warn('openListedURL: Scheme not supported by device:', address);
  } catch (error) {
    console.warn('openListedURL: Error opening URL:', error);
  }
  return false;
}
