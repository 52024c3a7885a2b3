import { addDays, dayOfNight, instantAt, weekdayOf } from '../../core/time/time';
import {
  DATE_PATTERN,
  MONTH_PATTERN,
  monthNumber,
  SHORT_WEEKDAY_PATTERNS,
  TIME_PATTERN,
  WEEKDAY_PATTERN,
  WEEKDAY_PATTERNS,
  WEEKDAY_PREFIX_PATTERN,
} from './datePatterns';
import { blankOut } from './text';

/** A date mentioned in the text, and its position there. */
interface DateMention {
  year?: string;
  month: number;
  day: number;
  from: number;
  to: number;
}

/** Matches "20:00", "6-9pm" and "18.30", which can't be a date because no month has number 30. */
const TIME_MENTIONS = new RegExp(
  `(^|[^\\d.])(?:\\d{1,2}\\s*[-–]\\s*\\d{1,2}\\s*[ap]m|${TIME_PATTERN}|\\d{1,2}\\.(?:00|1[3-9]|[2-5]\\d)(?!\\.\\d))\\b`,
  'g',
);
/**
 * Lowercases the text, unifies its date formats and replaces times by "@", since times can look like dates.
 */
const normalizeDates = (text: string) =>
  text
    .toLowerCase()
    // "14th", "14de"
    .replace(/(\d)(?:st|nd|rd|th|ste|de)\b/g, '$1')
    // "12 / 12 / 2026"
    .replace(/\b(\d\d?) ([/.-]) (\d\d?) \2 (20\d\d)\b/g, '$1$2$3$2$4')
    // "14 15 November"
    .replace(/\b(\d\d?) (?=(\d\d?)\b)/g, (all, day, next) =>
      Number(next) === Number(day) + 1 ? `${day} & ` : all,
    )
    .replace(/\b24\/7\b|\b1\/2 price\b/g, ' ')
    .replace(TIME_MENTIONS, '$1@');

const RANGE_SEPARATOR = '[-–—]|to|tot|until|kuya (?:ku|ko)-?|kuze kube|ho isa(?: ka)?';
/** Includes "and" in Afrikaans, Sesotho and isiZulu. */
const LIST_SEPARATOR = '[,&+/]|and|en|le|na|ne|no';
/** Matches "13", "26–27" and "13, Sat 14 & Sun 15". */
const DAY_LIST_PATTERN = `\\d{1,2}(?:\\s*(?:${RANGE_SEPARATOR}|${LIST_SEPARATOR}|,\\s*(?:and|en|le|na|ne|no))\\s*(?:(?!${MONTH_PATTERN}|from|vanaf)[a-z]{2,13}[\\s,]*)?\\d{1,2}){0,6}`;
/** Matches "13, 14 & 15 November 2026" and "Nov 13-15". */
const NAMED_MONTH_DATE = new RegExp(
  `\\b(?:(${DAY_LIST_PATTERN})[-./]?\\s*(?:(?:of|van)\\s+|ku-?|ka-?|ngo-?)?(${MONTH_PATTERN})|(${MONTH_PATTERN})\\b[.:]?\\s+(${DAY_LIST_PATTERN})\\b(?!\\s*${MONTH_PATTERN}))\\b\\.?(?:\\s*[-,./]?\\s*(20\\d\\d)\\b)?`,
  'g',
);
const ISO_DATE = /\b(20\d\d)[-/.](\d{1,2})[-/.](\d{1,2})\b/g;
const NUMERIC_DATE = /\b(\d{1,2})[/.-](\d{1,2})[/.-](\d{2,4})\b/g;
/** Slashes only: "4-6" without a year may be the number of players in a team. */
const SHORT_NUMERIC_DATE = /\b(\d{1,2})\/(\d{1,2})\b/g;

type RegExpMatch = RegExpExecArray;
const toDateMention = (
  { index, 0: text }: RegExpMatch,
  day: string,
  month: number,
  year?: string,
): DateMention => ({
  year,
  month,
  day: Number(day),
  from: index,
  to: index + text.length,
});

/** Returns one date per day: "13, 14 & 15 November" has three. */
function named(match: RegExpMatch) {
  const [all, daysFirst, monthLast, monthFirst, daysLast, year] = match;
  const numbers = daysFirst ?? daysLast;
  const at = match.index + all.indexOf(numbers);
  const days = [...numbers.matchAll(/\d+/g)].map((number) => ({
    ...toDateMention(number, number[0], monthNumber(monthLast ?? monthFirst), year),
    from: at + number.index,
    to: at + number.index + number[0].length,
  }));
  days[0].from = match.index;
  days.at(-1)!.to = match.index + all.length;
  // Ignore the number before the comma in "Grade 11, 12 December" and "Hall 3, 6-8 December", but not in "Fri
  // 11, Sat 12".
  const areConsecutive = /[a-z]/.test(numbers) && days[1]?.day === days[0].day + 1;
  const isUnrelatedNumber = /^\d+\s*,[^,&]*$/.test(numbers) && !areConsecutive;
  // "30 – 2 December" starts on the 2nd.
  const start = days.findLastIndex(({ day }, i) => i > 0 && day <= days[i - 1].day);
  return days.slice(Math.max(start, Number(isUnrelatedNumber)));
}

/** Reads numbers as day and month, unless only the reverse is a valid date. */
const parseNumericDate = (match: RegExpMatch) =>
  Number(match[2]) > 12 && Number(match[1]) <= 12
    ? toDateMention(match, match[2], Number(match[1]), match[3])
    : toDateMention(match, match[1], Number(match[2]), match[3]);

/** Date formats, most reliable first. */
const DATE_FORMATS: [RegExp, (match: RegExpMatch) => DateMention | DateMention[]][] = [
  [ISO_DATE, (match) => toDateMention(match, match[3], Number(match[2]), match[1])],
  [NAMED_MONTH_DATE, named],
  [NUMERIC_DATE, parseNumericDate],
  [SHORT_NUMERIC_DATE, parseNumericDate],
];

/** Returns all dates in the most reliable format that the text contains. */
function findDates(line: string) {
  for (const [pattern, read] of DATE_FORMATS) {
    const dates = [...line.matchAll(pattern)].flatMap(read);
    if (dates.length) return dates;
  }
  return [];
}

const padTwo = (value: number) => String(value).padStart(2, '0');

/** Weekday in front of a date, Sunday first. */
const WEEKDAY_BEFORE_DATE = WEEKDAY_PATTERNS.map(
  (names, day) =>
    new RegExp(
      `\\b(?:${WEEKDAY_PREFIX_PATTERN}(?:${names})|${SHORT_WEEKDAY_PATTERNS[day]})[\\s,.]*(?:the\\s+)?$`,
    ),
);
/** Maximum age of a date in a copied announcement of a past event. Older dates are read as next year's. */
const MAX_COPIED_TEXT_AGE_DAYS = 100;

/**
 * Returns an existing date as "YYYY-MM-DD", or undefined.
 *
 * Without a year, it is the next such date. If the weekday in front matches only the previous year's date,
 * that one is returned: a copied old text is then reported as over instead of being posted for next year.
 */
function resolveDate({ year, month, day }: DateMention, now: Date, before = '') {
  // Before dawn, last night's date still counts as today.
  const first = dayOfNight(now);
  const thisYear = Number(first.slice(0, 4));
  const years = year
    ? [Number(year) < 100 ? Number(year) + 2000 : Number(year)]
    : [thisYear - 1, thisYear, thisYear + 1];
  const isCopied = (date: string) =>
    date < first &&
    addDays(date, MAX_COPIED_TEXT_AGE_DAYS) > first &&
    WEEKDAY_BEFORE_DATE[weekdayOf(date)].test(before);
  return (
    years
      .map((matchingYear) => `${matchingYear}-${padTwo(month)}-${padTwo(day)}`)
      .find((date) => instantAt(date) && (year || date >= first || isCopied(date))) ?? null
  );
}

/**
 * "RSVP before 10 Nov", "presale 1 – 10 Nov", "was 10 Nov": ignore these dates if the text contains another
 * one.
 */
const UNRELATED_DATES = new RegExp(
  `\\b(?:before|by|until|till|closes?|ends?|was|on sale|available|sold out|released|pre-?sales?|early birds?|rsvp|deadline|due|(?:tickets|sales|bookings|entries|registration|applications) (?:from|open)|(?:move[ds]|change[ds]|postponed|rescheduled) from):? (?:[a-z]{2,9} )?${DATE_PATTERN}\\b`,
  'g',
);

/** Longest date range read as one event: "5 Dec – 31 Jan" is one, but "30 – 2 Dec" doesn't last a year. */
const MAX_PARSED_EVENT_DAYS = 100;

/** Matches "The exhibition runs until 27 March", but not "Early bird runs until 10 March". */
const RUNS_UNTIL = new RegExp(
  `(?<!\\b(?:early birds?|(?:pre-?)?sales?|specials?|promo\\w*|discounts?|tickets|entries|registrations?|bookings)\\b[^\\n.!]{0,30})\\b(?:runs?|running|on (?:show|view|display)|showing|continues) (?:daily )?(?:until|till?|to|through|tot) (?:${WEEKDAY_PATTERN}[\\s,]*)?(?=\\w)`,
);

/** Returns the last day of an exhibition that is open on `first`. */
function parseRunEnd(line: string, first: string) {
  const match = RUNS_UNTIL.exec(line);
  const [end] = match ? findDates(line.slice(match.index + match[0].length)) : [];
  const day = end?.from === 0 && resolveDate(end, instantAt(first)!);
  return day && day > first && day <= addDays(first, MAX_PARSED_EVENT_DAYS) ? day : null;
}

/**
 * Returns the first upcoming date in the text, or else its first date. A text may begin with thanks for the
 * last event.
 */
export function parseDate(text: string, now: Date): string | null {
  if (!/\d/.test(text)) return null;
  const line = normalizeDates(text);
  const today = dayOfNight(now);
  const nextYear = addDays(today, 365 - MAX_COPIED_TEXT_AGE_DAYS);
  const earliestDate = instantAt(addDays(today, -MAX_COPIED_TEXT_AGE_DAYS))!;
  const firstDateIn = (part: string) => {
    let lastDay: string | null = null;
    let firstDay: string | null = null;
    for (const mention of findDates(part)) {
      const day = resolveDate(mention, now, part.slice(0, mention.from));
      const isNext = day && day >= today && (mention.year || day < nextYear);
      // On the 26th, "25, 26 & 27 December" still started on the 25th.
      if (isNext) return firstDay && (parseLastDay(text, firstDay) ?? '') >= today ? firstDay : day;
      lastDay ??= day;
      firstDay ??= resolveDate(mention, earliestDate);
    }
    return lastDay;
  };
  const eventText = blankOut(line, UNRELATED_DATES);
  // Prefer dates outside brackets: "(he leaves on 1 Feb)".
  const day = firstDateIn(blankOut(eventText, /\([^()]*\)/g)) ?? firstDateIn(eventText);
  // An event with only an end date has already started.
  return day ?? (parseRunEnd(line, today) ? today : firstDateIn(line));
}

/** Text between two dates of one event: " – Sun ", ", Sat ", " at 14:00 – ", " 9am–3pm & Sun ". */
const DATE_CONNECTOR = new RegExp(
  `^[\\s,·|:]*(?:(?:at|from|vanaf|om)\\s+)?(@(?:\\s*(?:${RANGE_SEPARATOR})\\s*@)?)?\\s*(?:(${RANGE_SEPARATOR})|${LIST_SEPARATOR})\\s*(?:(?:and|en|finish\\w*|ends?|closing)\\s+)?(?:(?:${WEEKDAY_PATTERN}|[a-z]{2})\\b[\\s,]*)?$`,
);
/** Matches the text between the dates of a list with one day a line: "Fri 13 Nov - 18h00 / Sat 14 Nov - 09h00". */
const NEXT_LINE_CONNECTOR = new RegExp(`^[\\s,:|·–—-]*@(?:\\s*[-–—]\\s*@)? {2}${WEEKDAY_PATTERN}[\\s,]*$`);
/**
 * Returns the last day of an event that starts on `first`, e.g. for "26–27 December", "Fri 13, Sat 14 & Sun
 * 15 Nov" or "31 Dec – 2 Jan".
 *
 * If the event ends past midnight, this is the morning after its last night, unless the text already names
 * that morning and its time. "31 Dec – 1 Jan" is a single night.
 */
export function parseLastDay(
  text: string,
  first: string,
  isPastMidnight = false,
  isNight = isPastMidnight,
): string | null {
  const line = normalizeDates(text);
  const runEnd = parseRunEnd(line, first);
  if (runEnd) return runEnd;
  const days = findDates(line).map((day) => ({ ...day, date: resolveDate(day, instantAt(first)!) }));
  const hasMonth = ({ from, to }: DateMention) => /[a-z/]/.test(line.slice(from, to));
  const firstIndex = days.findIndex(({ date }) => date === first);
  if (firstIndex < 0) return null;
  let before = days[firstIndex];
  for (const next of days.slice(firstIndex + 1)) {
    const between = line.slice(before.to, next.from);
    const isNextLine = NEXT_LINE_CONNECTOR.test(between);
    const [connector, hour, isDateRange] = DATE_CONNECTOR.exec(between) ?? [];
    if ((!connector && !isNextLine) || !next.date) break;
    // "5, 12 & 19 December" are three events.
    if (next.date > addDays(isDateRange ? first : before.date!, isDateRange ? MAX_PARSED_EVENT_DAYS : 1))
      return null;
    const isOneNight =
      !isNextLine && isNight && next.date === addDays(first, 1) && hasMonth(before) && hasMonth(next);
    if (isOneNight) return null;
    before = next;
    if (isDateRange) return isPastMidnight && !hour ? addDays(next.date, 1) : next.date;
  }
  const last = before.date!;
  return last === first ? null : isPastMidnight ? addDays(last, 1) : last;
}
