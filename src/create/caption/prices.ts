import { PHONES } from './contacts';
import { clean, without } from './text';

/** "R150", "R1,500", "R 2 000.50", "R5k". A blank or comma belongs to it only before three more digits. */
const AMOUNT = 'r *(\\d{1,3}(?:[ ,]\\d{3})+(?!\\d)|\\d+)(?:[.,](\\d{1,2})(?!\\d))?(k\\b)?';
export const AMOUNTS = new RegExp(`\\b${AMOUNT}`, 'gi');

const rand = (whole: string, decimals?: string, thousands?: string) => {
  const amount = Number(whole.replace(/\D/g, ''));
  return thousands ? Math.round(Number(`${amount}.${decimals ?? 0}`) * 1000) : amount;
};

/** Cuts a price list into its entries. */
const ENTRY_ENDS = /\n|[·|•;]|[.!?] | \/ |\/(?=r ?\d)|,(?!\d{3}(?!\d))|\s{2,}|\bthen\b/i;

const REDUCED =
  'kids?|child(?:ren)?|kinders?|bana|izingane|abantwana|teens?|scholars?|skoliere|leerders|learners|students?|(?:under|onder)[- ]?\\d+s?|[uo]/\\d+s?|u\\d\\d|pensioners?|siblings';
/** Who pays what most people do. */
export const EVERYBODY = 'adults?|volwassenes|abadala|non-?members?|guests|visitors';
/** Who may have a price of their own. "Ladies night" and "Men's breakfast" are for whoever comes. */
const SOME = `(?:${REDUCED}|ladies|girls|women|dames|gents|guys|men|members?|lede|spectators?)(?!['’]|\\s+(?:night|day)\\b)`;
const PEOPLE = `(?:${EVERYBODY}|${SOME})`;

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
const TIER = new RegExp(`\\b(?:${TIER_WORDS})\\b`, 'i');
/** "Door 150": a number without its "R" is a price only where nothing else stands. */
const BARE_TIER = new RegExp(
  `^\\W*(?:${TIER_WORDS})(?: tickets?| entry)?\\s*[:=@–-]?\\s*(\\d{2,5})\\s*(?:pp|each|rand|per person)?[^\\w+%]*$`,
  'i',
);
/** What tells one price from another; alone, as in "5km run, R50", it names no ticket. */
const OTHER_TIER = new RegExp(
  `\\b(?:first \\d+(?: [a-z]+)?|${PEOPLE}|singles?|doubles?|teams?|standing|seated|regular|online|pre-?sold|(?:pre|late)[- ]?entr(?:y|ies)|on the (?:day|night)|\\d+ ?km)\\b`,
  'i',
);
const HOUR_OR_DAY =
  '(midnight|\\d{1,2}(?:[:h]\\d\\d)?(?: ?[ap]m|h|st|nd|rd|th)?(?: (?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*)?)\\b';
/** "R80 before 4pm", "R100 till 15 Dec", "R60 b4 midnight" */
const EARLIER = new RegExp(`\\b(?:before|b4|voor|until|till?) ${HOUR_OR_DAY}`, 'i');
const LATER = new RegExp(`\\b(?:after|na) ${HOUR_OR_DAY}`, 'i');
const NAME = new RegExp(`${TIER.source}|${OTHER_TIER.source}|\\b(?:(?:there)?after|daarna)\\b`, 'i');
const hasWords = (text: string) => /[a-z]/i.test(text);

interface Ticket {
  amount: number;
  /** What the text calls it. */
  words: string;
}

/**
 * The tickets in one entry, without what is paid beside a ticket or won. "Entry R100 cooler box R50" names each price
 * before it, "R100 entry R50 cooler box" and "Tickets R80 online R100 at the door" after it.
 */
function ticketsIn(entry: string): Ticket[] {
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
function entriesOf(text: string) {
  const listed = without(text, PHONES, ROADS).replace(BESIDE, '$1\n');
  const onSale = without(listed, SOLD_OUT).split(ENTRY_ENDS);
  return onSale.flatMap(ticketsIn).length ? onSale : listed.split(ENTRY_ENDS);
}

/** Free, but not the way in, or not for everybody. */
const FREE = '(?:free|gratis|mahh?ala|vry)';
const FREE_THINGS = new RegExp(
  [
    '\\ba free (?!event|entry|admission)',
    '\\b(?:feel|toll|sugar|smoke|alcohol|gluten|drug)[- ]free\\b',
    '\\b(?:free|gratis) (?:(?:secure|safe|welcome) )?(?:parking|parkering|wi-?fi|drinks?|shots?|food|snacks|gifts?|giveaways?|merch|t-?shirts?|transport|lunch|refreshments)\\b',
    `\\b${PEOPLE}\\b[^,.!?\\n]{0,20}\\b${FREE}\\b`,
    `\\b${FREE} (?:(?:entry|entrance|admission) )?(?:for|vir) (?:all )?${SOME}\\b`,
  ].join('|'),
  'g',
);
const FREE_ENTRY =
  /\b(?:free entry|free admission|no cover|no (?:entrance|entry|door) fee|free of charge|(?:entry|entrance|admission):? (?:is )?free|toegang (?:is )?vry|free event|free for (?:all|everyone)|gratis|mahh?ala)\b/;

/** The price beside a label: before it where the entry says "R1000 VIP", else behind it. */
function labelled(entries: string[], label: string) {
  const before = new RegExp(`^\\W*${AMOUNT}\\W*${label}\\b(?!.*\\br ?\\d)`, 'i');
  const entry = entries.find((one) => before.test(one));
  const match = entry
    ? before.exec(entry)
    : new RegExp(`${label}[^r\\d]{0,14}\\b${AMOUNT}`, 'i').exec(entries.join('\n'));
  return (match && rand(match[1], match[2], match[3])) || null;
}

const FOR_LESS = new RegExp(`\\b(?:${REDUCED})\\b`, 'i');

/** What one pays to get in. */
export function parsePrice(text: string) {
  const entries = entriesOf(text);
  const lower = without(entries.join('\n').toLowerCase(), FREE_THINGS);
  const tickets = entries.flatMap(ticketsIn).filter(({ amount }) => amount > 0 && amount < 1_000_000);
  const forAll = tickets.filter(({ words }) => !FOR_LESS.test(words));
  const amounts = (forAll.length ? forAll : tickets).map(({ amount }) => amount);
  const isFree = FREE_ENTRY.test(lower) || (!amounts.length && /\bfree\b/.test(lower));
  if (isFree || !amounts.length)
    return { amount: isFree ? 0 : null, isFree, fromPrice: false, vip: null, vvip: null };
  const [vvip, vip] = [labelled(entries, 'vvip'), labelled(entries, 'vip')];
  return {
    amount: Math.min(...amounts),
    isFree,
    fromPrice: tickets.length > 1 || /\bfrom\b/.test(lower),
    vip: vip === vvip ? null : vip,
    vvip,
  };
}

const MOST_TIERS = 6;
const HIGHEST_PRICE = 100_000;

const NOT_FOR_ALL = new RegExp(`\\b(?:v?vip|${SOME})\\b`, 'i');
const FULL_PRICE = /\b(?:door|gate|general|standard)\b/i;

const tierName = (words: string) =>
  clean(words)
    .split(' ')
    .map((word) => word[0].toUpperCase() + word.slice(1))
    .join(' ');
const tier = (name: string, amount: number) => ({ name, price: String(amount) });

/** What one pays before and after an hour or a day, the cheapest first. "Till 2am" alone only says when it ends. */
function risingPrices(tickets: Ticket[]) {
  const steps = tickets
    .filter(({ amount, words }) => !amount || !NOT_FOR_ALL.test(words))
    .filter(({ words }) => !TIER.test(words) || FULL_PRICE.test(words))
    .sort((a, b) => a.amount - b.amount)
    .filter(({ amount }, at, all) => amount !== all[at - 1]?.amount);
  const tiers = [];
  let hour: string | undefined;
  for (const [at, { amount, words }] of steps.entries()) {
    const next = steps[at + 1];
    const until = next && (EARLIER.exec(words) ?? LATER.exec(next.words))?.[1];
    if (until && amount) tiers.push(tier(`Before ${until}`, amount));
    if (!until && hour) {
      // "R80 before 4pm, R120 at the door": that one has a name.
      if (!tiers.length || !TIER.test(words)) tiers.push(tier(`After ${hour}`, amount));
      break;
    }
    hour = until;
  }
  return tiers;
}

/** Tickets without a name, an hour or a group of people. */
const plain = (tickets: Ticket[]) =>
  tickets.filter(({ words }) => ![TIER, OTHER_TIER, EARLIER, NOT_FOR_ALL].some((named) => named.test(words)));

const ownWords = (words: string) =>
  clean(words.replace(AMOUNTS, ' ').replace(/^\W+|(?:\W|\b(?:and|or|to|en|of)\b)+$/gi, ''));
const ENTRY = /\b(?:entry|entrance|admission|cover|tickets?|toegang|ingang|thereafter|daarna)\b/i;

function entryAmong(tickets: Ticket[]) {
  const amounts = plain(tickets)
    .filter(({ words }) => ENTRY.test(words) || !ownWords(words))
    .map(({ amount }) => amount);
  return new Set(amounts).size === 1 ? amounts[0] : undefined;
}

/** What one pays without any of the named tickets: R80 in "Entry R80, early bird R50". Only where it is one price. */
export const parseEntry = (text: string) => entryAmong(entriesOf(text).flatMap(ticketsIn));

const LONGEST_NAME = 30;

/**
 * Several prices of which none is the entry: whoever reads the lowest alone comes with too little. They are called as
 * in "R350 with dinner, R150 music only"; of "R250 / R180 / R100" guests read from what to what.
 */
function unnamedTiers(all: Ticket[]) {
  const tickets = plain(all).sort((a, b) => a.amount - b.amount);
  const [lowest, highest] = [tickets[0]?.amount, tickets.at(-1)?.amount];
  if (lowest === highest || entryAmong(all) !== undefined) return [];
  const names = tickets.map(({ words }) => ownWords(words));
  return names.every((name, at) => name && name.length <= LONGEST_NAME && names.indexOf(name) === at)
    ? tickets.map(({ amount }, at) => tier(tierName(names[at]), amount))
    : [tier('From', lowest), tier('Up to', highest!)];
}

/** Tickets that have a name of their own. VIP prices have their own fields. */
export function parseTiers(text: string) {
  const tickets = entriesOf(text ?? '')
    .flatMap(ticketsIn)
    .filter(({ amount }) => amount <= HIGHEST_PRICE);
  const paid = tickets.filter(({ amount }) => amount);
  const isOneOfMany = new Set(paid.map(({ amount }) => amount)).size > 1;
  const named = paid.flatMap(({ amount, words }) => {
    const name = (TIER.exec(words) ?? (isOneOfMany ? OTHER_TIER.exec(words) : null))?.[0];
    if (!name) return [];
    // "Ladies R50 before 9pm"
    const [deadline = ''] = NOT_FOR_ALL.test(name) ? (EARLIER.exec(words) ?? []) : [];
    return tier(tierName(`${name} ${deadline.toLowerCase()}`), amount);
  });
  const found = [...risingPrices(tickets), ...named];
  const tiers = found.length || parsePrice(text).isFree ? found : unnamedTiers(tickets);
  return [...new Map(tiers.map((one) => [`${one.name.toLowerCase()} ${one.price}`, one])).values()].slice(
    0,
    MOST_TIERS,
  );
}
