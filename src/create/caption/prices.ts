import { clean, without } from './text';
import {
  AMOUNT,
  AMOUNTS,
  EARLIER,
  entriesOf,
  LATER,
  OTHER_TIER,
  PEOPLE,
  REDUCED,
  rand,
  SOME,
  TIER,
  type Ticket,
  ticketsIn,
} from './tickets';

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

/** "R100 pp or" names nothing. */
const NO_NAME = /^\W+|(?:\W|\b(?:and|or|to|en|of|p\/?p|each|(?:per|a) (?:person|head))\b)+$/gi;
/** What the text calls it. */
const ownWords = ({ words }: Ticket) => clean(without(words.slice(0, 80), AMOUNTS, NO_NAME));
const ENTRY = /\b(?:entry|entrance|admission|cover|tickets?|toegang|ingang|thereafter|daarna)\b/i;

function entryAmong(tickets: Ticket[]) {
  const amounts = plain(tickets)
    .filter((ticket) => ENTRY.test(ticket.words) || !ownWords(ticket))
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
  const names = tickets.map(ownWords);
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
  const different = new Map(tiers.map((one) => [`${one.name.toLowerCase()} ${one.price}`, one]));
  return [...different.values()].slice(0, MOST_TIERS);
}
