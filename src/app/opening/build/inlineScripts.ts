import { LOCATION_KEY } from '../../../core/geo';
import { UTC_OFFSET_MS } from '../../../core/time/time';
import {
  AGE_LIMITED_PATH,
  eventPath,
  firstEventsPath,
  TRENDING_BODY,
  TRENDING_PATH,
} from '../../../data/events/feeds/openingRequests';
import { SAVED_THEME_KEY, THEMES } from '../../../theme/themes';
import { BREAKPOINT } from '../../../theme/tokens';

/* Inline scripts that run before any other code has loaded. Their values are fixed at build time. */
const set = JSON.stringify;
/** Maximum time that the app's script waits for the scripts of the static shell. */
const SHELL_TIMEOUT_MS = 6000;

const THEME_COLORS = Object.entries(THEMES).map(([group, themes]) => [
  group,
  themes.map(({ background, primary }) => [background, primary]),
]);

/** Applies the colors of the last visit before the app loads. */
export const lastThemeScript = `<script>try {
  const { gender, index } = JSON.parse(localStorage.getItem(${set(SAVED_THEME_KEY)}));
  const [ground, light] = ${set(Object.fromEntries(THEME_COLORS))}[gender][index];
  document.documentElement.style.cssText = '--ground:' + ground + ';--light:' + light;
} catch {}</script>`;

/**
 * Sends the first requests and loads the script of the static shell:
 * - for an event link: the event
 * - else: the first events, trending and, for signed-out users, the number of age-restricted events
 *
 * `src/core/backend/backendFetch.web.ts` passes the responses to the app. If the session has to be refreshed
 * first, the app sends the requests itself.
 */
export const earlyRequestsScript = (
  backend: string,
  key: string,
  scripts: { feed: string; event: string; both: string },
) => `<script>{
  let shell;
  const backend = new URL(${set(backend)}, location.origin).href.replace(/\\/+$/, '');
  let session = null;
  try {
    session = JSON.parse(localStorage.getItem('sb-' + new URL(backend).hostname.split('.')[0] + '-auth-token'));
  } catch {}
  if (!session || session.expires_at * 1000 > Date.now() + 120000) {
    const apikey = ${set(key)};
    const token = session ? session.access_token : apikey;
    const headers = { apikey, authorization: 'Bearer ' + token, 'content-type': 'application/json' };
    const responses = {};
    let place = null;
    try {
      const { lat, lon } = JSON.parse(localStorage.getItem(${set(LOCATION_KEY)}));
      place = { lat, lon };
    } catch {}
    const ask = (path, body) => {
      const given = body ? { method: 'POST', headers, body } : { headers };
      responses[backend + path + (body || '')] = fetch(backend + path, given).catch(() => null);
    };
    const [, id] = /^\\/(?:event\\/|\\?event=)([\\w-]{1,64})$/.exec(location.pathname + location.search) || [];
    if (id) {
      ask(${set(eventPath('EVENT'))}.replace('EVENT', id));
    } else {
      const today = new Date(Date.now() + ${UTC_OFFSET_MS}).toISOString().slice(0, 10);
      const first = place
        ? ${set(firstEventsPath('TODAY', { lat: 'LAT', lon: 'LON' }))}.replace('LAT', place.lat).replace('LON', place.lon)
        : ${set(firstEventsPath('TODAY'))};
      ask(first.replace('TODAY', today));
      ask(${set(TRENDING_PATH)}, ${set(TRENDING_BODY)});
      if (!session) ask(${set(AGE_LIMITED_PATH)}, JSON.stringify(place ? { p_lat: place.lat, p_lon: place.lon } : {}));
    }
    window.earlyRequests = { userId: session ? session.user.id : null, place, token, responses };
    const isShown = innerWidth < ${BREAKPOINT.wide} && (id || location.pathname === '/');
    if (isShown) {
      const script = id ? ${set(scripts.event)} : ${set(scripts.feed)};
      // Not as modules, which a slow phone compiles for 300 ms before it reports them.
      const received = [${set(scripts.both)}, script].map((href) => new Promise((onload) => {
        const link = { rel: 'preload', as: 'script', crossOrigin: 'anonymous', href, onload, onerror: onload };
        document.head.append(Object.assign(document.createElement('link'), link));
      }));
      shell = Promise.all(received);
      // After the request for the app's script.
      shell.then(() => setTimeout(() => import(script).catch(() => {})));
    }
  }
  // On a slow connection the app's own script would take half of the bandwidth from the shell's.
  addEventListener('DOMContentLoaded', async () => {
    const isCached = navigator.serviceWorker && navigator.serviceWorker.controller;
    const timeout = new Promise((resolve) => setTimeout(resolve, ${SHELL_TIMEOUT_MS}));
    if (!isCached) await Promise.race([shell, timeout]);
    const { src } = document.querySelector('script[type=app]');
    document.body.append(Object.assign(document.createElement('script'), { src }));
  });
}</script>`;
