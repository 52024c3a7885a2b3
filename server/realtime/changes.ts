/*
 * Follows the database's logical replication stream and hands each row change or broadcast to a
 * callback. It creates a replication slot of its own, subscribes to it and reconnects until it is
 * stopped. The promise resolves once the stream has started, with a function that ends the stream
 * and drops the slot.
 */
import { randomBytes } from 'node:crypto';
import type pg from 'pg';
import { LogicalReplicationService, type Pgoutput, PgoutputPlugin } from 'pg-logical-replication';

export interface RowChange {
  type: 'INSERT' | 'UPDATE' | 'DELETE';
  table: string;
  /** The row in the replication stream; the old row for a delete. */
  row: Record<string, unknown>;
  columns: { name: string; type: string }[];
  at: string;
  /** Id of the transaction. */
  xid: number;
}

/** A message that the database sends to a topic (`realtime.send`). */
export interface DatabaseBroadcast {
  topic: string;
  event: string;
  payload: unknown;
  private: boolean;
}

/** Prefix of the database's broadcasts in the WAL. */
const BROADCAST_PREFIX = 'realtime.send';
const PUBLICATION = 'supabase_realtime';
const SLOT_PREFIX = 'davorozo_';

/** Streams all committed row changes of the published tables, and the database's broadcasts, in order. */
export async function streamChanges(
  databaseUrl: string,
  pool: pg.Pool,
  onChange: (change: RowChange) => void,
  onBroadcast: (broadcast: DatabaseBroadcast) => void,
) {
  // Clears slots left by processes that ended without dropping them, because an unused slot makes
  // the database keep its WAL. Active slots belong to a running process and stay.
  await pool.query(
    `select pg_drop_replication_slot(slot_name) from pg_replication_slots
      where database = current_database() and not active and starts_with(slot_name, $1)`,
    [SLOT_PREFIX],
  );
  // The random suffix lets several backends stream from one database.
  const slot = `${SLOT_PREFIX}${randomBytes(6).toString('hex')}`;
  await pool.query(`select pg_create_logical_replication_slot($1, 'pgoutput')`, [slot]);
  const service = new LogicalReplicationService(
    { connectionString: databaseUrl },
    { acknowledge: { auto: true, timeoutSeconds: 10 } },
  );
  // Row messages don't carry the transaction id, so it is remembered from the preceding `begin`.
  let xid = 0;
  service.on('data', (_, message: Pgoutput.Message) => {
    if (message.tag === 'begin') xid = message.xid;
    if (message.tag === 'message' && message.prefix === BROADCAST_PREFIX)
      return onBroadcast(JSON.parse(Buffer.from(message.content).toString()));
    if (message.tag !== 'insert' && message.tag !== 'update' && message.tag !== 'delete') return;
    const { relation } = message;
    // Unless the table's replica identity is full, a delete has only its key columns.
    const row = message.tag === 'delete' ? (message.old ?? message.key) : message.new;
    if (!row || relation.schema !== 'public') return;
    onChange({
      type: message.tag.toUpperCase() as RowChange['type'],
      table: relation.name,
      row,
      columns: relation.columns.map((column) => ({ name: column.name, type: column.typeName ?? 'text' })),
      at: new Date().toISOString(),
      xid,
    });
  });
  let stopped = false;
  service.on('error', (error) => stopped || console.error('[realtime]', error.message));
  const follow = async () => {
    // A lost connection ends `subscribe`. The next attempt uses the same slot, so the database
    // continues from the last acknowledged position.
    while (!stopped) {
      await service
        .subscribe(
          new PgoutputPlugin({ protoVersion: 1, publicationNames: [PUBLICATION], messages: true }),
          slot,
        )
        .catch(() => {});
      await new Promise((resolve) => setTimeout(resolve, 500));
    }
  };
  // Created before `follow` runs, so that the event can't be missed.
  const started = new Promise<void>((resolve) => service.on('start', () => resolve()));
  void follow();
  await started;

  return async () => {
    // Set before stopping, so that the loop ends and errors from the closing connection aren't
    // logged. If dropping the slot fails, the next start removes it.
    stopped = true;
    await service.stop();
    await pool.query('select pg_drop_replication_slot($1)', [slot]).catch(() => {});
  };
}
