import { appUpdate } from './appUpdate';
import { onReconnect } from './network/connection';

/** Name of the cache from which `public/worker.js` serves the app. */
const CACHE_NAME = 'app';

async function fetchAppFile(path: string, options?: RequestInit) {
  const response = await fetch(path, options);
  const isPage = /html/.test(response.headers.get('content-type') ?? '');
  // Many hosts respond with the start page when a file of the previous release is missing.
  if (!response.ok || isPage !== (path === '/')) throw new Error(`${path} is gone`);
  return response;
}

/**
 * Updates the cache in a safe order: adds new files, then the page that refers to them, then deletes old
 * files. If this is interrupted, the previous version still opens.
 */
async function updateAppCache() {
  const cache = await caches.open(CACHE_NAME);
  const page = await fetchAppFile('/', { cache: 'no-cache' });
  const paths = /<meta name="kept" content="([^"]*)/.exec(await page.clone().text())?.[1].split(' ') ?? [];
  const cachedPaths = (await cache.keys()).map(({ url }) => new URL(url).pathname);
  const newPaths = paths.filter((name) => !cachedPaths.includes(name));
  await Promise.all(newPaths.map(async (name) => cache.put(name, await fetchAppFile(name))));
  await cache.put('/', page);
  const outdatedPaths = cachedPaths.filter((name) => name !== '/' && !paths.includes(name));
  await Promise.all(outdatedPaths.map((name) => cache.delete(name)));
  // The running page may itself come from the cache, because the network was too slow. Check for an update.
  if (newPaths.length) await appUpdate.check();
}

/**
 * Caches the start page with all its files, so that the app opens offline. An incomplete update leaves the
 * previous version.
 */
export async function cacheApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  await navigator.serviceWorker.register('/worker.js');
  await navigator.serviceWorker.ready;
  // Retry only until the cache is complete: after a release, the open page still needs its own files.
  const updateOnce = () =>
    updateAppCache().then(
      () => unsubscribe(),
      () => {},
    );
  const unsubscribe = onReconnect(updateOnce);
  await updateOnce();
}
