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
const ENTRY_ENDS = /\n|[·|•;]| \/ |\/(?=r ?\d)|,(?!\d{3}(?!\d))|\s{2,}|\((?=[a-z ]{1,30}r ?\d)/i;

const EXTRA =
  '(?:cooler ?box(?:es)?|coolers?|cooler ?bags?|koel(?:boks(?:e)?|houers?|sakke?)|parking|parkering|drinks?|shots?|beers?|bottles?|cool ?drinks?|rolls?|plates?|packs?|t-?shirts?|(?:camp )?chairs?|blankets?|transport|hubbly|hookah|prizes?|prize money|deposit|corkage|pairings?|camping|worth|win)';
const NAMED_BEFORE = new RegExp(
  `\\b${EXTRA}(?:\\s+(?:at|the gate|on site|on sale|will be|available|hire|for|only|is|are|from|fees?|allowed|welcome|of))*[\\s:@=(–-]*$`,
  'i',
);
const NAMED_AFTER = new RegExp(`^[\\s:=)–-]*(?:(?:per|for|in)\\s+)?(?:a\\s+)?${EXTRA}\\b(?!.*incl)`, 'i');

/**
 * The prices of tickets in one entry, with their words, without what is paid beside a ticket or won.
 * "Entry R100 cooler box R50" and "R100 cooler box R50" name each price before it, "R100 entry R50 cooler box" after it.
 */
function ticketsIn(entry: string) {
  const found = [...entry.matchAll(AMOUNTS)];
  const ends = found.map((match) => match.index + match[0].length);
  const rest = entry.slice(ends.at(-1));
  const isNamedBefore =
    found.length > 1 && /^\W*(?:there)?after\b/i.test(rest)
      ? false
      : /[a-z]/i.test(entry.slice(0, found[0]?.index)) || (found.length > 1 && !/[a-z]/i.test(rest));
  return found.flatMap((match, at) => {
    const words = isNamedBefore
      ? entry.slice(ends[at - 1] ?? 0, match.index)
      : entry.slice(ends[at], found[at + 1]?.index);
    const isExtra = isNamedBefore
      ? NAMED_BEFORE.test(words.slice(-80))
      : NAMED_AFTER.test(words.slice(0, 80));
    return isExtra
      ? []
      : [{ amount: rand(match[1], match[2], match[3]), words: found.length > 1 ? words : entry }];
  });
}

/** Free, but not the way in, or not for everybody. */
const FREE_THINGS =
  /\ba free (?!event|entry|admission)|\b(?:feel|toll|sugar|smoke|alcohol|gluten|drug)[- ]free\b|\b(?:free|gratis) (?:(?:secure|safe|welcome) )?(?:parking|parkering|wi-?fi|drinks?|shots?|food|snacks|gifts?|giveaways?|merch|t-?shirts?|transport|lunch|refreshments)\b|\b(?:kids?|children|kinders?|under[- ]?\d+s?|onder \d+|adults|ladies|pensioners|students|scholars)\b[^,.\n]{0,20}\b(?:free|gratis)\b/g;
const FREE_ENTRY =
  /\b(?:free entry|free admission|no cover|no (?:entrance|entry|door) fee|free of charge|entrance (?:is )?free|toegang (?:is )?vry|free event|free for (?:all|everyone)|gratis|mahh?ala)\b/;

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
const REDUCED =
  /\b(?:kids?|child(?:ren)?|kinders?|bana|izingane|abantwana|scholars?|skoliere|leerders|learners|students|under[- ]?\d+s?|pensioners?)\b/i;

/** What one pays to get in. */
export function parsePrice(text: string) {
  const line = onSale(without(text, PHONES, ROADS));
  const lower = without(line.toLowerCase(), FREE_THINGS);
  const tickets = line
    .split(ENTRY_ENDS)
    .flatMap(ticketsIn)
    .filter(({ amount }) => amount > 0 && amount < 1_000_000);
  const forAll = tickets.filter(({ words }) => !REDUCED.test(words));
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
  'early ?bird',
  'phase\\s*\\d',
  'pre-?sale',
  'general admission',
  'general',
  'standard',
  'golden circle',
  'table booking',
  'table',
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
  'day pass',
].join('|');
const TIER = new RegExp(`\\b(?:${TIER_WORDS})\\b`, 'i');
/** "Door 150": a number without its "R" is a price only where nothing else stands. */
const BARE_TIER = new RegExp(
  `^\\W*(?:${TIER_WORDS})(?: tickets?| entry)?\\s*[:=@–-]?\\s*(\\d{2,5})\\s*(?:pp|each|rand|per person)?[^\\w+%]*$`,
  'i',
);
const MOST_TIERS = 6;
const HIGHEST_PRICE = 100_000;

/** "R80 before 4pm", "R100 till 15 Dec", "R60 b4 midnight" */
const EARLIER =
  /\b(?:before|b4|until|till?) (midnight|\d{1,2}(?:[:h]\d\d)?(?: ?[ap]m|h|st|nd|rd|th)?(?: (?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]*)?)\b/i;
const AT_DOOR = /\b(?:door|gate)\b/i;
const NOT_FOR_ALL = new RegExp(`\\b(?:v?vip|ladies|girls|women|gents|guys|men)\\b|${REDUCED.source}`, 'i');

/** What one pays before and after an hour or a day. "Till 2am" alone only says when it ends. */
function timedTiers(entries: string[]) {
  if (!entries.some((entry) => EARLIER.test(entry))) return [];
  const tickets = entries
    .flatMap((entry) => entry.split(/\bthen\b|\. /i))
    .flatMap(ticketsIn)
    .filter(({ words }) => !NOT_FOR_ALL.test(words));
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
  const rising = dearer.filter(({ words }) => !TIER.test(words));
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

const ENTRY = /\b(?:entry|entrance|admission|cover|tickets?|toegang|ingang)\b/i;

/** What one pays without any of the named tickets: R80 in "Entry R80, early bird R50". Only where it is one price. */
export function parseEntry(text: string) {
  const amounts = onSale(without(text, PHONES, ROADS))
    .split(ENTRY_ENDS)
    .flatMap(ticketsIn)
    .filter(({ words }) => ![TIER, EARLIER, NOT_FOR_ALL].some((named) => named.test(words)))
    .filter(({ words }) => ENTRY.test(words) || !/[a-z]/i.test(words.replace(AMOUNTS, '')))
    .map(({ amount }) => amount);
  return new Set(amounts).size === 1 ? amounts[0] : undefined;
}

const tierName = (words: string) =>
  clean(words)
    .split(' ')
    .map((word) => word[0].toUpperCase() + word.slice(1))
    .join(' ');

/** Tickets that have a name of their own. VIP prices have their own fields. */
export function parseTiers(text: string) {
  const tiers = new Map<string, { name: string; price: string }>();
  const entries = onSale(without(text ?? '', PHONES)).split(ENTRY_ENDS);
  for (const entry of entries) {
    const bare = BARE_TIER.exec(entry);
    for (const { amount, words } of bare ? [{ amount: Number(bare[1]), words: entry }] : ticketsIn(entry)) {
      const named = TIER.exec(words);
      if (!named || !amount || amount > HIGHEST_PRICE) continue;
      const name = tierName(named[0]);
      const key = `${name.toLowerCase()} ${amount}`;
      if (!tiers.has(key)) tiers.set(key, { name, price: String(amount) });
    }
  }
  return [...timedTiers(entries), ...tiers.values()].slice(0, MOST_TIERS);
}
