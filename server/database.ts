import pg from 'pg';
import type { Caller, Role } from './callers';
import { type PipelineResult, type PipelineStep, runPipeline } from './pipeline';

export type DatabaseClient = pg.PoolClient;

/** The hosted platform's statement timeouts, unless a function sets its own. */
const STATEMENT_TIMEOUTS_MS: Record<Role, number> = { anon: 3000, authenticated: 8000, service_role: 8000 };

const MAX_CONNECTIONS = 20;
/**
 * Maximum number of connections for all signed-out users together, so that their slow queries don't block
 * members.
 */
const MAX_SIGNED_OUT_CONNECTIONS = 10;
const MAX_CONNECTIONS_PER_MEMBER = 6;

/** Sets the transaction's role, claims and statement timeout. */
const setCallerStep = (
  caller: Caller,
  readOnly = false,
  timeLimit?: string | null,
): Required<PipelineStep> => ({
  text: `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
    set_config('statement_timeout', $3, true), set_config('search_path', 'public, extensions', true),
    set_config('transaction_read_only', $4, true), set_config('request.headers', $5, true),
    set_config('request.path', $6, true)`,
  values: [
    caller.role,
    JSON.stringify(caller.claims),
    timeLimit ?? String(STATEMENT_TIMEOUTS_MS[caller.role]),
    readOnly ? 'on' : 'off',
    JSON.stringify({ 'x-forwarded-for': caller.address }),
    caller.path ?? '',
  ],
});

/** Runs before each request, like `pgrst.db_pre_request` on the hosted platform. */
const PRE_REQUEST_STEP: PipelineStep = { text: 'select app.refuse_signed_out()' };

interface QueryOptions {
  readOnly?: boolean;
  mayUndo?: boolean;
  timeLimit?: string | null;
}

/** Limits the connections per caller; further requests wait for a free one. */
class ConnectionQueue {
  private readonly callers = new Map<string, { free: number; waiting: (() => void)[] }>();

  async take<T>({ role, userId }: Caller, work: () => Promise<T>): Promise<T> {
    if (role === 'service_role') return work();
    const name = userId ?? role;
    const maxConnections = userId ? MAX_CONNECTIONS_PER_MEMBER : MAX_SIGNED_OUT_CONNECTIONS;
    const callerQueue = this.callers.get(name) ?? { free: maxConnections, waiting: [] };
    this.callers.set(name, callerQueue);
    if (callerQueue.free) callerQueue.free--;
    else await new Promise<void>((resolve) => callerQueue.waiting.push(resolve));
    try {
      return await work();
    } finally {
      const next = callerQueue.waiting.shift();
      if (next) next();
      else if (++callerQueue.free === maxConnections) this.callers.delete(name);
    }
  }
}

export class Database {
  readonly pool: pg.Pool;
  private readonly connectionQueue = new ConnectionQueue();

  constructor(url: string) {
    this.pool = new pg.Pool({ connectionString: url, max: MAX_CONNECTIONS });
    this.pool.on('error', () => {});
    // A broken connection already rejects its query. Without this listener, the event would end the process.
    this.pool.on('connect', (client) => client.on('error', () => {}));
  }

  /** Runs a transaction with the caller's role and claims, so that RLS and grants apply. */
  async as<T>(caller: Caller, work: (client: DatabaseClient) => Promise<T>): Promise<T> {
    return this.connectionQueue.take(caller, () =>
      this.transaction(async (client) => {
        const { text, values } = setCallerStep(caller);
        await client.query(text, values);
        return work(client);
      }),
    );
  }

  /**
   * Runs statements with the caller's role and claims in one round trip; `finish` converts their results.
   * With `mayUndo`, an error in `finish` rolls back, which takes two more round trips.
   */
  async ask<T>(
    caller: Caller,
    steps: PipelineStep[],
    finish: (results: PipelineResult[]) => T,
    { readOnly = false, mayUndo = false, timeLimit }: QueryOptions = {},
  ): Promise<T> {
    const run = async (client: DatabaseClient) =>
      finish(
        (
          await runPipeline(client, [setCallerStep(caller, readOnly, timeLimit), PRE_REQUEST_STEP, ...steps])
        ).slice(2),
      );
    return this.connectionQueue.take(caller, async () => {
      if (mayUndo) return this.transaction(run);
      const client = await this.pool.connect();
      try {
        return await run(client);
      } finally {
        client.release();
      }
    });
  }

  /** Runs a transaction of the server itself, without RLS. */
  async transaction<T>(work: (client: DatabaseClient) => Promise<T>): Promise<T> {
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
