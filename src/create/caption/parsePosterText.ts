import { parseEmail, parsePhone, parseUrl } from './contacts';
import { parseDate, parseLastDay } from './dates';
import { describe } from './description';
import { FOR_A_WHILE, parseAge, parseAgeRange, parseCapacity, parsePower, parseSecretAct } from './details';
import { detectCategories, detectEventTags, parseEventFormat } from './keywords';
import { parseLineup, parseNames } from './lineup';
import { normalizeOcr } from './ocr';
import { parseVenue } from './place';
import { parsePrice } from './prices';
import { linesOf, readable, without } from './text';
import { parseEntry, parseTiers } from './tiers';
import { isNight, isPastMidnight, parseTime } from './times';
import { parseTitle } from './title';
import { parseCity } from './towns';

const isFound = (value: unknown) =>
  value !== null && value !== '' && !(Array.isArray(value) && !value.length);

/** Where a "Soweto Gospel Choir" sings, other lines say. The several towns of a tour are none. */
function townOf(lines: string[], venue: string | null, heading?: string) {
  const said = lines.filter((line) => line !== heading);
  const towns = new Set(said.map((line) => parseCity(line)).filter(Boolean));
  if (!venue && towns.size > 1) return null;
  return parseCity((towns.size ? said : lines).join('  '), venue ?? '');
}

/** "12/14 Kloof Street" is no other day. */
const HOUSES = /(?:^|[^\d/])\d+\/\d+(?![\d/])/g;

/**
 * What an announcement says: a chat message, a caption, the words of a flyer. What it doesn't say stays empty.
 *
 * The text is made plain first (`text`, `ocr`); then each file reads one thing from it. The words that several of them
 * know stand in `calendar`, `towns` and `ticketWords`: a new word for a month, a town or a ticket belongs there.
 */
export function parsePosterText(pasted: unknown, now: Date) {
  const text = normalizeOcr(readable(pasted));
  const lines = linesOf(text);
  const joined = lines.join('  ');

  const acts = parseNames(lines);
  const others = lines.filter((line) => !acts.lines.includes(line));
  const heading = parseTitle(others);
  const date = parseDate(joined, now);
  // On a tour each day has its own hour and place.
  const isOfThisDay = (line: string) => [null, date].includes(parseDate(without(line, HOUSES), now));
  const ofThisDay = others.filter(isOfThisDay);
  const venue = parseVenue(ofThisDay, heading);
  const lineup = parseLineup(text);
  const time = parseTime(lines.filter(isOfThisDay).join('  '));
  const prices = parsePrice(text);
  const ages = parseAgeRange(joined);
  const ageMin = ages.min || parseAge(joined) || 0;

  const found = {
    title: heading?.title ?? '',
    date,
    time: time?.start ?? null,
    price: prices.amount,
    venue: venue ?? '',
    city: townOf(ofThisDay, venue, heading?.line) ?? '',
    phone: parsePhone(joined) ?? '',
    email: parseEmail(joined) ?? '',
    ticketUrl: parseUrl(joined) ?? '',
    categories: detectCategories(joined),
    powerBackup: parsePower(joined),
    eventTags: detectEventTags(lines.map((line) => without(line, FOR_A_WHILE)).join('  ')),
    eventType: parseEventFormat(joined),
    secretAct: parseSecretAct(text),
    extraTiers: parseTiers(text),
    lineup,
  };
  const fields = Object.entries({ ...found, age: ageMin || null })
    .filter(([, value]) => isFound(value))
    .map(([name]) => [name, true] as const);
  return {
    ...found,
    address: found.venue,
    description: describe(others, { titleLine: heading?.line, venue, lineup, names: acts.names }),
    endDate: date && parseLastDay(joined, date, isPastMidnight(time), isNight(time)),
    endTime: time?.end ?? null,
    isFree: prices.isFree,
    fromPrice: prices.fromPrice,
    entryPrice: parseEntry(text),
    vipPrice: prices.vip,
    vvipPrice: prices.vvip,
    ageMin,
    ageMax: ages.max,
    capacity: parseCapacity(joined),
    fields: Object.fromEntries(fields) as Partial<Record<keyof typeof found | 'age', true>>,
  };
}

export type ParsedPoster = ReturnType<typeof parsePosterText>;
