/*
 * Serves stored files over HTTP: uploads, downloads with ranges, moves, folder lists and
 * deletions. A row in storage.objects holds a file's name, while its bytes lie in the files folder
 * under the row's random version. Uploads, moves, lists and deletions query that table with the
 * caller's rights, so row-level security applies. An upload writes its file before its row and a
 * deletion removes files after their rows, so a row shouldn't refer to a file that isn't there.
 */
import { randomUUID } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { rm, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { type Context, Hono } from 'hono';
import type { BackendContext } from '../app';
import { callerOf } from '../callers';
import { ApiError, readJsonObject } from '../errors';
import { findFile, type StoredFile } from './files';
import { matchesType } from './fileType';

const storageError = (status: number, error: string, message: string) =>
  new ApiError(status, { statusCode: String(status), error, message });

/**
 * Takes everything after the prefix as the name, slashes included, wherever the routes are
 * mounted: "/storage/v1/object/avatars/f/a.png" with the prefix "/object/avatars/" gives
 * "f/a.png". A malformed percent sequence makes decoding throw, which becomes a 400.
 */
const objectNameOf = (context: Context, prefix: string) => {
  try {
    return decodeURIComponent(context.req.path.slice(context.req.path.indexOf(prefix) + prefix.length));
  } catch {
    throw storageError(400, 'InvalidKey', 'Invalid key');
  }
};

/**
 * Reads an uploaded file, either the plain body or the only file of a form, with its cache duration in
 * seconds.
 */
async function readUploadedFile(context: Context) {
  const type = context.req.header('content-type') ?? '';
  // Drops parameters of the type, so "image/png; x=1" becomes "image/png". The duration may be
  // "600" or "max-age=600"; other text, including the "null" of a form without that field, gives
  // one hour.
  const read = async (file: { arrayBuffer(): Promise<ArrayBuffer> }, kind: string, cacheSeconds: string) => ({
    bytes: new Uint8Array(await file.arrayBuffer()),
    type: kind.split(';')[0].trim(),
    seconds: Number(cacheSeconds.match(/^(?:max-age=)?(\d{1,9})$/)?.[1] ?? 3600),
  });
  if (!type.startsWith('multipart/form-data'))
    return read(context.req, type, context.req.header('cache-control') ?? '');
  // A form that can't be parsed counts as empty and ends in the error below.
  const form = await context.req.formData().catch(() => null);
  for (const part of form?.values() ?? []) {
    if (part instanceof Blob) return read(part, part.type, String(form?.get('cacheControl')));
  }
  throw storageError(400, 'InvalidRequest', 'No file was sent');
}

/**
 * Routes for the four storage buckets. RLS on storage.objects decides who may write; the content must match
 * its type.
 */
export function storageRoutes(backend: BackendContext) {
  const { database, settings } = backend;
  const routes = new Hono();
  const caller = (context: Context) => callerOf(settings.jwtSecret, context.req.raw.headers);

  const upload = async (context: Context) => {
    const who = await caller(context);
    const bucketId = context.req.param('bucket')!;
    const name = objectNameOf(context, `/object/${bucketId}/`);
    // Refuses empty, "." and ".." segments, and so also a slash at either end: "f//a.png" and
    // "f/../a.png" fail, but "f/..a.png" passes.
    if (!name || name.length > 500 || /(^|\/)\.{0,2}(\/|$)|[\\\0]/.test(name))
      throw storageError(400, 'InvalidKey', `Invalid key: ${name}`);
    const {
      rows: [bucket],
    } = await database.pool.query('select * from storage.buckets where id = $1', [bucketId]);
    if (!bucket) throw storageError(404, 'Bucket not found', 'Bucket not found');
    // A bucket without its own limit gets 150 MiB.
    const limit = Number(bucket.file_size_limit ?? 157_286_400);
    const tooLargeError = storageError(
      413,
      'Payload too large',
      'The object exceeded the maximum allowed size',
    );
    // Refuses by the announced length before the body is read into memory. The extra 10,000 bytes
    // leave room for a form's framing; the exact check follows on the bytes themselves, which also
    // covers requests without this header.
    if (Number(context.req.header('content-length') ?? 0) > limit + 10_000) throw tooLargeError;
    const { bytes, type, seconds } = await readUploadedFile(context);
    if (bytes.length > limit) throw tooLargeError;
    if (
      (bucket.allowed_mime_types && !bucket.allowed_mime_types.includes(type)) ||
      !matchesType(bytes, type)
    ) {
      throw storageError(415, 'invalid_mime_type', `mime type ${type || 'unknown'} is not supported`);
    }

    // Each upload gets a new file, even when it overwrites a name, so the former content stays
    // intact until the row has changed.
    const version = randomUUID();
    const file = join(settings.filesFolder, version);
    const overwrite = context.req.method === 'PUT' || context.req.header('x-upsert') === 'true';
    const cacheControl = `max-age=${seconds}`;
    const metadata = JSON.stringify({ mimetype: type, size: bytes.length, cacheControl });
    await writeFile(file, bytes);
    try {
      // The upsert returns just the new row's ID, so the former version has to be read before it.
      const { id, former: previousVersion } = await database.as(who, async (client) => {
        const {
          rows: [old],
        } = overwrite
          ? await client.query('select version from storage.objects where bucket_id = $1 and name = $2', [
              bucketId,
              name,
            ])
          : { rows: [undefined] };
        // Without the conflict clause, a name that is taken raises a unique violation, answered
        // with 409 below. With it, the row keeps its ID and owner and gets the new version and
        // metadata.
        const {
          rows: [storedRow],
        } = await client.query(
          `insert into storage.objects (bucket_id, name, owner, owner_id, version, metadata) values ($1, $2, $3, $4, $5, $6)
           ${overwrite ? 'on conflict (bucket_id, name) do update set version = excluded.version, metadata = excluded.metadata, updated_at = now()' : ''}
           returning id`,
          [bucketId, name, who.userId, who.userId, version, metadata],
        );
        return { id: storedRow.id, former: old?.version };
      });
      if (previousVersion) await rm(join(settings.filesFolder, previousVersion), { force: true });
      return context.json({ Id: id, Key: `${bucketId}/${name}` });
    } catch (error) {
      // If the row was refused, nothing refers to the new file.
      await rm(file, { force: true });
      const { code } = error as { code?: string };
      // PostgreSQL reports a unique violation as 23505 and missing rights, including a row-level
      // security refusal, as 42501.
      if (code === '23505') throw storageError(409, 'Duplicate', 'The resource already exists');
      if (code === '42501')
        throw storageError(403, 'Unauthorized', 'new row violates row-level security policy');
      throw error;
    }
  };

  const send = async (context: Context, file: StoredFile | null) => {
    // A row whose file is missing on disk is answered like an unknown name.
    const size = file && (await stat(file.path).catch(() => null))?.size;
    if (!file || size == null) throw storageError(404, 'not_found', 'Object not found');
    const headers: Record<string, string> = {
      'content-type': file.type,
      'accept-ranges': 'bytes',
      'cache-control': file.cacheControl,
      'x-content-type-options': 'nosniff',
    };
    // Several ranges, other units and "bytes=-" aren't handled as ranges: the whole file is sent
    // with status 200.
    const range = context.req.header('range')?.match(/^bytes=(\d*)-(\d*)$/);
    let from = 0;
    let to = size - 1;
    if (range && (range[1] || range[2])) {
      // For 1000 bytes, "bytes=900-5000" gives 900 to 999, "bytes=-200" gives 800 to 999, and
      // "bytes=1000-" starts past the end and gets 416.
      from = range[1] ? Number(range[1]) : Math.max(0, size - Number(range[2]));
      if (range[1] && range[2]) to = Math.min(Number(range[2]), to);
      if (from > to) return context.body(null, 416, { 'content-range': `bytes */${size}` });
      headers['content-range'] = `bytes ${from}-${to}/${size}`;
    }
    // Both ends are inclusive, so bytes 0 to 7 are 8 bytes.
    headers['content-length'] = String(to - from + 1);
    const status = headers['content-range'] ? 206 : 200;
    if (context.req.method === 'HEAD') return context.body(null, status, headers);
    return context.body(
      Readable.toWeb(createReadStream(file.path, { start: from, end: to })) as ReadableStream,
      status,
      headers,
    );
  };

  // Must be registered before the next route, which would take "public" for a bucket.
  routes.get('/object/public/:bucket/*', async (context) => {
    const bucket = context.req.param('bucket');
    return send(context, await findFile(backend, bucket, objectNameOf(context, `/object/public/${bucket}/`)));
  });
  routes.get('/object/:bucket/*', async (context) => {
    const bucket = context.req.param('bucket');
    const name = objectNameOf(context, `/object/${bucket}/`);
    return send(context, await findFile(backend, bucket, name, await caller(context)));
  });
  // Changes just the row; the file stays where it is, since its path depends on the version and
  // not on the name.
  routes.post('/object/move', async (context) => {
    const {
      bucketId,
      sourceKey,
      destinationBucket = bucketId,
      destinationKey,
    } = await readJsonObject(context);
    // Row-level security hides rows that the caller may not update, so those also end in the 404.
    const { rowCount } = await database.as(await caller(context), (client) =>
      client.query(
        'update storage.objects set bucket_id = $3, name = $4, updated_at = now() where bucket_id = $1 and name = $2',
        [bucketId, sourceKey, destinationBucket, destinationKey],
      ),
    );
    if (!rowCount) throw storageError(404, 'not_found', 'Object not found');
    return context.json({ message: 'Successfully moved' });
  });
  // Must be registered before the upload route, which would take "list" for a bucket.
  routes.post('/object/list/:bucket', async (context) => {
    const { prefix = '', limit = 100, offset = 0 } = await readJsonObject(context);
    // The closing slash keeps the folder "a" from also matching names in "ab/".
    const folder = prefix && !String(prefix).endsWith('/') ? `${prefix}/` : String(prefix);
    // Groups names by their first segment after the folder. With "f/a.png" and "f/sub/b.png",
    // listing "f" returns "a.png" with its ID and "sub" with a null ID, which marks a folder. The
    // limit is at most 1000, and 0 or text that isn't a number gives 100.
    const rows = await database.as(await caller(context), async (client) => {
      const { rows } = await client.query(
        `select split_part(substr(name, length($2) + 1), '/', 1) as name, min(created_at) as created_at,
                case when bool_or(substr(name, length($2) + 1) like '%/%') then null else min(id::text) end as id
           from storage.objects where bucket_id = $1 and starts_with(name, $2) group by 1 order by 1 limit $3 offset $4`,
        [context.req.param('bucket'), folder, Math.min(Number(limit) || 100, 1000), Number(offset) || 0],
      );
      return rows;
    });
    return context.json(rows);
  });
  routes.post('/object/:bucket/*', upload);
  routes.put('/object/:bucket/*', upload);
  routes.delete('/object/:bucket', async (context) => {
    const { prefixes } = await readJsonObject(context);
    if (!Array.isArray(prefixes)) throw storageError(400, 'InvalidRequest', 'prefixes is missing');
    // Returns just the rows that the caller was allowed to delete, so that the files of refused
    // names stay on disk.
    const removed = await database.as(await caller(context), async (client) => {
      const { rows } = await client.query(
        'delete from storage.objects where bucket_id = $1 and name = any ($2) returning id, name, bucket_id, version',
        [context.req.param('bucket'), prefixes.map(String)],
      );
      return rows;
    });
    await Promise.all(
      removed.map((object) => rm(join(settings.filesFolder, object.version), { force: true })),
    );
    return context.json(removed);
  });
  return routes;
}
