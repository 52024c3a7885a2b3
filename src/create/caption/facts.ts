import { PHONE_NUMBERS } from './contacts';
import { DATE_PATTERN, TIME_PATTERN, WEEKDAY_PATTERN } from './datePatterns';
import { parseDate } from './dates';
import { PRICE_DEADLINE, parseTime } from './times';
import { AREA_PATTERN, BUILDING_PATTERN, TOWN_PATTERN } from './towns';

const FACT = new RegExp(
  `\\br\\s*\\d|\\d ?% off\\b|\\bfree\\b|https?:\\/\\/|www\\.|@[\\w.]|\\b\\d{2,}\\b.*\\b(?:street|road|ave|drive)\\b|^\\s*(?:ages? \\d|doors(?! (?:${BUILDING_PATTERN}))|ticket(?!pro dome)|presented by|feat|line ?up|hosted by|mahh?ala|gratis)`,
  'i',
);
/**
 * Returns whether a line contains a fact such as a date, price or phone number, so that it can't be a name.
 */
export const isFactLine = (line: string) =>
  FACT.test(line) ||
  line.replace(/[^a-z]/gi, '').length < 3 ||
  line.search(PHONE_NUMBERS) >= 0 ||
  line.search(PRICE_DEADLINE) >= 0 ||
  parseDate(line, new Date()) !== null ||
  parseTime(line) !== null;

/** "off the R44" and "Klein Plaas, R33, Bela-Bela" name a road, not a price. */
const ROAD_PATTERN = `\\b(?:the|on|off|along) r\\d+|, r\\d{2,3}(?=,? (?:${TOWN_PATTERN}|${AREA_PATTERN})\\b)`;
const FACT_SEPARATOR = new RegExp(
  `(${ROAD_PATTERN})|[|•→▪]\ufe0f?|\\br ?\\d[\\d ,]*|\\b(?:${WEEKDAY_PATTERN}(?:[\\s,]+(?:the )?\\d\\d?(?:st|nd|rd|th|de|ste))?|${DATE_PATTERN}|20\\d\\d|${TIME_PATTERN}|(?:12 )?noon|midday|\\d\\d? ?(?:uur|o['’]?clock)|(?:half past|quarter (?:past|to)) \\d+|(?:kick-?off(?=,)|(?:doors?(?!, \\d+ [a-z]{3})|time|tickets?|entry|entrance)(?=\\W*(?:$|\\d|r ?\\d|(?:open|at|from|is|free|for|only|by|on|fee|price)\\b|[:–@-])))|pres|presents)\\b|https?:\\S*`,
  'gi',
);
const LEADING_FILLERS =
  /^(?:[\s,.:/@–—-]+|ku-|(?:on|om|ko|from|for|vir|to|till|until|tot|starts?|finish|at|by|in the|vanaf|sharp(?=,)|buy[- ]?in|kuze kube|s?ekuseni)\b)+/i;
const TRAILING_FILLERS =
  /(?:[\s,.(–—-]|\b(?:on|at|from|this|every|next|the|is|will be|(?:will )?takes? place|vind plaas|word gehou|will be held|move[sd](?: to)?|opening|happens|kicks off|is back|now|(?:has|have) been(?: moved to)?)\s|\bkick[- ]?off\s?$)+$/i;

/** Splits a sentence at its dates, times and prices. The pieces are names of events and places. */
export const splitAtFacts = (sentence: string) =>
  sentence
    .replace(FACT_SEPARATOR, (_, road?: string) => road ?? '\n')
    .split('\n')
    .map((piece) => piece.replace(TRAILING_FILLERS, '').replace(LEADING_FILLERS, ''))
    .filter((piece) => /[a-z]{2}/i.test(piece));

/** Ends an event's name in a chat message: "Sunset yoga on Sat 14 Nov at Zoo Lake". */
const NAME_END = new RegExp(
  `[|•]|\\s@\\s|\\br ?\\d|\\b(?:at|ko|tonight|tomorrow|tmrw|vanaand|môre|kusasa|starts?|${DATE_PATTERN}|${TIME_PATTERN}|(?:on|op|this|dis|next|every|hierdie|is die) ${WEEKDAY_PATTERN}|${WEEKDAY_PATTERN}(?=[\\s,.]+\\d))\\b`,
  'i',
);
export function nameBeforeFacts(text: string) {
  const end = text.search(NAME_END);
  return end < 0 ? '' : text.slice(0, end).replace(TRAILING_FILLERS, '');
}
