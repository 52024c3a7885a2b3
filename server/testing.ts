import type { ChildProcess } from 'node:child_process';
import { randomBytes, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import pg from 'pg';
import WebSocket from 'ws';
import { createRoleKey, signToken } from './callers';
import { copyDatabase, dataFolder, findFreePort, prepareTemplate, query, startCluster } from './cluster';
import { restartBackend, startServer } from './process';
import { localSecrets } from './settings';

/** Resources that a test worker shares between its files (`scripts/jest/worker.js`). */
const { kept } = globalThis as { kept?: { server: ChildProcess | null; port: number } };

/** Starts the backend, or reuses the worker's process and port. */
async function serveTestFile(env: Record<string, string>) {
  if (!kept) return startServer(env);
  if (kept.server?.connected) await restartBackend(kept.server, env);
  else kept.server = await startServer(env);
  return kept.server;
}

/** Starts a backend for one test file: the real server on a fresh copy of the database. */
export async function startBackend(kind: 'schema' | 'world' = 'schema', env: Record<string, string> = {}) {
  const folder = dataFolder();
  const { jwtSecret, databasePassword } = localSecrets(folder);
  const cluster = await startCluster(join(folder, 'test'), databasePassword);
  const name = `test_${randomBytes(6).toString('hex')}`;
  await copyDatabase(cluster, await prepareTemplate(cluster, kind), name);
  const databaseUrl = cluster.url(name);
  const filesFolder = join(folder, 'files', name);
  mkdirSync(filesFolder, { recursive: true });
  const start = async (tries = 3): Promise<{ url: string; server: ChildProcess }> => {
    const port = kept?.port || (await findFreePort());
    const url = `http://127.0.0.1:${port}`;
    if (kind === 'world') await query(databaseUrl, 'select demo.roll($1, false)', [url]);
    const settings = {
      PORT: String(port),
      PUBLIC_URL: url,
      DATABASE_URL: databaseUrl,
      JWT_SECRET: jwtSecret,
      FILES_FOLDER: filesFolder,
      NODE_ENV: 'test',
      APP_FOLDER: '',
      ...env,
    };
    if (kept) kept.port = port;
    try {
      return { url, server: await serveTestFile(settings) };
    } catch (error) {
      // The port isn't reserved between two files, so another program may have taken it.
      if (kept) kept.port = 0;
      if (tries === 1) throw error;
      return start(tries - 1);
    }
  };
  const { url, server } = await start();

  const anonKey = await createRoleKey(jwtSecret, 'anon');
  const clients: SupabaseClient<any>[] = [];
  const connect = (key: string, token?: string) => {
    const client = createClient<any>(url, key, {
      auth: { persistSession: false, autoRefreshToken: false },
      realtime: { transport: WebSocket as never },
      ...(token && { accessToken: async () => token }),
    });
    clients.push(client);
    return client;
  };
  const database = new pg.Pool({ connectionString: databaseUrl, max: 4 });
  database.on('error', () => {});
  /** Runs SQL as the superuser, for fixtures and for reading stored rows. */
  const sql = async (text: string, values: unknown[] = []) =>
    (await database.query(text, values)).rows as any[];
  /** Runs `work` in one transaction with a connection of its own. Its locks last until `work` ends. */
  async function transaction<T>(work: (run: typeof sql) => Promise<T>) {
    const client = await database.connect();
    try {
      await client.query('begin');
      return await work(async (text, values = []) => (await client.query(text, values)).rows);
    } finally {
      await client.query('commit');
      client.release();
    }
  }
  /** Signs in an existing account again. */
  async function signIn(id: string) {
    const [{ session_id, email }] = await sql(
      `insert into auth.sessions (user_id) values ($1)
       returning id as session_id, (select u.email from auth.users u where u.id = user_id)`,
      [id],
    );
    const token = await signToken(
      jwtSecret,
      { iss: `${url}/auth/v1`, sub: id, role: 'authenticated', aud: 'authenticated', email, session_id },
      3600,
    );
    return { token, client: connect(anonKey, token) };
  }

  /** Inserts a row without RLS; returns its id. */
  async function insert(table: string, row: Record<string, unknown>) {
    const columns = Object.keys(row);
    const placeholders = columns.map((_, index) => `$${index + 1}`);
    const [stored] = await sql(
      `insert into ${table} (${columns}) values (${placeholders}) returning *`,
      Object.values(row),
    );
    return stored.id as string;
  }
  /**
   * Creates a signed-in adult without the sign-up form; a database trigger creates the profile.
   * `birth_year: null` leaves the age unknown.
   */
  async function person(username: string, data: Record<string, unknown> = {}) {
    const id: string = randomUUID();
    const [{ folder }] = await sql(
      `insert into auth.users (id, email, email_confirmed_at, raw_user_meta_data) values ($1, $2, now(), $3)
       returning app.signed_folder('0123456789abcdef', id) as folder`,
      [id, `${username}@example.com`, JSON.stringify({ username, birth_year: 1990, ...data })],
    );
    /** Returns the URL of a picture that this user has stored. */
    const file = (path: string) => `${url}/storage/v1/object/public/event-media/${folder}/${path}`;
    return { id, username, folder: folder as string, file, ...(await signIn(id)) };
  }

  return {
    url,
    databaseUrl,
    anonKey,
    sql,
    transaction,
    /** Runs `work` while the server's job that runs every second (`catch_up`) does nothing. */
    whileJobsWait: (work: () => Promise<unknown>) =>
      transaction(async (run) => {
        await run(`select pg_advisory_xact_lock(hashtext('catch_up'))`);
        await work();
      }),
    insert,
    /** Returns a hash of the table's content. */
    fingerprint: async (table: string) =>
      (
        await sql(`select md5(string_agg(row_::text, '|' order by row_::text)) as print from ${table} row_`)
      )[0].print as string,
    /** Runs `act`; returns the types of broadcasts that it triggers for a topic. */
    async newsOf(topic: string, act: () => PromiseLike<unknown>) {
      await sql('delete from app.broadcast_queue');
      await sql('delete from app.broadcast_log');
      await act();
      const broadcasts = await sql(
        `select kind from app.broadcast_queue where topic = $1 union select kind from app.broadcast_log where topic = $1
         order by kind`,
        [topic],
      );
      return broadcasts.map(({ kind }) => kind as string);
    },
    /**
     * Runs the backend's scheduled jobs. The lock waits for a run in progress, which would otherwise skip
     * this one.
     */
    runJobs: () => sql(`select pg_advisory_xact_lock(hashtext('run_jobs')), run_jobs()`),
    guest: () => connect(anonKey),
    service: async () => connect(await createRoleKey(jwtSecret, 'service_role')),
    signIn,
    person,
    people: (...usernames: string[]) => Promise.all(usernames.map((username) => person(username))),
    async stop() {
      await Promise.all(
        clients.map((client) => client.removeAllChannels().then(() => client.realtime.disconnect())),
      );
      if (kept) await restartBackend(server, null);
      else {
        server.kill('SIGTERM');
        if (server.exitCode === null) await once(server, 'exit');
      }
      await database.end();
      const keeper = new pg.Client({ connectionString: cluster.url('postgres') });
      await keeper.connect();
      await keeper.query(`drop database if exists ${name} with (force)`).catch(() => {});
      await keeper.end();
      rmSync(filesFolder, { recursive: true, force: true });
      await cluster.stop();
    },
  };
}

export type TestBackend = Awaited<ReturnType<typeof startBackend>>;
/** A signed-in user of a test. */
export type Person = Awaited<ReturnType<TestBackend['person']>>;
