import { serve } from '@hono/node-server';
import { createApp } from './app';
import { Database } from './database';
import { startJobs } from './jobs';
import { readSettings } from './settings';

const settings = readSettings(process.env);
const database = new Database(settings.databaseUrl);
const backend = { settings, database };
const server = serve({ fetch: createApp(backend).fetch, port: settings.port }, () =>
  console.log(`backend ready on ${settings.publicUrl}`),
);
const stopJobs = startJobs(backend);

const stop = () => {
  stopJobs();
  server.close();
  void database.close().finally(() => process.exit(0));
};
process.on('SIGTERM', stop);
process.on('SIGINT', stop);
