import { isSchedulerRequest, jsonResponse, moveFiles, removeFiles, serve } from '../_shared/platform.ts';

/**
 * A story's file goes with the last row that shows it, a face's when it is replaced, and a photo's when it is taken down or
 * taken back. Files of people who were removed are closed, and come back with them.
 */
serve(async (request) => {
  if (!isSchedulerRequest(request)) return jsonResponse({ error: 'Not for users' }, 403);
  const movedCount = await moveFiles('files_to_move');
  const removed = (await removeFiles('unshown_files')) + (await removeFiles('dropped_files'));
  return jsonResponse({ moved: movedCount, removed });
});
