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
const ENTRY_ENDS = /\n|[·|•;]|[.!?] | \/ |\/(?=r ?\d)|,(?!\d{3}(?!\d))|\s{2,}|\((?=[a-z ]{1,30}r ?\d)/i;

const REDUCED =
  'kids?|child(?:ren)?|kinders?|bana|izingane|abantwana|teens?|scholars?|skoliere|leerders|learners|students?|(?:under|onder)[- ]?\\d+s?|[uo]/\\d+s?|u\\d\\d|pensioners?|siblings';
/** Who pays what most people do. */
export const EVERYBODY = 'adults?|volwassenes|abadala|non-?members?|guests|visitors';
/** Who may have a price of their own. "Ladies night" and "Men's breakfast" are for whoever comes. */
const SOME = `(?:${REDUCED}|ladies|girls|women|dames|gents|guys|men|members?|lede|spectators?)(?!['’]|\\s+(?:night|day)\\b)`;
const PEOPLE = `(?:${EVERYBODY}|${SOME})`;

const EXTRA =
  '(?:cooler ?box(?:es)?|coolers?|cooler ?bags?|koel(?:boks(?:e)?|houers?|sakke?)|parking|parkering|drinks?|shots?|beers?|bottles?|cool ?drinks?|rolls?|plates?|packs?|t-?shirts?|(?:camp )?chairs?|blankets?|transport|hubbly|hookah|prizes?|prize money|winner (?:takes|gets)|jackpot|was|normally|usually|save|coffee|raffles?|buckets?|hampers?|(?:bar )?tabs?|deposit|corkage|pairings?|camping|worth|win)';
const NAMED_BEFORE = new RegExp(
  `\\b${EXTRA}(?:\\s+(?:at|the gate|on site|on sale|will be|available|hire|for|only|is|are|from|fees?|allowed|welcome|of))*[\\s:@=(–-]*$`,
  'i',
);
const IN_PRIZES = /^ ?(?:in|worth of) (?:cash|prizes?)\b/i;
const NAMED_AFTER = new RegExp(
  `^[\\s:=)–-]*(?:(?:per|for|in)\\s+)?(?:(?:a|the)\\s+)?${EXTRA}\\b(?!.*incl)`,
  'i',
);

const PERSON_BEFORE = new RegExp(`\\b${PEOPLE}\\W*$`, 'i');
const PERSON_AFTER = new RegExp(`^\\W*(?:(?:pp|per|for|an?)\\s+)*${PEOPLE}\\b`, 'i');

/**
 * The prices of tickets in one entry, with their words, without what is paid beside a ticket or won.
 * "Entry R100 cooler box R50" and "R100 cooler box R50" name each price before it, "R100 entry R50 cooler box" after it.
 */
function ticketsIn(entry: string) {
  const found = [...entry.matchAll(AMOUNTS)];
  const ends = found.map((match) => match.index + match[0].length);
  const rest = entry.slice(ends.at(-1));
  const isNamedAfter =
    /^\W*(?:there)?after\b/i.test(rest) ||
    (PERSON_AFTER.test(rest) && !PERSON_BEFORE.test(entry.slice(0, found[0]?.index)));
  const isNamedBefore =
    found.length > 1 && isNamedAfter
      ? false
      : /[a-z]/i.test(entry.slice(0, found[0]?.index)) || (found.length > 1 && !/[a-z]/i.test(rest));
  return found.flatMap((match, at) => {
    const words = isNamedBefore
      ? entry.slice(ends[at - 1] ?? 0, match.index)
      : entry.slice(ends[at], found[at + 1]?.index);
    const isExtra = isNamedBefore
      ? NAMED_BEFORE.test(words.slice(-80)) || IN_PRIZES.test(entry.slice(ends[at]))
      : NAMED_AFTER.test(words.slice(0, 80));
    return isExtra
      ? []
      : [{ amount: rand(match[1], match[2], match[3]), words: found.length > 1 ? words : entry }];
  });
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
function labelled(text: string, label: string) {
  const before = new RegExp(`^\\W*${AMOUNT}\\W*${label}\\b(?!.*\\br ?\\d)`, 'i');
  const entry = text.split(ENTRY_ENDS).find((one) => before.test(one));
  const match = entry ? before.exec(entry) : new RegExp(`${label}[^r\\d]{0,14}\\b${AMOUNT}`, 'i').exec(text);
  return (match && rand(match[1], match[2], match[3])) || null;
}

/** "Entry R100 (R60 before 9pm)" lists two prices. */
const EARLIER_BESIDE = /(\br ?\d[^\n()]{0,20})\((?=r ?\d[^\n()]*\b(?:before|b4|until|till?)\b)/gi;

const SOLD_OUT = new RegExp(`\\b${AMOUNT}[^\\w\\n]{0,6}(?:(?:is|are|now) )?sold[- ]?out\\b`, 'gi');

/** Without what is sold out, unless no other ticket is left: an event without a price would be free. */
function onSale(text: string) {
  const listed = text.replace(EARLIER_BESIDE, '$1\n');
  const rest = without(listed, SOLD_OUT);
  return rest.split(ENTRY_ENDS).flatMap(ticketsIn).length ? rest : listed;
}

const ROADS = /\b(?:on|off|along) the R\d+/gi;
const FOR_LESS = new RegExp(`\\b(?:${REDUCED})\\b`, 'i');

/** What one pays to get in. */
export function parsePrice(text: string) {
  const line = onSale(without(text, PHONES, ROADS));
  const lower = without(line.toLowerCase(), FREE_THINGS);
  const tickets = line
    .split(ENTRY_ENDS)
    .flatMap(ticketsIn)
    .filter(({ amount }) => amount > 0 && amount < 1_000_000);
  const forAll = tickets.filter(({ words }) => !FOR_LESS.test(words));
  const amounts = (forAll.length ? forAll : tickets).map(({ amount }) => amount);
  const isFree = FREE_ENTRY.test(lower) || (!amounts.length && /\bfree\b/.test(lower));
  if (isFree || !amounts.length)
    return { amount: isFree ? 0 : null, isFree, fromPrice: false, vip: null, vvip: null };
  const [vvip, vip] = [labelled(line, 'vvip'), labelled(line, 'vip')];
  return {
    amount: Math.min(...amounts),
    isFree,
    fromPrice: tickets.length > 1 || /\bfrom\b/.test(lower),
    vip: vip === vvip ? null : vip,
    vvip,
  };
}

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
  `\\b(?:first \\d+(?: [a-z]+)?|${PEOPLE}|singles?|doubles?|standing|seated|regular|online|pre-?sold|(?:pre|late)[- ]?entr(?:y|ies)|on the (?:day|night)|\\d+ ?km)\\b`,
  'i',
);
const MOST_TIERS = 6;
const HIGHEST_PRICE = 100_000;

const HOUR_OR_DAY =
  '(midnight|\\d{1,2}(?:[:h]\\d\\d)?(?: ?[ap]m|h|st|nd|rd|th)?(?: (?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*)?)\\b';
/** "R80 before 4pm", "R100 till 15 Dec", "R60 b4 midnight" */
const EARLIER = new RegExp(`\\b(?:before|b4|voor|until|till?) ${HOUR_OR_DAY}`, 'i');
const LATER = new RegExp(`\\b(?:after|na) ${HOUR_OR_DAY}`, 'i');
const AT_DOOR = /\b(?:door|gate)\b/i;
const NOT_FOR_ALL = new RegExp(`\\b(?:v?vip|${SOME})\\b`, 'i');

/** What one pays before and after an hour or a day. "Till 2am" alone only says when it ends. */
function timedTiers(entries: string[]) {
  if (!entries.some((entry) => EARLIER.test(entry) || LATER.test(entry))) return [];
  const tickets = entries
    .flatMap((entry) => entry.split(/\bthen\b/i))
    .flatMap(ticketsIn)
    .filter(({ words }) => !NOT_FOR_ALL.test(words));
  // "R50, R80 after 9pm"
  const late = tickets.find(({ words }) => LATER.test(words));
  const until = late && tickets.find(({ amount, words }) => amount < late.amount && !TIER.test(words));
  if (until && !EARLIER.test(until.words)) {
    const hour = LATER.exec(late.words)?.[1];
    return [
      { name: `Before ${hour}`, price: String(until.amount) },
      { name: `After ${hour}`, price: String(late.amount) },
    ];
  }
  const at = tickets.findIndex(({ words }) => EARLIER.test(words) && !TIER.test(words));
  const early = tickets[at] as (typeof tickets)[number] | undefined;
  const time = EARLIER.exec(
    early?.words ?? entries.find((entry) => /\bfree\b/i.test(entry) && EARLIER.test(entry)) ?? '',
  )?.[1];
  const isDearer = ({ amount }: { amount: number }) => amount > (early?.amount ?? 0);
  const later = tickets.slice(at + 1).filter(isDearer);
  // "R100 at the door, R60 before 6pm"
  const first = tickets.slice(0, Math.max(at, 0)).filter(isDearer);
  const dearer = later.length ? later : first.filter(({ words }) => !TIER.test(words) || AT_DOOR.test(words));
  if (!time || !dearer.length) return [];
  const rising = dearer.filter(({ words }) => !TIER.test(words) || (!early && AT_DOOR.test(words)));
  const door = rising.findIndex(({ words }) => !EARLIER.test(words));
  const tiers = early ? [{ name: `Before ${time}`, price: String(early.amount) }] : [];
  let hour = time;
  // "R100 till 6pm, R150 till 10pm, R200 after"
  for (const [at, { amount, words }] of rising.slice(0, door + 1 || undefined).entries()) {
    const next = at < rising.length - 1 && EARLIER.exec(words)?.[1];
    tiers.push({ name: next ? `Before ${next}` : `After ${hour}`, price: String(amount) });
    hour = next || hour;
  }
  return tiers;
}

const ENTRY = /\b(?:entry|entrance|admission|cover|tickets?|toegang|ingang|then|thereafter|daarna)\b/i;

/** Without a name, an hour or a group of people. */
const plainTickets = (entries: string[]) =>
  entries
    .flatMap(ticketsIn)
    .filter(({ words }) => ![TIER, OTHER_TIER, EARLIER, NOT_FOR_ALL].some((named) => named.test(words)));

function entryIn(entries: string[]) {
  const amounts = plainTickets(entries)
    .filter(({ words }) => ENTRY.test(words) || !/[a-z]/i.test(words.replace(AMOUNTS, '')))
    .map(({ amount }) => amount);
  return new Set(amounts).size === 1 ? amounts[0] : undefined;
}

/** What one pays without any of the named tickets: R80 in "Entry R80, early bird R50". Only where it is one price. */
export const parseEntry = (text: string) => entryIn(onSale(without(text, PHONES, ROADS)).split(ENTRY_ENDS));

/** Several prices that nothing tells apart: whoever reads the lowest alone comes with too little. */
function range(entries: string[]) {
  const amounts = plainTickets(entries).map(({ amount }) => amount);
  const [lowest, highest] = [Math.min(...amounts), Math.max(...amounts)];
  return lowest < highest && entryIn(entries) === undefined
    ? [
        { name: 'From', price: String(lowest) },
        { name: 'Up to', price: String(highest) },
      ]
    : [];
}

const tierName = (words: string) =>
  clean(words)
    .split(' ')
    .map((word) => word[0].toUpperCase() + word.slice(1))
    .join(' ');

/** Tickets that have a name of their own. VIP prices have their own fields. */
export function parseTiers(said: string) {
  const text = said ?? '';
  const tiers = new Map<string, { name: string; price: string }>();
  const entries = onSale(without(text, PHONES)).split(ENTRY_ENDS);
  const isOneOfMany = new Set(entries.flatMap(ticketsIn).map(({ amount }) => amount)).size > 1;
  for (const entry of entries) {
    const bare = BARE_TIER.exec(entry);
    for (const { amount, words } of bare ? [{ amount: Number(bare[1]), words: entry }] : ticketsIn(entry)) {
      const named = TIER.exec(words) ?? (isOneOfMany ? OTHER_TIER.exec(words) : null);
      if (!named || !amount || amount > HIGHEST_PRICE) continue;
      // "Ladies R50 before 9pm"
      const [deadline = ''] = NOT_FOR_ALL.test(named[0]) ? (EARLIER.exec(words) ?? []) : [];
      const name = tierName(`${named[0]} ${deadline.toLowerCase()}`);
      const key = `${name.toLowerCase()} ${amount}`;
      if (!tiers.has(key)) tiers.set(key, { name, price: String(amount) });
    }
  }
  const found = [...timedTiers(entries), ...tiers.values()];
  return (found.length || parsePrice(text).isFree ? found : range(entries)).slice(0, MOST_TIERS);
}
