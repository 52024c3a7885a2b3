import type { Pool } from 'pg';
import { ApiError } from '../errors';
import type { RowChange } from './changes';
import { type ChannelMember, checkTokenExpiry, push, type Topics } from './topics';

/**
 * Returns the key of a caller's RLS check. Sessions of one user are checked separately, because one of them
 * may have ended.
 */
const accessKeyOf = ({ claims, userId, role }: ChannelMember['caller']) =>
  String(claims.session_id ?? userId ?? role);

/**
 * Sends row changes to the listeners that may read the row. Deletes contain only the key and reach all
 * listeners of the table, like on the hosted platform.
 */
export class ChangeDelivery {
  private readonly waiting: RowChange[] = [];
  private running = false;
  /** The last transaction known to be visible to other connections. */
  private seen = 0;
  private readonly keys = new Map<string, string[]>();
  private readonly readable = new Map<string, Set<string>>();

  constructor(
    private readonly pool: Pool,
    private readonly topics: Topics,
  ) {}

  add(change: RowChange) {
    if (!this.topics.byTable.get(change.table)?.size) return;
    this.waiting.push(change);
    if (!this.running) void this.run();
  }

  private async run() {
    this.running = true;
    while (this.waiting.length) {
      const change = this.waiting.shift()!;
      await this.deliver(change).catch((error: Error) => console.error('[realtime]', error.message));
    }
    this.running = false;
  }

  /** Returns the columns that a role may select; others are never sent. */
  private async columns(table: string, role: string) {
    const name = `${table}:${role}`;
    if (!this.readable.has(name)) {
      const { rows } = await this.pool.query(
        `select attname::text as name from pg_attribute
          where attrelid = format('public.%I', $1::text)::regclass and attnum > 0 and not attisdropped
            and has_column_privilege($2, attrelid, attnum, 'select')`,
        [table, role],
      );
      this.readable.set(name, new Set(rows.map((row) => row.name)));
    }
    return this.readable.get(name)!;
  }

  /** Rejects a listener that could never receive anything, instead of staying silent. */
  async checkListener(schema: unknown, table: unknown, column: string | null, role: string) {
    const { rowCount } = await this.pool.query(
      `select from pg_publication_tables where pubname = 'supabase_realtime' and schemaname = $1 and tablename = $2`,
      [String(schema), String(table)],
    );
    if (!rowCount) {
      throw new ApiError(400, {
        message: `Unable to subscribe to changes of ${schema}.${table}: it is not among the published tables`,
      });
    }
    if (column && !(await this.columns(String(table), role)).has(column))
      throw new ApiError(400, { message: `Invalid column for filter: ${column}` });
  }

  /** Returns the primary key of a row. */
  private async keyOf(table: string, row: Record<string, unknown>) {
    if (!this.keys.has(table)) {
      const { rows } = await this.pool.query(
        `select a.attname::text as name from pg_index i
           join pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
          where i.indisprimary and i.indrelid = format('public.%I', $1::text)::regclass`,
        [table],
      );
      this.keys.set(
        table,
        rows.map((column) => column.name),
      );
    }
    return Object.fromEntries(this.keys.get(table)!.map((name) => [name, row[name]]));
  }

  /**
   * Waits until a commit is visible. The replication stream reports it slightly earlier, when queries still
   * return the old row.
   */
  private async untilSeen(xid: number) {
    while (this.seen !== xid) {
      const { rows } = await this.pool.query(
        'select pg_visible_in_snapshot($1::text::xid8, pg_current_snapshot()) as done',
        [xid],
      );
      if (rows[0].done) this.seen = xid;
      else await new Promise((resolve) => setTimeout(resolve, 1));
    }
  }

  private async deliver(change: RowChange) {
    const key = await this.keyOf(change.table, change.row);
    const plain = Object.fromEntries(
      Object.entries(change.row).filter(([, value]) => typeof value !== 'object'),
    );
    const members = [...(this.topics.byTable.get(change.table) ?? [])].filter(checkTokenExpiry);
    const isSubscribed = (member: ChannelMember) =>
      member.listeners.filter(
        ({ table, event, matches }) =>
          table === change.table &&
          (event === '*' || event === change.type) &&
          (change.type === 'DELETE' || matches(plain, true)),
      );
    const interested = members.filter((member) => isSubscribed(member).length);
    if (!interested.length) return;
    if (change.type === 'DELETE') {
      for (const member of interested) {
        const ids = isSubscribed(member).map((listener) => listener.id);
        send(member, ids, change, change.columns, null, key);
      }
      return;
    }

    await this.untilSeen(change.xid);
    const callers = new Map<string, ChannelMember['caller']>();
    for (const { caller } of interested) callers.set(accessKeyOf(caller), caller);
    const names = [...callers.keys()];
    const { rows } = await this.pool.query(
      `select * from realtime.readers(format('public.%I', $1::text)::regclass, $2, $3)`,
      [
        change.table,
        JSON.stringify(key),
        JSON.stringify(
          [...callers.values()].map(({ role, claims }) => ({ role, claims: JSON.stringify(claims) })),
        ),
      ],
    );
    const { stored: row, readers } = rows[0] as { stored: Record<string, unknown> | null; readers: number[] };
    if (!row) return;
    const allowed = new Set(readers.map((index) => names[index]));
    for (const member of interested) {
      if (!allowed.has(accessKeyOf(member.caller))) continue;
      const readable = await this.columns(change.table, member.caller.role);
      const record = Object.fromEntries(Object.entries(row).filter(([name]) => readable.has(name)));
      // Compare only columns that the listener may read: filtering by others would disclose their values. Use
      // the values of this change, because the stored row may have changed again.
      const changedValues = Object.fromEntries(Object.entries(plain).filter(([name]) => readable.has(name)));
      const ids = isSubscribed(member)
        .filter((listener) => listener.matches({ ...record, ...changedValues }))
        .map((listener) => listener.id);
      if (!ids.length) continue;
      const columns = change.columns.filter(({ name }) => readable.has(name));
      // The stream omits long values that didn't change, so omit them here as well.
      for (const name in record) if (change.row[name] === undefined) delete record[name];
      send(member, ids, change, columns, record, change.type === 'UPDATE' ? key : null);
    }
  }
}

function send(
  member: ChannelMember,
  ids: number[],
  change: RowChange,
  columns: RowChange['columns'],
  record: Record<string, unknown> | null,
  old: Record<string, unknown> | null,
) {
  push(member, 'postgres_changes', {
    ids,
    data: {
      schema: 'public',
      table: change.table,
      commit_timestamp: change.at,
      type: change.type,
      columns,
      ...(record && { record }),
      ...(old && { old_record: old }),
      errors: null,
    },
  });
}
