import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { load } from './load.mjs';

let cluster;

/** Starts one database server for all test workers, unless `npm test` has already done it. */
export default async function startDatabase() {
  if (process.env.DATABASE_CLUSTER) return;
  process.env.DATABASE_UNSAFE = '1';
  const { dataFolder, startCluster } = load('../../server/cluster.ts');
  const { localSecrets } = load('../../server/settings.ts');
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });
  cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  process.env.DATABASE_CLUSTER = cluster.url('').replace(/\/$/, '');
  globalThis.stopTestDatabase = () => cluster.stop();
}
