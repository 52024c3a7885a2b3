import { PHONE_NUMBERS, parsePhone } from './contacts';
import { parseDate } from './dates';
import { TEMPORARY_AGE_RULE } from './details';
import type { ParsedAct } from './lineup';
import { blankOut, clean, splitLines, splitSentences, truncateText } from './text';
import { parseTime } from './times';
import { isVenueLine } from './venue';

/** Lines that match are covered by other fields. */
const FACT_PATTERNS = [
  /\br ?\d/,
  // Excludes free entry for some guests, which has no field of its own.
  /^(?!.*\b(?:ladies|girls|women|kids|children|students|pensioners)\b).*\bfree\b/,
  /\b(?:ages?\b.*|under[- ]?)\d/,
  /\d\d\s*\+(?!\s*(?:[a-z]+ )?[a-z]+s\b)/,
  /https?:\/\/|www\.|@|\w\.(?:com|co\.za|mobi)\b|\w\.[a-z]+\/\w/,
  /\b(?:tickets?|rsvp|doors|entry|contact|info)\b/,
  /\bgenerator|solar|inverter|load.?shedding\b/,
  /\bwheelchair|parking|strobe|sober|car guard|eco.?friendly\b/,
  /\bline.?up\b/,
].map((pattern) => new RegExp(pattern, 'i'));
const MIN_DESCRIPTION_LENGTH = 13;
const MAX_DESCRIPTION_LENGTH = 400;

interface ParsedFields {
  /** Line that contains the title. */
  titleLine?: string;
  /** Lines of artists without a set time. */
  actLines: string[];
  venue: string | null;
  lineup: ParsedAct[];
  /** Artists without a set time. */
  names: string[];
}

/**
 * Returns whether a line only says when minors must leave, which has no field. Lines with other numbers are
 * skipped, since they could keep an outdated time or price.
 */
function hasTemporaryAgeRule(line: string) {
  const rest = blankOut(line, TEMPORARY_AGE_RULE);
  return rest !== line && !/\d/.test(rest);
}

/** Matches the end of "Only 20 seats. Book on", whose phone number was removed. */
const INCOMPLETE_ENDING = /(?:[:–-]|\b(?:on|at|to|or|with|call|phone|tel|bel|by))\W*$/i;
/**
 * Removes the phone number from "Want to read? WhatsApp Ruth 082 555 0123". Lines with only a contact, like
 * "WhatsApp Ruth 082 555 0123", stay unchanged.
 */
function removePhoneNumber(line: string) {
  const rest = clean(blankOut(line, PHONE_NUMBERS));
  return splitSentences(rest).length > 1 && !INCOMPLETE_ENDING.test(rest) ? rest : line;
}

/** Returns the text that no other field covers, in the lines of the announcement. */
export function parseDescription(text: string, { titleLine, actLines, venue, lineup, names }: ParsedFields) {
  const times = lineup.map(({ time }) => time);
  const isFact = (sentence: string) =>
    FACT_PATTERNS.some((fact) => fact.test(sentence)) ||
    !!parsePhone(sentence) ||
    !!parseDate(sentence, new Date()) ||
    !!parseTime(sentence);
  const isDescription = (sentence: string) =>
    sentence !== titleLine &&
    !actLines.includes(sentence) &&
    sentence.length >= MIN_DESCRIPTION_LENGTH &&
    !isVenueLine(sentence, venue) &&
    (hasTemporaryAgeRule(sentence) || !isFact(sentence)) &&
    !times.includes(sentence.slice(0, 5).replace(/h/i, ':'));
  const descriptionLines = text
    .split('\n')
    .map((line) => splitLines(line).map(removePhoneNumber).filter(isDescription).join(' '))
    .filter(Boolean);
  // "Venue: Riverside Hall" alone isn't a description.
  const descriptionText = descriptionLines.every((line) => !!venue && line.includes(venue))
    ? ''
    : descriptionLines.join('\n');
  const lineupText = names.length ? truncateText(`Line-up: ${names.join(', ')}`, MAX_DESCRIPTION_LENGTH) : '';
  const maxLength = Math.max(0, MAX_DESCRIPTION_LENGTH - 1 - lineupText.length);
  return `${truncateText(descriptionText, maxLength)}\n${lineupText}`.trim();
}
