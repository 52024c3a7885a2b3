import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

/** The exported browser form; every address that names no file opens the app. */
export function webRoutes(folder: string) {
  const routes = new Hono();
  routes.use(
    '/_expo/*',
    serveStatic({
      root: folder,
      onFound: (_, context) => context.header('cache-control', 'public, max-age=31536000, immutable'),
    }),
  );
  routes.use('*', serveStatic({ root: folder }));
  routes.get('*', serveStatic({ root: folder, path: 'index.html' }));
  return routes;
}
