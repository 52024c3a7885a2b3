import { parsePrice } from './prices';
import { clean } from './text';
import { isGeneric, labelOf, type Ticket, ticketsOf } from './tickets';
import { DIFFERENCE, EARLIER, ENTRY, LATER, SOME, TIER } from './ticketWords';

const MOST_TIERS = 6;
const HIGHEST_PRICE = 100_000;

const sign = (words: string) => new RegExp(`\\b(?:${words})\\b`, 'i');
/** "Students & pensioners" */
const withOthers = (names: string) =>
  sign(`(?:${names})(?: ?(?:&|and|en|\\/) ?(?:${SOME}))*(?: (?:under|onder) \\d+)?`);
const HAS_NAME = withOthers(TIER);
const DIFFERS = withOthers(DIFFERENCE);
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

/** Tickets without a known name, an hour or a group of people. */
const plain = (tickets: Ticket[]) =>
  tickets.filter(({ words }) => ![HAS_NAME, DIFFERS, UNTIL, NOT_FOR_ALL].some((named) => named.test(words)));

function entryAmong(tickets: Ticket[]) {
  const amounts = plain(tickets)
    .filter((ticket) => isGeneric(ticket) || (IS_ENTRY.test(ticket.words) && !labelOf(ticket)))
    .map(({ amount }) => amount);
  return new Set(amounts).size === 1 ? amounts[0] : undefined;
}

/** What one pays without any of the named tickets: R80 in "Entry R80, early bird R50". Only where it is one price. */
export const parseEntry = (text: string) => entryAmong(ticketsOf(text));

/** Several prices without names, "R250 / R180 / R100": guests read from what to what. */
function unnamedTiers(all: Ticket[]) {
  const amounts = plain(all).map(({ amount }) => amount);
  const [lowest, highest] = [Math.min(...amounts), Math.max(...amounts)];
  return lowest === highest || !amounts.length || entryAmong(all) !== undefined
    ? []
    : [tier('From', lowest), tier('Up to', highest)];
}

const firstWord = (name: string) => name.toLowerCase().split(' ')[0];

/** Tickets that have a name of their own. VIP prices have their own fields. */
export function parseTiers(text: string) {
  const tickets = ticketsOf(text ?? '').filter(({ amount }) => amount <= HIGHEST_PRICE);
  const paid = tickets.filter(({ amount }) => amount);
  const isOneOfMany = new Set(paid.map(({ amount }) => amount)).size > 1;
  const labelled = isOneOfMany ? plain(paid) : [];
  const { vip, vvip } = parsePrice(text ?? '');
  const named = paid.flatMap((ticket) => {
    const { amount, words } = ticket;
    const isVip = /\bv?vip\b/i.test(words);
    // "VIP standing R750" has a field of its own, a VIP table beside it has none.
    if (isVip && [vip, vvip].includes(amount)) return [];
    const label = labelOf(ticket);
    const name =
      (HAS_NAME.exec(words) ?? (isOneOfMany ? DIFFERS.exec(words) : null))?.[0] ??
      (labelled.includes(ticket) ? label : '');
    if (!name) return [];
    // "Ladies R50 before 9pm"
    const [deadline = ''] = NOT_FOR_ALL.test(name) ? (UNTIL.exec(words) ?? []) : [];
    return {
      ...tier(tierName(`${isVip ? 'VIP ' : ''}${name} ${deadline.toLowerCase()}`), amount),
      label,
    };
  });
  const found = [
    ...risingPrices(tickets),
    // "Table of ten R8 000, platinum table R15 000" are two: of one name, the second would replace the first.
    ...named.map(({ label, ...one }) => {
      const isShared = named.some(
        ({ name, price }) => firstWord(name) === firstWord(one.name) && price !== one.price,
      );
      const isFuller = label.toLowerCase().includes(firstWord(one.name));
      return isShared && isFuller ? { ...one, name: tierName(label) } : one;
    }),
  ];
  const tiers = found.length || parsePrice(text).isFree ? found : unnamedTiers(tickets);
  const different = new Map(tiers.map((one) => [`${one.name.toLowerCase()} ${one.price}`, one]));
  return [...different.values()].slice(0, MOST_TIERS);
}
