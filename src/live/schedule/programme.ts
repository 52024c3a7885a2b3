import { addDays, dateAt, dayText, eventEnd, eventStart, HOUR } from '../../core/time/time';
import type { Event, ScheduleSlot } from '../../data/records';

/** Before this hour a night goes on that began the day before. */
const MORNING = '06:00';

export interface ProgrammeSlot extends ScheduleSlot {
  /** Its place in the event's own list. */
  key: number;
  day: number;
  state: 'later' | 'now' | 'over';
}

export interface ProgrammeDay {
  day: number;
  /** Empty when the event names no day. */
  date: string;
  slots: ProgrammeSlot[];
}

type Programme = Pick<Event, 'schedule' | 'event_date' | 'event_time' | 'end_date' | 'end_time'>;

/** What stands after midnight in a night's programme is on the next day. */
function beginOf(event: Programme, day: number, time: string | null | undefined) {
  if (!event.event_date || !time) return null;
  const clock = time.trim().padStart(5, '0');
  const isNextDay = clock < MORNING && clock < (event.event_time ?? '');
  return dateAt(addDays(event.event_date, day - 1 + Number(isNextDay)), time);
}

/** Each lasts until the next one begins, the last of a day until the doors close, and none longer than the event. */
function stateOf(event: Programme, begins: (Date | null)[], at: number, day: number, now: Date) {
  const begin = begins[at];
  if (!begin || begin > now) return 'later';
  const date = addDays(event.event_date ?? '', day - 1);
  const close = eventEnd({ event_date: date, event_time: event.event_time, end_time: event.end_time });
  const ends = [...begins, close, eventEnd(event)].flatMap((one) =>
    one && one > begin ? [one.getTime()] : [],
  );
  const end = ends.length ? Math.min(...ends) : begin.getTime() + HOUR;
  return end > now.getTime() ? 'now' : 'over';
}

/** The programme by days, as it stands at this moment. */
export function programmeOf(event: Programme, now: Date): ProgrammeDay[] {
  const schedule = event.schedule ?? [];
  const dayOf = (slot: ScheduleSlot) => Number(slot.day) || 1;
  const begins = schedule.map((slot) => beginOf(event, dayOf(slot), slot.time));
  const isOpen = (eventStart(event) ?? now) <= now;
  const slots = schedule.map((slot, key): ProgrammeSlot => {
    const day = dayOf(slot);
    const state = stateOf(event, begins, key, day, now);
    return { ...slot, key, day, state: isOpen ? state : 'later' };
  });
  return [...new Set(slots.map(({ day }) => day))]
    .sort((a, b) => a - b)
    .map((day) => ({
      day,
      date: event.event_date
        ? dayText(
            addDays(event.event_date, day - 1),
            { weekday: 'short', month: 'short', day: 'numeric' },
            'en-US',
          )
        : '',
      slots: slots.filter((slot) => slot.day === day),
    }));
}

export const lastsDays = (event: Programme, days: readonly ProgrammeDay[]) =>
  days.length > 1 || (!!event.end_date && event.end_date !== event.event_date);
