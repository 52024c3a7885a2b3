import { isJob, json, removeFiles, serve } from '../_shared/platform.ts';

/** A story's file goes with the last row that shows it, and a face's when it is replaced. */
serve(async (request) => {
  if (!isJob(request)) return json({ error: 'Not for users' }, 403);
  return json({ removed: await removeFiles('unshown_files') });
});
