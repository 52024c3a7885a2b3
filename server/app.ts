import { Hono } from 'hono';
import { cors } from 'hono/cors';
import { outbox } from './auth/mails';
import { authRoutes } from './auth/routes';
import type { Database } from './database';
import { ApiError } from './errors';
import { functionRoutes } from './functions';
import { imageRoutes } from './images';
import { outsideRoutes } from './outside';
import type { Realtime } from './realtime/server';
import { restRoutes } from './rest/routes';
import type { Settings } from './settings';
import { storageRoutes } from './storage/routes';
import { webRoutes } from './web';

/** What every part of the local backend is handed. */
export interface Backend {
  settings: Settings;
  database: Database;
}

const CLIENT_HEADERS =
  'authorization apikey content-type prefer range accept-profile content-profile x-client-info x-supabase-api-version x-upsert x-retry-count x-region cache-control'.split(
    ' ',
  );

/** One address for everything the app speaks to; each part brings its own routes. */
export function createApp(backend: Backend, realtime: Realtime) {
  const app = new Hono({ strict: false });
  app.use(
    cors({
      origin: '*',
      allowHeaders: CLIENT_HEADERS,
      allowMethods: ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE', 'OPTIONS'],
      exposeHeaders: ['content-range', 'x-supabase-api-version'],
      maxAge: 86_400,
    }),
  );
  app.onError((error, context) => {
    if (error instanceof ApiError) return context.json(error.body, error.status as 400);
    console.error('[server]', error);
    return context.json({ code: 'XX000', message: 'The server failed', details: null, hint: null }, 500);
  });
  app.get('/health', (context) => context.json({ ready: true }));
  app.route('/auth/v1', authRoutes(backend));
  app.route('/rest/v1', restRoutes(backend));
  app.route('/storage/v1', storageRoutes(backend));
  app.route('/functions/v1', functionRoutes(backend));
  app.route('/realtime/v1', realtime.routes());
  app.route('/images', imageRoutes(backend));
  app.route('/outside', outsideRoutes());
  app.get('/mails', (context) => context.json(outbox));
  if (backend.settings.appFolder) app.route('/', webRoutes(backend.settings.appFolder));
  return app;
}
