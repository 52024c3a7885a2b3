import type { TargetSection } from '../screens';

/** Target of an external link. Notifications also name a section of the event page. */
export type AppLink =
  | { to: 'event' | 'profile' | 'reel'; id: string; targetSection?: TargetSection; username?: undefined }
  | { to: 'profile'; username: string; id?: undefined }
  /** An invitation to sign up. The code identifies the sender. */
  | { to: 'join'; code: string | null };

const KINDS = ['event', 'profile', 'reel'] as const;
const ID = /^[\w-]{1,64}$/;
const UUID = /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/i;
const USERNAME = /^[\w.]{3,24}$/;
const CODE = /^[\da-z]{8}$/i;
/** Punctuation that was copied together with the link. */
const SENTENCE_END = /[.,;:!?)\]"'’”…]+$/;

export const isLinkId = (id: unknown): id is string => typeof id === 'string' && ID.test(id);

function createLink(to: (typeof KINDS)[number], part: string): AppLink | null {
  const id = part.replace(SENTENCE_END, '');
  if (to === 'profile' && !UUID.test(id)) {
    // Users may type "@name", followed by a full stop.
    const username = part.replace(/^@|[^\w.]+$/g, '');
    return USERNAME.test(username) ? { to, username } : null;
  }
  return ID.test(id) ? { to, id } : null;
}

/** Decodes a part of a URL. Returns an empty string if its encoding is damaged. */
function decodePart(part: string) {
  try {
    return decodeURIComponent(part);
  } catch (error) {
    console.warn('[DeepLink] failed to parse native link:', error);
    return '';
  }
}

/**
 * Parses links with a path ("…/event/<id>", from the app's own scheme or the web) or with a parameter
 * ("…/?event=<id>"). The first match counts, even if its id is missing.
 */
export function parseLink(link: string | null | undefined): AppLink | null {
  const pathAndQuery = (link ?? '').replace(/^.*?:\/\//, '').split('#')[0];
  const [path, query = ''] = pathAndQuery.split(/\?(.*)/s);
  const parts = path.split('/');
  for (const kind of KINDS) {
    const at = parts.indexOf(kind);
    if (at >= 0 && at < parts.length - 1) return createLink(kind, decodePart(parts[at + 1]));
  }
  const params = new URLSearchParams(query);
  for (const kind of ['event', 'reel'] as const) {
    if (params.has(kind)) return createLink(kind, params.get(kind)!);
  }
  if (/(^|\/)join\/?$/.test(path)) {
    const code = (params.get('ref') ?? '').replace(SENTENCE_END, '');
    return { to: 'join', code: CODE.test(code) ? code : null };
  }
  return null;
}

/** Returns whether a link refers to an event, a profile or a reel, but has a damaged id. */
export const isBrokenLink = (link: string) =>
  parseLink(link) === null && /\/(?:event|profile|reel)(?:[/?#]|$)/.test(link.replace(/^\w+:\/\//, '/'));
