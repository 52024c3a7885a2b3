import {
  callRpcAsUser,
  isSchedulerRequest,
  jsonResponse,
  removeFiles,
  requestAsService,
  serve,
  signedInUser,
} from '../_shared/platform.ts';

const GRACE_PERIOD_DAYS = 7;
const PAGE_SIZE = 100;

const deleteOwnerlessFiles = () => removeFiles('ownerless_files');

/**
 * The account first: one that could not be erased keeps its pictures. False while money is on its way to its owner, a
 * complaint about them waits, or they are inside a party with limited places: it is hidden, and its turn comes with a later run.
 */
const eraseAccount = (userId: string, ifDue = false): Promise<boolean> =>
  requestAsService('POST', '/rest/v1/rpc/erase_account', { p_user_id: userId, p_if_due: ifDue });

/** One that fails leaves the others their turn. */
async function countSuccessful(ids: string[], work: (id: string) => Promise<boolean>) {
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
  if (isSchedulerRequest(request)) {
    const before = new Date(Date.now() - GRACE_PERIOD_DAYS * 86_400_000).toISOString();
    const list = `/rest/v1/profiles?select=id&deletion_requested_at=lt.${before}&order=deletion_requested_at&limit=${PAGE_SIZE}`;
    for (let accounts = 0; ; ) {
      const dueAccounts: { id: string }[] = await requestAsService('GET', list);
      const erased = await countSuccessful(
        dueAccounts.map(({ id }) => id),
        (id) => eraseAccount(id, true),
      );
      accounts += erased;
      await deleteOwnerlessFiles();
      // Whoever waits for money stays on the list.
      if (dueAccounts.length < PAGE_SIZE || !erased)
        return jsonResponse({ deleted: erased === dueAccounts.length, accounts });
    }
  }
  const user = await signedInUser(request);
  if (!user) return jsonResponse({ error: 'Sign in first' }, 401);
  // Whoever finds a phone that is signed in can hide the account, and its owner can take that back: also when they have just
  // signed in elsewhere to look after it.
  if (!(await callRpcAsUser(request, 'has_just_signed_in', {}))) {
    const marked = await callRpcAsUser(request, 'request_deletion', { p_user_id: user.id });
    return jsonResponse({ deleted: false, marked });
  }
  if (!(await eraseAccount(user.id))) return jsonResponse({ deleted: false, marked: true });
  // What fails here is taken by the daily run.
  await deleteOwnerlessFiles().catch((error: Error) => console.error('[delete-account]', error.message));
  return jsonResponse({ deleted: true });
});
