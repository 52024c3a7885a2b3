import { backend, isJob, json, serve, signedInUser } from '../_shared/platform.ts';

const BUCKETS = ['event-media', 'avatars', 'chat_media', 'reels'];
const PAGE = 100;
const REGRET_DAYS = 7;

/** Removes every file in a folder and below; entries without an id are folders. */
async function emptyFolder(bucket: string, folder: string) {
  for (;;) {
    const entries: { name: string; id: string | null }[] = await backend(
      'POST',
      `/storage/v1/object/list/${bucket}`,
      {
        prefix: folder,
        limit: PAGE,
      },
    );
    if (!entries.length) return;
    for (const entry of entries) if (!entry.id) await emptyFolder(bucket, `${folder}/${entry.name}`);
    const files = entries.filter((entry) => entry.id).map((entry) => `${folder}/${entry.name}`);
    if (files.length) await backend('DELETE', `/storage/v1/object/${bucket}`, { prefixes: files });
    if (entries.length < PAGE) return;
  }
}

async function emptyFolders(userId: string) {
  for (const bucket of BUCKETS) await emptyFolder(bucket, userId);
}

/** The account first: one that could not be erased keeps its pictures. */
const erase = (userId: string) => backend('POST', '/rest/v1/rpc/erase_account', { p_user_id: userId });

/** One that fails leaves the others their turn. */
async function forEach(ids: string[], work: (id: string) => Promise<unknown>) {
  let done = 0;
  for (const id of ids)
    try {
      await work(id);
      done++;
    } catch (error) {
      console.error('[delete-account]', (error as Error).message);
    }
  return done;
}

serve(async (request) => {
  if (isJob(request)) {
    const before = new Date(Date.now() - REGRET_DAYS * 86_400_000).toISOString();
    const due: { id: string }[] = await backend(
      'GET',
      `/rest/v1/profiles?select=id&deletion_requested_at=lt.${before}&limit=100`,
    );
    const accounts = await forEach(
      due.map(({ id }) => id),
      erase,
    );
    await forEach(await backend('POST', '/rest/v1/rpc/file_owners_gone', { p_limit: 100 }), emptyFolders);
    return json({ deleted: accounts === due.length, accounts });
  }
  const userId = await signedInUser(request);
  if (!userId) return json({ error: 'Sign in first' }, 401);
  await erase(userId);
  // What fails here is taken by the daily run.
  await forEach([userId], emptyFolders);
  return json({ deleted: true });
});
