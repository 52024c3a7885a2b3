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

/** Who stands on the ticket: as the door knows them now, and without signal as they signed up. */
export const ticketHolderName = ({ user, profile }: TicketHolder) =>
  profile?.username || user?.user_metadata?.username || user?.email?.split('@')[0] || 'Raroz';

/** What is still to be paid, since an RSVP pays nothing; empty for free events. A ticket cached on the phone may lack the price. */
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

/** On a festival's second day, the first one alone would say that its ticket is over. */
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

/** What goes out when somebody shows others where they are going. */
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
