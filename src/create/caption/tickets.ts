import { PHONES } from './contacts';
import { clean, without } from './text';
import { COST, DIFFERENCE, EARLIER, ENTRY, EXTRA, GENERIC, TIER } from './ticketWords';

/** "R150", "R1,500", "R 2 000.50", "R5k". A blank or comma belongs to it only before three more digits. */
const AMOUNT = 'r *(\\d{1,3}(?:[ ,]\\d{3})+(?!\\d)|\\d+)(?:[.,](\\d{1,2})(?!\\d))?(k\\b)?';
export const AMOUNTS = new RegExp(`\\b${AMOUNT}`, 'gi');

function rand([, whole, decimals, thousands]: RegExpExecArray) {
  const amount = Number(whole.replace(/\D/g, ''));
  return thousands ? Math.round(Number(`${amount}.${decimals ?? 0}`) * 1000) : amount;
}

export interface Ticket {
  amount: number;
  /** What the text calls it. */
  words: string;
  isSure: boolean;
}

/** Cuts a price list into its entries. */
const ENTRY_ENDS = /\n|[·|•;]|[.!?] | \/ |\/(?=r ?\d)|,(?!\d{3}(?!\d))|\s{2,}|\bthen\b/i;

const hasWords = (text: string) => /[a-z]/i.test(text);

const NAME = new RegExp(`\\b(?:${TIER}|${DIFFERENCE}|(?:there)?after|daarna)\\b`, 'i');
/** Before a price, the first of these words tells what it is for: "Parking at the gate R50" is no ticket. */
const PURPOSE = new RegExp(`\\b(?:(${EXTRA})|${ENTRY}|${TIER}|${DIFFERENCE}|${COST})\\b`, 'i');
/** "Usually R150", "fee waived (worth R350)" */
const NOT_PAID = /\b(?:was|worth|normally|usually|save)\W*$/i;
/** "R100 b4 10", "Sellers R100 a boot", "Velvet Bar R180 incl. a drink" */
const FOR_COMING = new RegExp(
  `^\\W*(?:${ENTRY}|${TIER}|${DIFFERENCE}|${EARLIER}|after|pp|p/p|each|(?:per|a) [a-z]+|incl\\w*|gets? you in)\\b`,
  'i',
);
/** "R50 cooler box", "R10 000 in prizes", "R20 off surf lessons", "R50 of it back" */
const FOR_OTHERS = new RegExp(
  `^[\\s:=)–-]*(?:(?:off|of it|back)\\b|(?:(?:per|for|in|worth of|a|the)\\s+)*(?:${EXTRA})\\b(?!.*incl))`,
  'i',
);

const LONGEST_LABEL = 30;
const MAX_LABEL_WORDS = 5;
/** "R350pp (incl. canvas)" has no name. */
const NOT_IN_LABEL = [
  /^\W*(?:fee|costs?|price|entry|entrance|admission|tickets?)\s*:/i,
  /\([^()]*\)?/g,
  /\bincl.*/gi,
  /(?:\b|(?<=\d))p\/?p\b/gi,
  /\b(?:(?:per|a) (?:person|head)|each)\b/gi,
];
const AROUND_LABEL =
  /^(?:[^\w'"“]|\b(?:and|or|en|of|to|is|at|just)\b)+|(?:[^\w'"”!?+]|\b(?:and|or|to|en|of|for|is|at|from|vanaf)\b)+$/gi;

/** "R350 (licensed), R420 (unlicensed)" */
const IN_BRACKETS = /\(([a-z][a-z ]{2,25})\)/i;

/** The ticket's name as the text has it: "Picnic + gin tasting", "Zone A"; empty where it is a sentence, "Entry" or nothing. */
export function labelOf(ticket: Ticket) {
  const { words } = ticket;
  if (isGeneric(ticket)) return (!/incl/i.test(words) && IN_BRACKETS.exec(words)?.[1]) || '';
  const label = clean(without(words, AMOUNTS, ...NOT_IN_LABEL)).replace(AROUND_LABEL, '');
  const isShort = label.length <= LONGEST_LABEL && label.split(' ').length <= MAX_LABEL_WORDS;
  return isShort && hasWords(label) ? label : '';
}

const GENERIC_WORDS = new RegExp(`\\b(?:${GENERIC})\\b`, 'gi');
/** Whether the ticket is called "Entrance fee", "tickets" or nothing at all. */
export const isGeneric = ({ words }: Ticket) =>
  !hasWords(without(words, AMOUNTS, ...NOT_IN_LABEL, GENERIC_WORDS));

/** "Bring a hat and R20", "no gifts over R200" */
const ASIDE = /(?:[+&]|\b(?:and|or|bring|over|up to))\W*$/i;

/** Whether a price between these words is for coming. Where nothing says so, it may be: "Jol R50". */
function isForComing(before: string, after: string): boolean | 'perhaps' {
  const [word, extra] = PURPOSE.exec(before) ?? [];
  if (extra || NOT_PAID.test(before)) return false;
  if (word || !hasWords(before) || /[:=–-]\s*$/.test(before) || FOR_COMING.test(after)) return true;
  return ASIDE.test(before) ? false : 'perhaps';
}

/** "Door 150": a number without its "R" is a price only where nothing else stands. */
const BARE = new RegExp(
  `^\\W*(?:${TIER})(?: tickets?| entry)?\\s*[:=@–-]?\\s*(\\d{2,5})\\s*(?:pp|each|rand|per person)?[^\\w+%]*$`,
  'i',
);
const FREE_EARLIER = new RegExp(`\\b(?:free|no (?:entrance|entry|door) fee)\\b.*\\b${EARLIER}`, 'i');
/** Each price with what stands between it and its neighbours. */
function pricesIn(entry: string) {
  const found = [...entry.matchAll(AMOUNTS)];
  const ends = found.map((match) => match.index + match[0].length);
  return found.map((match, at) => ({
    amount: rand(match),
    before: entry.slice(ends[at - 1] ?? 0, match.index),
    after: entry.slice(ends[at], found[at + 1]?.index),
  }));
}

/**
 * The tickets in one entry, without what is paid beside a ticket or won. "Entry R100 cooler box R50" names each price
 * before it, "R100 entry R50 cooler box" and "Tickets R80 online R100 at the door" after it.
 */
function ticketsIn(entry: string): Ticket[] {
  const bare = BARE.exec(entry);
  if (bare) return [{ amount: Number(bare[1]), words: entry, isSure: true }];
  const prices = pricesIn(entry);
  if (!prices.length) return FREE_EARLIER.test(entry) ? [{ amount: 0, words: entry, isSure: true }] : [];
  const isOne = prices.length === 1;
  const [first, last] = [prices[0].before, prices.at(-1)!.after];
  const isNamedAfter = !isOne && NAME.test(last) ? !NAME.test(first) : !hasWords(first) && hasWords(last);
  return prices.flatMap(({ amount, before, after }, at) => {
    const isBeside = (isNamedAfter || at === prices.length - 1) && FOR_OTHERS.test(after);
    const isTicket = !isBeside && isForComing(isNamedAfter ? '' : before, after);
    // "R395 – R695 at Ticketpro" has one name for both.
    const name = !isNamedAfter ? before : hasWords(after) ? after : last;
    return isTicket ? [{ amount, words: isOne ? entry : name, isSure: isTicket === true }] : [];
  });
}

const ROADS = /\b(?:on|off|along) the R\d+/gi;
/** "Venue: Dog Park, R114, Muldersdrift" */
const ROADS_IN_ADDRESSES = /(?<=(?:venue|location|where|address|📍).*,) ?R\d{2,3}(?=, [a-z]{3})/gi;
/** "R100 (R60 before 9pm)" and "R150 (early bird R100)" list two prices. */
const BESIDE = /(\br ?\d[^\n(),]{0,20})\((?=[a-z ]{0,30}r ?\d)/gi;
const SOLD_OUT = new RegExp(`\\b${AMOUNT}[^\\w\\n]{0,6}(?:(?:is|are|now) )?sold[- ]?out\\b`, 'gi');

/**
 * The tickets of a price list: those that surely are or have a name, else those that may be. Without what is sold out, unless no other
 * ticket is left: it would be free.
 */
export function ticketsOf(text: string) {
  const listed = without(text, PHONES, ROADS, ROADS_IN_ADDRESSES).replace(BESIDE, '$1\n');
  const [onSale, all] = [without(listed, SOLD_OUT), listed].map((list) => {
    const tickets = list.split(ENTRY_ENDS).flatMap(ticketsIn);
    const sure = tickets.filter(({ isSure }) => isSure);
    // A price list names tickets in words of its own: "Zone A R495".
    return sure.some(({ amount }) => amount)
      ? tickets.filter((ticket) => ticket.isSure || labelOf(ticket))
      : tickets;
  });
  return onSale.some(({ amount }) => amount) ? onSale : all;
}
