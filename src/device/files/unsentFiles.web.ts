const openFileCache = () => caches.open('zuzez-kept-files');
const cachePathOf = (name: string) => `/${encodeURIComponent(name)}`;

/** Keeps a picked file under a name until it can be sent: the browser would forget it with its page. */
export async function saveUnsentFile(name: string, uri: string): Promise<void> {
  await (await openFileCache()).put(cachePathOf(name), await fetch(uri));
}

/** The file's address after another start of the app; null when it is gone. */
export async function findUnsentFile(name: string, _uri: string): Promise<string | null> {
  const response = await (await openFileCache()).match(cachePathOf(name));
  return response ? URL.createObjectURL(await response.blob()) : null;
}

export async function removeUnsentFile(name: string): Promise<void> {
  await (await openFileCache()).delete(cachePathOf(name));
}

/** All that is kept for a person: their id begins its name. */
export async function clearUnsentFiles(userId: string): Promise<void> {
  const prefix = cachePathOf(userId);
  for (const { url } of await (await openFileCache()).keys())
    if (new URL(url).pathname.startsWith(prefix)) await (await openFileCache()).delete(url);
}
