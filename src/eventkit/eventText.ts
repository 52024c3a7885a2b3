import { latLonOf } from '../core/geo';
import type { FormatMoney } from '../core/money/currency';
import { isFlatRecord } from '../core/text/records';
import { shortDate, weekdayName } from '../core/time/dates';
import {
  addDays,
  DAY_MS,
  eventEnd,
  eventStart,
  formatTimeOfDay,
  instantAt,
  localDay,
} from '../core/time/time';
import type { Event, TicketPrices } from '../data/records';

/* Texts of the event page, such as `formatPrice` and `formatDate`. Lists use the shorter `priceLabel` and `shortDate`. */

/** Returns the number of vibes, shown next to the bolt icon. RSVPs aren't included. */
export const vibeCountOf = ({ vibe_count }: Pick<Event, 'vibe_count'>) => vibe_count || 0;

export const spotsText = (left: number) => `${left} spot${left === 1 ? '' : 's'} left`;

const isTicketPricesJson = (price: unknown): price is string =>
  typeof price === 'string' && price.trimStart().startsWith('{');

/** Parses named ticket prices, stored as an object or as JSON. Returns null for a plain price. */
export function parseTicketPrices(price: unknown): TicketPrices | null {
  let prices = price;
  if (isTicketPricesJson(price)) {
    try {
      prices = JSON.parse(price);
    } catch {
      return null;
    }
  }
  return isFlatRecord(prices) ? (prices as TicketPrices) : null;
}

const parseAmount = (value: unknown) => Number.parseFloat(String(value));
const isFreeAmount = (value: unknown) => !value || /^\s*(free|0*([.,]0*)?)\s*$/i.test(String(value));
const formatAmount = (amount: number, money: FormatMoney) => (amount === 0 ? 'FREE' : money(amount));

/**
 * Returns a short price text: "FREE", "R 150", "R 150+" if there are more expensive tickets, or the original
 * text.
 */
export function shortPriceText(price: unknown, money: FormatMoney): string {
  if (!price || price === '0' || price === 'FREE') return 'FREE';
  const prices = parseTicketPrices(price);
  if (!prices) {
    const amount = parseAmount(price);
    if (!Number.isNaN(amount)) return formatAmount(amount, money);
    return typeof price === 'object' || isTicketPricesJson(price) ? 'TICKETS' : String(price);
  }
  if (Object.values(prices).every(isFreeAmount)) return 'FREE';
  const general = parseAmount(prices.general);
  if (Number.isNaN(general)) return 'TICKETS';
  return `${formatAmount(general, money)}${isFreeAmount(prices.vip) && isFreeAmount(prices.vvip) ? '' : '+'}`;
}

export interface TicketOption {
  label: string;
  amount: string;
  color?: string;
}

const TICKET_TYPES: Record<string, Omit<TicketOption, 'amount'>> = {
  general: { label: 'General / Entry' },
  vip: { label: '👑 VIP', color: '#f59e0b' },
  vvip: { label: '💎 VVIP', color: '#d946ef' },
};

/** Returns all named tickets with their prices, the standard types first. */
export function ticketOptions(
  price: unknown,
  money: FormatMoney,
): { options: TicketOption[]; other: string } {
  const prices = parseTicketPrices(price);
  if (!prices || Object.values(prices).every(isFreeAmount)) return { options: [], other: '' };
  const names = [
    ...Object.keys(TICKET_TYPES),
    ...Object.keys(prices).filter((name) => !Object.hasOwn(TICKET_TYPES, name)),
  ];
  const options = names
    .filter((name) => name !== 'other' && prices[name])
    .map((name) => {
      const amount = parseAmount(prices[name]);
      const ticketType = Object.hasOwn(TICKET_TYPES, name) ? TICKET_TYPES[name] : { label: name };
      return {
        ...ticketType,
        amount: Number.isNaN(amount) ? String(prices[name]) : formatAmount(amount, money),
      };
    });
  return { options, other: String(prices.other || '') };
}

/** Formats a date for the event page, such as "Sat, 14 Mar", with the year if it isn't the current one. */
export const formatDate = (date: string | null | undefined, today: string) =>
  shortDate(date, { weekday: true, year: date?.slice(0, 4) !== today.slice(0, 4) }) || 'TBD';

type EventTimeFields = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/**
 * Returns the end of a running event, such as "Until 02:00", "Until Wed 18:00" or "Until 3 Jan". Without a
 * known end: "On now".
 */
export function endTimeText(event: EventTimeFields, now: Date) {
  const end = eventEnd(event);
  if (!end || !(event.end_time || event.end_date)) return 'On now';
  if (!event.end_time) return `Until ${shortDate(event.end_date)}`;
  const start = eventStart(event);
  const isNight = !!start && end <= instantAt(addDays(localDay(start), 1), '12:00')!;
  if (isNight) return `Until ${formatTimeOfDay(end)}`;
  const day = localDay(end);
  return end.getTime() - now.getTime() < 6 * DAY_MS
    ? `Until ${weekdayName(day).slice(0, 3)} ${formatTimeOfDay(end)}`
    : `Until ${shortDate(day)}`;
}

/** Returns the number of calendar days from today, or 0 for past dates. */
export const daysUntil = (day: string, now: Date) => {
  const to = instantAt(day);
  const from = instantAt(localDay(now));
  return to && from ? Math.max(0, Math.round((to.getTime() - from.getTime()) / 86_400_000)) : 0;
};

type EventLocationFields = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

/** Returns the name of the venue, or else its address. */
export const venueNameOf = ({ venue_name, address }: EventLocationFields) => venue_name || address || '';

/**
 * Returns the location with its city, such as "The Yard, Durban". Addresses that contain the city already are
 * unchanged.
 */
export function venueAndCityOf(event: EventLocationFields) {
  const name = venueNameOf(event);
  const city = event.city?.trim() ?? '';
  return name.toLowerCase().includes(city.toLowerCase()) ? name : [name, city].filter(Boolean).join(', ');
}

/** Placeholders for posters without a description, address or price. */
export const SEE_POSTER = {
  description: 'See poster for details.',
  address: 'See poster',
  price: 'See poster',
};

/** Returns the search text for maps, including the city. Empty if only the poster names the location. */
export function mapSearchTextOf(event: EventLocationFields & { lat?: number | null; lon?: number | null }) {
  if (event.address === SEE_POSTER.address) return '';
  const spot = latLonOf(event);
  return (
    venueAndCityOf({ ...event, venue_name: event.address || event.venue_name }) ||
    (spot ? `${spot.lat},${spot.lon}` : '')
  );
}
