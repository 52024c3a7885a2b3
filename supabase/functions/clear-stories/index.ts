import { isSchedulerRequest, jsonResponse, moveFiles, removeFiles, serve } from '../_shared/platform.ts';

/**
 * Deletes files that no row uses any more. Files of suspended users are moved to a private bucket and
 * restored with the account.
 */
serve(async (request) => {
  if (!isSchedulerRequest(request)) return jsonResponse({ error: 'Not for users' }, 403);
  const movedCount = await moveFiles('files_to_move');
  const removed = (await removeFiles('unshown_files')) + (await removeFiles('dropped_files'));
  return jsonResponse({ moved: movedCount, removed });
});
