import { askAsCaller, json, serve, setting, signedInUser } from '../_shared/platform.ts';

/** What the catalogue tells of a track, as far as it is used. */
interface Found {
  id: string;
  name: string;
  artists?: { name: string }[];
  album?: { name?: string; images?: { url: string }[] };
  duration_ms?: number;
  external_urls?: { spotify?: string };
  preview_url?: string | null;
  explicit?: boolean;
}

const MOST = 50;
const LONGEST = 200;
/** A token that is about to run out would do so on its way. */
const EARLY_MS = 30_000;
const HOUR_S = 3600;

let token = { text: '', until: 0 };

/** The catalogue's token serves everybody, and never leaves the server. */
async function currentToken() {
  if (Date.now() < token.until - EARLY_MS) return token.text;
  const answer = await fetch(setting('MUSIC_TOKEN_URL'), {
    method: 'POST',
    headers: {
      authorization: `Basic ${btoa(`${setting('MUSIC_CLIENT_ID')}:${setting('MUSIC_CLIENT_SECRET')}`)}`,
      'content-type': 'application/x-www-form-urlencoded',
    },
    body: 'grant_type=client_credentials',
  });
  const given = answer.ok ? ((await answer.json()) as { access_token?: string; expires_in?: number }) : {};
  if (!given.access_token) throw new Error(`The music catalogue gave no token: ${answer.status}`);
  token = { text: given.access_token, until: Date.now() + (given.expires_in || HOUR_S) * 1000 };
  return token.text;
}

const trackOf = ({ id, name, artists, album, ...found }: Found) => ({
  id,
  title: name,
  artist: (artists ?? []).map((artist) => artist.name).join(', '),
  thumbnail: (album?.images?.[1] ?? album?.images?.[0])?.url ?? null,
  duration_ms: found.duration_ms ?? 0,
  externalUrl: found.external_urls?.spotify ?? null,
  previewUrl: found.preview_url ?? null,
  albumName: album?.name ?? '',
  explicit: found.explicit ?? false,
});

/** Takes the words that somebody looks for, and answers the tracks. */
serve(async (request) => {
  if (!(await signedInUser(request))) return json({ error: 'Sign in first' }, 401);
  const needed = ['MUSIC_CLIENT_ID', 'MUSIC_CLIENT_SECRET', 'MUSIC_TOKEN_URL', 'MUSIC_SEARCH_URL'];
  if (!needed.every(setting)) return json({ error: 'Music search is not set up' }, 503);
  const { query, limit } = (await request.json().catch(() => ({}))) as { query?: unknown; limit?: unknown };
  const words = typeof query === 'string' ? query.trim().slice(0, LONGEST) : '';
  if (!words) return json({ error: 'Say what to look for' }, 400);
  if (!(await askAsCaller(request, 'count_music_search', {})))
    return json({ error: 'Too many searches, wait a minute' }, 429);
  const most = Math.min(MOST, Math.max(1, Math.floor(Number(limit)) || 10));
  const search = new URLSearchParams({ q: words, type: 'track', limit: String(most), market: 'ZA' });
  const answer = await fetch(`${setting('MUSIC_SEARCH_URL')}?${search}`, {
    headers: { authorization: `Bearer ${await currentToken()}` },
  });
  // Taken back before its time: the next search gets another one.
  if (answer.status === 401) token = { text: '', until: 0 };
  if (!answer.ok) return json({ error: `The music catalogue answered ${answer.status}` }, 502);
  const { tracks } = (await answer.json()) as { tracks?: { items?: Found[] } };
  return json({ tracks: (tracks?.items ?? []).map(trackOf) });
});
