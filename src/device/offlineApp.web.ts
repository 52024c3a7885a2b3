import { appUpdate } from './appUpdate';
import { onReconnect } from './network/connection';

/** Where `public/worker.js` looks. */
const CACHE_NAME = 'app';

async function fetchAppFile(path: string, options?: RequestInit) {
  const response = await fetch(path, options);
  const isPage = /html/.test(response.headers.get('content-type') ?? '');
  // Where a file of the former version is gone, hosts answer with the page.
  if (!response.ok || isPage !== (path === '/')) throw new Error(`${path} is gone`);
  return response;
}

/** First the new files, then the page that names them, then the old ones go: cut off in between, the former version opens. */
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
  // The page that runs may itself be a kept one, opened because nothing came in time.
  if (newPaths.length) await appUpdate.look();
}

/** Lays the page by with all that it needs, for a start without signal: whole or not at all. */
export async function cacheApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  await navigator.serviceWorker.register('/worker.js');
  await navigator.serviceWorker.ready;
  // Only until it is whole: after a release the page that is open still needs its own files.
  const updateOnce = () =>
    updateAppCache().then(
      () => unsubscribe(),
      () => {},
    );
  const unsubscribe = onReconnect(updateOnce);
  await updateOnce();
}
