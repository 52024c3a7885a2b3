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

/** Returns the icon by the tier's id, or else by its name. */
export function tierIcon({ id, name }: Pick<RsvpTier, 'id' | 'name'>) {
  const key = [id, name]
    .map((value) => `${value}`.toLowerCase())
    .find((value) => Object.hasOwn(TIER_ICONS, value));
  return key ? TIER_ICONS[key] : 'tag';
}

/** Returns the tier with this id, or undefined if the event no longer has it. */
export const findTier = ({ rsvp_tiers }: Partial<Event>, tierId: string | null | undefined) =>
  rsvp_tiers?.find(({ id }) => id === tierId);

export const tierPriceText = ({ price }: Pick<RsvpTier, 'price'>, money: FormatMoney) =>
  Number(price) > 0 ? money(Number(price)) : 'Free';

export type PricedEvent = Pick<Event, 'price' | 'rsvp_tiers'> & Partial<Pick<Event, 'full_tiers'>>;

/** Returns whether a tier is full or closed by the host. */
const isTierUnavailable = ({ full_tiers }: PricedEvent, { id, sold_out }: RsvpTier) =>
  sold_out || !!full_tiers?.includes(id);

/** Returns the ticket prices without those of sold-out tiers, unless all are sold out. */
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

/** Returns the price text of an event. Without a price, it is only free if one of its tiers is. */
export function eventPriceText(event: PricedEvent, money: FormatMoney) {
  const label = priceLabel(availablePrices(event), money);
  const tiers = event.rsvp_tiers ?? [];
  const availableTiers = tiers.filter((tier) => !isTierUnavailable(event, tier));
  const tierPrices = (availableTiers.length ? availableTiers : tiers).map((tier) => Number(tier.price) || 0);
  return label === 'FREE' && tierPrices.length && Math.min(...tierPrices) > 0
    ? priceLabel(tierPrices, money)
    : label;
}

/** Returns the number of free spots, or null if there is no limit. */
export function tierSpotsLeft(
  { capacity, sold_out }: Pick<RsvpTier, 'capacity' | 'sold_out'>,
  bookedCount: number,
): number | null {
  if (sold_out) return 0;
  const tierCapacity = Math.floor(Number(capacity));
  return tierCapacity > 0 ? Math.max(0, tierCapacity - bookedCount) : null;
}

/**
 * Returns the price for attendees without a tier. Includes full tiers, so that the price doesn't rise after
 * the RSVP.
 */
export const untieredPriceText = ({ price, rsvp_tiers }: PricedEvent, money: FormatMoney) =>
  eventPriceText({ price, rsvp_tiers }, money);
