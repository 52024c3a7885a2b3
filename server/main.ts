import { serve } from '@hono/node-server';
import { createApp } from './app';
import { Database } from './database';
import { readSettings } from './settings';

const settings = readSettings(process.env);
const database = new Database(settings.databaseUrl);
const server = serve({ fetch: createApp({ settings, database }).fetch, port: settings.port }, () =>
  console.log(`backend ready on ${settings.publicUrl}`),
);

const stop = () => {
  server.close();
  void database.close().finally(() => process.exit(0));
};
process.on('SIGTERM', stop);
process.on('SIGINT', stop);
