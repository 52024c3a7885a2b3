import type { Server } from 'node:http';
import { serve } from '@hono/node-server';
import { createApp } from './app';
import { Database } from './database';
import { startJobs } from './jobs';
import { Realtime } from './realtime/server';
import { readSettings } from './settings';

/** Open requests get this long to end. */
const STOP_MS = 2000;

async function main() {
  const settings = readSettings(process.env);
  const backend = { settings, database: new Database(settings.databaseUrl) };
  const realtime = new Realtime(backend);
  const server = serve({ fetch: createApp(backend, realtime).fetch, port: settings.port });
  await realtime.start(server as Server);
  const stopJobs = startJobs(backend);
  console.log(`backend ready on ${settings.publicUrl}`);

  const stop = async () => {
    setTimeout(() => process.exit(0), STOP_MS).unref();
    stopJobs();
    server.close();
    await realtime.stop();
    await backend.database.close();
    process.exit(0);
  };
  process.on('SIGTERM', stop);
  process.on('SIGINT', stop);
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
