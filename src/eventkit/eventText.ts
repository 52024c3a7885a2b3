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

/*
 * What screens say of an event's price, day and place. Lists have little room: `priceLabel` (core/money) and `shortDate`
 * (core/time). The page says it exactly: `formatPrice`, `formatDate`.
 */

/** What stands beside the bolt, on every screen: Vibes alone. Who is locked in counts elsewhere. */
export const vibeCountOf = ({ vibe_count }: Pick<Event, 'vibe_count'>) => vibe_count || 0;

export const spotsText = (left: number) => `${left} spot${left === 1 ? '' : 's'} left`;

const isTicketPricesJson = (price: unknown): price is string =>
  typeof price === 'string' && price.trimStart().startsWith('{');

/** A price with several names, stored as an object or as its text; null for a plain one. */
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

/** The price in a word: "FREE", "R 150", "R 150+" with dearer tickets beside it, or what was typed. */
export function formatPrice(price: unknown, money: FormatMoney): string {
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

/** Every named ticket with its price; the known names first, then the organiser's own. */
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

/** A day on the event's own page: "Sat, 14 Mar", with the year when it is another one. */
export const formatDate = (date: string | null | undefined, today: string) =>
  shortDate(date, { weekday: true, year: date?.slice(0, 4) !== today.slice(0, 4) }) || 'TBD';

type EventTimeFields = Pick<Event, 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/**
 * How long a running event goes on: "Until 02:00" for a night, "Until Wed 18:00" for days, "Until 3 Jan" for weeks.
 * Without a known end it is only "On now".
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

/** Whole calendar days from today; 0 for today and for what is past. */
export const daysUntil = (day: string, now: Date) => {
  const to = instantAt(day);
  const from = instantAt(localDay(now));
  return to && from ? Math.max(0, Math.round((to.getTime() - from.getTime()) / 86_400_000)) : 0;
};

type EventLocationFields = Partial<Pick<Event, 'venue_name' | 'address' | 'city'>>;

/** What the place is called: the venue, else its address. */
export const venueNameOf = ({ venue_name, address }: EventLocationFields) => venue_name || address || '';

/** "The Yard, Durban", for those who may not know the venue; an address names its city mostly itself. */
export function venueAndCityOf(event: EventLocationFields) {
  const name = venueNameOf(event);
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
export function mapSearchTextOf(event: EventLocationFields & { lat?: number | null; lon?: number | null }) {
  if (event.address === SEE_POSTER.address) return '';
  const spot = latLonOf(event);
  return (
    venueAndCityOf({ ...event, venue_name: event.address || event.venue_name }) ||
    (spot ? `${spot.lat},${spot.lon}` : '')
  );
}
