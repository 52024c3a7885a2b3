import { spotOf } from '../core/geo';
import type { Money } from '../core/money/currency';
import { isRecord } from '../core/text/records';
import { shortDate, weekdayName } from '../core/time/dates';
import { addDays, clockText, DAY, dateAt, eventEnd, eventStart, localDay } from '../core/time/time';
import type { Event, TicketPrices } from '../data/records';

/*
 * What screens say of an event's price, day and place. Lists have little room: `priceLabel` (core/money) and `shortDate`
 * (core/time). The page says it exactly: `formatPrice`, `formatDate`.
 */

/** What stands beside the bolt, on every screen: Vibes alone. Who is locked in counts elsewhere. */
export const vibing = ({ vibe_count }: Pick<Event, 'vibe_count'>) => vibe_count || 0;

export const spotsText = (left: number) => `${left} spot${left === 1 ? '' : 's'} left`;

const isNamed = (price: unknown): price is string =>
  typeof price === 'string' && price.trimStart().startsWith('{');

/** A price with several names, stored as an object or as its text; null for a plain one. */
export function ticketPrices(price: unknown): TicketPrices | null {
  let prices = price;
  if (isNamed(price)) {
    try {
      prices = JSON.parse(price);
    } catch {
      return null;
    }
  }
  return isRecord(prices) ? (prices as TicketPrices) : null;
}

const amountOf = (value: unknown) => Number.parseFloat(String(value));
const isNothing = (value: unknown) => !value || /^\s*(free|0*([.,]0*)?)\s*$/i.test(String(value));
const amountText = (amount: number, money: Money) => (amount === 0 ? 'FREE' : money(amount));

/** The price in a word: "FREE", "R 150", "R 150+" with dearer tickets beside it, or what was typed. */
export function formatPrice(price: unknown, money: Money): string {
  if (!price || price === '0' || price === 'FREE') return 'FREE';
  const prices = ticketPrices(price);
  if (!prices) {
    const amount = amountOf(price);
    if (!Number.isNaN(amount)) return amountText(amount, money);
    return typeof price === 'object' || isNamed(price) ? 'TICKETS' : String(price);
  }
  if (Object.values(prices).every(isNothing)) return 'FREE';
  const general = amountOf(prices.general);
  if (Number.isNaN(general)) return 'TICKETS';
  return `${amountText(general, money)}${isNothing(prices.vip) && isNothing(prices.vvip) ? '' : '+'}`;
}

export interface TicketOption {
  label: string;
  amount: string;
  color?: string;
}

const KNOWN: Record<string, Omit<TicketOption, 'amount'>> = {
  general: { label: 'General / Entry' },
  vip: { label: '👑 VIP', color: '#f59e0b' },
  vvip: { label: '💎 VVIP', color: '#d946ef' },
};

/** Every named ticket with its price; the known names first, then the organiser's own. */
export function ticketOptions(price: unknown, money: Money): { options: TicketOption[]; other: string } {
  const prices = ticketPrices(price);
  if (!prices || Object.values(prices).every(isNothing)) return { options: [], other: '' };
  const names = [...Object.keys(KNOWN), ...Object.keys(prices).filter((name) => !Object.hasOwn(KNOWN, name))];
  const options = names
    .filter((name) => name !== 'other' && prices[name])
    .map((name) => {
      const amount = amountOf(prices[name]);
      const known = Object.hasOwn(KNOWN, name) ? KNOWN[name] : { label: name };
      return { ...known, amount: Number.isNaN(amount) ? String(prices[name]) : amountText(amount, money) };
    });
  return { options, other: String(prices.other || '') };
}

/** A day on the event's own page: "Sat, 14 Mar", with the year when it is another one. */
export const formatDate = (date: string | null | undefined, today: string) =>
  shortDate(date, { weekday: true, year: date?.slice(0, 4) !== today.slice(0, 4) }) || 'TBD';

type Ending = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/**
 * How long a running event goes on: "Until 02:00" for a night, "Until Wed 18:00" for days, "Until 3 Jan" for weeks.
 * Without a known end it is only "On now".
 */
export function untilText(event: Ending, now: Date) {
  const end = eventEnd(event);
  if (!end || !(event.end_time || event.end_date)) return 'On now';
  if (!event.end_time) return `Until ${shortDate(event.end_date)}`;
  const start = eventStart(event);
  const isNight = !!start && end <= dateAt(addDays(localDay(start), 1), '12:00')!;
  if (isNight) return `Until ${clockText(end)}`;
  const day = localDay(end);
  return end.getTime() - now.getTime() < 6 * DAY
    ? `Until ${weekdayName(day).slice(0, 3)} ${clockText(end)}`
    : `Until ${shortDate(day)}`;
}

/** Whole calendar days from today; 0 for today and for what is past. */
export const daysUntil = (day: string, now: Date) => {
  const to = dateAt(day);
  const from = dateAt(localDay(now));
  return to && from ? Math.max(0, Math.round((to.getTime() - from.getTime()) / 86_400_000)) : 0;
};

type Placed = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

/** What the place is called: the venue, else its address. */
export const placeName = ({ venue_name, address }: Placed) => venue_name || address || '';

/** "The Yard, Durban", for those who may not know the venue; an address names its city mostly itself. */
export function placeAndCity(event: Placed) {
  const name = placeName(event);
  const city = event.city?.trim() ?? '';
  return name.toLowerCase().includes(city.toLowerCase()) ? name : [name, city].filter(Boolean).join(', ');
}

/** What posters without words carry in place of a description, an address and a price. */
export const SEE_POSTER = {
  description: 'See poster for details.',
  address: 'See poster',
  price: 'See poster',
};

/** What a map is asked for: many cities have a "Town Hall". Empty where only the poster tells the place. */
export function placeToFind(event: Placed & { lat?: number | null; lon?: number | null }) {
  if (event.address === SEE_POSTER.address) return '';
  const spot = spotOf(event);
  return (
    placeAndCity({ ...event, venue_name: event.address || event.venue_name }) ||
    (spot ? `${spot.lat},${spot.lon}` : '')
  );
}
