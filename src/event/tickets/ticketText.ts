import type { FormatMoney } from '../../core/money/currency';
import { APP_WEB_URL } from '../../core/settings/settings';
import { longDate } from '../../core/time/dates';
import { type TicketRsvp, ticketReference } from '../../data/events/door/ticketCode';
import type { Event, RsvpTier } from '../../data/records';
import { SEE_POSTER } from '../../eventkit/eventText';
import { tierPriceText, untieredPriceText } from '../../eventkit/tiers';
import { dateAndTimeFacts } from '../eventFacts';

interface TicketHolder {
  user?: { email?: string; user_metadata?: { username?: string } } | null;
  profile?: { username: string | null } | null;
}

/** Returns the name on the ticket. Without a profile, as when offline, uses the name from the sign-up. */
export const ticketHolderName = ({ user, profile }: TicketHolder) =>
  profile?.username || user?.user_metadata?.username || user?.email?.split('@')[0] || 'Raroz';

/**
 * Returns the amount to pay at the event, or an empty text for free events. Cached tickets may lack the
 * price.
 */
export function unpaidText(
  event: Pick<Event, 'price' | 'rsvp_tiers'>,
  tier: RsvpTier | undefined,
  money: FormatMoney,
  length: 'whole' | 'short' = 'whole',
) {
  if (!tier && event.price === undefined) return '';
  const price = tier ? tierPriceText(tier, money) : untieredPriceText(event, money);
  if (/^(free|tickets)$/i.test(price)) return '';
  if (price === SEE_POSTER.price) return 'Price on the poster';
  return `${price} ${length === 'short' ? 'to pay' : 'still to pay'}`;
}

/**
 * Returns the date and time rows of a ticket. Shows all days of a festival, so that it doesn't look expired
 * on the second day.
 */
export function ticketDateRows(event: Event, today: string) {
  const [days, hours] = dateAndTimeFacts(event, today);
  return hours
    ? [
        { icon: 'calendar', text: longDate(event.event_date, { year: true }) },
        { icon: 'clock', text: event.event_time },
      ]
    : [{ icon: 'calendar', text: days.label }];
}

type TicketEvent = Pick<Event, 'title' | 'event_date' | 'event_time'>;

/** Returns the text to share a ticket. */
export function ticketShareContent(rsvp: TicketRsvp, event: TicketEvent | null) {
  const title = `My ticket to ${event?.title || 'the Yolv'}`;
  const message = [
    `${title}!`,
    `Date: ${longDate(event?.event_date, { year: true })} ${event?.event_time ?? ''}`,
    ticketReference(rsvp.id),
    '',
    `${APP_WEB_URL}/event/${rsvp.event_id}`,
  ].join('\n');
  return { title, message };
}
