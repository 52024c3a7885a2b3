import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Hono } from 'hono';
import sharp from 'sharp';
import type { Backend } from './app';
import { ApiError } from './errors';
import { findFile } from './storage/files';

const number = (text: string | undefined, most: number) => {
  const value = Math.round(Number(text));
  return value > 0 ? Math.min(value, most) : undefined;
};

/**
 * Pictures of the app's own storage in the size asked for. The address names a stored file and is never
 * fetched, so nothing else can be reached through it.
 */
export function imageRoutes(backend: Backend) {
  const routes = new Hono();
  const cache = join(backend.settings.filesFolder, 'resized');

  routes.get('/', async (context) => {
    const source = context.req.query('url') ?? '';
    const found = source.split('?')[0].match(/\/storage\/v1\/object\/public\/([^/]+)\/(.+)$/);
    const stored = async ([, bucket, name]: string[]) => findFile(backend, bucket, decodeURIComponent(name));
    const file = found && (await stored(found).catch(() => null));
    if (!file) throw new ApiError(404, { message: 'Only stored pictures of this app can be resized' });
    const width = number(context.req.query('w'), 2400);
    const height = number(context.req.query('h'), 2400);
    const quality = number(context.req.query('q'), 100) ?? 80;
    const name = createHash('sha1').update(`${file.path}|${width}|${height}|${quality}`).digest('hex');
    const target = join(cache, `${name}.webp`);
    if (!existsSync(target)) {
      await mkdir(cache, { recursive: true });
      const picture = await sharp(file.path)
        .rotate()
        .resize({ width, height, fit: 'cover', withoutEnlargement: true })
        .webp({ quality })
        .toBuffer()
        .catch(() => {
          throw new ApiError(415, { message: 'This file is no picture' });
        });
      const half = `${target}.${process.pid}.${Math.random()}`;
      await writeFile(half, picture);
      await rename(half, target);
    }
    return context.body(await readFile(target), 200, {
      'content-type': 'image/webp',
      'cache-control': 'public, max-age=31536000, immutable',
    });
  });
  return routes;
}
