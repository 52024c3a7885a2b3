import { APP_WEB_URL } from '../../core/settings/settings';
import { longDate } from '../../core/time/dates';
import { type TicketAnswer, ticketReference } from '../../data/events/ticketCode';
import type { Event } from '../../data/records';

interface Holder {
  email?: string;
  user_metadata?: { username?: string };
}

/** Who stands on the ticket. */
export const holderName = (user: Holder | null | undefined) =>
  user?.user_metadata?.username || user?.email?.split('@')[0] || 'Raroz';

type TicketEvent = Pick<Event, 'title' | 'event_date' | 'event_time'>;

/** What goes out when somebody shows others where they are going. */
export function ticketShare(rsvp: TicketAnswer, event: TicketEvent | null) {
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
