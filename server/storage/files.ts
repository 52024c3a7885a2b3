import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { BackendContext } from '../app';
import type { Caller } from '../callers';
import { ROOT } from '../cluster';

export interface StoredFile {
  path: string;
  type: string;
  /** Value of the `cache-control` header. */
  cacheControl: string;
}

const DEMO_FILES = join(ROOT, 'supabase/seed/files');

const OBJECT_QUERY = 'select version, metadata from storage.objects where bucket_id = $1 and name = $2';
const PUBLIC_OBJECT_QUERY = `${OBJECT_QUERY} and bucket_id in (select id from storage.buckets where public)`;

/**
 * Finds a stored file by bucket and name, as a public file or with the caller's rights. Names never become
 * paths, except for the demo world's files.
 */
export async function findFile(
  { database, settings }: BackendContext,
  bucket: string,
  name: string,
  caller?: Caller,
): Promise<StoredFile | null> {
  const {
    rows: [object],
  } = await (caller
    ? database.as(caller, (client) => client.query(OBJECT_QUERY, [bucket, name]))
    : database.pool.query(PUBLIC_OBJECT_QUERY, [bucket, name]));
  if (object) {
    const { mimetype: type, cacheControl } = object.metadata;
    return { path: join(settings.filesFolder, object.version), type, cacheControl };
  }
  const [, ending] = name.match(/^[\w-]+(?:\/[\w-]+)*\.(webp|mp4)$/) ?? [];
  const path = join(DEMO_FILES, name);
  if (!ending || !existsSync(path)) return null;
  return { path, type: ending === 'mp4' ? 'video/mp4' : 'image/webp', cacheControl: 'max-age=31536000' };
}
