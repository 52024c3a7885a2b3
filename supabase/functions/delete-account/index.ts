import { askAsCaller, backend, isJob, json, removeFiles, serve, signedInUser } from '../_shared/platform.ts';

const REGRET_DAYS = 7;
const PAGE = 100;

const clearFiles = () => removeFiles('ownerless_files');

/**
 * The account first: one that could not be erased keeps its pictures. False while money is on its way to its owner, a
 * complaint about them waits, or they are inside a party with limited places: it is hidden, and its turn comes with a later run.
 */
const erase = (userId: string, ifDue = false): Promise<boolean> =>
  backend('POST', '/rest/v1/rpc/erase_account', { p_user_id: userId, p_if_due: ifDue });

/** One that fails leaves the others their turn. */
async function forEach(ids: string[], work: (id: string) => Promise<boolean>) {
  let done = 0;
  for (const id of ids)
    try {
      if (await work(id)) done++;
    } catch (error) {
      console.error('[delete-account]', (error as Error).message);
    }
  return done;
}

serve(async (request) => {
  if (isJob(request)) {
    const before = new Date(Date.now() - REGRET_DAYS * 86_400_000).toISOString();
    const list = `/rest/v1/profiles?select=id&deletion_requested_at=lt.${before}&order=deletion_requested_at&limit=${PAGE}`;
    for (let accounts = 0; ; ) {
      const due: { id: string }[] = await backend('GET', list);
      const erased = await forEach(
        due.map(({ id }) => id),
        (id) => erase(id, true),
      );
      accounts += erased;
      await clearFiles();
      // Whoever waits for money stays on the list.
      if (due.length < PAGE || !erased) return json({ deleted: erased === due.length, accounts });
    }
  }
  const user = await signedInUser(request);
  if (!user) return json({ error: 'Sign in first' }, 401);
  // Whoever finds a phone that is signed in can hide the account, and its owner can take that back: also when they have just
  // signed in elsewhere to look after it.
  if (!(await askAsCaller(request, 'has_just_signed_in', {}))) {
    const marked = await askAsCaller(request, 'request_deletion', { p_user_id: user.id });
    return json({ deleted: false, marked });
  }
  if (!(await erase(user.id))) return json({ deleted: false, marked: true });
  // What fails here is taken by the daily run.
  await clearFiles().catch((error: Error) => console.error('[delete-account]', error.message));
  return json({ deleted: true });
});
