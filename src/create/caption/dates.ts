import { addDays, dateAt, localDay, nightOf, DAY as ONE_DAY, weekdayOf } from '../../core/time/time';
import { without } from './text';

/** From January on, in English, Afrikaans and isiZulu. */
const MONTHS = [
  'jan january januarie januwari',
  'feb february februarie februwari',
  'mar march mrt maart mashi',
  'apr april ephreli',
  'may mei meyi',
  'jun june junie juni',
  'jul july julie julayi',
  'aug august augustus agasti',
  'sep sept september septhemba',
  'oct october okt oktober okthoba',
  'nov november novemba',
  'dec december des desember disemba',
].map((names) => names.split(' '));
export const MONTH = `(?:${MONTHS.flat().join('|')})`;
/** From Sunday on, in English, Afrikaans, isiZulu, isiXhosa, Sesotho and Setswana. */
const WEEKDAYS = [
  'sundays? sonda[ge] sonto cawe sontaha tshipi',
  'mondays? maanda[ge] msombuluko mvulo mantaha mosupologo',
  'tuesdays? dinsda[ge] lwesibi[ln]i labobedi',
  'wednesdays? woensda[ge] lwesithathu laboraro',
  'thursdays? donderda[ge] lwesine labone',
  'fridays? vryda[ge] lwesihlanu labo(?:hl|tlh)ano',
  'saturdays? saterda[ge] mgqibelo moqebelo lamatlhatso',
].map((names) => names.replaceAll(' ', '|'));
const SHORT_DAYS = ['sun(?! (?:city|international))', 'mon', 'tues?', 'wed', 'thu(?:rs?)?', 'fri', 'sat'];
export const WEEKDAY = `(?:(?:ng[oe]|[ui])?(?:${WEEKDAYS.join('|')})|${SHORT_DAYS.join('|')})`;

/** "14 November", "Nov 14", "14/11" */
export const DAY = `(?:(?:\\d{1,2}\\s*[-–—&]\\s*)?\\d{1,2}(?:st|nd|rd|th)?\\s*(?:of\\s+)?${MONTH}|${MONTH}\\s+\\d{1,2}|\\d{1,2}/\\d{1,2}(?:/\\d+)?)`;

const YEAR = '(20\\d\\d)\\b';
const LISTED = '(?:\\s*,\\s*(?:[a-z]{3,9}\\s*)?\\d{1,2})';
/** What stands between the first and the last of several days: "13, 14 & 15 November", "Fri 13 - Sun 15 Nov". */
const UNTIL = `(?:${LISTED}{0,5}\\s*(?:[-–—&/]|to|tot|and|en|until)|${LISTED}{1,5}\\s*,)\\s*(?:[a-z]{3,9}\\s*,?\\s*)?`;

const ISO = /\b(20\d\d)[-/.](\d{1,2})[-/.](\d{1,2})\b/;
const DAY_FIRST = new RegExp(
  `\\b(?:(\\d{1,2})${UNTIL})?(\\d{1,2})[-./]?\\s*(?:of\\s+)?(${MONTH})\\b\\.?(?:\\s*[-,./]?\\s*${YEAR})?`,
  'g',
);
const MONTH_FIRST = new RegExp(
  `\\b(${MONTH})\\b\\.?\\s+(\\d{1,2})\\b(?![:.]\\d)(?:\\s*[-–—&]\\s*\\d{1,2}\\b)?(?:\\s*,?\\s*${YEAR})?`,
  'g',
);
const FIGURES = /\b(\d{1,2})([/.-])(\d{1,2})(?:[/.-](\d{2,4}))?\b/g;
const CLOCK = /\b\d{1,2}\s*[:h]\s*\d\d/g;
const HOURS = /\b\d{1,2}\s*[-–]\s*\d{1,2}\s*[ap]m\b/g;
export const AGES =
  /\bages?\s*:?\s*\d{1,2}\s*[-–]\s*\d{1,2}|\b\d{1,2}\s*[-–]\s*\d{1,2}\s*(?:years?|yrs?|yo)\b/g;
const NO_DATES = /\b24\/7\b|\b1\/2 price\b/g;

const two = (value: number) => String(value).padStart(2, '0');

const BEFORE_DATE = WEEKDAYS.map(
  (names, day) => new RegExp(`\\b(?:${names}|${SHORT_DAYS[day]})[\\s,.]*(?:the\\s+)?$`),
);
/** So long ago is what somebody copies to announce the next one. */
const COPIED = 100;

/**
 * A day that exists, "YYYY-MM-DD". Without a year it is the next one to come, unless the weekday before it was that of
 * the last one: whoever copies last month's text reads that its day is over, and posts nothing for next year.
 */
function realDay(year: string | undefined, month: number, day: number, now: Date, before = '') {
  const inYear = (value: number) => `${value}-${two(month)}-${two(day)}`;
  const isReal = (text: string) => dateAt(text) !== null;
  if (year) {
    const written = inYear(Number(year) < 100 ? Number(year) + 2000 : Number(year));
    return isReal(written) ? written : null;
  }
  // Until dawn, last night's party is on.
  const first = nightOf(now);
  const thisYear = Number(first.slice(0, 4));
  const next = [inYear(thisYear), inYear(thisYear + 1)].find((text) => text >= first && isReal(text)) ?? null;
  const last = next && inYear(Number(next.slice(0, 4)) - 1);
  const isLast =
    last && isReal(last) && addDays(last, COPIED) > first && BEFORE_DATE[weekdayOf(last)].test(before);
  return isLast ? last : next;
}

const monthNumber = (name: string) => MONTHS.findIndex((names) => names.includes(name)) + 1;

function* daysByName(text: string, now: Date) {
  for (const { index, 1: first, 2: last, 3: month, 4: year } of text.matchAll(DAY_FIRST)) {
    const isMinutes = /\d[:.h]$/.test(text.slice(0, index).slice(-2));
    const isSpan = first && !isMinutes && Number(first) > 0 && Number(first) < Number(last);
    yield realDay(
      year,
      monthNumber(month),
      Number(isSpan ? first : last),
      now,
      text.slice(0, index).slice(-20),
    );
  }
  for (const { index, 1: month, 2: day, 3: year } of text.matchAll(MONTH_FIRST))
    yield realDay(year, monthNumber(month), Number(day), now, text.slice(0, index).slice(-20));
}

function* daysInFigures(text: string, now: Date) {
  const pairs = [...without(text, CLOCK, HOURS, AGES, NO_DATES).matchAll(FIGURES)];
  const full = pairs.filter(([, , , , year]) => year);
  // Without a year, "4-6" are players in a team and 10.30 is half past ten.
  const short = pairs.filter(([, , sign, , year]) => !year && sign === '/');
  for (const [, first, , second, year] of [...full, ...short]) {
    const [a, b] = [Number(first), Number(second)];
    const isMonthFirst = b > 12 && a <= 12;
    yield isMonthFirst ? realDay(year, a, b, now) : realDay(year, b, a, now);
  }
}

/** "RSVP before 10 Nov", "presale 1 – 10 Nov", "was 10 Nov": the event is on another day, if the text names one. */
const DEADLINE = new RegExp(
  `\\b(?:before|by|until|till|closes?|ends?|was|on sale|available|sold out|released|pre-?sales?|early birds?|rsvp|deadline|(?:moved|changed|postponed) from):? (?:[a-z]{2,9} )?${DAY}\\b`,
  'g',
);

const plainDays = (text: string) =>
  text
    .toLowerCase()
    .replace(/(\d)(?:st|nd|rd|th|ste|de)\b/g, '$1')
    .replace(/\b(\d\d?) ([/.-]) (\d\d?) \2 (20\d\d)\b/g, '$1$2$3$2$4');

/** The first day that an announcement names. */
export function parseDate(text: string, now = new Date()): string | null {
  if (!/\d/.test(text)) return null;
  const line = plainDays(text);
  const iso = ISO.exec(line);
  if (iso) return realDay(iso[1], Number(iso[2]), Number(iso[3]), now);
  const other = without(line, DEADLINE);
  for (const day of daysByName(other, now)) if (day) return day;
  for (const day of daysInFigures(other, now)) if (day) return day;
  for (const day of daysByName(line, now)) if (day) return day;
  return null;
}

/** "5 Dec – 31 Jan" is one event; "30 – 2 Dec" is none that lasts a year. */
const LONGEST = 100;

/** The hour in "28 Dec at 14:00 – 30 Dec at 11:00" */
const HOUR_BETWEEN = new RegExp(
  `[\\s,@·]{0,4}(?:at\\s+)?\\d{1,2}(?:[:h.]\\d\\d|\\s*[ap]m)(?:\\s*[ap]m)?(?=\\s*(?:[-–—]|to|tot|until)\\s*(?:${WEEKDAY}\\s*,?\\s*)?(?:\\d{1,2}\\s+${MONTH}|${MONTH}\\s+\\d{1,2})\\b)`,
  'g',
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
  const [, month, day] = first.split('-').map(Number);
  const named = `(?:${MONTHS[month - 1].join('|')})\\b\\.?`;
  const said = plainDays(text);
  const line = said.replace(HOUR_BETWEEN, '');
  const found = [
    `\\b0?${day}(?<between>${UNTIL})(?<last>\\d{1,2})\\s*(?:of\\s+)?${named}`,
    `\\b0?${day}\\s*${named}(?:\\s*20\\d\\d)?(?<between>${UNTIL})(?<last>\\d{1,2})\\s*(?<month>${MONTH})\\b`,
    `\\b${named}\\s+0?${day}(?:\\s*,\\s*20\\d\\d)?(?<between>\\s*[-–—&]\\s*)(?:${WEEKDAY}\\s*,?\\s*)?(?:(?<month>${MONTH})\\s+)?(?<last>\\d{1,2})\\b(?!\\s*(?:[:.h]\\d|[ap]m))`,
  ]
    .map((form) => new RegExp(form).exec(line)?.groups)
    .find(Boolean);
  const start = dateAt(first);
  const last =
    found && start && realDay(undefined, monthNumber(found.month) || month, Number(found.last), start);
  if (!last) return null;
  const days = Math.round((dateAt(last)!.getTime() - start.getTime()) / ONE_DAY);
  // "5, 12 & 19 December" are three events.
  const isRun = /[-–—]|\b(?:to|tot|until)\b/.test(found.between);
  if (!days || days > (isRun ? LONGEST : (found.between.match(/\d+/g)?.length ?? 0) + 1)) return null;
  if (isNight && found.month && days === 1) return null;
  return isPastMidnight && line === said ? addDays(last, 1) : last;
}

/** No day to come, or not the event's: "RSVP by Friday", "last Sunday", "first Thursday of the month", "Black Friday". */
const OTHER_DAY = new RegExp(
  `\\b(?:by|before|until|till|since|next|last|first|second|third|fourth|good|black|easter)\\s+(?:this\\s+)?${WEEKDAY}\\b`,
  'g',
);
const SOON = new RegExp(
  `\\b(?:(today|tonight|vandag|vanaand|namhlanje|namuhla|kajeno)|(tomorrow|tmrw|môre|kusasa|ngomso|hosane)|(?:ng[oe]|[ui])?(?:${WEEKDAYS.map((names) => `(${names})`).join('|')})|(?:${SHORT_DAYS.map((name) => `(${name})`).join('|')})(?=[\\s,]*(?:at |from |@ ?)?\\d))\\b`,
  'g',
);

/** "Saturday the 12th", "SAT 19" */
const ON_DAY = new RegExp(
  `\\b${WEEKDAY}[\\s,]+(?:the\\s+)?(\\d{1,2})(?:(st|nd|rd|th)\\b|(?= *(?:[\\n|,@]|at\\b|$)))`,
);
/** Whoever writes "Boxing Day braai, Saturday 11am" means no Saturday before it. */
const HOLIDAY = /\b(?:christmas (?:day|eve)|new year['’]?s? (?:day|eve)|nye|boxing day|kersdag|oujaar\w*)\b/;

/** The first of these weekdays, or a later one that falls on the day of the month beside it. */
function onItsDay(first: string, line: string) {
  const weeks = Array.from({ length: 9 }, (_, week) => addDays(first, 7 * week));
  // "Sat 12.12" is a day; "Sat 10.30" and "Sat 10-12" are hours.
  const figures = [...line.matchAll(/\b(\d\d?)[.-](\d\d?)\b/g)].map(
    ([, day, month]) => `${two(+month)}-${two(+day)}`,
  );
  const [, day, ordinal] = ON_DAY.exec(line) ?? [];
  const written = weeks.find((date) => figures.includes(date.slice(5)));
  if (written || !day) return written ?? first;
  const named = weeks.find((date) => date.endsWith(`-${two(+day)}`));
  if (ordinal || +day > 12) return named ?? [];
  // "Sat 12, at the lake" may be an hour too.
  return !named || named === first ? first : [];
}

/** The day that "tonight", "tomorrow" or "this Friday" names, for whoever reads it today. */
export function parseComingDay(text: string, now = new Date()) {
  const today = localDay(now);
  const line = without(text.toLowerCase(), OTHER_DAY);
  const named = [...line.matchAll(SOON)];
  const said = named.flatMap(([, isToday, isTomorrow]) =>
    isToday ? today : isTomorrow ? addDays(today, 1) : [],
  );
  const weekdays = named.flatMap(([, , , ...days]) => {
    const weekday = days.findIndex(Boolean) % 7;
    return weekday < 0 || HOLIDAY.test(line)
      ? []
      : onItsDay(addDays(today, (weekday - weekdayOf(today) + 7) % 7), line);
  });
  // "TONIGHT" on a flyer for Saturday is read on Saturday: right is the day on which both are true.
  return said.find((day) => weekdays.includes(day)) ?? weekdays[0] ?? said[0] ?? null;
}
