import { CLOCK, DAY, WEEKDAY } from './calendar';
import { PHONES } from './contacts';
import { parseDate } from './dates';
import { DEADLINE, parseTime } from './times';

const FACT =
  /\br\s*\d|\bfree\b|https?:\/\/|www\.|@[\w.]|\b\d{2,}\b.*\b(?:street|road|ave|drive)\b|^\s*(?:ages? \d|doors|ticket|presented by|feat|line ?up|hosted by)/i;
/** A line that says when or how much, or whom to call, and so names nothing. */
export const isFact = (line: string) =>
  FACT.test(line) ||
  line.replace(/[^a-z]/gi, '').length < 3 ||
  line.search(PHONES) >= 0 ||
  line.search(DEADLINE) >= 0 ||
  parseDate(line, new Date()) !== null ||
  parseTime(line) !== null;

/** "off the R44" costs nothing. */
const ROAD = '\\b(?:the|on|off|along) r\\d+';
const BETWEEN = new RegExp(
  `(${ROAD})|[|•→]|\\br ?\\d[\\d ,]*|\\b(?:${WEEKDAY}|${DAY}|20\\d\\d|${CLOCK}|(?:half past|quarter (?:past|to)) \\d+|doors?|time|tickets?|entry|entrance|pres|presents)\\b|https?:\\S*`,
  'gi',
);
const LEADING =
  /^(?:[\s,.:/–—-]+|(?:on|from|for|vir|to|till|until|tot|starts?|finish|at|by|in the|vanaf)\b)+/i;
const TRAILING =
  /(?:[\s,.(–—-]|\b(?:on|at|from|this|every|next|the|is|will be|(?:will )?takes? place|will be held|moves to|happens|kicks off|is back)\s)+$/i;

/** What stands between the days, times and prices of a sentence: names of events and places. */
export const piecesOf = (sentence: string) =>
  sentence
    .replace(BETWEEN, (_, road?: string) => road ?? '\n')
    .split('\n')
    .map((piece) => piece.replace(TRAILING, '').replace(LEADING, ''))
    .filter((piece) => /[a-z]{2}/i.test(piece));

/** "Sunset yoga on Sat 14 Nov at Zoo Lake": what a chat message calls the event, before it says when and where. */
const NAME_ENDS = new RegExp(
  `[|•]|\\s@\\s|\\br ?\\d|\\b(?:at|tonight|tomorrow|starts?|${DAY}|${CLOCK}|(?:on|this|next|every) ${WEEKDAY}|${WEEKDAY}(?=[\\s,.]+\\d))\\b`,
  'i',
);
export function nameBeforeFacts(text: string) {
  const end = text.search(NAME_ENDS);
  return end < 0 ? '' : text.slice(0, end).replace(TRAILING, '');
}
