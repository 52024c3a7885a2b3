import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { EventCache, withCache } from '../kit/twoLevelCache';
import type { ColumnsIn, Row } from '../records';

const VENDOR_COLUMNS =
  'id, name, category, description, logo_url, stall_number, menu_items, contact, is_active';

export type Vendor = Pick<Row<'event_vendors'>, ColumnsIn<typeof VENDOR_COLUMNS>>;

export const Vendors = {
  /** What was read a moment ago, to be shown until the stalls are read anew. */
  kept: async (eventId: string) => (await EventCache.getVendors<Vendor[]>(eventId)) ?? [],

  /** The open stalls of an event by name; without a connection those that were read last. */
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
