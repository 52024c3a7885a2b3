const box = () => caches.open('zuzez-kept-files');
const placeOf = (name: string) => `/${encodeURIComponent(name)}`;

/** Keeps a picked file under a name until it can be sent: the browser would forget it with its page. */
export async function keepFile(name: string, uri: string): Promise<void> {
  await (await box()).put(placeOf(name), await fetch(uri));
}

/** The file's address after another start of the app; null when it is gone. */
export async function keptFile(name: string, _uri: string): Promise<string | null> {
  const kept = await (await box()).match(placeOf(name));
  return kept ? URL.createObjectURL(await kept.blob()) : null;
}

export async function forgetFile(name: string): Promise<void> {
  await (await box()).delete(placeOf(name));
}

/** All that is kept for a person: their id begins its name. */
export async function forgetFilesOf(userId: string): Promise<void> {
  const place = placeOf(userId);
  for (const { url } of await (await box()).keys())
    if (new URL(url).pathname.startsWith(place)) await (await box()).delete(url);
}
