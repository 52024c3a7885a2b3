import buildConfig from '../../../app.json';
import { FREE_RATES, FREE_TILES } from './freeServices';
import { developmentHost, pageOrigin } from './origin';

/** The record from which the packages of the app are made. */
export const AppBuildConfig = buildConfig.expo;
export const APP_VERSION = AppBuildConfig.version || '1.1.0';
export const APP_SCHEME = AppBuildConfig.scheme;

const LOCAL_HOSTS = /^(https?:\/\/)(localhost|127\.0\.0\.1)(?=[:/]|$)/;

/**
 * A setting that holds an address, without trailing "/". One that begins with "/" lies on the
 * page's own origin.
 */
export function address(value: string | undefined, origin = pageOrigin()) {
  const text = (value ?? '').trim();
  return (text.startsWith('/') ? origin + text : text).replace(/\/+$/, '');
}

/** A phone in development reaches the backend of the computer it loaded the app from, not its own localhost. */
export function replaceLocalhost(url: string, host = developmentHost(), development = __DEV__) {
  return development && host ? url.replace(LOCAL_HOSTS, `$1${host}`) : url;
}

const serviceUrl = (value: string | undefined) => replaceLocalhost(address(value));

// Each name stands in full: the bundler puts the values in by name.
export const BACKEND_URL = serviceUrl(process.env.EXPO_PUBLIC_BACKEND_URL);
export const BACKEND_KEY = (process.env.EXPO_PUBLIC_BACKEND_KEY ?? '').trim();
export const APP_WEB_URL = address(process.env.EXPO_PUBLIC_APP_WEB_URL);
/** Where published store pages are served, by their slugs; empty = they aren't yet. */
export const STORE_PAGES_URL = address(process.env.EXPO_PUBLIC_STORE_PAGES_URL);
/** Where shared events have an address that messengers can show; empty = they lead straight to the app's page. */
export const PREVIEWS_URL = address(process.env.EXPO_PUBLIC_PREVIEWS_URL);
export const IMAGE_PROXY_URL = serviceUrl(process.env.EXPO_PUBLIC_IMAGE_PROXY_URL);
export const RATES_URL = serviceUrl(process.env.EXPO_PUBLIC_RATES_URL) || FREE_RATES;
/** Finds places and weather for all users together (supabase/functions/lookup). */
const LOOKUP_URL = `${BACKEND_URL}/functions/v1/lookup`;
export const GEOCODER_URL = serviceUrl(process.env.EXPO_PUBLIC_GEOCODER_URL) || LOOKUP_URL;
export const WEATHER_URL = serviceUrl(process.env.EXPO_PUBLIC_WEATHER_URL) || LOOKUP_URL;
/** A page that finds a place by the words in its parameter "q". */
export const MAPS_URL = address(process.env.EXPO_PUBLIC_MAPS_URL) || 'https://maps.google.com';
/** Where a messenger opens a chat by phone number; empty = an SOS is a text message. */
export const MESSENGER_URL = address(process.env.EXPO_PUBLIC_MESSENGER_URL);
/** Where a microblog takes a new post, in its parameter "text"; empty = invitations go other ways. */
export const MICROBLOG_URL = address(process.env.EXPO_PUBLIC_MICROBLOG_URL);
/** Where the sibling service's lifts are booked; empty = they are listed alone. */
export const TAMSEL_URL = address(process.env.EXPO_PUBLIC_TAMSEL_URL);
/** Describes the tiles of the streets on maps; empty = maps draw their own plain ground. */
export const MAP_TILES_URL = serviceUrl(process.env.EXPO_PUBLIC_MAP_TILES_URL ?? FREE_TILES);
/** Where songs open. */
export const MUSIC_URL = address(process.env.EXPO_PUBLIC_MUSIC_URL) || 'https://open.spotify.com';
export const VIDEO_URL = address(process.env.EXPO_PUBLIC_VIDEO_URL) || 'https://www.youtube.com';
export const AFFILIATE_LINKS = (process.env.EXPO_PUBLIC_AFFILIATE_LINKS ?? '').trim();
