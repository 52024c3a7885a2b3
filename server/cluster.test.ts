import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { LogicalReplicationService, PgoutputPlugin } from 'pg-logical-replication';
import { dataFolder, query, ROOT } from './cluster';
import { startBackend } from './testing';

const pause = () => new Promise((resolve) => setTimeout(resolve, 50));

const folder = join(dataFolder(), 'killed');
let keeper: ChildProcess;
afterAll(async () => {
  keeper.kill('SIGTERM');
  if (keeper.exitCode === null) await once(keeper, 'exit');
  rmSync(folder, { recursive: true, force: true });
});

/** Starts a cluster in a separate process and uses it for this test. */
async function open() {
  const start = `const { startCluster } = require('${join(ROOT, 'server/cluster.ts')}');
    startCluster('${folder}', 'local').then((cluster) => {
      console.log(cluster.url(''));
      process.on('SIGTERM', () => cluster.stop().then(() => process.exit(0)));
    });`;
  // Killing the process loses no committed data even without fsync; only a system crash could.
  const env: NodeJS.ProcessEnv = { ...process.env, DATABASE_UNSAFE: '1' };
  delete env.DATABASE_CLUSTER;
  keeper = spawn(process.execPath, ['--import', 'tsx', '-e', start], {
    cwd: ROOT,
    env,
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const [address] = await once(keeper.stdout!, 'data');
  process.env.DATABASE_CLUSTER = String(address).trim().replace(/\/$/, '');
}

test('restarts a killed database with all committed data', async () => {
  rmSync(folder, { recursive: true, force: true });
  await open();
  const backend = await startBackend();
  const { id, client } = await backend.person('writer');
  const event = await backend.insert('events', { author_id: id, title: 'note 0' });
  const log: string[] = [];
  const rows = { event: 'UPDATE' as const, schema: 'public', table: 'events' };
  const channel = client.channel('own').on('postgres_changes', rows, ({ new: row }) => log.push(row.title));
  await new Promise((resolve) => channel.subscribe(resolve));

  let acknowledged = 0;
  const write = async () => {
    const title = `note ${acknowledged + 1}`;
    const { data } = await client.from('events').update({ title }).eq('id', event).select('id');
    if (data?.length) acknowledged++;
    return Boolean(data?.length);
  };
  for (let i = 0; i < 50; i++) await write();
  process.kill(Number(readFileSync(join(folder, 'postmaster.pid'), 'utf8').split('\n')[0]), 'SIGKILL');
  while (await write());
  while (!(await backend.sql('select 1').catch(() => null))) await pause();
  const [{ title }] = await backend.sql('select title from events');
  expect(Number(title.slice(5))).toBeGreaterThanOrEqual(acknowledged);

  while (!(await write())) await pause();
  for (let i = 0; i < 200 && !log.includes(`note ${acknowledged}`); i++) await pause();
  expect(log).toContain(`note ${acknowledged}`);
  await backend.stop();
}, 60_000);

test('drops databases of aborted runs and old templates at startup', async () => {
  const runQuery = (text: string) => query(`${process.env.DATABASE_CLUSTER}/postgres`, text);
  const names = async () =>
    (await runQuery('select datname from pg_database order by oid')).rows.map(({ datname }) => datname);
  const databaseNames = await names();
  for (const name of ['test_left', 'building_world_1', 'world_1', 'world_2', 'world_3', 'world_4'])
    await runQuery(`create database ${name}`);
  await query(
    `${process.env.DATABASE_CLUSTER}/test_left`,
    `select pg_create_logical_replication_slot('left', 'pgoutput')`,
  );
  keeper.kill('SIGTERM');
  await once(keeper, 'exit');
  await open();
  expect(await names()).toEqual([...databaseNames, 'world_2', 'world_3', 'world_4']);
}, 60_000);

test('replaces a data folder that another version of Postgres wrote', async () => {
  keeper.kill('SIGTERM');
  await once(keeper, 'exit');
  writeFileSync(join(folder, 'PG_VERSION'), '15\n');
  await open();
  const { rows } = await query(`${process.env.DATABASE_CLUSTER}/postgres`, 'select datname from pg_database');
  expect(rows.map(({ datname }) => datname).sort()).toEqual(['postgres', 'template0', 'template1']);
}, 60_000);

test('stops while a replication client is connected', async () => {
  const connectionString = `${process.env.DATABASE_CLUSTER}/postgres`;
  await query(connectionString, `select pg_create_logical_replication_slot('silent', 'pgoutput')`);
  const client = new LogicalReplicationService(
    { connectionString },
    { acknowledge: { auto: false, timeoutSeconds: 0 } },
  );
  client.on('error', () => {});
  const started = new Promise<void>((resolve) => client.on('start', () => resolve()));
  client
    .subscribe(new PgoutputPlugin({ protoVersion: 1, publicationNames: ['none'] }), 'silent')
    .catch(() => {});
  await started;
  keeper.kill('SIGTERM');
  await once(keeper, 'exit');
  expect(existsSync(join(folder, 'postmaster.pid'))).toBe(false);
  await client.stop().catch(() => {});
}, 60_000);
