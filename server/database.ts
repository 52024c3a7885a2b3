import pg from 'pg';
import type { Caller } from './callers';

/** JSON and dates stay as the database writes them: the client expects the platform's own texts. */
export type Client = pg.PoolClient;

const STATEMENT_LIMIT_MS = 15_000;

export class Database {
  readonly pool: pg.Pool;

  constructor(url: string) {
    this.pool = new pg.Pool({ connectionString: url, max: 12 });
    this.pool.on('error', () => {});
  }

  /** One transaction under the caller's role and claims: every row rule and grant holds inside. */
  async as<T>(caller: Caller, work: (client: Client) => Promise<T>): Promise<T> {
    return this.transaction(async (client) => {
      await client.query(
        `select set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
                set_config('statement_timeout', $3, true)`,
        [caller.role, JSON.stringify(caller.claims), String(STATEMENT_LIMIT_MS)],
      );
      return work(client);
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
