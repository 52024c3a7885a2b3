import pg from 'pg';
import type { Caller, Role } from './callers';
import { runPipeline, type Step, type StepResult } from './pipeline';

/** JSON and dates stay as the database writes them: the client expects the platform's own texts. */
export type Client = pg.PoolClient;

/** As on the hosted platform: what takes longer is given up, unless a function names a limit of its own. */
const STATEMENT_TIMEOUTS_MS: Record<Role, number> = { anon: 3000, authenticated: 8000, service_role: 8000 };

const MAX_CONNECTIONS = 20;
/** So many of them serve all guests together, and so many one member: a few slow questions hold up nobody else. */
const MAX_GUEST_CONNECTIONS = 10;
const MAX_CONNECTIONS_PER_MEMBER = 6;

/** Puts the running transaction under a caller's role and claims, with a time limit. */
const setCallerStep = (caller: Caller, readOnly = false, timeLimit?: string | null): Required<Step> => ({
  text: `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
    set_config('statement_timeout', $3, true), set_config('search_path', 'public, extensions', true),
    set_config('transaction_read_only', $4, true), set_config('request.headers', $5, true)`,
  values: [
    caller.role,
    JSON.stringify(caller.claims),
    timeLimit ?? String(STATEMENT_TIMEOUTS_MS[caller.role]),
    readOnly ? 'on' : 'off',
    JSON.stringify({ 'x-forwarded-for': caller.address }),
  ],
});

/** What the hosted platform is told to ask before each request (`pgrst.db_pre_request`). */
const PRE_REQUEST_STEP: Step = { text: 'select app.refuse_signed_out()' };

interface QueryOptions {
  readOnly?: boolean;
  mayUndo?: boolean;
  timeLimit?: string | null;
}

/** Lets a caller use a part of the connections; whoever has them all in use waits for the first to be free. */
class ConnectionQueue {
  private readonly callers = new Map<string, { free: number; waiting: (() => void)[] }>();

  async take<T>({ role, userId }: Caller, work: () => Promise<T>): Promise<T> {
    if (role === 'service_role') return work();
    const name = userId ?? role;
    const maxConnections = userId ? MAX_CONNECTIONS_PER_MEMBER : MAX_GUEST_CONNECTIONS;
    const turns = this.callers.get(name) ?? { free: maxConnections, waiting: [] };
    this.callers.set(name, turns);
    if (turns.free) turns.free--;
    else await new Promise<void>((resolve) => turns.waiting.push(resolve));
    try {
      return await work();
    } finally {
      const next = turns.waiting.shift();
      if (next) next();
      else if (++turns.free === maxConnections) this.callers.delete(name);
    }
  }
}

export class Database {
  readonly pool: pg.Pool;
  private readonly turns = new ConnectionQueue();

  constructor(url: string) {
    this.pool = new pg.Pool({ connectionString: url, max: MAX_CONNECTIONS });
    this.pool.on('error', () => {});
    // A connection that breaks while in use fails its query; the event besides would end the process.
    this.pool.on('connect', (client) => client.on('error', () => {}));
  }

  /** One transaction under the caller's role and claims: every row rule and grant holds inside. */
  async as<T>(caller: Caller, work: (client: Client) => Promise<T>): Promise<T> {
    return this.turns.take(caller, () =>
      this.transaction(async (client) => {
        const { text, values } = setCallerStep(caller);
        await client.query(text, values);
        return work(client);
      }),
    );
  }

  /**
   * Statements under the caller's role and claims in one round trip. `finish` makes the result of them; with
   * `mayUndo` nothing is committed when it throws, which takes two more trips.
   */
  async ask<T>(
    caller: Caller,
    steps: Step[],
    finish: (results: StepResult[]) => T,
    { readOnly = false, mayUndo = false, timeLimit }: QueryOptions = {},
  ): Promise<T> {
    const run = async (client: Client) =>
      finish(
        (
          await runPipeline(client, [setCallerStep(caller, readOnly, timeLimit), PRE_REQUEST_STEP, ...steps])
        ).slice(2),
      );
    return this.turns.take(caller, async () => {
      if (mayUndo) return this.transaction(run);
      const client = await this.pool.connect();
      try {
        return await run(client);
      } finally {
        client.release();
      }
    });
  }

  /** One transaction of the server itself, which no row rule binds. */
  async transaction<T>(work: (client: Client) => Promise<T>): Promise<T> {
    const client = await this.pool.connect();
    let broken: Error | undefined;
    try {
      await client.query('begin');
      const result = await work(client);
      await client.query('commit');
      return result;
    } catch (error) {
      await client.query('rollback').catch((failure: Error) => {
        broken = failure;
      });
      throw error;
    } finally {
      client.release(broken);
    }
  }

  close = () => this.pool.end();
}
