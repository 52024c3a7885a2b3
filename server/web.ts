import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { type Context, Hono } from 'hono';

/** The exported browser form; every address that names no file opens the app, with `launch` as its page's setting. */
export function webRoutes(folder: string, launch: string) {
  const routes = new Hono();
  const page = (context: Context) =>
    context.html(
      readFileSync(join(folder, 'index.html'), 'utf8').replace(
        /(<meta name="launch" content=")[^"]*/,
        (_, start) => start + launch,
      ),
    );
  routes.get('/', page);
  routes.use(
    '/_expo/*',
    serveStatic({
      root: folder,
      onFound: (_, context) => context.header('cache-control', 'public, max-age=31536000, immutable'),
    }),
  );
  routes.use('*', serveStatic({ root: folder }));
  routes.get('*', page);
  return routes;
}
