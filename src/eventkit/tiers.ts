import { type FormatMoney, priceLabel } from '../core/money/currency';
import type { Event, RsvpTier } from '../data/records';
import { parseTicketPrices } from './eventText';

export const TIER_ICONS: Readonly<Record<string, string>> = {
  general: 'users',
  vip: 'star',
  table: 'layout',
  vvip: 'award',
  backstage: 'mic',
};

/** A tier is known by its key, or else by its name. */
export function tierIcon({ id, name }: Pick<RsvpTier, 'id' | 'name'>) {
  const key = [id, name]
    .map((value) => `${value}`.toLowerCase())
    .find((value) => Object.hasOwn(TIER_ICONS, value));
  return key ? TIER_ICONS[key] : 'tag';
}

/** The tier in which somebody holds a place, while the event still has it. */
export const findTier = ({ rsvp_tiers }: Partial<Event>, tierId: string | null | undefined) =>
  rsvp_tiers?.find(({ id }) => id === tierId);

export const tierPriceText = ({ price }: Pick<RsvpTier, 'price'>, money: FormatMoney) =>
  Number(price) > 0 ? money(Number(price)) : 'Free';

export type PricedEvent = Pick<Event, 'price' | 'rsvp_tiers'> & Partial<Pick<Event, 'full_tiers'>>;

/** Full, or closed by the host. */
const isTierUnavailable = ({ full_tiers }: PricedEvent, { id, sold_out }: RsvpTier) =>
  sold_out || !!full_tiers?.includes(id);

/** The price without the names whose tier is sold out, unless no other is left. */
export function availablePrices(event: PricedEvent): unknown {
  const { price, rsvp_tiers } = event;
  const unavailableNames = (rsvp_tiers ?? [])
    .filter((tier) => isTierUnavailable(event, tier))
    .map(({ name }) => name?.toLowerCase());
  const availableEntries = Object.entries((unavailableNames.length && parseTicketPrices(price)) || {}).filter(
    ([name]) => !unavailableNames.includes(name.toLowerCase()),
  );
  return availableEntries.length ? Object.fromEntries(availableEntries) : price;
}

/** What going there costs. An event that names no price is free only if one of its tiers is. */
export function eventPriceText(event: PricedEvent, money: FormatMoney) {
  const label = priceLabel(availablePrices(event), money);
  const tiers = event.rsvp_tiers ?? [];
  const availableTiers = tiers.filter((tier) => !isTierUnavailable(event, tier));
  const tierPrices = (availableTiers.length ? availableTiers : tiers).map((tier) => Number(tier.price) || 0);
  return label === 'FREE' && tierPrices.length && Math.min(...tierPrices) > 0
    ? priceLabel(tierPrices, money)
    : label;
}

/** How many places are left when so many are taken; null where nobody counts them. */
export function tierSpotsLeft(
  { capacity, sold_out }: Pick<RsvpTier, 'capacity' | 'sold_out'>,
  bookedCount: number,
): number | null {
  if (sold_out) return 0;
  const tierCapacity = Math.floor(Number(capacity));
  return tierCapacity > 0 ? Math.max(0, tierCapacity - bookedCount) : null;
}

/** What it costs whoever has a place without a tier: no more because others have taken the cheaper ones since. */
export const untieredPriceText = ({ price, rsvp_tiers }: PricedEvent, money: FormatMoney) =>
  eventPriceText({ price, rsvp_tiers }, money);
