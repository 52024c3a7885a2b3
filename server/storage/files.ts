import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Backend } from '../app';
import { ROOT } from '../cluster';

export interface StoredFile {
  path: string;
  type: string;
  /** How long whoever fetched it may keep it, as a cache-control header says it. */
  keep: string;
}

const WORLD_FILES = join(ROOT, 'supabase/seed/files');

/** A stored file by bucket and name; names never become paths, except for the demo world's own files. */
export async function findFile(backend: Backend, bucket: string, name: string): Promise<StoredFile | null> {
  const {
    rows: [object],
  } = await backend.database.pool.query(
    `select o.version, o.metadata from storage.objects o join storage.buckets b on b.id = o.bucket_id
       where o.bucket_id = $1 and o.name = $2 and b.public`,
    [bucket, name],
  );
  if (object) {
    const { mimetype: type, cacheControl: keep } = object.metadata;
    return { path: join(backend.settings.filesFolder, object.version), type, keep };
  }
  const drawn = /^[\w-]+(\/[\w-]+)*\.webp$/.test(name) ? join(WORLD_FILES, name) : '';
  return drawn && existsSync(drawn) ? { path: drawn, type: 'image/webp', keep: 'max-age=31536000' } : null;
}
