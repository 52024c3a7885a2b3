/*
 * Searches the music catalogue on behalf of signed-in users and returns tracks in the app's own
 * shape. A request passes the sign-in, configuration, input and quota checks in turn before the
 * catalogue is contacted. The access token is kept in module state and reused by later requests
 * until it is close to expiry, or until the catalogue rejects it with a 401.
 */
import { callRpcAsUser, envVar, fetchSignedInUser, jsonResponse, serve } from '../_shared/platform.ts';

/** A track in the catalogue's response, with the fields used here. */
interface CatalogueTrack {
  id: string;
  name: string;
  artists?: { name: string }[];
  album?: { name?: string; images?: { url: string }[] };
  duration_ms?: number;
  external_urls?: { spotify?: string };
  preview_url?: string | null;
  explicit?: boolean;
}

const MAX_TRACKS = 50;
const MAX_QUERY_LENGTH = 200;
/** Renew the token early, so that it can't expire during a request. */
const EXPIRY_MARGIN_MS = 30_000;
const DEFAULT_LIFETIME_S = 3600;

/**
 * An expiry of 0 marks the token as absent, so the next call fetches one.
 */
let cachedToken = { text: '', until: 0 };

/** Returns the access token for the catalogue. All users share it, and it never leaves the server. */
async function getAccessToken() {
  // A token that lasts 3600 seconds is reused for 3570.
  if (Date.now() < cachedToken.until - EXPIRY_MARGIN_MS) return cachedToken.text;
  const response = await fetch(envVar('MUSIC_TOKEN_URL'), {
    method: 'POST',
    headers: {
      authorization: `Basic ${btoa(`${envVar('MUSIC_CLIENT_ID')}:${envVar('MUSIC_CLIENT_SECRET')}`)}`,
      'content-type': 'application/x-www-form-urlencoded',
    },
    body: 'grant_type=client_credentials',
  });
  const data = response.ok ? ((await response.json()) as { access_token?: string; expires_in?: number }) : {};
  // Covers both a refused request and a successful response that lacks a token. The cached value
  // isn't changed in either case.
  if (!data.access_token) throw new Error(`The music catalogue gave no token: ${response.status}`);
  cachedToken = {
    text: data.access_token,
    until: Date.now() + (data.expires_in || DEFAULT_LIFETIME_S) * 1000,
  };
  return cachedToken.text;
}

/**
 * Prefers the second picture in the list and falls back to the first. Missing fields become null,
 * 0, false or an empty string, so the app gets the same keys for each track.
 */
const trackOf = ({ id, name, artists, album, ...track }: CatalogueTrack) => ({
  id,
  title: name,
  artist: (artists ?? []).map((artist) => artist.name).join(', '),
  thumbnail: (album?.images?.[1] ?? album?.images?.[0])?.url ?? null,
  duration_ms: track.duration_ms ?? 0,
  externalUrl: track.external_urls?.spotify ?? null,
  previewUrl: track.preview_url ?? null,
  albumName: album?.name ?? '',
  explicit: track.explicit ?? false,
});

/** Searches the music catalogue and returns the matching tracks. */
serve(async (request) => {
  if (!(await fetchSignedInUser(request))) return jsonResponse({ error: 'Sign in first' }, 401);
  const needed = ['MUSIC_CLIENT_ID', 'MUSIC_CLIENT_SECRET', 'MUSIC_TOKEN_URL', 'MUSIC_SEARCH_URL'];
  if (!needed.every(envVar)) return jsonResponse({ error: 'Music search is not set up' }, 503);
  const { query, limit } = (await request.json().catch(() => ({}))) as { query?: unknown; limit?: unknown };
  const searchText = typeof query === 'string' ? query.trim().slice(0, MAX_QUERY_LENGTH) : '';
  if (!searchText) return jsonResponse({ error: 'Say what to look for' }, 400);
  // Comes after the input checks, so a blank query doesn't use up the user's quota.
  if (!(await callRpcAsUser(request, 'count_music_search', {})))
    return jsonResponse({ error: 'Too many searches, wait a minute' }, 429);
  // Keeps the limit between 1 and 50: 500 becomes 50, -5 becomes 1 and 2.9 becomes 2. Zero, a
  // missing value or text that isn't a number becomes 10.
  const resultLimit = Math.min(MAX_TRACKS, Math.max(1, Math.floor(Number(limit)) || 10));
  const search = new URLSearchParams({
    q: searchText,
    type: 'track',
    limit: String(resultLimit),
    market: 'ZA',
  });
  const response = await fetch(`${envVar('MUSIC_SEARCH_URL')}?${search}`, {
    headers: { authorization: `Bearer ${await getAccessToken()}` },
  });
  // The catalogue revoked the token early: request a new one on the next search.
  if (response.status === 401) cachedToken = { text: '', until: 0 };
  if (!response.ok) return jsonResponse({ error: `The music catalogue answered ${response.status}` }, 502);
  const { tracks } = (await response.json()) as { tracks?: { items?: CatalogueTrack[] } };
  return jsonResponse({ tracks: (tracks?.items ?? []).map(trackOf) });
});
