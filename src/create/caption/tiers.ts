import { parsePrice } from './prices';
import { blankOut, clean } from './text';
import {
  AFTER_DEADLINE_PATTERN,
  BEFORE_DEADLINE_PATTERN,
  ENTRY_PATTERN,
  SPECIAL_PRICE_GROUPS_PATTERN,
  TICKET_DIFFERENCE_PATTERN,
  TIER_PATTERN,
} from './ticketPatterns';
import { hasGenericLabel, type ParsedTicket, parseTickets, ticketLabel } from './tickets';

const MAX_PARSED_TIERS = 6;
const MAX_PRICE = 100_000;

const wholeWords = (alternatives: string) => new RegExp(`\\b(?:${alternatives})\\b`, 'i');
/** Returns a pattern that also matches combinations with groups: "Students & pensioners". */
const nameWithGroups = (names: string) =>
  wholeWords(
    `(?:${names})(?: ?(?:&|and|en|\\/) ?(?:${SPECIAL_PRICE_GROUPS_PATTERN}))*(?: (?:under|onder) \\d+)?`,
  );
const TIER_NAME = nameWithGroups(TIER_PATTERN);
const TICKET_DIFFERENCE = nameWithGroups(TICKET_DIFFERENCE_PATTERN);
const ENTRY_WORD = wholeWords(ENTRY_PATTERN);
const RESTRICTED_TICKET = wholeWords(`v?vip|${SPECIAL_PRICE_GROUPS_PATTERN}`);
const BEFORE_DEADLINE = wholeWords(BEFORE_DEADLINE_PATTERN);
/** Matches the remark in "Ladies R70 (free b4 22:00)". */
const FREE_BEFORE_DEADLINE = new RegExp(`\\b(?:free|gratis|mahh?ala|vry) ${BEFORE_DEADLINE_PATTERN}`, 'gi');
const AFTER_DEADLINE = wholeWords(AFTER_DEADLINE_PATTERN);
const TABLE_PRICE = /\b(?:tables?|booths?)\b/i;
const DOOR_PRICE = /\b(?:door|gate|gen|general|reg|standard)\b/i;

const tierName = (text: string) =>
  clean(text)
    .split(' ')
    .map((word) => word[0].toUpperCase() + word.slice(1))
    .join(' ');
const tier = (name: string, amount: number) => ({ name, price: String(amount) });

/** Returns prices that change at a time or date, cheapest first. "Till 2am" alone is only the end time. */
function parseRisingPrices(tickets: ParsedTicket[]) {
  // "Ladies free before 10, R100 after" is one list; "pre-sold R150, door R200, ladies free before 10" isn't.
  const hasNamedPrices = tickets.some(
    ({ amount, words }) =>
      amount && !TABLE_PRICE.test(words) && (TIER_NAME.test(words) || TICKET_DIFFERENCE.test(words)),
  );
  const steps = tickets
    .filter(({ amount, words }) => (!amount && !hasNamedPrices) || !RESTRICTED_TICKET.test(words))
    .filter(({ words }) => !TIER_NAME.test(words) || DOOR_PRICE.test(words))
    .sort((a, b) => a.amount - b.amount)
    .filter(({ amount }, index, all) => amount !== all[index - 1]?.amount);
  const tiers = [];
  let hour: string | undefined;
  for (const [stepIndex, { amount, words }] of steps.entries()) {
    const next = steps[stepIndex + 1];
    const deadline = next && (BEFORE_DEADLINE.exec(words) ?? AFTER_DEADLINE.exec(next.words))?.[1];
    if (deadline && amount) tiers.push(tier(`Before ${deadline}`, amount));
    if (!deadline && hour) {
      // "R80 before 4pm, R120 at the door": the second price already has a name.
      if (!tiers.length || !TIER_NAME.test(words)) tiers.push(tier(`After ${hour}`, amount));
      break;
    }
    hour = deadline;
  }
  return tiers;
}

/** Returns tickets without a known name, deadline or group of guests. */
const unnamedTickets = (tickets: ParsedTicket[]) =>
  tickets.filter(
    ({ words }) =>
      ![TIER_NAME, TICKET_DIFFERENCE, BEFORE_DEADLINE, RESTRICTED_TICKET].some((pattern) =>
        pattern.test(words),
      ),
  );

function findEntryPrice(tickets: ParsedTicket[]) {
  const amounts = unnamedTickets(tickets)
    .filter((ticket) => hasGenericLabel(ticket) || (ENTRY_WORD.test(ticket.words) && !ticketLabel(ticket)))
    .map(({ amount }) => amount);
  return new Set(amounts).size === 1 ? amounts[0] : undefined;
}

/**
 * Returns the price without a named ticket, e.g. R80 in "Entry R80, early bird R50". Returns undefined if
 * there are several.
 */
export const parseEntryPrice = (text: string) => findEntryPrice(parseTickets(text));

/** Turns several unnamed prices, "R250 / R180 / R100", into a price range. */
function toPriceRangeTiers(all: ParsedTicket[]) {
  const amounts = unnamedTickets(all).map(({ amount }) => amount);
  const [lowest, highest] = [Math.min(...amounts), Math.max(...amounts)];
  return lowest === highest || !amounts.length || findEntryPrice(all) !== undefined
    ? []
    : [tier('From', lowest), tier('Up to', highest)];
}

const firstWord = (name: string) => name.toLowerCase().split(' ')[0];

/** Returns the named tickets, except VIP prices, which have their own fields. */
export function parseTiers(text: string) {
  const tickets = parseTickets(text ?? '').filter(({ amount }) => amount <= MAX_PRICE);
  const paidTickets = tickets.filter(({ amount }) => amount);
  const hasSeveralPrices = new Set(paidTickets.map(({ amount }) => amount)).size > 1;
  const unnamed = hasSeveralPrices ? unnamedTickets(paidTickets) : [];
  const { vip, vvip } = parsePrice(text ?? '');
  const namedTiers = paidTickets.flatMap((ticket) => {
    const { amount, words } = ticket;
    const isVip = /\bv?vip\b/i.test(words);
    // "VIP standing R750" has its own field; an additional VIP table doesn't.
    if (isVip && [vip, vvip].includes(amount)) return [];
    const label = ticketLabel(ticket);
    const name =
      (TIER_NAME.exec(words) ?? (hasSeveralPrices ? TICKET_DIFFERENCE.exec(words) : null))?.[0] ??
      (unnamed.includes(ticket) ? label : '');
    if (!name) return [];
    // Add the deadline to the name: "Ladies R50 before 9pm".
    const [deadline = ''] = RESTRICTED_TICKET.test(name)
      ? (BEFORE_DEADLINE.exec(blankOut(words, FREE_BEFORE_DEADLINE)) ?? [])
      : [];
    return {
      ...tier(tierName(`${isVip ? 'VIP ' : ''}${name} ${deadline.toLowerCase()}`), amount),
      label,
    };
  });
  const parsedTiers = [
    ...parseRisingPrices(tickets),
    // "Table of ten R8 000, platinum table R15 000" needs two names, since a tier replaces an earlier one of
    // the same name.
    ...namedTiers.map(({ label, ...tierOptions }) => {
      const isShared = namedTiers.some(
        ({ name, price }) => firstWord(name) === firstWord(tierOptions.name) && price !== tierOptions.price,
      );
      const isMoreSpecific = label.toLowerCase().includes(firstWord(tierOptions.name));
      return isShared && isMoreSpecific ? { ...tierOptions, name: tierName(label) } : tierOptions;
    }),
  ];
  const tiers = parsedTiers.length || parsePrice(text).isFree ? parsedTiers : toPriceRangeTiers(tickets);
  const uniqueTiers = new Map(
    tiers.map((tierOptions) => [`${tierOptions.name.toLowerCase()} ${tierOptions.price}`, tierOptions]),
  );
  return [...uniqueTiers.values()].slice(0, MAX_PARSED_TIERS);
}
