import type { PostgrestError, PostgrestSingleResponse } from '@supabase/supabase-js';
import { backendClient } from '../../core/backend/backendClient';
import { isDuplicateId, retryOnce } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { log } from '../../core/log';
import type { Insert, Row, Update } from '../records';
import { hasRow } from './hasRow';
import { readAll } from './readAll';
import { refusalText } from './refusal';

type Tables = Database['public']['Tables'];

/** The tables whose rows belong to an event. */
export type EventTableName = {
  [T in keyof Tables]: Tables[T]['Row'] extends { id: string; event_id: string; created_at: string }
    ? T
    : never;
}[keyof Tables];

/** "id" given by the phone makes a repeated insert one row. */
export type NewRow<T extends EventTableName> = Omit<Insert<T>, 'event_id'> & { event_id?: string };

type OrderBy<T extends EventTableName> = readonly [
  column: keyof Row<T> & string,
  way?: { ascending?: boolean; nullsFirst?: boolean },
];

/** More than the longest programme. */
const MAX_ROWS = 5000;

/** What a person can do about it. Empty where the screen finds the words. */
function errorTextOf(error: PostgrestError) {
  const refusal = refusalText(error);
  if (refusal) return refusal;
  if (!error.code) return 'No connection. Try again.';
  // No row was changed: it is gone, or what it belongs to is, or it is not theirs to change.
  const isNotTheirs = ['42501', 'PGRST116', '23503'].includes(error.code);
  return isNotTheirs ? 'This was removed, or you no longer run this event.' : '';
}

/** What is stored. A failure, and a write that changed nothing, raise words for the user or none. */
export async function storedOrThrow<T>(label: string, request: PromiseLike<PostgrestSingleResponse<T>>) {
  const { data, error } = await request;
  if (!error) return data;
  log.error(label, error);
  throw new Error(errorTextOf(error));
}

interface EventTableOptions {
  /** Rows are added and removed, and never change. */
  isFinal?: boolean;
  /** Where not every column may be read, and for what is read along. */
  columns?: string;
}

/** One table with what an event consists of: how it is read in its order, and written by the event's team. */
export function eventTable<T extends EventTableName>(
  table: T,
  order: readonly OrderBy<T>[],
  { isFinal, columns = '*' }: EventTableOptions = {},
) {
  // The client can't follow a table that is only known by its kind.
  const rows = () => backendClient.from(table as 'event_lineup');
  const label = (operation: string) => `${table}.${operation}`;

  const update = (id: string, fields: Update<T>) => {
    // A write of no fields changes no row, as if it were gone.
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
      // An earlier try may have arrived with its answer lost.
      if ((await hasRow(label('delete'), table, { id } as Partial<Row<T>>)) !== false) throw why;
    });
  };

  const insert = (eventId: string, fields: NewRow<T>) =>
    rows()
      .insert({ event_id: eventId, ...fields } as never)
      .select(columns as '*')
      .single();

  return {
    /** Undefined when they could not be read, which is never the same as none. */
    list: (eventId: string, only: Partial<Row<T>> = {}) =>
      readAll(label('list'), MAX_ROWS, (from, to) => {
        const ordered = order.reduce(
          (query, [column, way]) => query.order(column as 'name', way),
          rows()
            .select(columns as '*')
            .match({ ...only, event_id: eventId }),
        );
        return ordered.order('created_at').order('id').range(from, to);
      }) as unknown as Promise<Row<T>[] | undefined>,

    async create(eventId: string, fields: NewRow<T>): Promise<Row<T>> {
      const { id } = fields as { id: string };
      let inserted = await (id ? retryOnce(() => insert(eventId, fields)) : insert(eventId, fields));
      // An earlier try arrived and its answer got lost: what was typed since takes its place.
      if (isDuplicateId(inserted.error)) {
        if (!isFinal) return update(id, fields as Update<T>);
        await remove(id);
        inserted = await insert(eventId, fields);
      }
      return storedOrThrow(label('create'), Promise.resolve(inserted)) as unknown as Promise<Row<T>>;
    },

    update,
    /** Raises while it is still there. */
    delete: remove,
  };
}
