/*
 * Turns announcement text into an entry price, a free flag and separate VIP amounts. Ticket
 * amounts from `parseTickets` are filtered first, because wording such as a bare "free" counts
 * only when no amount is left. Free offers that don't cover entry are blanked out before that
 * wording is tested.
 */
import { blankOut } from './text';
import {
  BEFORE_DEADLINE_PATTERN,
  GUESTS_PATTERN,
  REDUCED_PRICE_GROUPS_PATTERN,
  SPECIAL_PRICE_GROUPS_PATTERN,
} from './ticketPatterns';
import { parseTickets } from './tickets';

const FREE_PATTERN = '(?:free|gratis|(?:ku)?mahh?ala|vry)';
/** Offers that don't mean free entry for all guests. */
const FREE_EXTRAS = new RegExp(
  [
    '\\ba free (?!event|entry|admission)',
    '\\bfree (?!entry|entrance|admission)[a-z ]{2,20} for the first \\d+',
    '\\b(?:feel|toll|sugar|smoke|alcohol|gluten|drug|cash|card|stress|hassle|meat|nut)[- ]free\\b',
    '\\b(?:free|gratis) (?:(?:secure|safe|welcome) )?(?:parking|parkering|wi-?fi|drinks?|shots?|food|snacks|gifts?|giveaways?|merch|t-?shirts?|transport|breakfast|lunch|supper|refreshments|coffee|tea|cakes?|popcorn|samples?|prizes?|rides?|face ?painting|hot ?dogs?|wine|champagne|beers?|cocktails?|ice ?cream|goodie ?bags?|massages?|water|medals?|copies|copy|tastings?|shuttles?|delivery)\\b',
    `\\b(?:${GUESTS_PATTERN}|first (?:\\d+|drink|beer|round|glass|class|lesson|session|one|hour))\\b[^,.!?\\n]{0,20}\\b${FREE_PATTERN}\\b`,
    `\\b${FREE_PATTERN} (?:(?:entry|entrance|admission) )?(?:for|vir) (?:all )?(?:${SPECIAL_PRICE_GROUPS_PATTERN}|(?:the )?first \\d)`,
  ].join('|'),
  'g',
);
/**
 * These phrases mean free entry even if the text also has paid tickets. Lower case only, so
 * lowercase the text first.
 */
const FREE_ENTRY =
  /\b(?:free (?:entry|entrance|admission|access)|no cover|(?:no|zero) (?:entrance|entry|door|cover) (?:fee|charge)|geen toegang(?:sfooi|sgeld)?|akukhokhwa|akukho mali|free of charge|free to (?:enter|attend|browse|visit|watch|join)|no (?:cost|charge)|free in(?=[,.!]|$)|(?:entry|entrance|admission|toegang|ingang|u?kungen[aw]a?):? (?:is )?(?:free|gratis|vry|(?:ku)?mahh?ala)|(?:gratis|(?:ku)?mahh?ala) (?:entry|entrance|toegang|event)|free event|free for (?:all|everyone))\b/;

/** "Free b4 11" means that entry costs something later. */
const FREE_BEFORE_TIME = new RegExp(`\\bfree ${BEFORE_DEADLINE_PATTERN}`, 'g');

/** "Free for learners" without any price: the event is meant for them. */
const FREE_FOR_GUESTS =
  /\bfree (?:(?:entry|entrance|admission) )?for (?:all )?(?:learners|students|scholars|kids|children|teens|youth|members|women|pensioners|seniors)\b/;

/**
 * Keep this without the `g` flag: `test` would then remember its position from one ticket to the
 * next and miss matches.
 */
const REDUCED_PRICE = new RegExp(`\\b(?:${REDUCED_PRICE_GROUPS_PATTERN})\\b`, 'i');

/** Matches prices for groups: "VIP table R15 000". */
const GROUP_PRICE = /\b(?:tables?|booths?)\b/i;

/** Returns the entry price. */
export function parsePrice(text: string) {
  // Dropping zero amounts lets "R0" reach the free check below with `amounts` empty.
  const tickets = parseTickets(text).filter(({ amount }) => amount > 0 && amount < 1_000_000);
  const regularTickets = tickets.filter(({ words }) => !REDUCED_PRICE.test(words));
  // Reduced prices count only if there are no others: R150 plus a reduced R50 gives 150, a reduced
  // R50 alone gives 50.
  const amounts = (regularTickets.length ? regularTickets : tickets).map(({ amount }) => amount);
  const lower = blankOut(text.toLowerCase(), FREE_EXTRAS);
  const isFree =
    FREE_ENTRY.test(lower) ||
    (!amounts.length && FREE_FOR_GUESTS.test(text.toLowerCase())) ||
    (!amounts.length &&
      /\b(?:free|gratis|(?:ku)?mahh?ala)\b|\br ?0(?![\d,.]| \d)|\bzero rand\b/.test(
        blankOut(lower, FREE_BEFORE_TIME),
      ));
  // 0 means free and null means unknown. Free entry also discards the VIP prices. Past this point
  // `amounts` isn't empty, so `Math.min` can't return Infinity.
  if (isFree || !amounts.length)
    return { amount: isFree ? 0 : null, isFree, fromPrice: false, vip: null, vvip: null };
  // The first pattern also matches inside "vvip", so a lone VVIP ticket fills both values; the
  // result then sets `vip` to null.
  const [vip, vvip] = [/vip\b(?! entry)/i, /\bvvip\b/i].map((name) => {
    const namedTickets = tickets.filter(({ words }) => name.test(words));
    return namedTickets.find(({ words }) => !GROUP_PRICE.test(words))?.amount ?? null;
  });
  return {
    amount: Math.min(...amounts),
    isFree,
    fromPrice: tickets.length > 1 || /\bfrom\b/.test(lower),
    vip: vip === vvip ? null : vip,
    vvip,
  };
}
