import { PHONE_NUMBERS, TICKET_SELLER_PATTERN } from './contacts';
import { TIME_PATTERN } from './datePatterns';
import { blankOut, clean } from './text';
import {
  BEFORE_DEADLINE_PATTERN,
  ENTRY_PATTERN,
  EXTRAS_PATTERN,
  GENERIC_TICKET_PATTERN,
  PRICE_CONTEXT_PATTERN,
  TICKET_DIFFERENCE_PATTERN,
  TIER_PATTERN,
} from './ticketPatterns';
import { AREA_PATTERN, TOWN_PATTERN } from './towns';

/** Matches "R150", "R1,500", "R 2 000.50" and "R5k". A space or comma needs three more digits after it. */
const AMOUNT_PATTERN = 'r *(\\d{1,3}(?:[ ,]\\d{3})+(?!\\d)|\\d+)(?:[.,](\\d{1,2})(?!\\d))?(k\\b)?';
export const PRICE_AMOUNTS = new RegExp(`\\b${AMOUNT_PATTERN}`, 'gi');

function randAmount([, wholeAmount, decimals, thousands]: RegExpExecArray) {
  const amount = Number(wholeAmount.replace(/\D/g, ''));
  return thousands ? Math.round(Number(`${amount}.${decimals ?? 0}`) * 1000) : amount;
}

export interface ParsedTicket {
  amount: number;
  /** Text that describes the ticket. */
  words: string;
  isDefinite: boolean;
}

/** Separates the entries of a price list. */
const PRICE_LIST_SEPARATOR = /\n|[·|•;]|[.!?] | \/{1,2} |\/(?=r ?\d)|,(?!\d{3}(?!\d))|\s{2,}|\bthen\b/i;

const hasWords = (text: string) => /[a-z]/i.test(text);

const TICKET_NAME = new RegExp(
  `\\b(?:${TIER_PATTERN}|${TICKET_DIFFERENCE_PATTERN}|(?:there)?after|daarna)\\b`,
  'i',
);
/** The first of these words before a price decides its purpose: "Parking at the gate R50" isn't a ticket. */
const PRICE_PURPOSE = new RegExp(
  `\\b(?:(${EXTRAS_PATTERN})|${ENTRY_PATTERN}|${TIER_PATTERN}|${TICKET_DIFFERENCE_PATTERN}|${PRICE_CONTEXT_PATTERN})\\b`,
  'i',
);
/** Matches the text before a price that isn't charged: "Usually R150", "fee waived (worth R350)". */
const FORMER_PRICE =
  /\b(?:was|worth|normally|usually|save|saving|\d (?:for|vir)|(?:for the )?best [a-z]+(?: [a-z]+)?|(?:walks?|goes|leaves?) (?:away |home )?with)\W*$/i;
/**
 * Matches the text after an entry price: "R100 b4 10", "Sellers R100 a boot", "Velvet Bar R180 incl. a
 * drink".
 */
const ENTRY_PRICE_SUFFIX = new RegExp(
  `^\\W*(?:${ENTRY_PATTERN}|${TIER_PATTERN}|${TICKET_DIFFERENCE_PATTERN}|${BEFORE_DEADLINE_PATTERN}|after|pp|p/p|each|(?:per|a) [a-z]+|incl\\w*|gets? you in)\\b`,
  'i',
);
/**
 * Matches the text after a price for something else: "R50 cooler box", "R10 000 in prizes", "R20 off surf
 * lessons".
 */
const OTHER_PRICE_SUFFIX = new RegExp(
  `^[\\s:=)–-]*(?:(?:(?:for|to|vir) (?:the |die )?(?:best|beste|winners?|wenner|fastest|first place)|off|of it|back|(?:\\/ ?|per |a |p\\/)(?:month|maand|year|term|ball|throw|spin|go|bag|pot|bowl|glass|plate|bottle|kg)|p\\/?m|max(?:imum)?)\\b|(?:(?:per|for|in|worth of|a|the|cash|grand|total)\\s+)*(?:${EXTRAS_PATTERN})\\b(?!.*incl))`,
  'i',
);

/** "R40 a plate" and "R250/month" alone are entry prices, "Ribs R40 a plate" isn't. */
const PLATE_PRICE = /^ ?(?:(?:a|per) )?(?:plate|bord)\b|^ ?(?:\/ ?|per |a )(?:month|maand)\b/i;

const MAX_LABEL_LENGTH = 30;
const MAX_LABEL_WORDS = 5;
/** "R350pp (incl. canvas)" has no ticket name. */
const LABEL_NOISE = [
  new RegExp(`^\\W*${TIME_PATTERN}(?:\\s*[-–]\\s*${TIME_PATTERN})?`, 'i'),
  /^\W*(?:fee|costs?|price|how much|hoeveel|koste|prys|\w*kaartjies?|entry|entrance|admission|tickets?)\s*:/i,
  /\([^()]*\)?/g,
  /\bincl.*/gi,
  /(?:\b|(?<=\d))p\/?p(?: sharing)?\b/gi,
  /\b(?:(?:per|a) (?:person|persoon|volwassene|adult|head|kop|seat|plate|bord|class|session|lesson|ticket|kaartjie|player|runner)|each|elk)\b/gi,
  new RegExp(`\\b(?:(?:at|from|via|on|by|through)\\s+)?(?:${TICKET_SELLER_PATTERN})\\b.*`, 'gi'),
];
const LABEL_EDGES =
  /^(?:[^\w'"“]|\b(?:and|or|en|of|to|is|at(?: the)?|just|for the|for(?= groups?)|vir die)\b)+|(?:[^\w'"”!?+]|\b(?:and|or|to|en|of|for|is|at|from|vanaf|(?:is |are )?welcome)\b)+$/gi;

const TICKET_SELLER = new RegExp(TICKET_SELLER_PATTERN, 'i');
/** Matches labels in brackets: "R350 (licensed), R420 (unlicensed)". */
const BRACKETED_LABEL = /\(([a-z][a-z ]{2,25})\)/i;

/**
 * Returns the ticket's name, e.g. "Picnic + gin tasting" or "Zone A". It is empty for sentences and for
 * generic words like "Entry".
 */
export function ticketLabel(ticket: ParsedTicket) {
  const { words } = ticket;
  if (hasGenericLabel(ticket)) {
    const [, label = ''] = BRACKETED_LABEL.exec(words) ?? [];
    return /incl/i.test(words) || TICKET_SELLER.test(label) ? '' : label;
  }
  const label = clean(blankOut(words, PRICE_AMOUNTS, ...LABEL_NOISE)).replace(LABEL_EDGES, '');
  const isShort = label.length <= MAX_LABEL_LENGTH && label.split(' ').length <= MAX_LABEL_WORDS;
  return isShort && hasWords(label) ? label : '';
}

const GENERIC_WORDS = new RegExp(`\\b(?:${GENERIC_TICKET_PATTERN})\\b`, 'gi');
/** Returns whether the ticket has no name, or only a generic one like "Entrance fee". */
export const hasGenericLabel = ({ words }: ParsedTicket) =>
  !hasWords(blankOut(words, PRICE_AMOUNTS, ...LABEL_NOISE, GENERIC_WORDS));

/** Matches the text before amounts that aren't entry prices: "Bring a hat and R20", "no gifts over R200". */
const INCIDENTAL_AMOUNT = /(?:[+&]|\b(?:and|or|bring|over|up to))\W*$/i;

/**
 * Returns whether a price between these texts is an entry price. Returns "perhaps" without a clue: "Jol R50".
 */
function isEntryPrice(before: string, after: string): boolean | 'perhaps' {
  const [purpose, otherItem] = PRICE_PURPOSE.exec(before) ?? [];
  // "Dinner with wine pairing R1 250pp" is the entry price.
  const isOtherItem = otherItem && !/^ ?(?:pp|p\/p|per (?:person|head))\b/i.test(after);
  if (isOtherItem || FORMER_PRICE.test(before) || before.endsWith('+')) return false;
  if (purpose || !hasWords(before) || /[:=–-]\s*$/.test(before) || ENTRY_PRICE_SUFFIX.test(after))
    return true;
  return INCIDENTAL_AMOUNT.test(before) ? false : 'perhaps';
}

/** "Door 150": a number without "R" is a price only if the entry contains nothing else. */
const BARE_PRICE = new RegExp(
  `^\\W*(?:${TIER_PATTERN})(?: tickets?| entry)?\\s*[:=@–-]?\\s*(\\d{2,5})\\s*(?:pp|each|rand|per person)?[^\\w+%]*$`,
  'i',
);
const FREE_BEFORE_TIME = new RegExp(
  `\\b(?:free|no (?:entrance|entry|door) fee)\\b.*\\b${BEFORE_DEADLINE_PATTERN}`,
  'i',
);
/** Returns each price with the text before and after it. */
function splitPrices(entry: string) {
  const amounts = [...entry.matchAll(PRICE_AMOUNTS)];
  const endPositions = amounts.map((match) => match.index + match[0].length);
  return amounts.map((match, index) => ({
    amount: randAmount(match),
    before: entry.slice(endPositions[index - 1] ?? 0, match.index),
    after: entry.slice(endPositions[index], amounts[index + 1]?.index),
  }));
}

/**
 * Returns the tickets of one entry, without extras and prizes. Labels can be before the price ("Entry R100
 * cooler box R50") or after it ("R100 entry R50 cooler box").
 */
function parsePriceEntry(entry: string): ParsedTicket[] {
  const plainPrice = BARE_PRICE.exec(entry);
  if (plainPrice) return [{ amount: Number(plainPrice[1]), words: entry, isDefinite: true }];
  const prices = splitPrices(entry);
  if (!prices.length)
    return FREE_BEFORE_TIME.test(entry) ? [{ amount: 0, words: entry, isDefinite: true }] : [];
  const hasOnePrice = prices.length === 1;
  const [first, last] = [prices[0].before, prices.at(-1)!.after];
  const isNamedAfter =
    !hasOnePrice && TICKET_NAME.test(last) ? !TICKET_NAME.test(first) : !hasWords(first) && hasWords(last);
  return prices.flatMap(({ amount, before, after }, index) => {
    const isOtherPrice =
      (isNamedAfter || index === prices.length - 1) &&
      OTHER_PRICE_SUFFIX.test(after) &&
      !(PLATE_PRICE.test(after) && !hasWords(before));
    const isTicket = !isOtherPrice && isEntryPrice(isNamedAfter ? '' : before, after);
    // "R395 – R695 at Ticketpro" has one label for both prices.
    const name = !isNamedAfter ? before : hasWords(after) ? after : last;
    return isTicket ? [{ amount, words: hasOnePrice ? entry : name, isDefinite: isTicket === true }] : [];
  });
}

/** Matches the prices of a sale: "everything under R300" and "all items R50-R200". */
const SALE_PRICES =
  /\b(?:everything|(?:all )?items|alles)(?: (?:is|under|below|from|between|at|onder|vanaf))* r ?\d+(?: ?(?:[-–]|to|and|tot) ?r? ?\d+)?/gi;
const ROAD_NUMBERS = /\b(?:on|off|along) the R\d+/gi;
/** Matches road numbers in addresses: "Venue: Dog Park, R114, Muldersdrift" and "Klein Plaas, R33, Bela-Bela". */
const ADDRESS_ROAD_NUMBERS = new RegExp(
  `(?<=(?:venue|location|where|address|📍).*,) ?R\\d{2,3}(?=, [a-z]{3})|(?<=[a-z],) ?R\\d{2,3}(?=,? (?:${TOWN_PATTERN}|${AREA_PATTERN})\\b)`,
  'gi',
);
/** "R100 (R60 before 9pm)" and "R150 (early bird R100)" contain two prices. */
const BRACKETED_PRICE = /(\br ?\d[^\n(),]{0,20})\((?=[a-z ]{0,30}r ?\d)/gi;
/** Matches the brackets in "VIP (incl. parking): R650". */
const INCLUDED_EXTRAS = /\((?:incl|with|plus|met|\+)[^()\n]*\)(?=\W*r ?\d)/gi;
/** Matches the start of "R200 gate VIP R600", where only the last name is before its price. */
const PRICE_BEFORE_VIP = /(\br ?\d+ [a-z]+) (?=v?vip:? ?r ?\d)/gi;
const PASS_PRICE = /\bpass(?:es)?\W{0,3}r ?\d/i;
const CAMPING_PRICE = /\bcamping(?=\W{0,3}r ?\d)/gi;
const SOLD_OUT_PRICE = new RegExp(
  `\\b${AMOUNT_PATTERN}[^\\w\\n]{0,6}(?:(?:is|are|now) )?sold[- ]?out\\b`,
  'gi',
);

/**
 * Returns the tickets of a price list: definite or named ones, or else possible ones. Sold-out tickets are
 * kept only if no other is left, since the event would otherwise look free.
 */
export function parseTickets(text: string) {
  const listed = blankOut(text, PHONE_NUMBERS, SALE_PRICES, ROAD_NUMBERS, ADDRESS_ROAD_NUMBERS)
    .replace(INCLUDED_EXTRAS, '')
    .replace(BRACKETED_PRICE, '$1\n')
    .replace(PRICE_BEFORE_VIP, '$1\n')
    // Beside "Day pass R100", camping is a ticket, not an extra.
    .replace(CAMPING_PRICE, (label) => (PASS_PRICE.test(text) ? `${label} pass` : label));
  const [availableTickets, all] = [blankOut(listed, SOLD_OUT_PRICE), listed].map((list) => {
    const tickets = list.split(PRICE_LIST_SEPARATOR).flatMap(parsePriceEntry);
    const definiteTickets = tickets.filter(({ isDefinite }) => isDefinite);
    // Price lists can use their own ticket names: "Zone A R495".
    return definiteTickets.some(({ amount }) => amount)
      ? tickets.filter((ticket) => ticket.isDefinite || ticketLabel(ticket))
      : tickets;
  });
  return availableTickets.some(({ amount }) => amount) ? availableTickets : all;
}
