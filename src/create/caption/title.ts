import { parseDate, WEEKDAY } from './dates';
import { BUILDING, looksLikeProse, parseVenue, VENUE_WORD } from './place';
import { clean, firstLetters, withoutOrnaments } from './text';
import { parseTime } from './times';

const FACT =
  /\br\s*\d|\bfree\b|https?:\/\/|www\.|@[\w.]|\b\d{2,}\b.*\b(?:street|road|ave|drive)\b|^\s*(?:doors|ticket|presented by|feat|line ?up|hosted by)/i;
const isFact = (line: string) =>
  FACT.test(line) ||
  line.replace(/[^a-z]/gi, '').length < 3 ||
  parseDate(line) !== null ||
  parseTime(line) !== null;

/** A line that says when, where or how much, and so is no title. */
export const looksLikeMeta = (line: string) => VENUE_WORD.test(line) || isFact(line);

/** "This Saturday", "Hi everyone" and "Don't miss out" stand out, and name nothing. */
const NO_NAME = new RegExp(
  `^(?:(?:this|next|every|on)\\s+)?(?:${WEEKDAY}|weekend|tonight|tomorrow)(?:\\s+(?:night|evening))?$|^(?:hi|hey|hello|good (?:morning|day|evening)|sawubona|sanibonani|molweni|dumelang|goeie|hallo|guys|fam|you(?:'re| are) invited|don['’]?t|come|join|bring|limited|see you|save the date|(?:free|mahh?ala|gratis) (?:entry|admission|event))\\b|\\bpresents?$`,
  'i',
);

const FIRST_LINES = 8;
const CANDIDATES = 5;
const MOST_LETTERS = 90;

const capitals = (line: string) =>
  line.replace(/[^A-Z]/g, '').length / Math.max(1, line.replace(/\s/g, '').length);

const nameIn = (line: string) =>
  withoutOrnaments(line).replace(/^you(?:['’]re| are) (?:all |cordially )?invited to /i, '');

/** A heading may go on with the day and the place: "SUNSET SESSIONS | SAT 15 NOV". */
function headingIn(line: string) {
  const whole = nameIn(line);
  const start = withoutOrnaments(whole.split(/\s[|•·–—-]\s/)[0]);
  return isFact(whole) && !isFact(start) ? start : whole;
}

const isSentence = (name: string) => name.length > 60 || /[a-z]{2}\.$/.test(name) || looksLikeProse(name);

/** The title, and the line that holds it. */
export function parseTitle(lines: string[]) {
  const [first = '', ...others] = lines.slice(0, FIRST_LINES);
  const heading = { line: first, name: headingIn(first) };
  const candidates = others
    .map((line) => ({ line, name: nameIn(line) }))
    .filter(
      ({ name }) =>
        !NO_NAME.test(name) && !/^[a-z ]{2,20}:/i.test(name) && !isSentence(name) && !looksLikeMeta(name),
    );
  const isNamed = !NO_NAME.test(heading.name);
  if (isNamed && !isFact(heading.name) && !BUILDING.test(heading.name)) candidates.unshift(heading);
  // "Spring Yoga in the Vineyard" and "Free bootcamp for girls" are titles when the place is told elsewhere and nothing else could be one.
  else if (
    isNamed &&
    !candidates.length &&
    !isFact(heading.name.replace(/\bfree\b/gi, '')) &&
    parseVenue(others)
  )
    candidates.push(heading);

  const score = (name: string, at: number) => (name.length >= 6 ? 2 : 0) + 2 * capitals(name) - 0.5 * at;
  const scores = candidates.slice(0, CANDIDATES).map(({ name }, at) => score(name, at));
  const best = candidates[scores.indexOf(Math.max(...scores))];
  return best && { line: best.line, title: clean(firstLetters(best.name, MOST_LETTERS)) };
}
