/*
 * Builds the calendar entry that both the phone and the web calendar use, filling gaps in the
 * event with defaults. Empty strings count as missing too.
 */
import { APP_WEB_URL } from '../core/settings/settings';
import { type EventTimes, eventStart, HOUR_MS, likelyEnd } from '../core/time/time';

export interface CalendarEvent extends EventTimes {
  id: string;
  title?: string | null;
  description?: string | null;
  venue_name?: string | null;
  address?: string | null;
  city?: string | null;
}

export type CalendarResult = { success: true; eventId: string } | { success: false; error: string };

/** Converts an event to a calendar entry. Reminders are in minutes relative to the start. */
export function calendarEntry(event: CalendarEvent) {
  const url = `${APP_WEB_URL}/event/${event.id}`;
  // Without a start the entry begins now; without a likely end it lasts three hours from its
  // start.
  const startDate = eventStart(event) ?? new Date();
  return {
    title: event.title || 'Yolv',
    notes: event.description || `View on Dav Orozo: ${url}`,
    location: event.venue_name || event.address || event.city || '',
    startDate,
    endDate: likelyEnd(event) ?? new Date(startDate.getTime() + 3 * HOUR_MS),
    alarms: [{ relativeOffset: -60 }, { relativeOffset: -1440 }],
    url,
  };
}
