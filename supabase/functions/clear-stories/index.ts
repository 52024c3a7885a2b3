import { backend, isJob, json, serve } from '../_shared/platform.ts';

const BATCH = 100;

/** A story's file goes with the last row that shows it. */
serve(async (request) => {
  if (!isJob(request)) return json({ error: 'Not for users' }, 403);
  let removed = 0;
  for (;;) {
    const prefixes: string[] = await backend('POST', '/rest/v1/rpc/story_files_left', { p_limit: BATCH });
    const gone: unknown[] = prefixes.length
      ? await backend('DELETE', '/storage/v1/object/event-media', { prefixes })
      : [];
    removed += gone.length;
    if (prefixes.length < BATCH || !gone.length) return json({ removed });
  }
});
