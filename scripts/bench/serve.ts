/*
 * Starts a server process on a free local port and prepares what a client needs to use it as one
 * user: a public key, a stored session and a token naming that session. The server and both
 * signatures share one secret, so the tokens are accepted. Callers must await `stop()` to be sure
 * that the process has ended.
 */
import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createClient } from '@supabase/supabase-js';
import WebSocket from 'ws';
import { createRoleKey, signToken } from '../../server/callers';
import { dataFolder, findFreePort, query } from '../../server/cluster';
import { startServer } from '../../server/process';
import { localSecrets } from '../../server/settings';

/** Starts the real server for a database; returns a token for one of its users. */
export async function startBenchServer(
  databaseUrl: string,
  userId: string,
  appFolder = '',
  env: Record<string, string> = {},
) {
  const { jwtSecret } = localSecrets(dataFolder());
  const port = await findFreePort();
  const url = `http://127.0.0.1:${port}`;
  const files = join(dataFolder(), 'files', 'bench');
  mkdirSync(files, { recursive: true });
  // `env` is spread last, so a caller can replace any of these settings.
  const server = await startServer({
    PORT: String(port),
    PUBLIC_URL: url,
    DATABASE_URL: databaseUrl,
    JWT_SECRET: jwtSecret,
    FILES_FOLDER: files,
    APP_FOLDER: appFolder,
    NODE_ENV: 'test',
    ...env,
  });
  const key = await createRoleKey(jwtSecret, 'anon');
  // The app signs out users whose session isn't stored in the database.
  const { rows } = await query(databaseUrl, 'insert into auth.sessions (user_id) values ($1) returning id', [
    userId,
  ]);
  // `session_id` has to be the row just inserted, which is why the session comes before the token.
  const token = await signToken(
    jwtSecret,
    { sub: userId, role: 'authenticated', aud: 'authenticated', session_id: rows[0].id },
    3600,
  );
  return {
    url,
    key,
    token,
    databaseUrl,
    // Each call makes a separate client, but all of them send the same user token and store no
    // session.
    client: () =>
      createClient<any>(url, key, {
        auth: { persistSession: false, autoRefreshToken: false },
        realtime: { transport: WebSocket as never },
        accessToken: async () => token,
      }),
    async stop() {
      // The exit code is checked first because an `exit` event that has already fired would never
      // arrive again.
      server.kill('SIGTERM');
      if (server.exitCode === null) await once(server, 'exit');
    },
  };
}

export type BenchServer = Awaited<ReturnType<typeof startBenchServer>>;
