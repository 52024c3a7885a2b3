import { parsePhone } from './contacts';
import { parseDate } from './dates';
import { TEMPORARY_AGE_RULE } from './details';
import type { ParsedAct } from './lineup';
import { blankOut, clean, truncateText } from './text';
import { parseTime } from './times';
import { isVenueLine } from './venue';

/** Lines that match are covered by other fields. */
const FACT_PATTERNS = [
  /\br ?\d/,
  // Excludes free entry for some guests, which has no field of its own.
  /^(?!.*\b(?:ladies|girls|women|kids|children|students|pensioners)\b).*\bfree\b/,
  /\b(?:ages?\b.*|under[- ]?)\d/,
  /\d\d\s*\+(?!\s*(?:[a-z]+ )?[a-z]+s\b)/,
  /https?:\/\/|www\.|@|\.co\.za\b/,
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

/** Returns the text that no other field covers. */
export function parseDescription(lines: string[], { titleLine, venue, lineup, names }: ParsedFields) {
  const times = lineup.map(({ time }) => time);
  const isFact = (line: string) =>
    FACT_PATTERNS.some((fact) => fact.test(line)) ||
    !!parsePhone(line) ||
    !!parseDate(line, new Date()) ||
    !!parseTime(line);
  const descriptionLines = lines.filter(
    (line) =>
      line !== titleLine &&
      line.length >= MIN_DESCRIPTION_LENGTH &&
      !isVenueLine(line, venue) &&
      (hasTemporaryAgeRule(line) || !isFact(line)) &&
      !times.includes(line.slice(0, 5).replace(/h/i, ':')),
  );
  // "Venue: Riverside Hall" alone isn't a description.
  const descriptionText = descriptionLines.every((line) => !!venue && line.includes(venue))
    ? ''
    : clean(descriptionLines.join(' '));
  const lineupText = names.length ? truncateText(`Line-up: ${names.join(', ')}`, MAX_DESCRIPTION_LENGTH) : '';
  return clean(
    `${truncateText(descriptionText, Math.max(0, MAX_DESCRIPTION_LENGTH - 1 - lineupText.length))} ${lineupText}`,
  );
}
