import { shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import { goesOn, type WhichDates } from '../../eventkit/deleteEvent';
import { chooseFrom } from '../../ui/overlay/ask';

/** What may be meant for one night alone, as when it rains: the next date would be announced at the wrong door. */
const PLANS = ['address', 'city', 'event_time', 'end_time'] as const;

/** Which dates of a repeating event a change is for; null when the organiser thinks again. */
export async function askWhichChange(event: Event, changes: Partial<Event>): Promise<WhichDates | null> {
  // A next date that is posted already is changed on its own page.
  const isAsked = !event.next_event_id && PLANS.some((plan) => plan in changes) && goesOn(event);
  if (!isAsked) return 'all';
  const answer = await chooseFrom({
    title: 'Save Changes',
    message: 'Is the new place or time for one date, or from now on?',
    items: [
      {
        key: 'this',
        icon: 'calendar',
        label: 'Only this date',
        caption: `${shortDate(event.event_date, { weekday: true })}. The others stay as they were.`,
      },
      { key: 'all', icon: 'repeat', label: 'All dates', caption: 'The next ones change too.' },
    ],
  });
  return answer as WhichDates | null;
}
