import { type Money, priceLabel } from '../core/money/currency';
import type { Event, RsvpTier } from '../data/records';
import { ticketPrices } from './eventText';

export const TIER_ICONS: Readonly<Record<string, string>> = {
  general: 'users',
  vip: 'star',
  table: 'layout',
  vvip: 'award',
  backstage: 'mic',
};

/** A tier is known by its key, or else by its name. */
export function tierIcon({ id, name }: Pick<RsvpTier, 'id' | 'name'>) {
  const key = [id, name].map((one) => `${one}`.toLowerCase()).find((one) => Object.hasOwn(TIER_ICONS, one));
  return key ? TIER_ICONS[key] : 'tag';
}

/** The tier in which somebody holds a place, while the event still has it. */
export const tierOf = ({ rsvp_tiers }: Partial<Event>, tierId: string | null | undefined) =>
  rsvp_tiers?.find(({ id }) => id === tierId);

export const tierPrice = ({ price }: Pick<RsvpTier, 'price'>, money: Money) =>
  Number(price) > 0 ? money(Number(price)) : 'Free';

export type Priced = Pick<Event, 'price' | 'rsvp_tiers'> & Partial<Pick<Event, 'full_tiers'>>;

/** Full, or closed by the host. */
const isGone = ({ full_tiers }: Priced, { id, sold_out }: RsvpTier) => sold_out || !!full_tiers?.includes(id);

/** The price without the names whose tier is sold out, unless no other is left. */
export function priceOnSale(event: Priced): unknown {
  const { price, rsvp_tiers } = event;
  const gone = (rsvp_tiers ?? [])
    .filter((tier) => isGone(event, tier))
    .map(({ name }) => name?.toLowerCase());
  const left = Object.entries((gone.length && ticketPrices(price)) || {}).filter(
    ([name]) => !gone.includes(name.toLowerCase()),
  );
  return left.length ? Object.fromEntries(left) : price;
}

/** What going there costs. An event that names no price is free only if one of its tiers is. */
export function eventPrice(event: Priced, money: Money) {
  const label = priceLabel(priceOnSale(event), money);
  const tiers = event.rsvp_tiers ?? [];
  const open = tiers.filter((tier) => !isGone(event, tier));
  const ofTiers = (open.length ? open : tiers).map((tier) => Number(tier.price) || 0);
  return label === 'FREE' && ofTiers.length && Math.min(...ofTiers) > 0 ? priceLabel(ofTiers, money) : label;
}

/** How many places are left when so many are taken; null where nobody counts them. */
export function tierPlaces(
  { capacity, sold_out }: Pick<RsvpTier, 'capacity' | 'sold_out'>,
  taken: number,
): number | null {
  if (sold_out) return 0;
  const places = Math.floor(Number(capacity));
  return places > 0 ? Math.max(0, places - taken) : null;
}

/** What it costs whoever has a place without a tier: no more because others have taken the cheaper ones since. */
export const placePrice = ({ price, rsvp_tiers }: Priced, money: Money) =>
  eventPrice({ price, rsvp_tiers }, money);
