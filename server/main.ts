/*
 * Runs the backend as a process of its own: it reads the settings, starts HTTP, realtime and the
 * scheduled jobs, and shuts them down on a signal. A parent process can also send a message that
 * replaces the running backend with one that has other settings. `running` holds the current
 * backend and is null while there is none.
 */
import type { Server } from 'node:http';
import type { Socket } from 'node:net';
import { serve } from '@hono/node-server';
import { createApp } from './app';
import { sentMails } from './auth/mails';
import { Database } from './database';
import { startScheduledJobs } from './jobs';
import { RealtimeServer } from './realtime/server';
import { readSettings, type Settings } from './settings';

/** Time for open requests to finish. */
const STOP_TIMEOUT_MS = 2000;

/** Starts the server; returns a function that stops it. */
async function startServing(settings: Settings) {
  const backend = { settings, database: new Database(settings.databaseUrl) };
  const realtime = new RealtimeServer(backend);
  const server = serve({ fetch: createApp(backend, realtime).fetch, port: settings.port }) as Server;
  // Open sockets are tracked so that `hangUp` can cut them; otherwise closing the server may wait
  // for clients that stay connected.
  const connections = new Set<Socket>();
  server.on('connection', (connection: Socket) => {
    connections.add(connection);
    connection.once('close', () => connections.delete(connection));
  });
  await realtime.start(server);
  const stopJobs = startScheduledJobs(backend);
  // Printed last, because `startServer` in server/process.ts waits for the words "backend ready".
  console.log(`backend ready on ${settings.publicUrl}`);
  return {
    stop: async () => {
      // The jobs stop first and the pool closes last, so that no timer queries a closed pool.
      stopJobs();
      server.close();
      await realtime.stop();
      await backend.database.close();
    },
    hangUp: () => {
      for (const connection of connections) connection.destroy();
    },
  };
}

async function main() {
  let running: Awaited<ReturnType<typeof startServing>> | null = await startServing(
    readSettings(process.env),
  );

  // Ctrl-C signals this process too, and `npm start` then sends SIGTERM.
  let isStopping = false;
  const stop = async () => {
    if (isStopping) return;
    isStopping = true;
    // `unref` keeps this deadline from holding the process open by itself.
    setTimeout(() => process.exit(0), STOP_TIMEOUT_MS).unref();
    await running?.stop();
    process.exit(0);
  };
  process.on('SIGTERM', stop);
  process.on('SIGINT', stop);

  // Test workers reuse this process: a message stops one file's backend and starts the next.
  process.on('message', async ({ env }: { env: NodeJS.ProcessEnv | null }) => {
    running?.hangUp();
    await running?.stop();
    running = null;
    // Emptied in place, because the importing modules share this one array.
    sentMails.length = 0;
    if (env) {
      process.env = env;
      running = await startServing(readSettings(env));
    }
    process.send?.('done');
  });
  process.on('disconnect', stop);
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
