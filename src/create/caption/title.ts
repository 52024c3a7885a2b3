import { WEEKDAY, WEEKDAYS } from './calendar';
import { isFact, nameBeforeFacts } from './facts';
import { BUILDING, HOST, isPlace, parseVenue } from './place';
import { clean, firstLetters, isSentence, looksLikeProse, withoutOrnaments } from './text';

/** "This Saturday", "SATURDAY 16", "Hi everyone" and "Don't miss out" stand out, and name nothing. */
const GREETING =
  'hi|hey|hello|heita|aweh|yoh|(?:good )?(?:morning|evening|afternoon)(?= (?:all|everyone|everybody|fam|guys|family)\\b|[!,.])|good (?:morning|day|evening|afternoon)|dear|sawubona|sanibonani|molweni|dumelang|goeie|hallo|geagte|comrades(?= *(?:$|[!,.:&–-]|and\\b))|guys|fam|calling all|last call|ladies (?:and|&) gent(?:s|lemen)';
const NO_NAME = new RegExp(
  `^(?:(?:this|next|every|on)\\s+)?(?:${WEEKDAY}|weekend|tonight|tomorrow)(?:\\s+(?:night|evening|\\d\\d?))?$|^(?:${GREETING}|reminder$|please|registration|(?:strictly )?no (?:under|persons|kids|one under)|you(?:'re| are) invited|don['’]?t|come|join|bring|limited|members only|only \\d+ (?:seats|spots|places|spaces|tickets)|see you|tables? (?:of|for)|(?:kids|all|everyone|everybody|children|pets|dogs)(?: are)? welcome|god bless|thank|save the date|(?:free|mahh?ala|gratis) (?:entry|admission|event))\\b|^(?:date|when|time|price|cost|cover|entry|entrance|admission)(?: fee| charge)?$|\\bpresents?$`,
  'i',
);

const FIRST_LINES = 8;
const CANDIDATES = 5;
const SHORTEST = 4;
const LONGEST = 60;
const MOST_LETTERS = 90;

const capitals = (line: string) =>
  line.replace(/[^A-Z]/g, '').length / Math.max(1, line.replace(/\s/g, '').length);

/** "You're invited to", "We're so excited to announce our first ever" */
const INVITATION =
  /^(?:(?:[a-z]+, )?(?:you(?:['’]re| are)|u (?:r|are)|ur) (?:all |cordially )?invited to|(?:(?:please|pls) )?join us [^.!?]{0,30}\bfor|(?:(?:just )?a (?:\w+ )?|(?:quick|friendly|gentle) )?reminder (?:that|of|about)|we(?:['’]re| are) back with|[^.!?,]{2,50} (?:cordially |warmly )?invites? (?:you|all|everyone|everybody)(?: all)? to|[un]i?yamenywa!|we(?:['’]re| are) (?:\w+ )?(?:excited|happy|proud|thrilled) to (?:announce|present)|(?:we['’]re|[^.!?,]{2,50} (?:is|are)) (?:hosting|having|organi[sz]ing)(?= (?:an?|the|our|another)\b)|(?:please|pls) note|there will be|it['’]?s(?= (?:an?|the|our)\b)) (?:(?:an?|the|our|another) )?(?:(?:very )?first(?: ever)? )?(?:annual )?/i;
/** "Kasi Cinema presents: Sarafina!" */
const PRESENTED = /^.{2,40}?\b(?:presents|PRESENTS)\b\s*:?\s*(?=["“'A-Z])/;
const QUOTED = /^["“]([^"“”]+)["”]$/;
/** "TONIGHT!! Pop-up set", "Reminder: annual meeting" */
const CALL = /^(?:tonight|today|tomorrow|reminder|notice)\W*[!:🚨]\W*(?=\w)/iu;
const nameIn = (line: string) =>
  withoutOrnaments(line)
    .replace(CALL, '')
    .replace(INVITATION, '')
    .replace(PRESENTED, '')
    .replace(QUOTED, '$1');

/** A heading may go on with the day and the place: "SUNSET SESSIONS | SAT 15 NOV". */
function headingIn(line: string) {
  const whole = nameIn(line);
  const start = withoutOrnaments(whole.split(/\s[|•·–—-]\s/)[0]);
  return isFact(whole) && !isFact(start) ? start : whole;
}

/** "Kersmark by die kerk" names an event, "Live at Riverside Hall" a place. */
const AT_PLACE =
  /^(?!(?:live|only|back|see|we|join)\b)(.{4,}?)\s(?:by die|in die|op die|in the|on the|under the)\s.+$/i;
const withoutPlace = (name: string) => name.replace(AT_PLACE, '$1');

/** "Free health screening" */
const FREE_KIND = /^free (?=\S+ \S)/i;

/** Nothing in it says when, where, how much or who invites. */
export const isPlain = (name: string) =>
  !NO_NAME.test(name) &&
  !isFact(name.replace(FREE_KIND, '')) &&
  !BUILDING.test(withoutPlace(name)) &&
  !HOST.test(withoutPlace(name));

/** "Wie's lus vir 'n jol?" invites, and names nothing. */
const isQuestion = (name: string) => /\?[!?]*$/.test(name);

interface Named {
  /** The line that holds the name. */
  line: string;
  name: string;
}

const EMOJI = '[\\p{Extended_Pictographic}\\p{Emoji_Modifier}\\u{fe0f}]';
const GREETING_BEFORE = new RegExp(
  `^(?:${GREETING})\\b(?:[^.!?,]{0,20}?(?:[.!?,]|${EMOJI})+)?(?:\\s|${EMOJI})*`,
  'iu',
);
/** "Free bootcamp for girls" says more than what it costs. */
const saysMore = (name: string) => !isFact(name.replace(/\bfree\b/gi, ''));

/** "Neighbourhood Night Market" and "Worship Night is back", but not "Hope you are well" */
const IN_TITLE_CASE =
  /^((?:[A-Z][\w'’]+|&|and|of|the|in|for)(?: (?:[A-Z][\w'’]+|&|and|of|the|in|for))+)(?: is back)?\W*$/;
const IS_CALL = /^(?:we|it|you|let|this|that|hope|thank)\b/i;

/** A chat message says everything in one line, its name first. */
function nameInMessage(line: string): Named | undefined {
  const whole = withoutOrnaments(line);
  const said = nameIn(whole.replace(GREETING_BEFORE, ''));
  const isGreeted = said !== whole;
  const name = withoutOrnaments(
    nameBeforeFacts(said) || (isGreeted && !IS_CALL.test(said) && IN_TITLE_CASE.exec(said)?.[1]) || '',
  ).replace(/^(?:the|an?) /, '');
  const isName = name.length >= SHORTEST && !NO_NAME.test(name) && saysMore(name) && !isSentence(name);
  return isName ? { line, name } : undefined;
}

const isCandidate = ({ name }: Named) =>
  !NO_NAME.test(name) &&
  !/^[a-z ]{2,20}:/i.test(name) &&
  !isSentence(name) &&
  !isPlace(withoutPlace(name)) &&
  !isQuestion(name) &&
  !isFact(name);

/** Long names in capitals near the top stand out. */
function outstanding(candidates: Named[]): Named | undefined {
  const scores = candidates
    .slice(0, CANDIDATES)
    .map(({ name }, at) => (name.length >= 6 ? 2 : 0) + 2 * capitals(name) - 0.5 * at);
  return candidates[scores.indexOf(Math.max(...scores))];
}

/** A message that begins with a greeting names the event in its next sentence, among when and where. */
function earliest(lines: string[], candidates: Named[]) {
  const best = outstanding(candidates);
  const told = lines.map(nameInMessage).find(Boolean);
  const isFirst = told && best && lines.indexOf(told.line) < lines.indexOf(best.line);
  return isFirst && isSentence(told.line) ? told : best;
}

function findName([first = '', ...others]: string[]) {
  const heading = { line: first, name: headingIn(first) };
  const { name } = heading;
  const isNamed = !NO_NAME.test(name);
  const isHeading = isPlain(name) && !isQuestion(name) && !(name.length > LONGEST && looksLikeProse(name));
  const candidates = others.map((line) => ({ line, name: nameIn(line) })).filter(isCandidate);
  if (isHeading && INVITATION.test(withoutOrnaments(first))) return heading;
  return (
    (isHeading
      ? outstanding([heading, ...candidates])
      : (nameInMessage(first) ?? earliest(others, candidates))) ??
    // "Spring Yoga in the Vineyard" is a title when the place is told elsewhere and nothing else could be one.
    (isNamed && saysMore(name) && parseVenue(others) ? heading : undefined) ??
    others.map(nameInMessage).find(Boolean) ??
    (isPlain(name) ? heading : undefined)
  );
}

/** "Picnic this Saturday", "Picnic ngeSonto", "Picnic postponed!" */
const ON_A_DAY = new RegExp(
  `[\\s,]+(?:(?:(?:is|has been) )?(?:postponed|rescheduled)|(?:on|this|next|every) ${WEEKDAY}|ng[oe]-?(?:${WEEKDAYS.join('|')}))!*$`,
  'i',
);

/** The title, and the line that holds it. */
export function parseTitle(lines: string[]) {
  const found = findName(lines.slice(0, FIRST_LINES));
  return (
    found && { line: found.line, title: clean(firstLetters(found.name, MOST_LETTERS)).replace(ON_A_DAY, '') }
  );
}
