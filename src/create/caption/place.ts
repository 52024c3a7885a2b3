import { CLOCK, DAY, WEEKDAY } from './calendar';
import { piecesOf } from './facts';
import { clean, looksLikeProse, sentencesIn, withoutOrnaments } from './text';
import { inFigures } from './times';
import { AREA, STREET, TOWN } from './towns';

/** Also the name of what happens there: a heading with one of these may be a title. */
const MARKETS = 'market|expo|convention|park|rooftop|gardens?|studio|deck|yard';
const BUILDINGS =
  'club|lounge|arena|hall|centre|center|stadium|theatre|theater|bar(?! (?:tab|voucher|special|open|close)s?)|hotel|resort|racecourse|amphitheatre|dome|grounds?|venue|palace|hub|warehouse|estate|winery|vineyard|cafe|restaurant';
export const BUILDING = new RegExp(`\\b(?:${BUILDINGS})\\b`, 'i');
const VENUE_WORD = new RegExp(`\\b(?:${BUILDINGS}|${MARKETS})\\b`, 'i');
const ADDRESS = new RegExp(
  `[\\w'’] ${STREET}\\b|\\b\\w{3,}(?:straat|weg|laan) \\d|\\b\\d{2,5} (?:section|zone|block)\\b`,
  'i',
);
/** "12 Fox Street" */
const HOUSE = new RegExp(
  `\\b\\d+[a-z]? (?:[\\w'’]+ ){1,3}${STREET}\\b|\\b\\w{3,}(?:straat|weg|laan) \\d`,
  'i',
);

/** Where notices come from, and where things happen when nothing else is said. */
export const HOST = /\b(?:school|skool|church|kerk|college|university|universiteit|ministries)$/i;
const OTHER_PLACE =
  /\b(?:mall|plaza|church|cathedral|kerk|school|skool|college|university|campus|saal|tavern|lodge|farm|dam|lake|beach|brewery|museum|library|memorial|reserve|circuit|courts|superbowl|lawns|homestead|club ?house|boardroom|courtyard|showgrounds?|skougronde?|fields?|pool|bistro|pub|grill|kitchen|eatery|temple|mosque|synagogue|chapel|square|airfield|pavilion|guest ?house|backpackers|cellars?|distillery|taproom|roastery|oewer|plaas|stadion|sentrum|teater|cemetery|lighthouse|wharf|jetty|pier|marina|harbour|masjid|shul|promenade|beachfront|waterfront|ballroom|casino|gallery|\w*plein|parking lot)(?=,|$)/i;
/** "eMthatha", "Ekhaya, KwaNongoma" */
const LOCATIVE = /^(?:e|kwa-?)[A-Z][a-z]+|, (?:e|[Kk]wa-?)[A-Z][a-z]+$/;

const LONGEST = 80;
const SHORT = 8;

/** "At the door", "at your own risk", "at Quicket": no place to go to. */
const NO_PLACE =
  /^v?vip\b|^[\w.-]+\.(?:com?|org|net|za|africa|example|info)\b|^(?:the |die )?(?:deur|hek|kantoor|office|reception|after|na|before|voor|door|gate|entrance|least|all|once|home|your|my|mine|our|its?|an?|only|just|about|around|half (?:past )?\d+|quarter (?:past|to)|midnight|noon|sunset|parking|kiosk|counter|tuck ?shop|quicket|webtickets|computicket|howler|ticketpro|plankton|nutickets|tba|tbc|drops|to be|will be|revealed|announced|sent|shared|sharp|https?|www)s?\b|^\d{1,2}(?:\s*(?:[,&:.!?]|[ap]m\b|for\b|vir\b|in the\b|o['’]?clock\b|uur\b|$)|h)/i;

/** "Konka, free before 10" */
const ASIDE = /,? then\b.*|[.,]? free (?:before|till?|until|for|entry)\b.*|[.!,;:]+$/i;

/** "at my house, 8 Wale Street" */
const AT_HOME = /^(?:my|our) (?:house|place|home|flat)\W+(?=\d)/i;

/** The names in a line that may be places. */
const placesIn = (line: string) =>
  sentencesIn(line)
    .flatMap((sentence) => piecesOf(withoutOrnaments(sentence)))
    .map((piece) => clean(piece).replace(ASIDE, '').replace(AT_HOME, ''))
    .filter((place) => place.length <= LONGEST && !looksLikeProse(place) && !NO_PLACE.test(place));

/** "Emmarentia Dam, Johannesburg" */
const BEFORE_A_CITY = new RegExp(
  `^[^,]{3,}.*,\\s*(?:${TOWN}|${AREA})(?: (?:CBD|central|north|south|east|west))?(?: \\([^)]*\\))?$`,
  'i',
);
const CORNER = /\b(?:corner|cnr|hoek)\b/i;

/** "off the R44", and "Dog Park, R114, Muldersdrift" */
const IS_ROAD = /^(?:on|off|along) |^,/i;
/** Ends the place behind a label: a price, a day with its number, an hour, or the next fact. "Sun Arena" goes on. */
const FACT_BEHIND = new RegExp(
  `\\b(?:on|off|along) the r\\d+|, ?r\\d{2,3}(?=, [a-z]{3})|[|•→🗓📅⏰🎟💰🕐-🕧]|\\br ?\\d|\\b(?:(?:on|this|next|every) )?(?:${WEEKDAY}[\\s,]+)?(?:the )?(?:${DAY}|${CLOCK})\\b|\\b(?:on|this|next|every) ${WEEKDAY}\\b|\\b(?:date|time|doors?|entry|entrance|tickets?|price|cost)\\s*[:=]|https?:`,
  'giu',
);
const HANGING = /(?:[\s,.;:!(–—-]|\s(?:on|at|from|for|starts?)\s*)+$/i;

/** The place behind a label, as the line has it. */
function asWritten(rest: string) {
  const end = [...rest.matchAll(FACT_BEHIND)].find(([fact]) => !IS_ROAD.test(fact))?.index;
  const place = clean(withoutOrnaments(sentencesIn(rest.slice(0, end))[0]))
    .replace(ASIDE, '')
    .replace(HANGING, '');
  return /[a-z]{2}/i.test(place) && place.length <= LONGEST && !looksLikeProse(place) ? place : undefined;
}

/** "@" before a handle, and words that only begin like a marker, are none. */
const AT = /(?:^|[^\w@])(?:@(?=[\s:])|at\b|by(?= die\b))\s*:?\s*/gi;
const LABEL =
  /(?:^(?:venue|location|where|place(?! (?:your|an?)\b)|address|waar|plek|indawo|endaweni|sebaka|lefelo)\b|\b(?:venue|location|where|place|address|adres|(?:meeting|starting) (?:point|place)|start(?: (?:&|and) finish)?|meet)(?=\s*[:–-]))\s*[:–-]?\s*/gi;
const PIN = /📍\s*(?:(?:venue|location|where|address)\s*[:–-]?\s*)?/gi;

/** The first place that stands after a marker; after one that ends its line, on the next line. */
const firstPlace = (rest: string): string | undefined => placesIn(sentencesIn(rest)[0])[0];
function marked(lines: string[], marker: RegExp, read = firstPlace) {
  for (const [at, line] of lines.entries())
    for (const { index, 0: sign } of line.matchAll(marker)) {
      const rest = line.slice(index + sign.length, index + sign.length + 300) || lines[at + 1] || '';
      const place = NO_PLACE.test(rest) ? undefined : read(rest)?.replace(/^the (?=[a-z])/, '');
      if (!place) continue;
      const isSure =
        /[:📍]/u.test(sign) ||
        /\d/.test(place) ||
        [VENUE_WORD, CORNER, BEFORE_A_CITY].some((known) => known.test(place));
      if (isSure || place.split(' ').length <= 6) return place;
    }
  return null;
}

/** What tells a place that no marker stands before, the surest first, and of how many words it may be. */
const SIGNS: [sign: RegExp, mostWords: number][] = [
  [VENUE_WORD, SHORT],
  [ADDRESS, Infinity],
  [BEFORE_A_CITY, SHORT],
  // "The Bioscope, 44 Stanley"
  [/^[A-Z][^,]{2,40}, \d{1,4}[a-z]? [A-Z]/, SHORT],
  [OTHER_PLACE, SHORT],
  [LOCATIVE, SHORT],
];

/** How surely a name is a place's: the lower, the surer. */
const signOf = (name: string) =>
  SIGNS.findIndex(([sign, mostWords]) => sign.test(name) && name.split(' ').length <= mostWords);
export const isPlace = (name: string) => signOf(name) >= 0;

/** "The Rooftop New Year's Eve Party" says what happens there. */
const OCCASION = /\b(?:all (?:day|night)|party|celebrations?|countdown|brunch|picnic|sessions?|edition)$/i;

const OFFERED = new RegExp(
  `(?:${[
    '(?:^|, ?|& ?|\\band )(?:(?:cash|full|open|(?:fully )?licen[sc]ed|stocked|hubbly|vip|cocktail|gin|(?:craft )?beer) (?:bar|lounge)|live (?:bands?|music|djs?|acts?)|beer garden)',
    // "Irene Art & Craft Market" is one.
    '(?:^|, ?|\\b(?:music|bands?|djs?|acts?|bar|garden|trucks|braai) (?:&|and) )(?:food|craft|flea) market',
  ].join('|')})(?=,| ?&| and\\b| available\\b| on site\\b|$)`,
  'i',
);
/** "Live DJs, cash bar, food market" says what there is, and not where; "Open Bar, 14 Loop Street" does. */
const isOffered = (place: string) => OFFERED.test(place) && !HOUSE.test(place) && !BEFORE_A_CITY.test(place);

/** "Green Point Urban Park", but neither "Club takeover" nor "Food market" */
const SURELY = new RegExp(`\\b(?:${BUILDINGS}|park|gardens)(?=,|$)`, 'i');
/** A line that is a place and nothing else. */
const alone = (lines: string[]) =>
  lines
    .map(withoutOrnaments)
    .find(
      (line) =>
        (SURELY.test(line) || HOUSE.test(line)) &&
        !/\bat\b|@/i.test(line) &&
        !OCCASION.test(line) &&
        !isOffered(line) &&
        placesIn(line)[0] === line,
    );

/** "R895 lounge" names no place. */
const IS_WORD = new RegExp(`^(?:${BUILDINGS}|${MARKETS})$`, 'i');

/** The surest of the places that no marker tells. */
function unmarked(lines: string[]) {
  const places = lines
    .flatMap(placesIn)
    .filter((place) => !IS_WORD.test(place) && isPlace(place) && !OCCASION.test(place) && !isOffered(place));
  return places.sort((a, b) => signOf(a) - signOf(b))[0] ?? null;
}

/** "Thereafter lunch at 12 Main Road" */
const AFTERWARDS = /^(?:thereafter|afterwards|followed by|daarna)\b/i;

/**
 * Where it is. The title may hold a venue's word and is no venue; nor is the first line, if others name one. "New Year at
 * The Corner" and "Afterparty at The Corner" don't say it where a line of its own does.
 */
export function parseVenue(all: string[], heading?: { line: string; title: string }) {
  const said = all.filter((line) => !AFTERWARDS.test(line));
  const lines = said.map(inFigures);
  const [first = '', ...others] = said.map((line) =>
    inFigures(line === heading?.line ? line.replace(heading.title, '') : line),
  );
  // A chat message of one long line names the event and its place.
  const isHeading = (index: number) => said[index] === heading?.line && said[index].length < LONGEST;
  return (
    marked(lines, PIN, asWritten) ??
    marked(lines, LABEL, asWritten) ??
    alone(others) ??
    marked(
      lines.filter((_, index) => !isHeading(index)),
      AT,
    ) ??
    unmarked(others) ??
    marked(
      lines.filter((_, index) => isHeading(index)),
      AT,
    ) ??
    unmarked([first])
  );
}

/** Whether a line says nothing but where it is. */
export const isVenueLine = (line: string, venue: string | null) =>
  !!venue && line.includes(venue) && placesIn(line)[0] === venue;
