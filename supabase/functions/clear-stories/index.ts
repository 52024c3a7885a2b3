import {
  deleteListedFiles,
  isSchedulerRequest,
  jsonResponse,
  moveListedFiles,
  serve,
} from '../_shared/platform.ts';

/**
 * Deletes files that no row uses any more. Files of suspended users are moved to a private bucket and
 * restored with the account.
 */
serve(async (request) => {
  if (!isSchedulerRequest(request)) return jsonResponse({ error: 'Not for users' }, 403);
  const movedCount = await moveListedFiles('files_to_move');
  const removed = (await deleteListedFiles('unshown_files')) + (await deleteListedFiles('dropped_files'));
  return jsonResponse({ moved: movedCount, removed });
});
