/*
 * Turns an event into iCalendar text and offers it as a download. The entry's values are formatted
 * and escaped first, then each finished line is folded, and the lines are joined with CRLF.
 */
import { type CalendarEvent, type CalendarResult, calendarEntry } from './calendarEntry';
import { downloadFile } from './files/downloadFile.web';

/**
 * For example, 2026-03-08T18:00:00.000Z becomes 20260308T180000Z; the Z keeps it in UTC.
 */
const icsDate = (date: Date) => `${date.toISOString().replace(/[-:]|\.\d+/g, '')}`;
/**
 * Line breaks come second, or the backslash of their \n would be escaped again.
 */
const text = (value: string) => value.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');

/** Folds a line: iCalendar limits lines to 75 bytes, and continuation lines start with a space. */
function foldIcsLine(line: string) {
  let bytes = 0;
  return Array.from(line, (character) => {
    // Four bytes is the most a character takes in UTF-8, so lines may fold early but never late.
    const size = character > '\x7f' ? 4 : 1;
    const isFull = bytes + size > 74;
    // A new line already holds the leading space, hence the extra 1.
    bytes = isFull ? 1 + size : bytes + size;
    return isFull ? `\r\n ${character}` : character;
  }).join('');
}

export function calendarFile(event: CalendarEvent): string {
  const { title, notes, location, startDate, endDate, alarms, url } = calendarEntry(event);
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Dav Orozo//EN',
    'BEGIN:VEVENT',
    `UID:${event.id}@zuzez`,
    `DTSTAMP:${icsDate(new Date())}`,
    `DTSTART:${icsDate(startDate)}`,
    `DTEND:${icsDate(endDate)}`,
    `SUMMARY:${text(title)}`,
    `DESCRIPTION:${text(notes)}`,
    `LOCATION:${text(location)}`,
    `URL:${url}`,
    ...alarms.flatMap(({ relativeOffset }) => [
      'BEGIN:VALARM',
      'ACTION:DISPLAY',
      `DESCRIPTION:${text(title)}`,
      `TRIGGER:-PT${-relativeOffset}M`,
      'END:VALARM',
    ]),
    'END:VEVENT',
    'END:VCALENDAR',
  ];
  return `${lines.map(foldIcsLine).join('\r\n')}\r\n`;
}

/** Browsers have no calendar access, so the event is offered as an .ics file. */
export const DeviceCalendar = {
  requestPermission: async () => false,
  getOrCreateZuzezCalendar: async (): Promise<string | null> => null,
  addEvent: async (_event: CalendarEvent): Promise<CalendarResult> => ({
    success: false,
    error: 'Permission denied',
  }),

  saveFile(event: CalendarEvent) {
    // Encoding keeps line breaks and characters such as # intact in the data URL.
    downloadFile(`data:text/calendar;charset=utf-8,${encodeURIComponent(calendarFile(event))}`, 'event.ics');
    return true;
  },
};
