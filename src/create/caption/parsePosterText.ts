import { parseEmail, parsePhone, parseUrl } from './contacts';
import { parseDate, parseLastDay } from './dates';
import { parseDescription } from './description';
import {
  parseAge,
  parseAgeRange,
  parseCapacity,
  parsePower,
  parseSecretAct,
  TEMPORARY_AGE_RULE,
} from './details';
import { detectCategories, detectEventTags, detectVenueCategories, parseEventFormat } from './keywords';
import { parseArtistNames, parseLineup } from './lineup';
import { normalizeOcr } from './ocr';
import { parsePrice } from './prices';
import { blankOut, normalizePastedText, splitLines } from './text';
import { parseEntryPrice, parseTiers } from './tiers';
import { endsPastMidnight, mayEndPastMidnight, parseTime } from './times';
import { parseTitle } from './title';
import { parseCity } from './towns';
import { parseVenue } from './venue';

const hasParsedValue = (value: unknown) =>
  value !== null && value !== '' && !(Array.isArray(value) && !value.length);

/**
 * Returns the town, preferably from outside the heading: "Soweto Gospel Choir" isn't a location. Returns null
 * for a tour of several towns.
 */
function parseTown(lines: string[], venue: string | null, heading?: string) {
  const otherLines = lines.filter((line) => line !== heading);
  const towns = new Set(otherLines.map((line) => parseCity(line)).filter(Boolean));
  if (!venue && towns.size > 1) return null;
  return parseCity((towns.size ? otherLines : lines).join('  '), venue ?? '');
}

/** "12/14 Kloof Street" contains no date. */
const HOUSE_NUMBERS = /(?:^|[^\d/])\d+\/\d+(?![\d/])/g;

/**
 * Parses an announcement: a chat message, a caption or the text of a flyer. Missing details stay empty.
 *
 * The text is first normalized (`text`, `ocr`), then each file parses one detail. Shared vocabulary is in
 * `datePatterns`, `towns` and `ticketPatterns`: add new words for months, towns or tickets there.
 */
export function parsePosterText(pasted: unknown, now: Date) {
  const text = normalizeOcr(normalizePastedText(pasted));
  const lines = splitLines(text);
  const joinedText = lines.join('  ');

  const acts = parseArtistNames(lines);
  const otherLines = lines.filter((line) => !acts.lines.includes(line));
  const heading = parseTitle(otherLines);
  const date = parseDate(joinedText, now);
  // Use only lines about this date: each tour date has its own time and venue.
  const isOfThisDay = (line: string) => [null, date].includes(parseDate(blankOut(line, HOUSE_NUMBERS), now));
  const ofThisDay = otherLines.filter(isOfThisDay);
  const venue = parseVenue(ofThisDay, heading);
  const lineup = parseLineup(text);
  const time = parseTime(lines.filter(isOfThisDay).join('  '));
  const prices = parsePrice(text);
  const ages = parseAgeRange(joinedText);
  const ageMin = ages.min || parseAge(joinedText) || 0;

  // The Market Theatre isn't a market.
  const otherText = venue ? joinedText.replace(venue, ' ') : joinedText;
  const categories = detectCategories(otherText, heading?.title);

  const endDate = date && parseLastDay(joinedText, date, endsPastMidnight(time), mayEndPastMidnight(time));
  // "Thu 12 Nov 17:00-21:00, Sat 14 Nov 10:00-15:00" are two events.
  const endTime = (date && !endDate && time?.firstDayEnd) || time?.end;

  const parsed = {
    title: heading?.title ?? '',
    date,
    time: time?.start ?? null,
    price: prices.amount,
    venue: venue ?? '',
    city: parseTown(ofThisDay, venue, heading?.line) ?? '',
    phone: parsePhone(joinedText) ?? '',
    email: parseEmail(joinedText) ?? '',
    ticketUrl: parseUrl(joinedText) ?? '',
    categories: categories.length ? categories : detectVenueCategories(venue ?? ''),
    powerBackup: parsePower(joinedText),
    eventTags: detectEventTags(lines.map((line) => blankOut(line, TEMPORARY_AGE_RULE)).join('  ')),
    eventType: parseEventFormat(otherText, heading?.title),
    secretAct: parseSecretAct(text),
    extraTiers: parseTiers(text),
    lineup,
  };
  const fields = Object.entries({ ...parsed, age: ageMin || null })
    .filter(([, value]) => hasParsedValue(value))
    .map(([name]) => [name, true] as const);
  return {
    ...parsed,
    address: parsed.venue,
    description: parseDescription(text, {
      titleLine: heading?.line,
      actLines: acts.lines,
      venue,
      lineup,
      names: acts.names,
    }),
    endDate,
    endTime: endTime ?? null,
    isFree: prices.isFree,
    fromPrice: prices.fromPrice,
    entryPrice: parseEntryPrice(text),
    vipPrice: prices.vip,
    vvipPrice: prices.vvip,
    ageMin,
    ageMax: ages.max,
    capacity: parseCapacity(joinedText),
    fields: Object.fromEntries(fields) as Partial<Record<keyof typeof parsed | 'age', true>>,
  };
}

export type ParsedPoster = ReturnType<typeof parsePosterText>;
