import { addDays, dateAt, nightOf, weekdayOf } from '../../core/time/time';
import { CLOCK, DAY, MONTH, monthNumber, ON, SHORT_WEEKDAYS, WEEKDAY, WEEKDAYS } from './calendar';
import { without } from './text';

/** A day as a text writes it, and where it begins and ends there. */
interface Written {
  year?: string;
  month: number;
  day: number;
  from: number;
  to: number;
}

/** "20:00", "6-9pm", and "18.30", since no month is the 30th. */
const HOURS = new RegExp(
  `(^|[^\\d.])(?:\\d{1,2}\\s*[-–]\\s*\\d{1,2}\\s*[ap]m|${CLOCK}|\\d{1,2}\\.(?:00|1[3-9]|[2-5]\\d)(?!\\.\\d))\\b`,
  'g',
);
/** The text in small letters, with its days written alike and an "@" for each hour, which else looks like a day. */
const daysOnly = (text: string) =>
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
    .replace(HOURS, '$1@');

const RUN = '[-–—]|to|tot|until';
const LIST = '[,&+/]|and|en';
/** "13", "26–27", "13, Sat 14 & Sun 15" */
const DAYS = `\\d{1,2}(?:\\s*(?:${RUN}|${LIST}|,\\s*(?:and|en))\\s*(?:(?!${MONTH})[a-z]{2,9}[\\s,]*)?\\d{1,2}){0,6}`;
/** "13, 14 & 15 November 2026" or "Nov 13-15" */
const NAMED = new RegExp(
  `\\b(?:(${DAYS})[-./]?\\s*(?:of\\s+)?(${MONTH})|(${MONTH})\\b[.:]?\\s+(${DAYS})\\b(?!\\s*${MONTH}))\\b\\.?(?:\\s*[-,./]?\\s*(20\\d\\d)\\b)?`,
  'g',
);
const ISO = /\b(20\d\d)[-/.](\d{1,2})[-/.](\d{1,2})\b/g;
const FIGURES = /\b(\d{1,2})[/.-](\d{1,2})[/.-](\d{2,4})\b/g;
/** Without a year, "4-6" are players in a team. */
const SHORT_FIGURES = /\b(\d{1,2})\/(\d{1,2})\b/g;

type Match = RegExpExecArray;
const written = ({ index, 0: text }: Match, day: string, month: number, year?: string): Written => ({
  year,
  month,
  day: Number(day),
  from: index,
  to: index + text.length,
});

/** "13, 14 & 15 November" are three days. */
function named(match: Match) {
  const [all, daysFirst, monthLast, monthFirst, daysLast, year] = match;
  const numbers = daysFirst ?? daysLast;
  const at = match.index + all.indexOf(numbers);
  const days = [...numbers.matchAll(/\d+/g)].map((number) => ({
    ...written(number, number[0], monthNumber(monthLast ?? monthFirst), year),
    from: at + number.index,
    to: at + number.index + number[0].length,
  }));
  days[0].from = match.index;
  days.at(-1)!.to = match.index + all.length;
  // "Grade 11, 12 December" and "Hall 3, 6-8 December" begin behind the comma; "Fri 11, Sat 12" are two days.
  const areInARow = /[a-z]/.test(numbers) && days[1]?.day === days[0].day + 1;
  const isOtherNumber = /^\d+\s*,[^,&]*$/.test(numbers) && !areInARow;
  // "30 – 2 December" begins on the 2nd.
  const start = days.findLastIndex(({ day }, i) => i > 0 && day <= days[i - 1].day);
  return days.slice(Math.max(start, Number(isOtherNumber)));
}

/** Day and month, unless only the other way round is a date. */
const inFigures = (match: Match) =>
  Number(match[2]) > 12 && Number(match[1]) <= 12
    ? written(match, match[2], Number(match[1]), match[3])
    : written(match, match[1], Number(match[2]), match[3]);

/** How days are written, the surest way first. */
const WAYS: [RegExp, (match: Match) => Written | Written[]][] = [
  [ISO, (match) => written(match, match[3], Number(match[2]), match[1])],
  [NAMED, named],
  [FIGURES, inFigures],
  [SHORT_FIGURES, inFigures],
];

/** All days in the surest way of writing that a text has. */
function daysIn(line: string) {
  for (const [way, read] of WAYS) {
    const found = [...line.matchAll(way)].flatMap(read);
    if (found.length) return found;
  }
  return [];
}

const two = (value: number) => String(value).padStart(2, '0');

/** The weekday that stands before a date, from Sunday on. */
const BEFORE_DATE = WEEKDAYS.map(
  (names, day) => new RegExp(`\\b(?:${ON}(?:${names})|${SHORT_WEEKDAYS[day]})[\\s,.]*(?:the\\s+)?$`),
);
/** So long ago is what somebody copies to announce the next one. */
const COPIED = 100;

/**
 * A day that exists, "YYYY-MM-DD". Without a year it is the next one to come, unless the weekday before it was that of
 * the last one: whoever copies last month's text reads that its day is over, and posts nothing for next year.
 */
function realDay({ year, month, day }: Written, now: Date, before = '') {
  // Until dawn, last night's party is on.
  const first = nightOf(now);
  const thisYear = Number(first.slice(0, 4));
  const years = year
    ? [Number(year) < 100 ? Number(year) + 2000 : Number(year)]
    : [thisYear - 1, thisYear, thisYear + 1];
  const isCopied = (date: string) =>
    date < first && addDays(date, COPIED) > first && BEFORE_DATE[weekdayOf(date)].test(before);
  return (
    years
      .map((one) => `${one}-${two(month)}-${two(day)}`)
      .find((date) => dateAt(date) && (year || date >= first || isCopied(date))) ?? null
  );
}

/** "RSVP before 10 Nov", "presale 1 – 10 Nov", "was 10 Nov": the event is on another day, if the text names one. */
const OTHER_DAYS = new RegExp(
  `\\b(?:before|by|until|till|closes?|ends?|was|on sale|available|sold out|released|pre-?sales?|early birds?|rsvp|deadline|due|(?:tickets|sales|bookings|entries|registration|applications) (?:from|open)|(?:moved|changed|postponed) from):? (?:[a-z]{2,9} )?${DAY}\\b`,
  'g',
);

/** "5 Dec – 31 Jan" is one event; "30 – 2 Dec" is none that lasts a year. */
const LONGEST = 100;

/** "The exhibition runs until 27 March", but not "Early bird runs until 10 March" */
const RUNS_UNTIL = new RegExp(
  `(?<!\\b(?:early birds?|(?:pre-?)?sales?|specials?|promo\\w*|discounts?|tickets|entries|registrations?|bookings)\\b[^\\n.!]{0,30})\\b(?:runs?|running|on (?:show|view|display)|showing|continues) (?:daily )?(?:until|till?|to|through|tot) (?:${WEEKDAY}[\\s,]*)?(?=\\w)`,
);

/** Returns the day until which an exhibition runs that is on from this day. */
function parseRunEnd(line: string, first: string) {
  const match = RUNS_UNTIL.exec(line);
  const [end] = match ? daysIn(line.slice(match.index + match[0].length)) : [];
  const day = end?.from === 0 && realDay(end, dateAt(first)!);
  return day && day > first && day <= addDays(first, LONGEST) ? day : null;
}

/** The first day that an announcement names; the next one, where it thanks for the last time as well. */
export function parseDate(text: string, now: Date): string | null {
  if (!/\d/.test(text)) return null;
  const line = daysOnly(text);
  const today = nightOf(now);
  const nextYear = addDays(today, 365 - COPIED);
  const lately = dateAt(addDays(today, -COPIED))!;
  const firstIn = (part: string) => {
    let last: string | null = null;
    let began: string | null = null;
    for (const one of daysIn(part)) {
      const day = realDay(one, now, part.slice(0, one.from));
      const isNext = day && day >= today && (one.year || day < nextYear);
      // "25, 26 & 27 December" still began on the 25th.
      if (isNext) return began && (parseLastDay(text, began) ?? '') >= today ? began : day;
      last ??= day;
      began ??= realDay(one, lately);
    }
    return last;
  };
  const said = without(line, OTHER_DAYS);
  // "(he leaves on 1 Feb)"
  const day = firstIn(without(said, /\([^()]*\)/g)) ?? firstIn(said);
  // What runs until a day and names no other is on already.
  return day ?? (parseRunEnd(line, today) ? today : firstIn(line));
}

/** What stands between two days of one event: " – Sun ", ", Sat ", " at 14:00 – " */
const JOINED = new RegExp(
  `^[\\s,·]*(?:at\\s+)?(@)?\\s*(?:(${RUN})|${LIST})\\s*(?:(?:and|en)\\s+)?(?:(?:${WEEKDAY}|[a-z]{2})\\b[\\s,]*)?$`,
);
/**
 * On which day it ends that begins on this one: "26–27 December", "Fri 13, Sat 14 & Sun 15 Nov", "31 Dec – 2 Jan". Of
 * nights, that is the morning after the last, unless it stands there with its hour; "31 Dec – 1 Jan" is one night.
 */
export function parseLastDay(
  text: string,
  first: string,
  isPastMidnight = false,
  isNight = isPastMidnight,
): string | null {
  const line = daysOnly(text);
  const runEnd = parseRunEnd(line, first);
  if (runEnd) return runEnd;
  const days = daysIn(line).map((day) => ({ ...day, date: realDay(day, dateAt(first)!) }));
  const hasMonth = ({ from, to }: Written) => /[a-z/]/.test(line.slice(from, to));
  const begin = days.findIndex(({ date }) => date === first);
  if (begin < 0) return null;
  let before = days[begin];
  for (const next of days.slice(begin + 1)) {
    const [joined, hour, isRun] = JOINED.exec(line.slice(before.to, next.from)) ?? [];
    if (!joined || !next.date) break;
    // "5, 12 & 19 December" are three events.
    if (next.date > addDays(isRun ? first : before.date!, isRun ? LONGEST : 1)) return null;
    const isOneNight = isNight && next.date === addDays(first, 1) && hasMonth(before) && hasMonth(next);
    if (isOneNight) return null;
    before = next;
    if (isRun) return isPastMidnight && !hour ? addDays(next.date, 1) : next.date;
  }
  const last = before.date!;
  return last === first ? null : isPastMidnight ? addDays(last, 1) : last;
}
