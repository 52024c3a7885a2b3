import { parsePhone } from './contacts';
import { parseDate } from './dates';
import { FOR_A_WHILE } from './details';
import type { Act } from './lineup';
import { isVenueLine } from './place';
import { clean, firstLetters, without } from './text';
import { parseTime } from './times';

/** Lines with one of these say what other fields hold. */
const FACTS = [
  /\br ?\d/,
  // No field tells that ladies get in free.
  /^(?!.*\b(?:ladies|girls|women|kids|children|students|pensioners)\b).*\bfree\b/,
  /\b(?:ages?\b.*|under[- ]?)\d/,
  /\d\d\s*\+(?!\s*(?:[a-z]+ )?[a-z]+s\b)/,
  /https?:\/\/|www\.|@|\.co\.za\b/,
  /\b(?:tickets?|rsvp|doors|entry|contact|info)\b/,
  /\bgenerator|solar|inverter|load.?shedding\b/,
  /\bwheelchair|parking|strobe|sober|car guard|eco.?friendly\b/,
  /\bline.?up\b/,
].map((pattern) => new RegExp(pattern, 'i'));
const SHORTEST = 13;
const MOST_LETTERS = 400;

interface Known {
  /** The line that the title was taken from. */
  titleLine?: string;
  venue: string | null;
  lineup: Act[];
  /** Who plays without an hour. */
  names: string[];
}

/** No field tells when the young have to go home. A line that gives other figures too would keep an old hour or price. */
function isForAWhile(line: string) {
  const rest = without(line, FOR_A_WHILE);
  return rest !== line && !/\d/.test(rest);
}

/** What is left of the text once every other field has its part. */
export function describe(lines: string[], { titleLine, venue, lineup, names }: Known) {
  const times = lineup.map(({ time }) => time);
  const isFact = (line: string) =>
    FACTS.some((fact) => fact.test(line)) ||
    !!parsePhone(line) ||
    !!parseDate(line, new Date()) ||
    !!parseTime(line);
  const kept = lines.filter(
    (line) =>
      line !== titleLine &&
      line.length >= SHORTEST &&
      !isVenueLine(line, venue) &&
      (isForAWhile(line) || !isFact(line)) &&
      !times.includes(line.slice(0, 5).replace(/h/i, ':')),
  );
  // "Venue: Riverside Hall" alone describes nothing.
  const words = kept.every((line) => !!venue && line.includes(venue)) ? '' : clean(kept.join(' '));
  const playing = names.length ? firstLetters(`Line-up: ${names.join(', ')}`, MOST_LETTERS) : '';
  return clean(`${firstLetters(words, Math.max(0, MOST_LETTERS - 1 - playing.length))} ${playing}`);
}
