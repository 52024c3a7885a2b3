import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createClient } from '@supabase/supabase-js';
import WebSocket from 'ws';
import { roleKey, signToken } from '../../server/callers';
import { dataFolder, freePort, ROOT } from '../../server/cluster';
import { localSecrets } from '../../server/settings';

/** The real server over one database, with a token for one of its people. */
export async function serve(databaseUrl: string, userId: string, appFolder = '') {
  const { jwtSecret } = localSecrets(dataFolder());
  const port = await freePort();
  const url = `http://127.0.0.1:${port}`;
  const files = join(dataFolder(), 'files', 'bench');
  mkdirSync(files, { recursive: true });
  const server = spawn(
    process.execPath,
    [join(ROOT, 'node_modules/tsx/dist/cli.mjs'), join(ROOT, 'server/main.ts')],
    {
      stdio: ['ignore', 'pipe', 'inherit'],
      env: {
        ...process.env,
        PORT: String(port),
        PUBLIC_URL: url,
        DATABASE_URL: databaseUrl,
        JWT_SECRET: jwtSecret,
        FILES_FOLDER: files,
        APP_FOLDER: appFolder,
        NODE_ENV: 'test',
      },
    },
  );
  await new Promise<void>((resolve, reject) => {
    server.stdout.on('data', (text) => String(text).includes('ready') && resolve());
    server.once('exit', () => reject(new Error('the backend did not start')));
  });
  const key = await roleKey(jwtSecret, 'anon');
  const token = await signToken(
    jwtSecret,
    { sub: userId, role: 'authenticated', aud: 'authenticated' },
    3600,
  );
  return {
    url,
    key,
    token,
    databaseUrl,
    client: () =>
      createClient<any>(url, key, {
        auth: { persistSession: false, autoRefreshToken: false },
        realtime: { transport: WebSocket as never },
        accessToken: async () => token,
      }),
    async stop() {
      server.kill('SIGTERM');
      if (server.exitCode === null) await once(server, 'exit');
    },
  };
}

export type Served = Awaited<ReturnType<typeof serve>>;
