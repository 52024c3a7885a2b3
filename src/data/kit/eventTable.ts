import type { PostgrestError, PostgrestSingleResponse } from '@supabase/supabase-js';
import { backendClient } from '../../core/backend/backendClient';
import { isDuplicateId, refusalText, retryOnce } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { log } from '../../core/log';
import type { Insert, Row, Update } from '../records';
import { hasRow } from './hasRow';
import { readAll } from './readAll';

type Tables = Database['public']['Tables'];

/** Tables whose rows belong to an event. */
export type EventTableName = {
  [T in keyof Tables]: Tables[T]['Row'] extends { id: string; event_id: string; created_at: string }
    ? T
    : never;
}[keyof Tables];

/** Fields of a new row. With a client-generated `id`, retries are safe. */
export type NewRow<T extends EventTableName> = Omit<Insert<T>, 'event_id'> & { event_id?: string };

type OrderBy<T extends EventTableName> = readonly [
  column: keyof Row<T> & string,
  way?: { ascending?: boolean; nullsFirst?: boolean },
];

/** More than the longest programme. */
const MAX_ROWS = 5000;

/** Returns a message that helps the user. Empty if the screen has its own text. */
function errorTextOf(error: PostgrestError) {
  const refusal = refusalText(error);
  if (refusal) return refusal;
  if (!error.code) return 'No connection. Try again.';
  // No row was changed: it or its parent was deleted, or the user lacks permission.
  const isNotPermitted = ['42501', 'PGRST116', '23503'].includes(error.code);
  return isNotPermitted ? 'This was removed, or you no longer run this event.' : '';
}

/**
 * Returns the stored data. Throws an error with a message for the user, which may be empty, also if no row
 * was changed. Only for functions that must throw: others use `callStore`.
 */
export async function storedOrThrow<T>(label: string, request: PromiseLike<PostgrestSingleResponse<T>>) {
  const { data, error } = await request;
  if (!error) return data;
  log.error(label, error);
  throw new Error(errorTextOf(error));
}

interface EventTableOptions {
  /** Rows are only inserted and deleted, never updated. */
  isFinal?: boolean;
  /** Columns to select, for tables with unreadable columns or joined data. */
  columns?: string;
}

/** Creates read and write functions for a table that belongs to an event. */
export function eventTable<T extends EventTableName>(
  table: T,
  order: readonly OrderBy<T>[],
  { isFinal, columns = '*' }: EventTableOptions = {},
) {
  // TypeScript can't resolve the client's types for a generic table name.
  const rows = () => backendClient.from(table as 'event_lineup');
  const label = (operation: string) => `${table}.${operation}`;

  const update = (id: string, fields: Update<T>) => {
    // An update without fields changes no row and would look like a deleted one.
    const row = Object.keys(fields).length
      ? rows()
          .update(fields as object)
          .eq('id', id)
          .select(columns as '*')
      : rows()
          .select(columns as '*')
          .eq('id', id);
    return storedOrThrow(
      label('update'),
      retryOnce(() => row.single()),
    ) as unknown as Promise<Row<T>>;
  };

  const remove = async (id: string) => {
    const removed = storedOrThrow(
      label('delete'),
      retryOnce(() => rows().delete().eq('id', id).select('id').single()),
    );
    await removed.catch(async (why) => {
      // An earlier attempt may have succeeded with its response lost.
      if ((await hasRow(label('delete'), table, { id } as Partial<Row<T>>)) !== false) throw why;
    });
  };

  const insert = (eventId: string, fields: NewRow<T>) =>
    rows()
      .insert({ event_id: eventId, ...fields } as never)
      .select(columns as '*')
      .single();

  return {
    /** Returns the event's rows; undefined if the request fails. */
    list: (eventId: string, only: Partial<Row<T>> = {}) =>
      readAll(label('list'), MAX_ROWS, (from, to) => {
        const ordered = order.reduce(
          (query, [column, sortOptions]) => query.order(column as 'name', sortOptions),
          rows()
            .select(columns as '*')
            .match({ ...only, event_id: eventId }),
        );
        return ordered.order('created_at').order('id').range(from, to);
      }) as unknown as Promise<Row<T>[] | undefined>,

    async create(eventId: string, fields: NewRow<T>): Promise<Row<T>> {
      const { id } = fields as { id: string };
      let inserted = await (id ? retryOnce(() => insert(eventId, fields)) : insert(eventId, fields));
      // An earlier attempt was stored and its response lost. Apply the fields again, because the user may
      // have edited them since.
      if (isDuplicateId(inserted.error)) {
        if (!isFinal) return update(id, fields as Update<T>);
        await remove(id);
        inserted = await insert(eventId, fields);
      }
      return storedOrThrow(label('create'), Promise.resolve(inserted)) as unknown as Promise<Row<T>>;
    },

    update,
    /** Deletes a row. Throws if it still exists. */
    delete: remove,
  };
}
