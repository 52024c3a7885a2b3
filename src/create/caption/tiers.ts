import { parsePrice } from './prices';
import { clean, without } from './text';
import { AMOUNTS, type Ticket, ticketsOf } from './tickets';
import { DIFFERENCE, EARLIER, ENTRY, LATER, SOME, TIER } from './ticketWords';

const MOST_TIERS = 6;
const HIGHEST_PRICE = 100_000;

const sign = (words: string) => new RegExp(`\\b(?:${words})\\b`, 'i');
const HAS_NAME = sign(TIER);
const DIFFERS = sign(DIFFERENCE);
const IS_ENTRY = sign(ENTRY);
const NOT_FOR_ALL = sign(`v?vip|${SOME}`);
const UNTIL = sign(EARLIER);
const FROM = sign(LATER);
const FULL_PRICE = /\b(?:door|gate|gen|general|reg|standard)\b/i;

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
    .filter(({ words }) => !HAS_NAME.test(words) || FULL_PRICE.test(words))
    .sort((a, b) => a.amount - b.amount)
    .filter(({ amount }, at, all) => amount !== all[at - 1]?.amount);
  const tiers = [];
  let hour: string | undefined;
  for (const [at, { amount, words }] of steps.entries()) {
    const next = steps[at + 1];
    const until = next && (UNTIL.exec(words) ?? FROM.exec(next.words))?.[1];
    if (until && amount) tiers.push(tier(`Before ${until}`, amount));
    if (!until && hour) {
      // "R80 before 4pm, R120 at the door": that one has a name.
      if (!tiers.length || !HAS_NAME.test(words)) tiers.push(tier(`After ${hour}`, amount));
      break;
    }
    hour = until;
  }
  return tiers;
}

/** Tickets without a name, an hour or a group of people. */
const plain = (tickets: Ticket[]) =>
  tickets.filter(({ words }) => ![HAS_NAME, DIFFERS, UNTIL, NOT_FOR_ALL].some((named) => named.test(words)));

/** "R100 pp or" names nothing. */
const NO_NAME = /^\W+|(?:\W|\b(?:and|or|to|en|of|p\/?p|each|(?:per|a) (?:person|head))\b)+$/gi;
/** What the text calls it. */
const ownWords = ({ words }: Ticket) => clean(without(words.slice(0, 80), AMOUNTS, NO_NAME));

function entryAmong(tickets: Ticket[]) {
  const amounts = plain(tickets)
    .filter((ticket) => IS_ENTRY.test(ticket.words) || !ownWords(ticket))
    .map(({ amount }) => amount);
  return new Set(amounts).size === 1 ? amounts[0] : undefined;
}

/** What one pays without any of the named tickets: R80 in "Entry R80, early bird R50". Only where it is one price. */
export const parseEntry = (text: string) => entryAmong(ticketsOf(text));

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
  const tickets = ticketsOf(text ?? '').filter(({ amount }) => amount <= HIGHEST_PRICE);
  const paid = tickets.filter(({ amount }) => amount);
  const isOneOfMany = new Set(paid.map(({ amount }) => amount)).size > 1;
  const named = paid.flatMap(({ amount, words }) => {
    const name = (HAS_NAME.exec(words) ?? (isOneOfMany ? DIFFERS.exec(words) : null))?.[0];
    if (!name) return [];
    // "Ladies R50 before 9pm"
    const [deadline = ''] = NOT_FOR_ALL.test(name) ? (UNTIL.exec(words) ?? []) : [];
    return tier(tierName(`${name} ${deadline.toLowerCase()}`), amount);
  });
  const found = [...risingPrices(tickets), ...named];
  const tiers = found.length || parsePrice(text).isFree ? found : unnamedTiers(tickets);
  const different = new Map(tiers.map((one) => [`${one.name.toLowerCase()} ${one.price}`, one]));
  return [...different.values()].slice(0, MOST_TIERS);
}
