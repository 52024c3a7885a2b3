import { whenBack } from './network/connection';
import { newVersion } from './newVersion';

/** Where `public/worker.js` looks. */
const BOX = 'app';

async function take(address: string, options?: RequestInit) {
  const answer = await fetch(address, options);
  const isPage = /html/.test(answer.headers.get('content-type') ?? '');
  // Where a file of the former version is gone, hosts answer with the page.
  if (!answer.ok || isPage !== (address === '/')) throw new Error(`${address} is gone`);
  return answer;
}

/** First the new files, then the page that names them, then the old ones go: cut off in between, the former version opens. */
async function layBy() {
  const box = await caches.open(BOX);
  const page = await take('/', { cache: 'no-cache' });
  const names = /<meta name="kept" content="([^"]*)/.exec(await page.clone().text())?.[1].split(' ') ?? [];
  const had = (await box.keys()).map(({ url }) => new URL(url).pathname);
  const added = names.filter((name) => !had.includes(name));
  await Promise.all(added.map(async (name) => box.put(name, await take(name))));
  await box.put('/', page);
  const old = had.filter((name) => name !== '/' && !names.includes(name));
  await Promise.all(old.map((name) => box.delete(name)));
  // The page that runs may itself be a kept one, opened because nothing came in time.
  if (added.length) await newVersion.look();
}

/** Lays the page by with all that it needs, for a start without signal: whole or not at all. */
export async function keepApp() {
  if (__DEV__ || !navigator.serviceWorker) return;
  await navigator.serviceWorker.register('/worker.js');
  await navigator.serviceWorker.ready;
  // Only until it is whole: after a release the page that is open still needs its own files.
  const layByOnce = () =>
    layBy().then(
      () => end(),
      () => {},
    );
  const end = whenBack(layByOnce);
  await layByOnce();
}
