import { TICKET_SELLER_PATTERN } from './contacts';
import { MONTH_PATTERN, WEEKDAY_PATTERN } from './datePatterns';
import { isFactLine, nameBeforeFacts } from './facts';
import {
  blankOut,
  clean,
  isSentence,
  looksLikeProse,
  splitSentences,
  stripOrnaments,
  truncateText,
} from './text';
import {
  CALL_TO_ACTION,
  EVENT_WORD,
  GREETING_PATTERN,
  GREETING_PREFIX,
  INVITATION,
  isQuestion,
  parseHeading,
  QUESTION_ABOUT_EVENT,
  stripNews,
  titleInLine,
} from './titleName';
import { AREA_PATTERN, TOWN_PATTERN } from './towns';
import { BUILDING_WORD, HOST, looksLikeVenue, parseVenue } from './venue';

/** Matches prominent texts that aren't titles: "This Saturday", "SATURDAY 16", "Hi everyone". */
const NOT_A_TITLE = new RegExp(
  `^(?:(?:this|next|every|on)\\s+)?(?:${WEEKDAY_PATTERN}|weekend|tonight|tomorrow)(?:\\s+(?:night|evening|\\d\\d?))?[!.]*$|^(?:${GREETING_PATTERN}|reminder$|(?:meet|start|begin)(?:s|ing)?$|(?:gates|doors|hekke|deure)(?: open| oop)?$|(?:[\\w&]+ ){1,3}alert$|(?:theme|tema)\\W*(?::|$)|(?:music|sounds?|beats|tunes|musiek) (?:by|from|deur|van) |nie vir|not (?:for|suitable)|strictly \\d+|(?:invitation|invite|uitnodiging|isimemo|(?:public )?announcement|aankondiging|kennisgewing|isaziso)$|re a l[eo] mema|siya[nk][iu]mema(?: nonke)?$|(?:annual|jaarlikse)$|(?:last minute|quick one|notice|update|(?:date|time|venue) change|new (?:date|time|venue))(?=\\W*$)|[a-z ]{3,25} (?:will be |is |are )?(?:served|provided|supplied)$|it['’]?s that time|(?:${TICKET_SELLER_PATTERN})$|(?:new )?(?:exhibition|uitstalling|event|show)$|(?:(?:kind|warm|best) )?(?:regards|groete)|no(?=,)|(?:strictly )?no [a-z]+s|whats ?app|(?:ladies|gents|guys|friends|people), (?:your?|our|this|it|we|let|are)|askies|sorry|apologies|jammer|call|contact|phone|text|sms|dm|bel|follow|volg|rsvp|book(?:ings?)? (?:now|at|on|via|here|by|your)|calling all|last (?:call|few|tickets|seats|spots)|please|registration|(?:strictly )?no (?:under|persons|kids|one under)|you(?:'re| are) invited|don['’]?t|come|join|bring(?!-| back| ?(?:&|and|en|['’]?n['’]?) )|limited|members only|dress(?: to| up| code|:)|(?:strictly )?no [a-z]+ (?:boxes|bags|drama|entry|alcohol)|only \\d+ [a-z]+|see you|tables? (?:of|for)|(?:[\\w&]+ ){1,4}(?:are )?(?:welcome|needed|wanted)|god bless|thank|save the date|(?:flash )?sales? (?:ends?|now)|sold out|(?:almost|nearly|selling) |last chance(?! \\w+:)|no (?:charge|cost)|flash sale|phase \\d|must|(?:all|alle) (?:money|proceeds|funds|fondse)|proceeds|ok(?:ay)?,? so|over \\d\\ds?|every ?day|\\d+ ?[-–] ?\\d+ (?:yrs|years|jaar)|(?:we )?need (?:\\d+ |more )*(?:volunteers|people|players|helpers)|by popular demand|one night only|suitable|(?:lunch|dinner|tea|reception) follows|online (?:via|on)|meet (?:at|by|in|outside)|(?:grades?|ages?) \\d+(?: ?(?:[-–]|to) ?\\d+)?$|we(?:['’]re|['’]ve| are| lost| have| will| need)\\b|sponsor|proudly|due to |(?:new |extra )?(?:date|show) added|breaking|ke dezemba(?! \\w+ \\w)|(?:free|mahh?ala|gratis) (?:entry|admission|event))\\b|^(?:date|when|time|price|cost|cover|entry|entrance|admission)(?: fee| charge)?$|\\b(?:presents?|presenting|theme|tema)$|\\b(?:of|to|for|the|with|and|by|met|vir)$`,
  'i',
);

/** "JOBURG", "NEW YEAR'S EVE // CAPE TOWN", "Saturday in Durban" and "TICKET PRICES" say where, when or what follows. */
const CONTEXT_WORDS = new RegExp(
  `\\b(?:${TOWN_PATTERN}|${AREA_PATTERN}|${WEEKDAY_PATTERN}|${MONTH_PATTERN}|south africa|mzansi|new year['’]?s? (?:eve|day)|nye|christmas (?:eve|day)|boxing day|(?:public )?holiday|heritage day|prices?|tickets?|details|info(?:rmation)?|program(?:me)?|schedule|line.?up|the|in|on|and|is|this|ngoku|manje|mhla|ka|coming to|ng[aeou]|januworry|ke dezemba)\\b|\\b\\d+ ?km\\b`,
  'gi',
);
const isContextOnly = (name: string) => !/[a-z]{2}/i.test(blankOut(name, CONTEXT_WORDS));

const MAX_TITLE_LINE = 8;
const MAX_CANDIDATES = 5;
const MIN_TITLE_LENGTH = 4;
const MAX_TITLE_LENGTH = 60;
const MAX_HEADING_LENGTH = 90;

const capitalsRatio = (line: string) =>
  line.replace(/[^A-Z]/g, '').length / Math.max(1, line.replace(/\s/g, '').length);

/** "Kersmark by die kerk" is an event, "Live at Riverside Hall" a venue. */
const VENUE_SUFFIX =
  /^(?!(?:live|only|back|see|we|join)\b)(.{4,}?)\s(?:by die|in die|op die|in the|on the|under the|at the)\s.+$/i;
const stripVenue = (name: string) => name.replace(VENUE_SUFFIX, '$1');

/** Matches "Free" in "Free health screening", which is part of the name. */
const FREE_PREFIX = /^free (?=\S+ \S)/i;

/** "Khaya Lounge First Birthday" is an event, "Khaya Lounge" a venue. */
const ENDS_WITH_EVENT_WORD = new RegExp(`${EVENT_WORD.source}\\W*(?:\\d+\\W*)?$`, 'i');
/** Returns whether the text contains no time, venue, price or organizer. */
export const isTitleLike = (name: string) =>
  !NOT_A_TITLE.test(name) &&
  !isFactLine(name.replace(FREE_PREFIX, '')) &&
  (!BUILDING_WORD.test(stripVenue(name)) || ENDS_WITH_EVENT_WORD.test(name)) &&
  !HOST.test(stripVenue(name));

interface TitleCandidate {
  /** Line that contains the name. */
  line: string;
  name: string;
}

/** Returns whether the text is more than a fact. "Free bootcamp for girls" contains more than the price. */
const isMoreThanFact = (name: string) => !isFactLine(name.replace(/\bfree\b/gi, ''));

/** Matches "Neighbourhood Night Market" and "Worship Night is back", but not "Hope you are well". */
const TITLE_CASE_NAME =
  /^((?:[A-Z][\w'’]+|&|and|of|the|in|for)(?: (?:[A-Z][\w'’]+|&|and|of|the|in|for))+)(?: is back)?\W*$/;

/** Finds the title in a one-line chat message, which usually starts with it. */
function findTitleInMessage(line: string): TitleCandidate | undefined {
  const fullLine = stripOrnaments(line);
  if (isQuestion(splitSentences(fullLine)[0])) return undefined;
  const statedName = titleInLine(fullLine.replace(GREETING_PREFIX, ''));
  const hasGreeting = statedName !== fullLine;
  const name = stripOrnaments(
    nameBeforeFacts(statedName) ||
      (INVITATION.test(fullLine) && statedName.replace(/[.!]+$/, '')) ||
      (hasGreeting && !CALL_TO_ACTION.test(statedName) && TITLE_CASE_NAME.exec(statedName)?.[1]) ||
      '',
  ).replace(/^(?:the|an?|[Oo]ur|die) /, '');
  const isName =
    (name.length >= MIN_TITLE_LENGTH || /^[A-Z]{3}$/.test(name)) &&
    !NOT_A_TITLE.test(name) &&
    isMoreThanFact(name) &&
    !isSentence(name);
  return isName ? { line, name } : undefined;
}

/** Matches "Dress code: all white". */
const LABEL = /^[a-z ]{2,20}:/i;
/** "Netball derby: Paarl vs Bloemhof" names the event. */
const hasLabel = (name: string) =>
  !!LABEL.exec(name)?.every((label) => !EVENT_WORD.test(label)) &&
  // "THROWBACK THURSDAY: KWAITO EDITION" names the event.
  !(ENDS_WITH_EVENT_WORD.test(name) && !KNOWN_LABEL.test(name) && !LIST.test(name));
const isCandidate = (candidate: TitleCandidate) => {
  const { name } = candidate;
  return (
    !isSingleWord(candidate) &&
    !NOT_A_TITLE.test(name) &&
    !isContextOnly(name) &&
    !hasLabel(name) &&
    !isSentence(name) &&
    // "Hair workshop with Thuli of Crown Kitchen" is an event.
    !looksLikeVenue(stripVenue(name).replace(/ (?:with|met|w\/) .*/i, '')) &&
    !isQuestion(name) &&
    !isFactLine(name)
  );
};

const findTitleInMessages = (lines: string[]) => {
  const titles = lines.map(findTitleInMessage).filter((title) => title !== undefined);
  return titles.find((title) => !isSingleWord(title)) ?? titles[0];
};

/** Matches "Live music • Craft beer • Dancing". */
const LIST = /(?:(?:[•·|,]|(?<!\/)\/(?!\/)).*){2}/;
/** Matches "Ntate Sello's Tombstone Unveiling". */
const TITLE_CASE = /^[A-Z][\w'’-]*(?: (?:[A-Z&+\d][\w'’-]*|of|the|and|in|on|at|en|die|van|w\/|x))+$/;
/** "Eita!" and the "Dinner" in "Dinner from 6:30" are no names. */
const isSingleWord = ({ line, name }: TitleCandidate) =>
  /^[A-Z]?[a-z]+!*$/.test(name) && (name.endsWith('!') || name !== stripOrnaments(line));
/** Prefers long names in capitals near the top, and names of events to cries of joy: "SIYABUYA FUTHI!!!". */
function findMostProminent(candidates: TitleCandidate[]): TitleCandidate | undefined {
  const scores = candidates.slice(0, MAX_CANDIDATES).map(
    ({ line, name }, index) =>
      (name.length >= 6 ? 2 : 0) +
      2 * capitalsRatio(name) +
      (EVENT_WORD.test(name) && !LIST.test(name) ? 0.75 : 0) +
      (TITLE_CASE.test(name) ? 0.5 : 0) +
      (/^\W*["“].*["”]\W*$/.test(line) ? 0.75 : 0) -
      (/!!+$/.test(name) ? 1 : 0) -
      (LIST.test(name) ? 0.75 : 0) -
      // "Live at The Deck" names the venue.
      (/^(?:live (?:at|@|by)|let['’]?s)\b/i.test(name) ? 2 : 0) -
      0.5 * index,
  );
  return candidates[scores.indexOf(Math.max(...scores))];
}

/**
 * Prefers a title in an earlier sentence to the most prominent line: chat messages name the event right after
 * the greeting.
 */
function findEarliestTitle(lines: string[], candidates: TitleCandidate[]) {
  const bestCandidate = findMostProminent(candidates);
  const messageTitle = findTitleInMessages(lines);
  const isFirst =
    messageTitle && bestCandidate && lines.indexOf(messageTitle.line) < lines.indexOf(bestCandidate.line);
  return isFirst && isSentence(messageTitle.line) ? messageTitle : bestCandidate;
}

/** Finds "Soup kitchen", which looks like a venue, if the text names another venue. */
function findTitleLikeVenue(lines: string[]) {
  const venue = parseVenue(lines);
  const names = lines.map((line) => ({ line, name: parseHeading(line) }));
  return venue
    ? names.find(
        ({ name }) =>
          !venue.includes(name) &&
          !NOT_A_TITLE.test(name) &&
          !hasLabel(name) &&
          !isSentence(name) &&
          !isFactLine(name),
      )
    : undefined;
}

/** Finds "Netball derby: Paarl vs Bloemhof." in a message. */
const findEventSentence = (lines: string[]) =>
  lines
    .map((line) => ({ line, name: parseHeading(line).replace(/\.$/, '') }))
    .find(
      ({ name }) =>
        /^[A-Z]/.test(name) &&
        EVENT_WORD.test(name) &&
        isTitleLike(name) &&
        !isSentence(name) &&
        !isQuestion(name),
    );

/** Finds "trail hike" in "Anyone keen for a trail hike tomorrow?". */
const findEventInQuestion = (lines: string[]) =>
  lines
    .filter((line) => QUESTION_ABOUT_EVENT.test(stripOrnaments(line.replace(GREETING_PREFIX, ''))))
    .map((line) => ({
      line,
      name: stripNews(
        stripOrnaments(splitSentences(line.replace(GREETING_PREFIX, ''))[0])
          .replace(QUESTION_ABOUT_EVENT, '')
          .replace(/\W+$/, ''),
      ),
    }))
    .find(({ name }) => EVENT_WORD.test(name) && !isSentence(name) && !isFactLine(name));

/** "Bring your mom to bingo" is a title if the text names no event. */
const IMPERATIVE_TITLE = /^(?:bring|come|join|meet|get) \S+ \S/i;
const KNOWN_LABEL =
  /^(?:dress|theme|tema|speakers?|guests?|mc|djs?|who|what|why|how|note|ps|bring|contact|info|rsvp|tickets?|distances?|stalls?|parking|food|host|guide|music|program)\b/i;
function findTitle([first = '', ...otherLines]: string[]) {
  const heading = { line: first, name: parseHeading(first) };
  const { name } = heading;
  const isNamed = !NOT_A_TITLE.test(name);
  const isHeading =
    !isSingleWord({ line: `${first} `, name }) &&
    isTitleLike(name) &&
    !isContextOnly(name) &&
    !isQuestion(name) &&
    !(name.length > MAX_TITLE_LENGTH && looksLikeProse(name));
  const otherHeadings = otherLines.map((line) => ({ line, name: parseHeading(line) }));
  const candidates = otherHeadings.filter(isCandidate);
  if (isHeading && INVITATION.test(stripOrnaments(first))) return heading;
  return (
    (isHeading
      ? findMostProminent([heading, ...candidates])
      : (findTitleInMessage(first) ?? findEarliestTitle(otherLines, candidates))) ??
    // "Spring Yoga in the Vineyard" is the title if the venue is given elsewhere and no other line qualifies.
    (isNamed && !isQuestion(name) && isMoreThanFact(name) && parseVenue(otherLines) ? heading : undefined) ??
    findTitleInMessages(otherLines) ??
    findTitleLikeVenue(otherLines) ??
    (isTitleLike(name) && !isQuestion(name) ? heading : undefined) ??
    findEventSentence(otherLines) ??
    // "JOBURG CHORAL: Messiah" is the title if no other line qualifies.
    otherHeadings.find(
      ({ name }) => !KNOWN_LABEL.test(name) && isCandidate({ line: name, name: name.replace(':', '') }),
    ) ??
    (IMPERATIVE_TITLE.test(name) && !isFactLine(name) && name.length <= MAX_TITLE_LENGTH
      ? heading
      : undefined) ??
    findEventInQuestion([first, ...otherLines])
  );
}

/** Returns the title and the line that contains it. */
export function parseTitle(lines: string[]) {
  const titleCandidate = findTitle(lines.slice(0, MAX_TITLE_LINE));
  return (
    titleCandidate && {
      line: titleCandidate.line,
      title: stripNews(clean(truncateText(titleCandidate.name, MAX_HEADING_LENGTH))),
    }
  );
}
