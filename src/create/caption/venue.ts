import { DATE_PATTERN, TIME_PATTERN, WEEKDAY_PATTERN } from './datePatterns';
import { splitAtFacts } from './facts';
import { clean, looksLikeProse, splitSentences, stripOrnaments } from './text';
import { normalizeTimes } from './times';
import {
  AREA_PATTERN,
  BUILDING_PATTERN,
  LANDMARK,
  LANDMARK_PATTERN,
  STREET_PATTERN,
  TOWN_PATTERN,
} from './towns';

const VENUE_OR_EVENT_PATTERN = 'market|expo|convention|park|rooftop|gardens?|studio|deck|yards?';
export const BUILDING_WORD = new RegExp(`\\b(?:${BUILDING_PATTERN})\\b`, 'i');
/** "Rooftop @ 14 Fox Street" is a venue, but neither "Rooftop Sunsets" nor "garden tools". */
const VENUE_WORD = new RegExp(
  `\\b(?:${BUILDING_PATTERN}\\b|(?:${VENUE_OR_EVENT_PATTERN})(?=$|[,.(]| [@–|-]| \\d| (?:at|in|on|of)\\b|,? (?:${TOWN_PATTERN}|${AREA_PATTERN})\\b))`,
  'i',
);
const ADDRESS = new RegExp(
  `[\\wà-ÿ'’](?<!\\b(?:game|test|blood|toy|food)) ${STREET_PATTERN}\\b|\\b\\w{3,}(?:straat|weg|laan) \\d|\\b\\d{2,5} (?:section|zone|block)\\b`,
  'i',
);
/** Matches "12 Fox Street". */
const STREET_ADDRESS = new RegExp(
  `\\b\\d+[a-z]? (?:[\\w'’]+ ){1,3}${STREET_PATTERN}\\b|\\b\\w{3,}(?:straat|weg|laan) \\d`,
  'i',
);

/** Institutions that publish notices. They are the venue if the text names no other. */
export const HOST = /\b(?:school|skool|church|kerk|college|university|universiteit|ministries)$/i;
const OTHER_VENUE_WORD =
  /\b(?:mall|plaza|church|cathedral|kerk|school|\w*skool|college|university|[ck]ampus|\w*saal|stables|ranch|gym|monument|amfiteater|tavern|lodge|farm|dam|lake|beach|brewery|museum|library|memorial|reserve|circuit|courts|superbowl|lawns|homestead|club ?house|boardroom|courtyard|showgrounds?|skougronde?|fields?|velde?|padel|pool|bistro|pub|grill|kitchen|eatery|temple|mosque|synagogue|chapel|square|airfield|pavilion|guest ?house|backpackers|cellars?|distillery|taproom|roastery|oewer|plaas|stadion|sentrum|teater|cemetery|lighthouse|wharf|jetty|pier|marina|harbour|masjid|shul|promenade|corner|junction|parking level \d|beachfront|waterfront|ballroom|casino|gallery|\w*klub|complex|quarry|(?<!mobile )clinic|(?:study|reading|tea|meeting|class) ?room|hospital|cr[eè]che|kompleks|\w*plein|turf|barn|lapa|skuur|village|parkeer(?:terrein|area)|swembad|karavaanpark|(?:picnic|camp) ?site(?: \d+)?|(?:forest|fire|train|railway|police) station|dojo|observatory|precinct|\w*gronde|gemeente|community cent(?:re|er)|(?<!\b(?:free|secure|safe|ample|gated|vip|no|veilige) )parking(?: (?:lot|area))?|tower|(?<!\b(?:team|body|community|relationship) ?)building|gebou)(?=,|$)/i;
/** Matches "Plaas Welgevonden", "Quay 5, Waterfront" and "Plot 45". */
const VENUE_START =
  /^(?:assembly of god|plaas|ng (?:kerk|gemeente)|(?:quay|pier|gate|hek|plot|erf|stand|unit|shop) \d|(?:block|section|site|zone|extension) \w{1,3},)/i;
/** Matches "Emmarentia Dam slipway" and "muizenberg, in front of the station", but not "Soweto Gospel Choir". */
const PLACE_AT_START = new RegExp(
  `^(?:${AREA_PATTERN}|${LANDMARK_PATTERN})(?:,| (?!.*\\b(?:choir|band|djs?|kings?|queens?|brass|all ?stars|jazz|market|residents|summer|nights?|vibes)\\b))`,
  'i',
);
/** Matches "eMthatha" and "Ekhaya, KwaNongoma". */
const LOCATIVE_NAME = /^(?:e|kwa-?)[A-Z][a-z]+|, (?:e|[Kk]wa-?)[A-Z][a-z]+$/;

const MAX_VENUE_LENGTH = 80;
const MAX_SHORT_NAME_WORDS = 8;

/** "At the door", "at your own risk" and "at Quicket" aren't venues. */
const NOT_A_VENUE = new RegExp(
  String.raw`^v?vip\b|^r ?\d|^[\w.-]+\.(?:com?|org|net|za|africa|example|info)\b|^[\w-]+\.[a-z]{2,}\/|^(?:the |die )?(?:deur|hek|\w*kantoor|office|(?:info(?:rmation)?|front|help) desk|reception|after|na|before|voor(?! die [A-Z])|doors?\b(?! (?:${BUILDING_PATTERN}))|gate(?! \d)|entrance|least|all|once|home|your|my|mine|our|its?|an?|only|just|about|around|half past|half \d+|quarter (?:past|to)|midnight|noon|sunset|(?:low|high) tide|parking(?! (?:lot|area))|kiosk|work|counter|tuck ?shop|quicket|webtickets|computicket|howler|ticketpro(?! dome)|plankton|nutickets|tba|tbc|drops|to be|will be|revealed|announced|sent|shared|sharp|https?|www)s?\b|^\d{1,2}(?:\s*(?:[,&:.!?]|[ap]m\b|for\b|vir\b|in the\b|o['’]?clock\b|uur\b|$)|h)`,
  'i',
);

/** Matches the remark in "Konka, free before 10". */
const TRAILING_REMARK =
  / \([^()]*\b(?:bring|use|wear|enter|note|park (?:at|in|on)|parking|free|ring)\b[^()]*\)?$|, \d\d? (?:for|vir)\b.*|,? (?:gates|doors) open.*|,? (?:will be|is|are) (?:closed|open)\b.*|, (?:launch|start|kick-?off|registration|show|gates|doors)$|, back (?:by|at)\b.*|, meet(?:ing)? (?:at|by|in|near)\b.*|, (?:the )?(?:party|jol|show|music|fun) (?:starts?|begins?|begin)\b.*| \((?:gps|pin|map|directions|by|near|next|opp(?:osite)?|behind|sent)\b[^()]*\)?(?!,)$|,? (?:and )?(?:finish(?:es|ing)?|ending|ends|end:|end (?:with|at|by))(?!\w).*| at \d\d?(?=,|$).*|,? (?:then|(?:walk|march|ride) to)\b.*|[.,]? free (?:before|till?|until|for|entry)\b.*|[.!,;:]+$/i;

/** Matches the start of "at my house, 8 Wale Street". */
const HOME_PREFIX =
  /^(?:.*\bat )?(?:(?:my|our|the) (?:house|place|home)\W+|(?:house|place|home)[,:]\s*|flat\s*[,:]\s*)(?=\d)|^(?:by )?(?:my|ons) (?:huis|plek)[,:]\s*/i;

/** Matches the start of "in front of the museum", "op die skoolgronde" and "kwa Tlhabane Hall". */
const POSITION_PREFIX =
  /^(?:we )?meet(?:ing)? (?:at the|(?:by|near)(?: the)?) |^(?:in |kwa |e-)(?=[a-z])|^(?:meet(?:ing)? (?:at )?)?(?:(?:in front of|outside)(?: the)?|voor die|(?:op|by|in) die(?= [a-z])) /i;

/** Matches the start of "Street party on Roberts Ave". */
const EVENT_BEFORE_STREET = new RegExp(
  `^.*\\b(?:party|parade|march|race|run|walk|sale|braai) (?:on|in) (?=(?:[\\w'’]+ ){1,3}${STREET_PATTERN}$)`,
  'i',
);

/** Matches the title in `"Woza Andries?" – State Theatre, Pretoria`. */
const QUOTED_TITLE = /^.*["”] ?[–—-] /;

/** Returns the parts of a line that may be venues. */
const findVenueCandidates = (line: string) =>
  splitSentences(line)
    .flatMap((sentence) => splitAtFacts(stripOrnaments(sentence)))
    .map((piece) =>
      clean(piece)
        .replace(TRAILING_REMARK, '')
        .replace(QUOTED_TITLE, '')
        .replace(HOME_PREFIX, '')
        .replace(EVENT_BEFORE_STREET, '')
        .replace(/^\([^()]*\) /, '')
        .replace(POSITION_PREFIX, '')
        .replace(/^(?:the|die) /, ''),
    )
    .filter(
      (candidate) =>
        candidate.length <= MAX_VENUE_LENGTH &&
        !candidate.endsWith('?') &&
        !candidate.startsWith('+') &&
        !/\w@\w/.test(candidate) &&
        !/\b(?:hosts|invites|presents)\b/i.test(candidate) &&
        !looksLikeProse(candidate) &&
        !NOT_A_VENUE.test(candidate),
    );

/** Matches "Emmarentia Dam, Johannesburg". */
const VENUE_WITH_CITY = new RegExp(
  `^[^,]{3,}.*,\\s*(?:${TOWN_PATTERN}|${AREA_PATTERN})(?: (?:CBD|central|north|south|east|west|(?:NU|unit|zone|block|section|ext(?:ension)?) ?\\w{1,2}))?(?: \\([^)]*\\))?$`,
  'i',
);
const STREET_CORNER = /\b(?:corner|cnr|hoek)\b/i;

/** Matches "off the R44" and "Dog Park, R114, Muldersdrift". */
const ROAD_REFERENCE = /^(?:on|off|along) the r\d|^,/i;
/** Ends the venue after a label: a price, a date, a time or the next fact. "Sun Arena" contains no date. */
const FACT_AFTER_VENUE = new RegExp(
  `\\b(?:on|off|along) the r\\d+|, ?r\\d{2,3}(?=, [a-z]{3})|[|•→🗓📅⏰🎟💰🕐-🕧]|\\br ?\\d|\\b(?:(?:on|this|next|every) )?(?:${WEEKDAY_PATTERN}[\\s,]+)?(?:the )?(?:${DATE_PATTERN}|${TIME_PATTERN})\\b|\\b(?:on|this|next|every) ${WEEKDAY_PATTERN}\\b|\\b(?:date|time|doors?|entry|entrance|tickets?|price|cost)\\s*[:=]|https?:`,
  'giu',
);
const DANGLING_WORDS = /(?:[\s,.;:!(–—-]|\s(?:on|at|from|for|starts?)\s*)+$/i;

/** Returns the text after a venue label, up to the next fact. */
function venueAfterLabel(rest: string) {
  const end = [...rest.matchAll(FACT_AFTER_VENUE)].find(([fact]) => !ROAD_REFERENCE.test(fact))?.index;
  const venue = clean(stripOrnaments(splitSentences(rest.slice(0, end))[0]))
    .replace(TRAILING_REMARK, '')
    .replace(POSITION_PREFIX, '')
    .replace(DANGLING_WORDS, '');
  return /[a-z]{2}/i.test(venue) && venue.length <= MAX_VENUE_LENGTH && !looksLikeProse(venue)
    ? venue
    : undefined;
}

/** Parts of larger venues: "The Lawns at The Roundhouse" is one name. */
const VENUE_PART_PATTERN =
  'lawns?|terrace|orchard|meadow|vineyard|tasting room|boardroom|stoep|quad|teatro|theatre|loft|deck|garden|courtyard|barn|cellar|chapel|studio|rooftop|amphitheatre|conservatory|marquee|boma';
/** Excludes "@" in front of a handle, and words that only start like a marker. */
const AT_MARKER = new RegExp(
  `(?<!\\b(?:${VENUE_PART_PATTERN}|parking|friends|team|guys|crew|folks))(?:^|[^\\w@])(?:@(?=[\\s:])|at\\b|ko\\b|by(?= die\\b)|(?:\\bdep(?:art\\w*)?|\\bleav\\w+|\\bride out)\\b.{0,20}\\bfrom\\b)\\s*:?\\s*`,
  'gi',
);
const VENUE_LABEL =
  /(?:^(?:venue|location|where|place(?! (?:your|an?)\b)|address|waar|plek|indawo|endaweni|sebaka|lefelo)\b|\b(?:venue|location|where|place|address|adres|plaas|saal|ligging|grounds?|pitch|depart(?:ure)?|pick-?up(?: point)?|vertrek|(?:meeting|starting) (?:point|place)|(?:race|event) village|start(?: (?:&|and) finish)?|meet)(?=\s*[:–-]))\s*[:–-]?\s*/gi;
const PIN_EMOJI =
  /[📍📌]\s*(?:(?:venue|location|where|address|start(?: (?:&|and) finish)?|(?:we )?meet(?:ing)?(?: (?:at|point|by))?)\s*[:–-]?\s*)?/giu;

/** Returns the first possible venue in the first sentence after a marker. */
const firstVenueCandidate = (rest: string): string | undefined =>
  findVenueCandidates(splitSentences(rest)[0])[0];
function findMarkedVenue(lines: string[], marker: RegExp, read = firstVenueCandidate) {
  for (const [lineIndex, line] of lines.entries())
    for (const { index, 0: markerText } of line.matchAll(marker)) {
      // The pin in "Save the date 📌" doesn't mark the next line.
      const isDecoration = index > 0 && marker === PIN_EMOJI;
      const rest =
        line.slice(index + markerText.length, index + markerText.length + 300) ||
        (isDecoration ? '' : lines[lineIndex + 1]) ||
        '';
      const venue = NOT_A_VENUE.test(rest) ? undefined : read(rest)?.replace(/^(?:the|die) /, '');
      if (!venue) continue;
      const isReliable =
        /[:📍]/u.test(markerText) ||
        /\d/.test(venue) ||
        [VENUE_WORD, STREET_CORNER, VENUE_WITH_CITY].some((pattern) => pattern.test(venue));
      if (isReliable || venue.split(' ').length <= 6) return venue;
    }
  return null;
}

const ENDS_WITH_AREA = new RegExp(`\\w ${AREA_PATTERN}$`, 'i');
/** Matches "Dros Hatfield" and "TASHAS ROSEBANK", but not "house music in Hatfield". */
const NAME_WITH_AREA = {
  test: (name: string) =>
    ENDS_WITH_AREA.test(name) && name.split(' ').every((word) => /^[A-Z&+\d]/.test(word)),
};

/**
 * Patterns that identify a venue without a marker, most reliable first, each with the maximum number of
 * words.
 */
const VENUE_CLUES: [pattern: Pick<RegExp, 'test'>, maxWords: number][] = [
  [VENUE_WORD, MAX_SHORT_NAME_WORDS],
  [ADDRESS, Infinity],
  [VENUE_WITH_CITY, 14],
  // Matches "The Bioscope, 44 Stanley".
  [/^[A-Z][^,]{2,40}, \d{1,4}[a-z]? [A-Z]/, MAX_SHORT_NAME_WORDS],
  [OTHER_VENUE_WORD, MAX_SHORT_NAME_WORDS],
  [VENUE_START, MAX_SHORT_NAME_WORDS],
  [LOCATIVE_NAME, MAX_SHORT_NAME_WORDS],
  [LANDMARK, MAX_SHORT_NAME_WORDS],
  [NAME_WITH_AREA, 5],
  [PLACE_AT_START, 6],
];

/** Returns the index of the first matching clue (lower is more reliable), or -1 if the name isn't a venue. */
const venueClueRank = (name: string) =>
  VENUE_CLUES.findIndex(([pattern, maxWords]) => pattern.test(name) && name.split(' ').length <= maxWords);
export const looksLikeVenue = (name: string) => venueClueRank(name) >= 0;

const NAME_WITH_TOWN = new RegExp(`^(?:[A-Z][\\w'’]+ ){1,2}${TOWN_PATTERN}$`, 'i');
/** Finds "CUBANA UMHLANGA", a line with only a name and a town. */
const findNameWithTown = (lines: string[]) =>
  lines
    .map(stripOrnaments)
    .find(
      (line) =>
        NAME_WITH_TOWN.test(line) &&
        line.split(' ').every((word) => /^[A-Z]/.test(word)) &&
        !EVENT_NAME_ENDING.test(line) &&
        findVenueCandidates(line)[0] === line,
    );

/** "The Rooftop New Year's Eve Party" is an event, not a venue. */
const EVENT_NAME_ENDING =
  /\b(?:all (?:day|night)|party|celebrations?|countdown|brunch|picnic|sessions?|edition)$/i;

const AMENITIES = new RegExp(
  `(?:${[
    '(?:^|, ?|& ?|\\band )(?:(?:cash|full|open|(?:fully )?licen[sc]ed|stocked|hubbly|vip|cocktail|gin|(?:craft )?beer) (?:bar|lounge)|live (?:bands?|music|djs?|acts?)|beer garden)',
    // "Irene Art & Craft Market" is a venue.
    '(?:^|, ?|\\b(?:music|bands?|djs?|acts?|bar|garden|trucks|braai) (?:&|and) )(?:food|craft|flea) market',
  ].join('|')})(?=,| ?&| and\\b| available\\b| on site\\b|$)`,
  'i',
);
/**
 * Returns whether the text lists amenities: "Live DJs, cash bar, food market" does, but "Open Bar, 14 Loop
 * Street" is a venue.
 */
const isAmenity = (candidate: string) =>
  AMENITIES.test(candidate) && !STREET_ADDRESS.test(candidate) && !VENUE_WITH_CITY.test(candidate);

/** Matches "Green Point Urban Park", but neither "Club takeover" nor "Food market". */
const DEFINITE_VENUE = new RegExp(`\\b(?:${BUILDING_PATTERN}|park|gardens)(?=,|$)`, 'i');
/** Finds a line that contains only a venue. */
const findVenueOnlyLine = (lines: string[]) =>
  lines
    .map(stripOrnaments)
    .filter(
      (line) =>
        (DEFINITE_VENUE.test(line) ||
          STREET_ADDRESS.test(line) ||
          (OTHER_VENUE_WORD.test(line) && VENUE_WITH_CITY.test(line))) &&
        !/\b(?:at|ko)\b|@/i.test(line) &&
        !EVENT_NAME_ENDING.test(line) &&
        !isAmenity(line) &&
        findVenueCandidates(line)[0] === line,
    )
    // "Cars in the Park" is followed by "Alexandra Park, Durban".
    .sort((a, b) => Number(VENUE_WITH_CITY.test(b)) - Number(VENUE_WITH_CITY.test(a)))[0] ?? null;

/** "R895 lounge" names no venue. */
const VENUE_WORD_ONLY = new RegExp(`^(?:${BUILDING_PATTERN}|${VENUE_OR_EVENT_PATTERN})$`, 'i');

/** Returns the most likely venue that has no marker. */
function findUnmarkedVenue(lines: string[]) {
  const candidates = lines
    .flatMap(findVenueCandidates)
    .filter(
      (candidate) =>
        !VENUE_WORD_ONLY.test(candidate) &&
        looksLikeVenue(candidate) &&
        !EVENT_NAME_ENDING.test(candidate) &&
        !isAmenity(candidate),
    );
  // "Victoria Yards, Lorentzville" is more reliable than "Plant market".
  const rank = (name: string) => venueClueRank(name) - (VENUE_WITH_CITY.test(name) ? 0.5 : 0);
  return candidates.sort((a, b) => rank(a) - rank(b))[0] ?? null;
}

/** "Botanical Gardens (meet at the rose garden)" names the venue first. */
const MEETING_POINT = /\((?:we )?meet[^()]{0,60}\)/i;
/** "Hoërskool Waterkloof: open day" happens at the school if the text names no other venue. */
const HOST_NAME =
  /\b(?:(?:Laer|Hoër)skool|NG (?:Kerk|Gemeente))(?: [A-Z][\w-]+){1,2}|\b(?:[A-Z][\w'’]+ ){1,4}(?:School|Church|College)\b/;
/** Matches the start of "Thereafter lunch at 12 Main Road" and "Sponsored by Toyota Beyers Park". */
const AFTERWARDS_PREFIX =
  /^(?:thereafter|afterwards|followed by|daarna|sponsor\w*|proudly|powered by|supported by|in (?:association|partnership) with|thanks to|borge?)\b/i;

/**
 * Returns the venue.
 * - The title isn't used, even if it contains a word like "market".
 * - The first line is used only if no other line has a venue.
 * - "New Year at The Corner" counts only without a separate venue line.
 */
export function parseVenue(all: string[], heading?: { line: string; title: string }) {
  const relevantLines = all.filter((line) => !AFTERWARDS_PREFIX.test(line));
  const lines = relevantLines.map((line) => normalizeTimes(line.replace(MEETING_POINT, '')));
  const [first = '', ...otherLines] = relevantLines.map((line) =>
    normalizeTimes(
      (line === heading?.line ? line.replace(heading.title, '') : line).replace(MEETING_POINT, ''),
    ),
  );
  // A chat message in one long line contains both the title and the venue.
  const isHeading = (index: number) =>
    relevantLines[index] === heading?.line && relevantLines[index].length < MAX_VENUE_LENGTH;
  return (
    findMarkedVenue(lines, PIN_EMOJI, venueAfterLabel) ??
    findMarkedVenue(lines, VENUE_LABEL, venueAfterLabel) ??
    findVenueOnlyLine(otherLines) ??
    findMarkedVenue(
      lines.filter((_, index) => !isHeading(index)),
      AT_MARKER,
    ) ??
    findUnmarkedVenue(otherLines) ??
    findMarkedVenue(
      lines.filter((_, index) => isHeading(index)),
      AT_MARKER,
    ) ??
    findUnmarkedVenue([first]) ??
    HOST_NAME.exec(relevantLines.join('\n'))?.[0] ??
    findNameWithTown(relevantLines.filter((line) => line !== heading?.line)) ??
    null
  );
}

/** Returns whether a line contains only the venue. */
export const isVenueLine = (line: string, venue: string | null) =>
  !!venue && line.includes(venue) && findVenueCandidates(line)[0] === venue;
