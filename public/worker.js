// Opens the app where there is no signal, from what `src/device/keptApp.web.ts` has laid by. The same file for every
// release. To end it, ship one that takes itself away: `skipWaiting()` on install, `registration.unregister()` on activate.
const PATIENCE_MS = 4000;

/** The last page came from here: then its files do too, and wait for nobody. */
let isLost = false;

const kept = (address) => caches.match(address, { cacheName: 'app' });

addEventListener('install', () => skipWaiting());
// Also for the page that brought it, which may stay open until the door.
addEventListener('activate', (event) => event.waitUntil(clients.claim()));
addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (origin !== location.origin) return;
  if (request.mode === 'navigate' && !pathname.endsWith('.html')) event.respondWith(page(request));
  else if (/^\/(_expo|assets)\//.test(pathname)) event.respondWith(file(request));
});

addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(event.notification.data));
});

/** Shows the page that the notification came from, and tells it what was tapped; a new one if that was closed. */
async function openApp(tapped) {
  const [open] = await clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (!open) return clients.openWindow(tapped?.event_id ? `/event/${tapped.event_id}` : '/notifications');
  open.postMessage({ tapped });
  return open.focus();
}

/** An answer that came in time and is what was asked for. */
async function good(coming, isRight) {
  const late = new Promise((resolve) => setTimeout(resolve, PATIENCE_MS));
  const answer = await Promise.race([coming, late]).catch(() => null);
  return answer && isRight(answer) ? answer : null;
}

/** The newest page, unless none comes. */
async function page(request) {
  const coming = fetch(request);
  const newest = await good(coming, ({ status }) => status < 500);
  const own = newest ? null : await kept('/');
  isLost = !!own;
  return newest ?? own ?? coming;
}

/** Where a file is gone, hosts answer with the page. */
const isFile = ({ ok, headers }) => ok && !/html/.test(headers.get('content-type'));

/** The browser's own copy starts faster than a kept one. */
async function file(request) {
  const own = isLost && (await kept(request));
  if (own) return own;
  const coming = fetch(request);
  return (await good(coming, isFile)) ?? (await kept(request)) ?? coming;
}
