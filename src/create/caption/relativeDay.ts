import { addDays, localDay, weekdayOf } from '../../core/time/time';
import {
  MONTH_PATTERN,
  monthNumber,
  SHORT_WEEKDAY_PATTERNS,
  WEEKDAY_PATTERN,
  WEEKDAY_PATTERNS,
  WEEKDAY_PREFIX_PATTERN,
} from './datePatterns';
import { blankOut } from './text';

/**
 * Weekdays that aren't the event's date: "RSVP by Friday", "last Sunday", "first Thursday of the month",
 * "Black Friday".
 */
const UNRELATED_DAY = new RegExp(
  `\\b(?:by|before|until|till|since|next|last|first|second|third|fourth|good|black|easter|except|excluding|besides|not)\\s+(?:this\\s+)?${WEEKDAY_PATTERN}\\b`,
  'g',
);
const TODAY = /\b(?:today|tonight|vandag|vanaand|namhlanje|namuhla|kajeno)\b/;
const TOMORROW = /\b(?:tomorrow|tmrw|môre|kusasa|ngomso|hosane)\b/;
/** Has one group per weekday. "Sat" and "sun" are also words, so they need a following number. */
const ANY_WEEKDAY = new RegExp(
  WEEKDAY_PATTERNS.map(
    (names, index) => `(\\b(?:${WEEKDAY_PREFIX_PATTERN}(?:${names})|${SHORT_WEEKDAY_PATTERNS[index]})\\b)`,
  ).join('|'),
  'g',
);
const NAMED_WEEKDAY = new RegExp(
  `\\b(?:${WEEKDAY_PATTERNS.map((names, index) => `(${WEEKDAY_PREFIX_PATTERN}(?:${names})|${SHORT_WEEKDAY_PATTERNS[index]}(?=[\\s,]*(?:at |from |@ ?)?\\d))`).join('|')})\\b`,
  'g',
);
/** Matches "Sat & Sun 8-10am" and "Mondays, Wednesdays". */
const WEEKDAY_LIST = new RegExp(`\\b${WEEKDAY_PATTERN}(?:\\s*(?:[,&+/]|and|en)\\s*${WEEKDAY_PATTERN})+\\b`);
/** "Boxing Day braai, Saturday 11am" means the Saturday on or after Boxing Day, so ignore the weekday. */
const HOLIDAY = /\b(?:christmas (?:day|eve)|new year['’]?s? (?:day|eve)|nye|boxing day|kersdag|oujaar\w*)\b/;

const padTwo = (value: string) => value.padStart(2, '0');

/** "Sat 12.12" is a date; "Sat 10.30" and "Sat 10-12" are times. */
const NUMERIC_DATE = /\b(\d\d?)[.-](\d\d?)\b/g;
/** Matches "Saturday the 12th" and "SAT 19". */
const DAY_OF_MONTH = new RegExp(
  `\\b${WEEKDAY_PATTERN}[\\s,]+(?:the\\s+)?(\\d{1,2})(?:(st|nd|rd|th)\\b|(?= *(?:[\\n|,@]|at\\b|$)))`,
);

/** Returns `first`, or a later date on the same weekday that matches the day of the month in the text. */
function matchDayOfMonth(first: string, line: string) {
  const weeks = Array.from({ length: 9 }, (_, week) => addDays(first, 7 * week));
  const numericDates = [...line.matchAll(NUMERIC_DATE)].map(
    ([, day, month]) => `${padTwo(month)}-${padTwo(day)}`,
  );
  const numericDate = weeks.find((date) => numericDates.includes(date.slice(5)));
  const [, day, ordinal] = DAY_OF_MONTH.exec(line) ?? [];
  if (numericDate || !day) return numericDate ?? first;
  const dayOfMonth = weeks.find((date) => date.endsWith(`-${padTwo(day)}`));
  if (ordinal || Number(day) > 12) return dayOfMonth;
  // "Sat 12, at the lake" may be a time as well.
  return !dayOfMonth || dayOfMonth === first ? first : undefined;
}

/** "Every Saturday in February" starts in February. */
const WEEKDAY_IN_MONTH = new RegExp(`\\b${WEEKDAY_PATTERN} (?:in|of) (${MONTH_PATTERN})\\b`);
function firstWeekdayInMonth(line: string, today: string) {
  const month = monthNumber(WEEKDAY_IN_MONTH.exec(line)?.[1] ?? '');
  if (!month || month === Number(today.slice(5, 7))) return today;
  const year = Number(today.slice(0, 4)) + Number(month < Number(today.slice(5, 7)));
  return `${year}-${padTwo(String(month))}-01`;
}

/** Returns the date that "tonight", "tomorrow" or "this Friday" means today. */
export function parseRelativeDay(text: string, now: Date) {
  const today = localDay(now);
  const line = blankOut(text.toLowerCase(), UNRELATED_DAY);
  const spokenDays = [TODAY, TOMORROW].flatMap((pattern, after) =>
    pattern.test(line) ? addDays(today, after) : [],
  );
  const first = firstWeekdayInMonth(line, today);
  const weekdays = HOLIDAY.test(line)
    ? []
    : [...line.matchAll(NAMED_WEEKDAY)].flatMap(([, ...days]) => {
        const weekday = days.findIndex(Boolean);
        return matchDayOfMonth(addDays(first, (weekday - weekdayOf(first) + 7) % 7), line) ?? [];
      });
  const listedDays = [...(WEEKDAY_LIST.exec(line)?.[0] ?? '').matchAll(ANY_WEEKDAY)].map(([, ...days]) =>
    addDays(first, (days.findIndex(Boolean) - weekdayOf(first) + 7) % 7),
  );
  // "Every Sat & Sun" starts on the first of these days.
  if (listedDays.length) return listedDays.sort()[0];
  // A flyer for Saturday that says "TONIGHT" is read on Saturday, so choose the date that satisfies both.
  return spokenDays.find((day) => weekdays.includes(day)) ?? weekdays[0] ?? spokenDays[0] ?? null;
}
