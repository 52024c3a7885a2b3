import { networkInterfaces } from 'node:os';
import { getConnInfo } from '@hono/node-server/conninfo';
import { type Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { compress } from 'hono/compress';
import { cors } from 'hono/cors';
import { sentMails } from './auth/mails';
import { authRoutes } from './auth/routes';
import type { Database } from './database';
import { ApiError } from './errors';
import { mockServiceRoutes } from './externalServices';
import { functionRoutes } from './functions';
import { imageRoutes } from './images';
import { mockPaymentRoutes } from './payments';
import type { RealtimeServer } from './realtime/server';
import { toApiError } from './rest/databaseErrors';
import { restRoutes } from './rest/routes';
import type { Settings } from './settings';
import { storageRoutes } from './storage/routes';
import { webRoutes } from './web';

/** Shared by all parts of the local backend. */
export interface BackendContext {
  settings: Settings;
  database: Database;
}

const CLIENT_HEADERS =
  'authorization apikey content-type prefer range accept-profile content-profile x-client-info x-supabase-api-version x-upsert x-retry-count x-region cache-control'.split(
    ' ',
  );

/** Rejects larger request bodies before they fill the memory. Only uploads may be large. */
const limitBody = (bytes: number) =>
  bodyLimit({
    maxSize: bytes,
    async onError(context) {
      const { body } = context.req.raw;
      // Clients that are still sending don't read a response, so drain the body first. A body without a
      // length was partly read already, and may be endless.
      const rest = body?.locked ? null : body?.getReader();
      while (rest && !(await rest.read()).done);
      const headers = rest ? undefined : { connection: 'close' };
      return context.json({ code: 'PT413', message: 'The request is too large' }, 413, headers);
    },
  });
const limitUpload = limitBody(158_000_000);
const limitText = limitBody(10_000_000);

/** Returns whether the request comes from this computer, through any of its addresses. */
function isFromThisComputer(context: Context) {
  const from = getConnInfo(context).remote.address?.replace(/^::ffff:/, '');
  const ownAddresses = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? []);
  return ownAddresses.some(({ address }) => address === from);
}

/**
 * Returns whether the request is addressed to this server. Another site's host name may resolve to it (DNS
 * rebinding), and its page could read the response.
 */
function isForThisHost(context: Context, publicUrl: string) {
  const { hostname } = new URL(`http://${context.req.header('host')}`);
  return ['localhost', '127.0.0.1', '[::1]', new URL(publicUrl).hostname].includes(hostname);
}

/** Creates the server: one origin for all parts of the backend, each with its own routes. */
export function createApp(backend: BackendContext, realtime: RealtimeServer) {
  const app = new Hono({ strict: false });
  // Emails contain links for resetting passwords, so only this computer and no other site may read them.
  app.get('/mails', (context) => {
    if (isFromThisComputer(context) && isForThisHost(context, backend.settings.publicUrl))
      return context.json(sentMails);
    return context.json({ message: 'Mails are for this computer only' }, 403);
  });
  app.use(
    cors({
      origin: '*',
      allowHeaders: CLIENT_HEADERS,
      allowMethods: ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE', 'OPTIONS'],
      exposeHeaders: ['content-range', 'date', 'x-supabase-api-version'],
      maxAge: 86_400,
    }),
  );
  if (backend.settings.compresses) app.use(compress());
  app.use((context, next) => {
    if (context.req.method === 'GET' || context.req.method === 'HEAD') return next();
    return (context.req.path.startsWith('/storage/') ? limitUpload : limitText)(context, next);
  });
  app.onError((error, context) => {
    if (error instanceof RangeError && error.message.includes('call stack'))
      return context.json({ code: 'PGRST102', message: 'The request is nested too deeply' }, 400);
    const apiError = toApiError(error, 'authenticated');
    if (apiError instanceof ApiError && (apiError === error || apiError.status < 500))
      return context.json(apiError.body, apiError.status as 400);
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
  app.route('/outside', mockServiceRoutes(backend.database));
  app.route('/buy-coins', mockPaymentRoutes(backend));
  if (backend.settings.appFolder)
    app.route(
      '/',
      webRoutes(backend.settings.appFolder, backend.settings.launch, backend.settings.publicUrl),
    );
  return app;
}
