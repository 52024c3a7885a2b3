import { without } from './text';
import { ticketsOf } from './tickets';
import { EARLIER, PEOPLE, REDUCED, SOME } from './ticketWords';

/** Free, but not the way in, or not for everybody. */
const FREE = '(?:free|gratis|mahh?ala|vry)';
const FREE_THINGS = new RegExp(
  [
    '\\ba free (?!event|entry|admission)',
    '\\b(?:feel|toll|sugar|smoke|alcohol|gluten|drug|cash|card|stress|hassle|meat|nut)[- ]free\\b',
    '\\b(?:free|gratis) (?:(?:secure|safe|welcome) )?(?:parking|parkering|wi-?fi|drinks?|shots?|food|snacks|gifts?|giveaways?|merch|t-?shirts?|transport|lunch|refreshments|coffee|tea|cakes?|popcorn|samples?|prizes?|rides?|face ?painting|hot ?dogs?|wine|champagne|beers?|cocktails?|ice ?cream|goodie ?bags?|massages?|water|medals?|copies|copy|tastings?|shuttles?|delivery)\\b',
    `\\b(?:${PEOPLE}|first \\d+)\\b[^,.!?\\n]{0,20}\\b${FREE}\\b`,
    `\\b${FREE} (?:(?:entry|entrance|admission) )?(?:for|vir) (?:all )?(?:${SOME}|(?:the )?first \\d)`,
  ].join('|'),
  'g',
);
const FREE_ENTRY =
  /\b(?:free entry|free admission|no cover|no (?:entrance|entry|door) fee|free of charge|free to (?:enter|attend)|no (?:cost|charge)|(?:entry|entrance|admission):? (?:is )?free|toegang (?:is )?vry|free event|free for (?:all|everyone)|gratis|mahh?ala)\b/;

/** "Free b4 11" says that it costs something later. */
const FREE_EARLIER = new RegExp(`\\bfree ${EARLIER}`, 'g');

const FOR_LESS = new RegExp(`\\b(?:${REDUCED})\\b`, 'i');

/** "VIP table R15 000" */
const FOR_GROUPS = /\b(?:tables?|booths?)\b/i;

/** What one pays to get in. */
export function parsePrice(text: string) {
  const tickets = ticketsOf(text).filter(({ amount }) => amount > 0 && amount < 1_000_000);
  const forAll = tickets.filter(({ words }) => !FOR_LESS.test(words));
  const amounts = (forAll.length ? forAll : tickets).map(({ amount }) => amount);
  const lower = without(text.toLowerCase(), FREE_THINGS);
  const isFree =
    FREE_ENTRY.test(lower) ||
    (!amounts.length && /\bfree\b|\br ?0(?![\d,.]| \d)|\bzero rand\b/.test(without(lower, FREE_EARLIER)));
  if (isFree || !amounts.length)
    return { amount: isFree ? 0 : null, isFree, fromPrice: false, vip: null, vvip: null };
  const [vip, vvip] = [/vip\b(?! entry)/i, /\bvvip\b/i].map((name) => {
    const named = tickets.filter(({ words }) => name.test(words));
    return named.find(({ words }) => !FOR_GROUPS.test(words))?.amount ?? null;
  });
  return {
    amount: Math.min(...amounts),
    isFree,
    fromPrice: tickets.length > 1 || /\bfrom\b/.test(lower),
    vip: vip === vvip ? null : vip,
    vvip,
  };
}
