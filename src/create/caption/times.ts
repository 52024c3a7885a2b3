import { PHONES } from './contacts';
import { AGES, MONTH, WEEKDAY } from './dates';
import { without } from './text';
import { AMOUNTS } from './tickets';

export interface Time {
  h: number;
  m: number;
}

const PIECE = '\\d{1,2}\\s*[:h.]?\\s*\\d{0,2}\\s*(?:[ap]m)?';
const RANGE = new RegExp(`\\b(${PIECE})\\s*(?:[-–—]|to|['’]?till?|until|tot|kuze kube)\\s*(${PIECE})`);
const MARKED = new RegExp(`(?:doors?|from|start(?:s|ing)?|time|@)\\s*:?\\s*(${PIECE})`, 'g');
const PLAIN = /\b(?:\d{1,2}\s*[:h]\s*\d\d\s*(?:[ap]m)?|\d{1,2}\s*[ap]m)\b/;
/** What may follow the first time of a text: "2pm till late, DJ from 6pm" begins at 2. */
const OPEN_END = /^\s*(?:(?:[-–—]|to|['’]?till?|until)\s*)+(?:late|midnight|sunrise)\b/;

export const CLOCK = '\\d{1,2}\\s*(?:[:h]\\s*\\d\\d(?:\\s*[ap]m)?|[ap]m)';
/** "Ladies free till 11pm", "R100 b4 10pm", "R150 after 9pm" */
export const DEADLINE = new RegExp(
  `\\b(?:(?:before|b4|voor|until|['’]?till?)\\s+${PIECE}|after ${CLOCK})`,
  'gi',
);
/** "Happy hour 5-7pm", "Call 8am – 4pm", "On sale 1 December 9am": the event's only where no other hour is named. */
const OTHER_HOURS = new RegExp(
  `\\b(?:happy hours?|office(?: hours)?|load[- ]?shedding|call|by|on sale|clos(?:es?|ing)|(?:bookings?|box office) opens?)(?: (?:from )?(?:\\d{1,2} ${MONTH}|${WEEKDAY}))?[\\s:,–-]*(?:(?:from|between|opens|at) )?(?:(?:${PIECE})\\s*(?:[-–—]|to|till?|until|and)\\s*)?${CLOCK}`,
  'g',
);
/** What goes on in between: "11h00, lunch 13h00 - 14h00" doesn't end at 14. */
const PART = /\b(?:lunch|dinner|supper|food)\W*$/;

const ISO_DAYS = /\b20\d\d-\d\d?-\d\d?\b/g;
const YEARS = /\b20\d\d\b/g;
const DAYS_IN_FIGURES = /\b\d{1,2}([./])\d{1,2}\1\d{2,4}\b/g;
const SEVERAL_DAYS = new RegExp(
  `(?:^|[^:.\\w])\\d{1,2}\\s*[-–—]\\s*\\d{1,2}\\s*${MONTH}\\b|\\b${MONTH}\\.?\\s*\\d{1,2}\\s*[-–—]\\s*\\d{1,2}\\b(?![:h]| ?[ap]m)`,
  'g',
);
/** The day before an end: "31 Dec 21:00 – 1 Jan 05:00". */
const DAY_OF_END = new RegExp(
  `([:h.]\\d\\d|\\d\\s*[ap]m)\\s*(?:[-–—]|to|till?|until|tot)\\s*(?:${WEEKDAY}\\s*,?\\s*)?(?:\\d{1,2}(?:st|nd|rd|th)?\\s+${MONTH}|${MONTH}\\s+\\d{1,2}(?:st|nd|rd|th)?)\\b(?:\\s*,?\\s*20\\d\\d)?[\\s,@·]*(?:at\\s+)?(?=\\d)`,
  'g',
);

function readTime(piece: string): Time | null {
  const match = /(\d{1,2})\s*[:h.]\s*(\d\d)?\s*([ap]m)?/.exec(piece) ?? /(\d{1,2})()\s*([ap]m)/.exec(piece);
  if (!match) return null;
  const [hour, m] = [Number(match[1]), Number(match[2] || 0)];
  const h = match[3] === 'pm' && hour < 12 ? hour + 12 : match[3] === 'am' && hour === 12 ? 0 : hour;
  return h < 24 && m < 60 ? { h, m } : null;
}

/** In "6-9pm" and "10:30 - 2pm" the first time belongs to the half of the day that lies closer to the end. */
function readStart(piece: string, endPiece: string) {
  const end = /[ap]m/.test(endPiece) ? readTime(endPiece) : null;
  const bare = /^([1-9]|1[0-2])\s*(?:[:h.]\s*(\d\d))?\s*$/.exec(piece);
  if (!end || !bare) return readTime(piece);
  const m = Number(bare[2] || 0);
  const length = (h: number) => (end.h * 60 + end.m - h * 60 - m + 1440) % 1440 || 1440;
  const morning = Number(bare[1]) % 12;
  return { h: length(morning) < length(morning + 12) ? morning : morning + 12, m };
}

interface Hours {
  start: Time;
  end: Time | null;
}

export const isPastMidnight = (hours: Hours | null) =>
  !!hours?.end && hours.end.h * 60 + hours.end.m <= hours.start.h * 60 + hours.start.m;

/** Goes on past midnight, or may: it begins in the evening, and no end is named. */
export const isNight = (hours: Hours | null) =>
  isPastMidnight(hours) || (!!hours && !hours.end && hours.start.h >= 18);

/** In minutes; a day out begins at six. */
const intoDay = ({ h, m }: Time) => ((h + 18) % 24) * 60 + m;

function hoursIn(line: string): Hours | null {
  const rest = without(line, DEADLINE);
  const range = RANGE.exec(line);
  const first = range && readStart(range[1], range[2]);
  if (first) {
    // "Doors 18:00, show 19:00 - 22:00" begins at 18.
    const before = line.slice(0, range.index);
    const earlier = readTime(PLAIN.exec(without(before, DEADLINE))?.[0] ?? '');
    const isEarlier = earlier && intoDay(earlier) < intoDay(first);
    return {
      start: isEarlier ? earlier : first,
      end: isEarlier && PART.test(before) ? null : readTime(range[2]),
    };
  }
  const [plain = ''] = PLAIN.exec(rest) ?? [];
  const open = OPEN_END.test(rest.slice(rest.indexOf(plain) + plain.length)) ? readTime(plain) : null;
  for (const [, piece] of line.matchAll(MARKED)) {
    const start = readTime(piece);
    // "Afterparty 10pm till late, doors 6pm" begins at 6 all the same.
    if (start && !(open && intoDay(open) <= intoDay(start))) return { start, end: null };
  }
  const start = readTime(plain);
  return start && { start, end: null };
}

/** When it begins, and when it ends if a text says so. */
export function parseTime(text: string) {
  if (!/\d/.test(text)) return null;
  const said = text
    .toLowerCase()
    .replace(DAY_OF_END, '$1 - ')
    .replace(/\b(?:12 ?)?(?:noon|midday)\b/g, '12pm')
    .replace(/\bonwards?\b/g, 'till late');
  const line = without(said, PHONES, AMOUNTS, ISO_DAYS, DAYS_IN_FIGURES, SEVERAL_DAYS, AGES, YEARS);
  return hoursIn(without(line, OTHER_HOURS)) ?? hoursIn(line);
}
