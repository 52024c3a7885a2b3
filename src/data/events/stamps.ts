import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import type { ColumnsIn, Row } from '../records';

const COLUMNS = 'id, title, venue_name, stamp_color, stamp_icon';

export type Stamp = Pick<Row<'event_stamps'>, ColumnsIn<typeof COLUMNS>>;

/** What somebody's Passport holds, the newest first; undefined when it could not be read. */
export const readStamps = (userId: string): Promise<Stamp[] | undefined> =>
  callRead('readStamps', () =>
    backendClient
      .from('event_stamps')
      .select(COLUMNS)
      .eq('user_id', userId)
      .order('created_at', { ascending: false }),
  );
