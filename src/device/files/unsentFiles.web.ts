const openFileCache = () => caches.open('zuzez-kept-files');
const cachePathOf = (name: string) => `/${encodeURIComponent(name)}`;

/** Stores a picked file until it can be sent, since its blob URL becomes invalid with the page. */
export async function saveUnsentFile(name: string, uri: string): Promise<void> {
  await (await openFileCache()).put(cachePathOf(name), await fetch(uri));
}

/** Returns a new URL for the stored file, or null if it is gone. */
export async function findUnsentFile(name: string, _uri: string): Promise<string | null> {
  const response = await (await openFileCache()).match(cachePathOf(name));
  return response ? URL.createObjectURL(await response.blob()) : null;
}

export async function removeUnsentFile(name: string): Promise<void> {
  await (await openFileCache()).delete(cachePathOf(name));
}

/** Removes the unsent files of one user. Their names start with the user's id. */
export async function clearUnsentFiles(userId: string): Promise<void> {
  const prefix = cachePathOf(userId);
  for (const { url } of await (await openFileCache()).keys())
    if (new URL(url).pathname.startsWith(prefix)) await (await openFileCache()).delete(url);
}
