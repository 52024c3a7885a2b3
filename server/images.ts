/*
 * Serves WebP versions of stored pictures and keeps them on disk. A request is reduced to a stored
 * file plus a rounded width, height and quality, and a hash of these names the cached result. Only
 * if that file doesn't exist yet is the picture decoded and resized; either way, the response is
 * read from the cache folder.
 */
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Hono } from 'hono';
import sharp from 'sharp';
import type { BackendContext } from './app';
import { ApiError } from './errors';
import { findFile } from './storage/files';

/** Sizes and qualities that the app uses. Requested values are rounded up to the next one. */
const ALLOWED_SIDES = [80, 200, 210, 240, 300, 360, 400, 420, 480, 560, 660, 750, 800, 900, 1600];
const ALLOWED_QUALITIES = [45, 62, 70, 80];
/** Limit for the decoded picture, which has to fit in memory. */
const MAX_PIXELS = 50_000_000;

/**
 * Relies on ascending steps: a side of 250 becomes 300, and 5000 becomes the largest, 1600.
 * Missing, non-numeric, zero or negative values give undefined, so that the caller chooses the
 * default.
 */
const nextAllowed = (steps: number[], text: string | undefined) => {
  const requestedStep = Number(text);
  return requestedStep > 0 ? (steps.find((step) => step >= requestedStep) ?? steps.at(-1)) : undefined;
};

/**
 * Resizes stored pictures. The URL names a file in storage and is never fetched, so it can't reach other
 * hosts.
 */
export function imageRoutes(backend: BackendContext) {
  const routes = new Hono();
  const cache = join(backend.settings.filesFolder, 'resized');

  routes.get('/', async (context) => {
    const source = context.req.query('url') ?? '';
    const urlMatch = source.split('?')[0].match(/\/storage\/v1\/object\/public\/([^/]+)\/(.+)$/);
    // Being async, it turns the exception of `decodeURIComponent` for malformed escapes into a
    // rejection, which ends as a 404 like an unknown file.
    const findOriginal = async ([, bucket, name]: string[]) =>
      findFile(backend, bucket, decodeURIComponent(name));
    const file = urlMatch && (await findOriginal(urlMatch).catch(() => null));
    if (!file) throw new ApiError(404, { message: 'Only stored pictures of this app can be resized' });
    const height = nextAllowed(ALLOWED_SIDES, context.req.query('h'));
    // With just a height, the width stays undefined and sharp keeps the proportions. With neither,
    // the largest width applies.
    const width =
      nextAllowed(ALLOWED_SIDES, context.req.query('w')) ?? (height ? undefined : ALLOWED_SIDES.at(-1));
    const quality = nextAllowed(ALLOWED_QUALITIES, context.req.query('q')) ?? 80;
    // Uses the rounded values, so that widths of 250 and 290 share one cached file.
    const name = createHash('sha1').update(`${file.path}|${width}|${height}|${quality}`).digest('hex');
    const target = join(cache, `${name}.webp`);
    if (!existsSync(target)) {
      await mkdir(cache, { recursive: true });
      // `rotate` without an angle applies the orientation stored in the photo. It is needed
      // because the output doesn't keep that metadata, and the picture would otherwise appear
      // turned.
      const picture = await sharp(file.path, { limitInputPixels: MAX_PIXELS })
        .rotate()
        .resize({ width, height, fit: 'cover', withoutEnlargement: true })
        .webp({ quality })
        .toBuffer()
        .catch(() => {
          throw new ApiError(415, { message: 'This file is no picture, or too large a one' });
        });
      // Writing under a unique name and then renaming within the same folder means that
      // `existsSync` never finds a half-written picture, even if two requests create the same one
      // at once.
      const tempFile = `${target}.${process.pid}.${Math.random()}`;
      await writeFile(tempFile, picture);
      await rename(tempFile, target);
    }
    return context.body(await readFile(target), 200, {
      'content-type': 'image/webp',
      'cache-control': 'public, max-age=31536000, immutable',
    });
  });
  return routes;
}
