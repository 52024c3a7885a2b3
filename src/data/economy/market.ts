import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, callWrite, refusalText } from '../../core/backend/requests';
import type { LatLon } from '../../core/geo';
import { log } from '../../core/log';
import { invalidate } from '../kit/invalidate';
import type { PageRequest } from '../kit/usePages';
import type { Insert, Row, RpcResult } from '../records';
import { payOnce } from './payOnce';

export const MARKET_TABS = ['Moving Help', 'Event Logistics'] as const;
export type MarketTab = (typeof MARKET_TABS)[number];

export const SERVICE_TYPES = [
  'Bakkie',
  'Muscle',
  'Packing',
  'Full Move',
  'Photography',
  'DJ',
  'Equipment',
] as const;

/** Checks the pay of a gig in rand against the limits of the backend. */
export const isValidGigPay = (rand: number) => rand >= 0 && rand <= 10_000_000;

/** RPC columns can be null; the generated types don't show it. */
type WithNullable<T, K extends keyof T> = Omit<T, K> & { [Key in K]: T[Key] | null };

/** A provider's offer in the marketplace. `distance_km` is null without a location. */
export type ServiceNode = WithNullable<
  RpcResult<'market_offers'>[number],
  'service_type' | 'price_min' | 'price_max' | 'distance_km' | 'display_name' | 'avatar_url'
>;

interface GigTaker {
  id: string;
  username: string;
  avatar_url: string | null;
}

/** A small paid job. Only its poster sees who accepted it. */
export type GigPost = Omit<
  WithNullable<RpcResult<'market_gigs'>[number], 'pay_rands' | 'distance_km' | 'avatar_url'>,
  'takers'
> & { takers: GigTaker[] | null };

export interface MarketFilter {
  tab: MarketTab;
  radiusKm: number;
  /** The viewer's location, if known. */
  spot: LatLon | null;
}

/** Uses the last row as cursor, because pages are sorted newest first. */
const marketArgs = (
  { tab, radiusKm, spot }: MarketFilter,
  { size, after }: PageRequest<ServiceNode | GigPost>,
) => ({
  p_tab: tab,
  p_radius_km: radiusKm,
  p_lat: spot?.lat,
  p_lon: spot?.lon,
  p_before: after?.created_at,
  p_before_id: after?.id,
  p_limit: size,
});

export const Marketplace = {
  offers: (marketFilter: MarketFilter, page: PageRequest<ServiceNode>): Promise<ServiceNode[] | undefined> =>
    callRead('Market.offers', () => backendClient.rpc('market_offers', marketArgs(marketFilter, page))),

  gigs: (marketFilter: MarketFilter, page: PageRequest<GigPost>) =>
    callRead('Market.gigs', () =>
      backendClient.rpc('market_gigs', marketArgs(marketFilter, page)),
    ) as Promise<GigPost[] | undefined>,

  /**
   * Accepts a gig. `isStored` is also true if an earlier attempt was stored, and undefined if the result is
   * unknown.
   */
  async acceptGig(gigId: string, workerId: string) {
    const label = `ServiceMarketplace.acceptGig:${gigId}`;
    const { isStored, reason } = await callStore(label, () =>
      backendClient.rpc('accept_gig', { p_gig_id: gigId, p_worker_id: workerId }),
    );
    if (isStored) return { isStored, reason };
    const acceptances = await callRead(label, () =>
      backendClient.from('gig_acceptances').select('id').eq('gig_id', gigId).eq('worker_id', workerId),
    );
    return { isStored: acceptances && acceptances.length > 0, reason };
  },

  closeGig: (gigId: string) =>
    callWrite(`Market.closeGig:${gigId}`, () =>
      backendClient.from('gig_posts').update({ active: false }).eq('id', gigId).select('id'),
    ),

  /** Posts a gig. Retries after a lost response update the same gig, which is identified by `firstTitle`. */
  async postGig(userId: string, gig: Insert<'gig_posts'>, firstTitle = gig.title) {
    const response = await payOnce(userId, 'gig', firstTitle, (id) =>
      backendClient.rpc('create_gig_post', { p_payload: { ...gig, id } }),
    );
    if (response?.error) log.error('Market.postGig', response.error);
    return { isStored: !!response && !response.error, reason: refusalText(response?.error) };
  },

  /** Returns the signed-in user's offer; null if there is none, undefined if the request fails. */
  ownOffer: (userId: string): Promise<Row<'service_nodes'> | null | undefined> =>
    callRead('Market.ownOffer', () =>
      backendClient.from('service_nodes').select('*').eq('user_id', userId).maybeSingle(),
    ),

  async saveOffer(offer: Insert<'service_nodes'> & { user_id: string }) {
    const response = await callStore('Market.saveOffer', () =>
      backendClient
        .from('service_nodes')
        .upsert({ ...offer, updated_at: new Date().toISOString() }, { onConflict: 'user_id' })
        .select('id'),
    );
    if (response.isStored) invalidate('booking', { providerId: offer.user_id });
    return response;
  },
};
