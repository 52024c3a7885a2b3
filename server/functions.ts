/*
 * Loads edge functions on their first request and passes HTTP requests on to them. A load puts a
 * `Deno` object with settings and a `serve` method into the global scope, imports the function's
 * file and keeps the handler that the file registers. Since that global is shared, loads form a
 * queue, while requests to loaded functions run side by side.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { getConnInfo } from '@hono/node-server/conninfo';
import { Hono } from 'hono';
import type { BackendContext } from './app';
import { createRoleKey } from './callers';
import { ROOT } from './cluster';
import { ApiError } from './errors';

type Handler = (request: Request) => Response | Promise<Response>;

const FOLDER = join(ROOT, 'supabase/functions');

/**
 * Request handlers by function name. Files are loaded one after the other, because they share the global
 * `Deno`.
 */
const handlers = new Map<string, Promise<Handler>>();
/**
 * End of the queue of loads; a new load starts once this promise settles.
 */
let lastLoad: Promise<unknown> = Promise.resolve();

/**
 * Runs the files of supabase/functions like the hosted platform: each passes a request handler to
 * `Deno.serve`.
 */
export function functionRoutes(backend: BackendContext) {
  const routes = new Hono();
  const names = readdirSync(FOLDER, { withFileTypes: true })
    .filter((entry) => entry.isDirectory() && !entry.name.startsWith('_'))
    .map((entry) => entry.name);

  // Must not overlap with another call: a file that is still loading would find the other call's
  // `Deno` and register its handler there.
  const read = async (name: string) => {
    const { publicUrl, appFolder, webOrigins, jwtSecret } = backend.settings;
    const platform: Record<string, string> = {
      SUPABASE_URL: publicUrl,
      SUPABASE_PUBLISHABLE_KEYS: JSON.stringify({ default: await createRoleKey(jwtSecret, 'anon') }),
      SUPABASE_SECRET_KEYS: JSON.stringify({ default: await createRoleKey(jwtSecret, 'service_role') }),
      JOBS_SECRET: backend.settings.jobsSecret,
      APP_WEB_URL: appFolder ? publicUrl : webOrigins[0],
      IMAGE_PROXY_URL: `${publicUrl}/images`,
    };
    const standIns: Record<string, string> = {
      GEOCODER_URL: `${publicUrl}/outside/geocode`,
      WEATHER_URL: `${publicUrl}/outside/weather`,
      CONTACT_EMAIL: 'help@example.com',
      MUSIC_CLIENT_ID: 'local',
      MUSIC_CLIENT_SECRET: 'local',
      MUSIC_TOKEN_URL: `${publicUrl}/outside/music/token`,
      MUSIC_SEARCH_URL: `${publicUrl}/outside/music/search`,
    };
    let handler: Handler | undefined;
    (globalThis as { Deno?: unknown }).Deno = {
      env: { get: (key: string) => platform[key] ?? (process.env[key] || standIns[key]) },
      serve: (requestHandler: Handler) => {
        handler = requestHandler;
      },
    };
    // A module's top level runs once per process, so importing the file again wouldn't call
    // `serve` again. That is why handlers are kept outside `functionRoutes`.
    await import(join(FOLDER, name, 'index.ts'));
    if (!handler) throw new Error(`The function ${name} serves nothing`);
    return handler;
  };
  const load = (name: string) => {
    const cachedHandler = handlers.get(name);
    if (cachedHandler) return cachedHandler;
    const loaded = lastLoad.then(() => read(name));
    // Swallows the error for the queue alone, so that one failing file doesn't stop later loads;
    // the request itself still gets the rejection from `loaded`.
    lastLoad = loaded.catch(() => {});
    // Stored before anything is awaited, so simultaneous first requests share one load.
    handlers.set(name, loaded);
    return loaded;
  };

  routes.all('/:name/*', async (context) => {
    const name = context.req.param('name');
    // Only names of existing folders get as far as the import path.
    if (!names.includes(name))
      throw new ApiError(404, { code: 'NOT_FOUND', message: 'Requested function was not found' });
    const { raw } = context.req;
    // Appending keeps the entries that the request already carries and puts the address of the
    // connection last.
    raw.headers.append('x-forwarded-for', getConnInfo(context).remote.address ?? '');
    return (await load(name))(raw);
  });
  return routes;
}
