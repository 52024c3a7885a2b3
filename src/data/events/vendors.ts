import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { EventCache, withCache } from '../kit/twoLevelCache';
import type { ColumnsIn, Row } from '../records';

const COLUMNS = 'id, name, category, description, logo_url, stall_number, menu_items, contact, is_active';

export type Vendor = Pick<Row<'event_vendors'>, ColumnsIn<typeof COLUMNS>>;

export const Vendors = {
  /**
   * The open stalls of an event by name; what was read before is there at once, and without a connection. `isFresh`
   * passes the copy by: for what was just changed.
   */
  fetch: async (eventId: string, isFresh = false): Promise<Vendor[] | undefined> =>
    (await withCache<Vendor[]>(
      async () => (isFresh ? null : EventCache.getVendors(eventId)),
      () => EventCache.getVendorsStale(eventId),
      () =>
        callRead('Vendors.fetch', () =>
          backendClient
            .from('event_vendors')
            .select(COLUMNS)
            .eq('event_id', eventId)
            .eq('is_active', true)
            .order('name'),
        ),
      (vendors) => EventCache.saveVendors(eventId, vendors),
    )) ?? undefined,
};
