import { MONTH } from './calendar';
import { PHONES } from './contacts';
import { without } from './text';

/** "R150", "R1,500", "R 2 000.50", "R5k". A blank or comma belongs to it only before three more digits. */
export const AMOUNT = 'r *(\\d{1,3}(?:[ ,]\\d{3})+(?!\\d)|\\d+)(?:[.,](\\d{1,2})(?!\\d))?(k\\b)?';
export const AMOUNTS = new RegExp(`\\b${AMOUNT}`, 'gi');

export const rand = (whole: string, decimals?: string, thousands?: string) => {
  const amount = Number(whole.replace(/\D/g, ''));
  return thousands ? Math.round(Number(`${amount}.${decimals ?? 0}`) * 1000) : amount;
};

/** Cuts a price list into its entries. */
const ENTRY_ENDS = /\n|[·|•;]|[.!?] | \/ |\/(?=r ?\d)|,(?!\d{3}(?!\d))|\s{2,}|\bthen\b/i;

export const REDUCED =
  'kids?|child(?:ren)?|kinders?|bana|izingane|abantwana|teens?|scholars?|skoliere|leerders|learners|students?|(?:under|onder)[- ]?\\d+s?|[uo]/\\d+s?|u\\d\\d|pensioners?|siblings';
/** Who pays what most people do. */
export const EVERYBODY = 'adults?|volwassenes|abadala|non-?members?|guests|visitors';
/** Who may have a price of their own. "Ladies night" and "Men's breakfast" are for whoever comes. */
export const SOME = `(?:${REDUCED}|ladies|girls|women|dames|gents|guys|men|members?|lede|spectators?)(?!['’]|\\s+(?:night|day)\\b)`;
export const PEOPLE = `(?:${EVERYBODY}|${SOME})`;

const EXTRA =
  '(?:cooler ?box(?:es)?|coolers?|cooler ?bags?|koel(?:boks(?:e)?|houers?|sakke?)|parking|parkering|drinks?|shots?|beers?|bottles?|cool ?drinks?|rolls?|plates?|packs?|t-?shirts?|(?:camp )?chairs?|blankets?|transport|hubbly|hookah|prizes?|prize money|raise|winner (?:takes|gets)|jackpot|was|normally|usually|save|coffee|raffles?|buckets?|hampers?|(?:bar )?tabs?|deposit|corkage|pairings?|camping|worth|win)';
const NAMED_BEFORE = new RegExp(
  `\\b${EXTRA}(?:\\s+(?:at|the gate|on site|on sale|will be|available|hire|for|only|is|are|from|fees?|allowed|welcome|of))*[\\s:@=(–-]*$`,
  'i',
);
const IN_PRIZES = /^ ?(?:in|worth of) (?:cash|prizes?)\b/i;
const NAMED_AFTER = new RegExp(
  `^[\\s:=)–-]*(?:(?:per|for|in)\\s+)?(?:(?:a|the)\\s+)?${EXTRA}\\b(?!.*incl)`,
  'i',
);

const TIER_WORDS = [
  'early ?birds?',
  'phase\\s*\\d',
  'pre-?sale',
  'general admission',
  'general',
  'standard',
  'golden circle',
  'table booking',
  'tables?',
  'booth',
  'group(?: of \\d+)?',
  'students?',
  'couples',
  'couple',
  'door',
  'at the gate',
  'gate',
  'season pass',
  'weekend pass',
  '(?:\\d[- ])?day pass',
].join('|');
export const TIER = new RegExp(`\\b(?:${TIER_WORDS})\\b`, 'i');
/** "Door 150": a number without its "R" is a price only where nothing else stands. */
const BARE_TIER = new RegExp(
  `^\\W*(?:${TIER_WORDS})(?: tickets?| entry)?\\s*[:=@–-]?\\s*(\\d{2,5})\\s*(?:pp|each|rand|per person)?[^\\w+%]*$`,
  'i',
);
/** What tells one price from another; alone, as in "5km run, R50", it names no ticket. */
export const OTHER_TIER = new RegExp(
  `\\b(?:first \\d+(?: [a-z]+)?|${PEOPLE}|singles?|doubles?|teams?|standing|seated|regular|normal|online|pre-?sold|(?:pre|late)[- ]?entr(?:y|ies)|on the (?:day|night)|\\d+ ?km)\\b`,
  'i',
);
const HOUR_OR_DAY = `(midnight|\\d{1,2}(?:[:h]\\d\\d)?(?: ?[ap]m|h|st|nd|rd|th)?(?: ${MONTH})?)\\b`;
/** "R80 before 4pm", "R100 till 15 Dec", "R60 b4 midnight" */
export const EARLIER = new RegExp(`\\b(?:before|b4|voor|until|till?) ${HOUR_OR_DAY}`, 'i');
export const LATER = new RegExp(`\\b(?:after|na) ${HOUR_OR_DAY}`, 'i');
const NAME = new RegExp(`${TIER.source}|${OTHER_TIER.source}|\\b(?:(?:there)?after|daarna)\\b`, 'i');
const hasWords = (text: string) => /[a-z]/i.test(text);

export interface Ticket {
  amount: number;
  /** What the text calls it. */
  words: string;
}

/**
 * The tickets in one entry, without what is paid beside a ticket or won. "Entry R100 cooler box R50" names each price
 * before it, "R100 entry R50 cooler box" and "Tickets R80 online R100 at the door" after it.
 */
export function ticketsIn(entry: string): Ticket[] {
  const bare = BARE_TIER.exec(entry);
  if (bare) return [{ amount: Number(bare[1]), words: entry }];
  const found = [...entry.matchAll(AMOUNTS)];
  if (!found.length && /\bfree\b/i.test(entry) && EARLIER.test(entry)) return [{ amount: 0, words: entry }];
  const ends = found.map((match) => match.index + match[0].length);
  const [before, after] = [entry.slice(0, found[0]?.index), entry.slice(ends.at(-1))];
  const isNamedAfter =
    found.length > 1 && NAME.test(after) ? !NAME.test(before) : !hasWords(before) && hasWords(after);
  return found.flatMap((match, at) => {
    const words = isNamedAfter
      ? entry.slice(ends[at], found[at + 1]?.index)
      : entry.slice(ends[at - 1] ?? 0, match.index);
    const isExtra = isNamedAfter
      ? NAMED_AFTER.test(words.slice(0, 80))
      : NAMED_BEFORE.test(words.slice(-80)) || IN_PRIZES.test(entry.slice(ends[at]));
    return isExtra
      ? []
      : [{ amount: rand(match[1], match[2], match[3]), words: found.length > 1 ? words : entry }];
  });
}

const ROADS = /\b(?:on|off|along) the R\d+/gi;
/** "R100 (R60 before 9pm)" and "R150 (early bird R100)" list two prices. */
const BESIDE = /(\br ?\d[^\n()]{0,20})\((?=[a-z ]{0,30}r ?\d)/gi;
const SOLD_OUT = new RegExp(`\\b${AMOUNT}[^\\w\\n]{0,6}(?:(?:is|are|now) )?sold[- ]?out\\b`, 'gi');

/** The entries of a price list, without what is sold out, unless no other ticket is left: it would be free. */
export function entriesOf(text: string) {
  const listed = without(text, PHONES, ROADS).replace(BESIDE, '$1\n');
  const onSale = without(listed, SOLD_OUT).split(ENTRY_ENDS);
  return onSale.flatMap(ticketsIn).some(({ amount }) => amount) ? onSale : listed.split(ENTRY_ENDS);
}
