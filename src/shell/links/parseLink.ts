import type { EventPart } from '../screens';

/** What a link from outside leads to. A notice also says what of an event it is about. */
export type AppLink =
  | { to: 'event' | 'profile' | 'reel'; id: string; about?: EventPart; username?: undefined }
  | { to: 'profile'; username: string; id?: undefined }
  /** An invitation to make an account; the code says whose. */
  | { to: 'join'; code: string | null };

const KINDS = ['event', 'profile', 'reel'] as const;
const ID = /^[\w-]{1,64}$/;
const UUID = /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/i;
const USERNAME = /^[\w.]{3,24}$/;
const CODE = /^[\da-z]{8}$/i;
/** What ends the sentence that a link was copied with. */
const SENTENCE_END = /[.,;:!?)\]"'’”…]+$/;

export const isLinkId = (id: unknown): id is string => typeof id === 'string' && ID.test(id);

function createLink(to: (typeof KINDS)[number], part: string): AppLink | null {
  const id = part.replace(SENTENCE_END, '');
  if (to === 'profile' && !UUID.test(id)) {
    // People write it as the app shows it, and it may end in a full stop.
    const username = part.replace(/^@|[^\w.]+$/g, '');
    return USERNAME.test(username) ? { to, username } : null;
  }
  return ID.test(id) ? { to, id } : null;
}

/** An address that was cut in the middle of a letter says nothing. */
function decodePart(part: string) {
  try {
    return decodeURIComponent(part);
  } catch (error) {
    console.warn('[DeepLink] failed to parse native link:', error);
    return '';
  }
}

/**
 * Links come as paths ("…/event/<id>", from the app's own scheme or the web origin) and as the app shares
 * them ("…/?event=<id>"). The first kind that is named counts, also when its id is missing.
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

/** Whether a link was meant for an event, a profile or a reel, but its id is cut off or damaged. */
export const isBrokenLink = (link: string) =>
  parseLink(link) === null && /\/(?:event|profile|reel)(?:[/?#]|$)/.test(link.replace(/^\w+:\/\//, '/'));
