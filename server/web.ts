import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { type Context, Hono } from 'hono';

/** Reads the build's `_headers` file: paths with the headers for their files. */
function readHeaderRules(folder: string, filesAt: string) {
  const file = join(folder, '_headers');
  const parts = existsSync(file) ? readFileSync(file, 'utf8').split(/^(?=\/)/m) : [];
  const listed = parts.map((part) => ({
    path: part.split('\n', 1)[0],
    // Local storage URLs use HTTP, so allow them for pictures and videos.
    headers: [
      ...part.replaceAll(/ https:(?=[; ])/g, ` https: ${filesAt}`).matchAll(/^ {2}([\w-]+): (.+)$/gm),
    ],
  }));
  return (requestPath: string) =>
    listed.flatMap(({ path, headers }) =>
      path === requestPath || (path.endsWith('*') && requestPath.startsWith(path.slice(0, -1)))
        ? headers
        : [],
    );
}

/** Serves the built web app. Paths without a file return the page, which contains `launch` as a setting. */
export function webRoutes(folder: string, launch: string, filesAt: string) {
  const routes = new Hono();
  const headers = readHeaderRules(folder, filesAt);
  routes.use(async (context, next) => {
    await next();
    for (const [, name, value] of headers(context.req.path))
      if (context.res.ok || name !== 'Cache-Control') context.header(name, value);
  });
  const page = (context: Context) =>
    context.html(
      readFileSync(join(folder, 'index.html'), 'utf8').replace(
        /(<meta name="launch" content=")[^"]*/,
        (_, start) => start + launch,
      ),
    );
  routes.get('/', page);
  routes.use('*', serveStatic({ root: folder }));
  for (const path of ['/_expo/*', '/assets/*']) routes.get(path, (context) => context.notFound());
  routes.get('*', page);
  return routes;
}
