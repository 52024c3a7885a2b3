import { addDays, localDay, weekdayOf } from '../../core/time/time';
import { MONTH, monthNumber, ON, SHORT_WEEKDAYS, WEEKDAY, WEEKDAYS } from './calendar';
import { without } from './text';

/** No day to come, or not the event's: "RSVP by Friday", "last Sunday", "first Thursday of the month", "Black Friday". */
const OTHER_DAY = new RegExp(
  `\\b(?:by|before|until|till|since|next|last|first|second|third|fourth|good|black|easter|except|excluding|besides|not)\\s+(?:this\\s+)?${WEEKDAY}\\b`,
  'g',
);
const TODAY = /\b(?:today|tonight|vandag|vanaand|namhlanje|namuhla|kajeno)\b/;
const TOMORROW = /\b(?:tomorrow|tmrw|môre|kusasa|ngomso|hosane)\b/;
/** One group for each weekday. "Sat" and "sun" are words too, unless a number follows. */
const NAMED = new RegExp(
  `\\b(?:${WEEKDAYS.map((names, at) => `(${ON}(?:${names})|${SHORT_WEEKDAYS[at]}(?=[\\s,]*(?:at |from |@ ?)?\\d))`).join('|')})\\b`,
  'g',
);
/** Whoever writes "Boxing Day braai, Saturday 11am" means no Saturday before it. */
const HOLIDAY = /\b(?:christmas (?:day|eve)|new year['’]?s? (?:day|eve)|nye|boxing day|kersdag|oujaar\w*)\b/;

const two = (value: string) => value.padStart(2, '0');

/** "Sat 12.12" is a day; "Sat 10.30" and "Sat 10-12" are hours. */
const FIGURES = /\b(\d\d?)[.-](\d\d?)\b/g;
/** "Saturday the 12th", "SAT 19" */
const DAY_OF_MONTH = new RegExp(
  `\\b${WEEKDAY}[\\s,]+(?:the\\s+)?(\\d{1,2})(?:(st|nd|rd|th)\\b|(?= *(?:[\\n|,@]|at\\b|$)))`,
);

/** The first of these weekdays, or a later one that falls on the day of the month beside it. */
function onItsDay(first: string, line: string) {
  const weeks = Array.from({ length: 9 }, (_, week) => addDays(first, 7 * week));
  const figures = [...line.matchAll(FIGURES)].map(([, day, month]) => `${two(month)}-${two(day)}`);
  const written = weeks.find((date) => figures.includes(date.slice(5)));
  const [, day, ordinal] = DAY_OF_MONTH.exec(line) ?? [];
  if (written || !day) return written ?? first;
  const named = weeks.find((date) => date.endsWith(`-${two(day)}`));
  if (ordinal || Number(day) > 12) return named;
  // "Sat 12, at the lake" may be an hour too.
  return !named || named === first ? first : undefined;
}

/** "Every Saturday in February" begins in February. */
const IN_MONTH = new RegExp(`\\b${WEEKDAY} (?:in|of) (${MONTH})\\b`);
function firstDay(line: string, today: string) {
  const month = monthNumber(IN_MONTH.exec(line)?.[1] ?? '');
  if (!month || month === Number(today.slice(5, 7))) return today;
  const year = Number(today.slice(0, 4)) + Number(month < Number(today.slice(5, 7)));
  return `${year}-${two(String(month))}-01`;
}

/** The day that "tonight", "tomorrow" or "this Friday" names, for whoever reads it today. */
export function parseComingDay(text: string, now: Date) {
  const today = localDay(now);
  const line = without(text.toLowerCase(), OTHER_DAY);
  const said = [TODAY, TOMORROW].flatMap((word, after) => (word.test(line) ? addDays(today, after) : []));
  const first = firstDay(line, today);
  const weekdays = HOLIDAY.test(line)
    ? []
    : [...line.matchAll(NAMED)].flatMap(([, ...days]) => {
        const weekday = days.findIndex(Boolean);
        return onItsDay(addDays(first, (weekday - weekdayOf(first) + 7) % 7), line) ?? [];
      });
  // "TONIGHT" on a flyer for Saturday is read on Saturday: right is the day on which both are true.
  return said.find((day) => weekdays.includes(day)) ?? weekdays[0] ?? said[0] ?? null;
}
