import {
  callRpcAsUser,
  deleteListedFiles,
  fetchSignedInUser,
  isSchedulerRequest,
  jsonResponse,
  requestAsService,
  serve,
} from '../_shared/platform.ts';

const GRACE_PERIOD_DAYS = 7;
const PAGE_SIZE = 100;

const deleteOwnerlessFiles = () => deleteListedFiles('ownerless_files');

/**
 * Erases an account. Returns false while a payout or a report is pending, or while the user is checked in at
 * an event with limited capacity: the account is hidden and erased by a later run.
 */
const eraseAccount = (userId: string, ifDue = false): Promise<boolean> =>
  requestAsService('POST', '/rest/v1/rpc/erase_account', { p_user_id: userId, p_if_due: ifDue });

/** Calls `work` for each id and returns the number of successes. A failure doesn't stop the loop. */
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
      // Accounts that can't be erased yet stay in the list, so stop when a page makes no progress.
      if (dueAccounts.length < PAGE_SIZE || !erased)
        return jsonResponse({ deleted: erased === dueAccounts.length, accounts });
    }
  }
  const user = await fetchSignedInUser(request);
  if (!user) return jsonResponse({ error: 'Sign in first' }, 401);
  // Without a recent sign-in, the phone may be in someone else's hands. Only hide the account, which its
  // owner can undo.
  if (!(await callRpcAsUser(request, 'has_just_signed_in', {}))) {
    const marked = await callRpcAsUser(request, 'request_deletion', { p_user_id: user.id });
    return jsonResponse({ deleted: false, marked });
  }
  if (!(await eraseAccount(user.id))) return jsonResponse({ deleted: false, marked: true });
  // Ignore failures: the daily run deletes the remaining files.
  await deleteOwnerlessFiles().catch((error: Error) => console.error('[delete-account]', error.message));
  return jsonResponse({ deleted: true });
});
