/*
 * Checks the database definition itself: that the comparison notices changes, that app.lock_tables
 * waits without stalling others, and that migrations and schema files lead to the same result. One
 * cluster serves all the tests. The template database is only read, while a randomly named copy
 * takes the changes. Order matters on that copy: the first test expects it to equal the template
 * before altering it, and the lock test then uses the altered copy.
 */
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import pg from 'pg';
import {
  type Cluster,
  copyDatabase,
  dataFolder,
  MIGRATIONS,
  prepareTemplate,
  query,
  sqlFiles,
  startCluster,
} from '../../server/cluster';
import { compareDatabases } from '../../server/compareDatabases';
import { localSecrets } from '../../server/settings';

/**
 * A random name can't clash with a database left by a run that ended before its cleanup. Hex
 * digits and an underscore need no quoting in the drop statement.
 */
const name = `test_${randomBytes(6).toString('hex')}`;
let cluster: Cluster;
let schema: string;
let copy: string;
beforeAll(async () => {
  const folder = dataFolder();
  cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  const template = await prepareTemplate(cluster, 'schema');
  await copyDatabase(cluster, template, name);
  [schema, copy] = [cluster.url(template), cluster.url(name)];
}, 60_000);
afterAll(async () => {
  // Connects to the postgres database because a session can't drop the one it is using. The force
  // option ends sessions that a failed test left open.
  await query(cluster.url('postgres'), `drop database if exists ${name} with (force)`);
  await cluster.stop();
});

test('the comparison finds each difference between two databases', async () => {
  expect(await compareDatabases(schema, copy)).toEqual([]);
  // Eight statements give nine differences: replacing min_app_version moves the column to the end
  // of app.settings and also loses its check constraint.
  await query(
    copy,
    `create or replace function app.min_age() returns integer language sql stable security definer set search_path = '' return 13;
     revoke execute on function required_update from anon;
     revoke select (title) on events from anon;
     drop policy read on event_polls;
     alter table event_polls disable trigger t10_refuse_removed_user;
     alter table routes alter title set default 'Friday';
     alter table app.settings drop min_app_version, add min_app_version text not null default '0';
     update app.hourly_row_limits set maximum = 1 where name = 'event_checkins'`,
  );
  expect(await compareDatabases(schema, copy)).toEqual([
    'column routes.title',
    'columns of app.settings',
    'constraint settings_min_app_version_check on app.settings',
    'function app.min_age()',
    'policy read on public.event_polls',
    'rights on column events.title',
    'rights on function required_update(text,text)',
    'rows of app.hourly_row_limits',
    'trigger t10_refuse_removed_user on event_polls',
  ]);
});

test('lock_tables waits for a request without blocking others, then locks all tables', async () => {
  const [request, migration] = [new pg.Client(copy), new pg.Client(copy)];
  await Promise.all([request.connect(), migration.connect()]);
  // This is the lock that an ordinary insert or update takes, so the open transaction acts like a
  // request in the middle of writing.
  await request.query('begin; lock table profiles in row exclusive mode');
  await migration.query('begin');
  let isLocked = false;
  const locking = migration.query(`select app.lock_tables('profiles', 'events')`).then(() => {
    isLocked = true;
  });
  // If lock_tables held or queued for events while it waits for profiles, this select would exceed
  // 900 ms and fail the test.
  for (let attempt = 0; attempt < 10; attempt++) {
    await query(copy, `set lock_timeout = '900ms'; select from events limit 1`);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  expect(isLocked).toBe(false);
  await request.query('commit');
  await locking;
  const { rows } = await migration.query(
    `select relation::regclass::text as name from pg_locks
     where pid = pg_backend_pid() and mode = 'AccessExclusiveLock' order by 1`,
  );
  expect(rows.map((row) => row.name)).toEqual(['events', 'profiles']);
  await Promise.all([request.end(), migration.end()]);
});

// Before the first deployment there are no migrations.
const testMigrations = sqlFiles(MIGRATIONS).length ? test : test.skip;
testMigrations('migrations and schema files give the same database', async () => {
  const migrated = cluster.url(await prepareTemplate(cluster, 'migrated'));
  expect(await compareDatabases(migrated, schema)).toEqual([]);
});
