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
/** Returns a pattern with one group per weekday. `shortName` may restrict where names like "sat" count. */
const weekdayGroups = (shortName: (name: string) => string) =>
  new RegExp(
    `\\b(?:${WEEKDAY_PATTERNS.map(
      (names, index) => `(${WEEKDAY_PREFIX_PATTERN}(?:${names})|${shortName(SHORT_WEEKDAY_PATTERNS[index])})`,
    ).join('|')})\\b`,
    'g',
  );
const ANY_WEEKDAY = weekdayGroups((name) => name);
/** "Sat" and "sun" are also words, so they need a number behind them or "every" in front. */
const NAMED_WEEKDAY = weekdayGroups(
  (name) =>
    `(?<=\\b(?:every|each|this|dis|next|coming|elke|hierdie) )${name}|${name}(?=[\\s,]*(?:at |from |@ ?)?\\d)`,
);
/** Returns the next such weekday, starting with `first`. */
const nextWeekday = (weekday: number, first: string) => addDays(first, (weekday - weekdayOf(first) + 7) % 7);
const weekdaysIn = (text: string, pattern: RegExp) =>
  [...text.matchAll(pattern)].map(([, ...days]) => days.findIndex(Boolean));
/** Matches "Sat & Sun 8-10am" and "Mondays, Wednesdays". */
const WEEKDAY_LIST = new RegExp(`\\b${WEEKDAY_PATTERN}(?:\\s*(?:[,&+/]|and|en)\\s*${WEEKDAY_PATTERN})+\\b`);
/** "Boxing Day braai, Saturday 11am" means the Saturday on or after Boxing Day, so ignore the weekday. */
const HOLIDAY = /\b(?:christmas (?:day|eve)|new year['’]?s? (?:day|eve)|nye|boxing day|kersdag|oujaar\w*)\b/;
const HOLIDAY_DATES: [name: RegExp, monthAndDay: string][] = [
  [/\b(?:new year['’]?s? eve|nye|oujaar\w*)\b/, '12-31'],
  [/\b(?:new year['’]?s? day|nuwejaarsdag)\b/, '01-01'],
  [/\b(?:christmas eve|oukersaand)\b/, '12-24'],
  [/\b(?:christmas day|kersdag)\b/, '12-25'],
  [/\bboxing day\b/, '12-26'],
];
/** Returns the next date of the holiday in the text, unless a weekday names another day. */
function parseHoliday(line: string, today: string) {
  const [, monthAndDay] = HOLIDAY_DATES.find(([name]) => name.test(line)) ?? [];
  if (!monthAndDay || weekdaysIn(line, NAMED_WEEKDAY).length) return null;
  const year = Number(today.slice(0, 4)) + Number(monthAndDay < today.slice(5));
  return `${year}-${monthAndDay}`;
}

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
const WEEKDAY_IN_MONTH = new RegExp(
  `\\b${WEEKDAY_PATTERN}(?: (?:nights?|evenings?|mornings?|afternoons?|aande?))?(?: \\d[\\d:h]*(?:[–-]\\d[\\d:h]*)?(?:[ap]m)?)? (?:in|of) (${MONTH_PATTERN})\\b`,
);
function firstWeekdayInMonth(line: string, today: string) {
  const month = monthNumber(WEEKDAY_IN_MONTH.exec(line)?.[1] ?? '');
  if (!month || month === Number(today.slice(5, 7))) return today;
  const year = Number(today.slice(0, 4)) + Number(month < Number(today.slice(5, 7)));
  return `${year}-${padTwo(String(month))}-01`;
}

/** Matches "3rd Thursday of Nov", "first Friday of the month" and "every last Sunday". */
const WEEKDAY_OF_MONTH = new RegExp(
  `\\b(first|1st|second|2nd|third|3rd|fourth|4th|last|eerste|laaste) (${WEEKDAY_PATTERN}) (?:of|in|van) (?:(?:the|every|each|die|elke) (?:month|maand)|(${MONTH_PATTERN}))\\b|\\b(?:every|each|elke) (first|1st|second|2nd|third|3rd|fourth|4th|last|eerste|laaste) (${WEEKDAY_PATTERN})\\b`,
);
const ORDINALS = ['1st first eerste', '2nd second', '3rd third', '4th fourth'];
const startOfMonth = (day: string) => `${day.slice(0, 8)}01`;

/** Returns the next "first Friday of the month" or "last Sunday in November". */
function parseWeekdayOfMonth(line: string, today: string) {
  const match = WEEKDAY_OF_MONTH.exec(line) ?? [];
  const [ordinal, name] = [match[1] ?? match[4], match[2] ?? match[5]];
  const monthName = match[3];
  if (!ordinal) return null;
  const [weekday] = weekdaysIn(name, ANY_WEEKDAY);
  const month = monthNumber(monthName ?? '');
  const week = ORDINALS.findIndex((names) => names.split(' ').includes(ordinal));
  // 13 months contain the next such month, also if this month's date is over.
  for (let first = startOfMonth(today), count = 0; count < 13; count++) {
    const next = startOfMonth(addDays(first, 31));
    const day =
      week < 0 ? addDays(nextWeekday(weekday, next), -7) : addDays(nextWeekday(weekday, first), 7 * week);
    if (day >= today && (!month || Number(first.slice(5, 7)) === month)) return day;
    first = next;
  }
  return null;
}

/** Returns the date that "tonight", "tomorrow" or "this Friday" means today. */
export function parseRelativeDay(text: string, now: Date) {
  const today = localDay(now);
  const dayOfMonth = parseWeekdayOfMonth(text.toLowerCase(), today);
  if (dayOfMonth) return dayOfMonth;
  const line = blankOut(text.toLowerCase(), UNRELATED_DAY);
  const spokenDays = [TODAY, TOMORROW].flatMap((pattern, after) =>
    pattern.test(line) ? addDays(today, after) : [],
  );
  const first = firstWeekdayInMonth(line, today);
  // "Every Sat & Sun" starts on the first of these days.
  const [listedDay] = weekdaysIn(WEEKDAY_LIST.exec(line)?.[0] ?? '', ANY_WEEKDAY)
    .map((weekday) => nextWeekday(weekday, first))
    .sort();
  if (listedDay) return listedDay;
  const weekdays = HOLIDAY.test(line)
    ? []
    : weekdaysIn(line, NAMED_WEEKDAY).flatMap(
        (weekday) => matchDayOfMonth(nextWeekday(weekday, first), line) ?? [],
      );
  // A flyer for Saturday that says "TONIGHT" is read on Saturday, so choose the date that satisfies both.
  return (
    spokenDays.find((day) => weekdays.includes(day)) ??
    weekdays[0] ??
    spokenDays[0] ??
    parseHoliday(line, today)
  );
}
