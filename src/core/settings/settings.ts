import buildConfig from '../../../app.json';
import { FREE_RATES_URL, FREE_TILES_URL } from './freeServices';
import { developmentHost, pageOrigin } from './origin';

/** The Expo configuration of this build. */
export const AppBuildConfig = buildConfig.expo;
export const APP_VERSION = AppBuildConfig.version || '1.1.0';
export const APP_SCHEME = AppBuildConfig.scheme;

const LOCAL_HOSTS = /^(https?:\/\/)(localhost|127\.0\.0\.1)(?=[:/]|$)/;

/** Normalizes a URL setting: removes trailing slashes, and resolves paths against the page's origin. */
export function address(value: string | undefined, origin = pageOrigin()) {
  const text = (value ?? '').trim();
  return (text.startsWith('/') ? origin + text : text).replace(/\/+$/, '');
}

/**
 * Replaces localhost in development with the computer that serves the bundle. On a phone, localhost is the
 * phone itself.
 */
export function replaceLocalhost(url: string, host = developmentHost(), development = __DEV__) {
  return development && host ? url.replace(LOCAL_HOSTS, `$1${host}`) : url;
}

const serviceUrl = (value: string | undefined) => replaceLocalhost(address(value));

// Write each variable in full: the bundler replaces `process.env.…` by its name.
export const BACKEND_URL = serviceUrl(process.env.EXPO_PUBLIC_BACKEND_URL);
export const BACKEND_KEY = (process.env.EXPO_PUBLIC_BACKEND_KEY ?? '').trim();
export const APP_WEB_URL = address(process.env.EXPO_PUBLIC_APP_WEB_URL);
/** Base URL of published store pages, followed by their slug; empty if there are none yet. */
export const STORE_PAGES_URL = address(process.env.EXPO_PUBLIC_STORE_PAGES_URL);
/** Base URL of event links with a preview in messengers; empty if links open the app's page directly. */
export const PREVIEWS_URL = address(process.env.EXPO_PUBLIC_PREVIEWS_URL);
export const IMAGE_PROXY_URL = serviceUrl(process.env.EXPO_PUBLIC_IMAGE_PROXY_URL);
export const RATES_URL = serviceUrl(process.env.EXPO_PUBLIC_RATES_URL) || FREE_RATES_URL;
/** Edge function that looks up places and weather for all users (supabase/functions/lookup). */
const LOOKUP_URL = `${BACKEND_URL}/functions/v1/lookup`;
export const GEOCODER_URL = serviceUrl(process.env.EXPO_PUBLIC_GEOCODER_URL) || LOOKUP_URL;
export const WEATHER_URL = serviceUrl(process.env.EXPO_PUBLIC_WEATHER_URL) || LOOKUP_URL;
/** Map website that accepts a search text in the parameter "q". */
export const MAPS_URL = address(process.env.EXPO_PUBLIC_MAPS_URL) || 'https://maps.google.com';
/** Opens a messenger chat by phone number. If empty, an SOS is sent as a text message. */
export const MESSENGER_URL = address(process.env.EXPO_PUBLIC_MESSENGER_URL);
/** Microblog page that accepts a new post in the parameter "text". If empty, invitations don't offer it. */
export const MICROBLOG_URL = address(process.env.EXPO_PUBLIC_MICROBLOG_URL);
/** Booking page of the sister service for lifts. If empty, its lifts are only listed. */
export const TAMSEL_URL = address(process.env.EXPO_PUBLIC_TAMSEL_URL);
/** URL that lists the tiles of the street map (TileJSON). If empty, maps have a plain background. */
export const MAP_TILES_URL = serviceUrl(process.env.EXPO_PUBLIC_MAP_TILES_URL ?? FREE_TILES_URL);
/** Website that opens songs. */
export const MUSIC_URL = address(process.env.EXPO_PUBLIC_MUSIC_URL) || 'https://open.spotify.com';
export const VIDEO_URL = address(process.env.EXPO_PUBLIC_VIDEO_URL) || 'https://www.youtube.com';
export const AFFILIATE_LINKS = (process.env.EXPO_PUBLIC_AFFILIATE_LINKS ?? '').trim();
