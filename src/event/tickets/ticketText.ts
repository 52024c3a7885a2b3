import { APP_WEB_URL } from '../../core/settings/settings';
import { longDate } from '../../core/time/dates';
import { type TicketAnswer, ticketReference } from '../../data/events/ticketCode';
import type { Event } from '../../data/records';

interface Holder {
  user?: { email?: string; user_metadata?: { username?: string } } | null;
  profile?: { username: string | null } | null;
}

/** Who stands on the ticket: as the door knows them now, and without signal as they signed up. */
export const holderName = ({ user, profile }: Holder) =>
  profile?.username || user?.user_metadata?.username || user?.email?.split('@')[0] || 'Raroz';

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
