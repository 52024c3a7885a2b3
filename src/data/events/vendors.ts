import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { EventCache, withCache } from '../kit/twoLevelCache';
import type { ColumnsIn, Row } from '../records';

const VENDOR_COLUMNS =
  'id, name, category, description, logo_url, stall_number, menu_items, contact, is_active';

export type Vendor = Pick<Row<'event_vendors'>, ColumnsIn<typeof VENDOR_COLUMNS>>;

export const Vendors = {
  /** Returns the recently cached vendors, to be shown while the request is running. */
  readCached: async (eventId: string) => (await EventCache.getVendors<Vendor[]>(eventId)) ?? [],

  /** Returns the active vendors by name; offline, the cached ones. */
  fetch: async (eventId: string): Promise<Vendor[] | undefined> =>
    (await withCache<Vendor[]>(
      async () => null,
      () => EventCache.getVendorsStale(eventId),
      () =>
        callRead('Vendors.fetch', () =>
          backendClient
            .from('event_vendors')
            .select(VENDOR_COLUMNS)
            .eq('event_id', eventId)
            .eq('is_active', true)
            .order('name'),
        ),
      (vendors) => EventCache.saveVendors(eventId, vendors),
    )) ?? undefined,
};
