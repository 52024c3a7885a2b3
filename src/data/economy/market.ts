import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { LatLon } from '../../core/geo';
import { log } from '../../core/log';
import { invalidate } from '../kit/invalidate';
import { refusalText, storeWithReason } from '../kit/refusal';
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

/** What is asked for a job, in rand, as the backend takes it. */
export const isValidPay = (rand: number) => rand >= 0 && rand <= 10_000_000;

/** What functions answer may be empty, which their types don't say. */
type WithNullable<T, K extends keyof T> = Omit<T, K> & { [Key in K]: T[Key] | null };

/** What a provider offers, as the marketplace lists it. Without a known place the distance is null. */
export type ServiceNode = WithNullable<
  RpcResult<'market_offers'>[number],
  'service_type' | 'price_min' | 'price_max' | 'distance_km' | 'display_name' | 'avatar_url'
>;

interface GigTaker {
  id: string;
  username: string;
  avatar_url: string | null;
}

/** A small paid job. Who took it is told to its poster alone. */
export type GigPost = Omit<
  WithNullable<RpcResult<'market_gigs'>[number], 'pay_rands' | 'distance_km' | 'avatar_url'>,
  'takers'
> & { takers: GigTaker[] | null };

export interface MarketFilter {
  tab: MarketTab;
  radiusKm: number;
  /** Where the viewer is, as far as that is known. */
  spot: LatLon | null;
}

/** The newest first. */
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
  offers: (part: MarketFilter, page: PageRequest<ServiceNode>): Promise<ServiceNode[] | undefined> =>
    callRead('Market.offers', () => backendClient.rpc('market_offers', marketArgs(part, page))),

  gigs: (part: MarketFilter, page: PageRequest<GigPost>) =>
    callRead('Market.gigs', () => backendClient.rpc('market_gigs', marketArgs(part, page))) as Promise<
      GigPost[] | undefined
    >,

  /** Stored also when it was by an attempt whose answer got lost; undefined when nobody could say. */
  async acceptGig(gigId: string, workerId: string) {
    const label = `ServiceMarketplace.acceptGig:${gigId}`;
    const { isStored, reason } = await storeWithReason(label, () =>
      backendClient.rpc('accept_gig', { p_gig_id: gigId, p_worker_id: workerId }),
    );
    if (isStored) return { isStored, reason };
    const acceptances = await callRead(label, () =>
      backendClient.from('gig_acceptances').select('id').eq('gig_id', gigId).eq('worker_id', workerId),
    );
    return { isStored: acceptances && acceptances.length > 0, reason };
  },

  closeGig: (gigId: string) =>
    callWrite(`Market.closeGig:${gigId}`, [
      () => backendClient.from('gig_posts').update({ active: false }).eq('id', gigId).select('id'),
    ]),

  /** Sent again after an answer that got lost it is the same gig, as it was written last: `called` is its first title. */
  async postGig(userId: string, gig: Insert<'gig_posts'>, called = gig.title) {
    const response = await payOnce(userId, 'gig', called, (id) =>
      backendClient.rpc('create_gig_post', { p_payload: { ...gig, id } }),
    );
    if (response?.error) log.error('Market.postGig', response.error);
    return { isStored: !!response && !response.error, reason: refusalText(response?.error) };
  },

  /** What the signed-in person offers; null when that is nothing yet, undefined when it could not be read. */
  ownOffer: (userId: string): Promise<Row<'service_nodes'> | null | undefined> =>
    callRead('Market.ownOffer', () =>
      backendClient.from('service_nodes').select('*').eq('user_id', userId).maybeSingle(),
    ),

  async saveOffer(offer: Insert<'service_nodes'> & { user_id: string }) {
    const response = await storeWithReason('Market.saveOffer', () =>
      backendClient
        .from('service_nodes')
        .upsert({ ...offer, updated_at: new Date().toISOString() }, { onConflict: 'user_id' })
        .select('id'),
    );
    if (response.isStored) invalidate('booking', { providerId: offer.user_id });
    return response;
  },
};
