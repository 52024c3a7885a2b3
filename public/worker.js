// Service worker: opens the app offline from the files that `src/device/offlineApp.web.ts` has cached. It is the same for
// every release. To remove it, ship one that calls `skipWaiting()` on install and `registration.unregister()` on activate.
const TIMEOUT_MS = 4000;

/** Whether the last page came from the cache. Its files then come from there too, without waiting for the network. */
let isOffline = false;

const readCache = (request) => caches.match(request, { cacheName: 'app' });

addEventListener('install', () => skipWaiting());
// Also control the page that installed the worker: it may stay open until the user is at the venue.
addEventListener('activate', (event) => event.waitUntil(clients.claim()));
addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (origin !== location.origin) return;
  if (request.mode === 'navigate' && !pathname.endsWith('.html')) event.respondWith(loadPage(request));
  else if (/^\/(_expo|assets)\//.test(pathname)) event.respondWith(loadFile(request));
});

addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(event.notification.data));
});

/** Focuses the open page and sends it the tapped notification, or opens a new page. */
async function openApp(tapped) {
  const [open] = await clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (!open) return clients.openWindow(tapped?.event_id ? `/event/${tapped.event_id}` : '/notifications');
  open.postMessage({ tapped });
  return open.focus();
}

/** Returns the response if it arrives in time and is valid, else null. */
async function validResponse(pending, isValid) {
  const timeout = new Promise((resolve) => setTimeout(resolve, TIMEOUT_MS));
  const response = await Promise.race([pending, timeout]).catch(() => null);
  return response && isValid(response) ? response : null;
}

/** Loads the page from the network, or from the cache if that fails. */
async function loadPage(request) {
  const pending = fetch(request);
  const newest = await validResponse(pending, ({ status }) => status < 500);
  const cached = newest ? null : await readCache('/');
  isOffline = !!cached;
  return newest ?? cached ?? pending;
}

/** Hosts respond with the start page when a file is missing. */
const isFile = ({ ok, headers }) => ok && !/html/.test(headers.get('content-type'));

/** Loads a file from the network first: the browser's HTTP cache is faster than the worker's. */
async function loadFile(request) {
  const cached = isOffline && (await readCache(request));
  if (cached) return cached;
  const pending = fetch(request);
  return (await validResponse(pending, isFile)) ?? (await readCache(request)) ?? pending;
}
