import { piecesOf } from './facts';
import { clean, looksLikeProse, sentencesIn, withoutOrnaments } from './text';
import { inFigures } from './times';
import { STREET, TOWN } from './towns';

/** Also the name of what happens there: a heading with one of these may be a title. */
const MARKETS = 'market|expo|convention|park|rooftop|gardens?|studio|deck|yard';
const BUILDINGS =
  'club|lounge|arena|hall|centre|center|stadium|theatre|theater|bar(?! (?:tab|voucher|special|open|close)s?)|hotel|resort|racecourse|amphitheatre|dome|grounds?|venue|palace|hub|warehouse|estate|winery|vineyard|cafe|restaurant';
export const BUILDING = new RegExp(`\\b(?:${BUILDINGS})\\b`, 'i');
export const VENUE_WORD = new RegExp(`\\b(?:${BUILDINGS}|${MARKETS})\\b`, 'i');
const ADDRESS = new RegExp(`[\\w'’] ${STREET}\\b|\\b\\d{2,5} (?:section|zone|block)\\b`, 'i');
/** "12 Fox Street" */
const HOUSE = new RegExp(`\\b\\d+[a-z]? (?:[\\w'’]+ ){1,3}${STREET}\\b`, 'i');

/** Where notices come from, and where things happen when nothing else is said. */
export const HOST = /\b(?:school|skool|church|kerk|college|university|universiteit|ministries)$/i;
const OTHER_PLACE =
  /\b(?:mall|plaza|church|cathedral|kerk|school|skool|college|university|campus|saal|tavern|lodge|farm|dam|lake|beach|brewery|museum|library|memorial|reserve|circuit|courts|superbowl)(?=,|$)/i;
/** "eMthatha", "KwaMashu" */
const LOCATIVE = /^(?:e|kwa-?)[A-Z][a-z]+/;

const LONGEST = 80;
const SHORT = 8;

/** "At the door", "at your own risk", "at Quicket": no place to go to. */
const NO_PLACE =
  /^(?:the )?(?:after|na|before|voor|door|gate|entrance|least|all|once|home|your|my|mine|our|its?|an?|only|just|about|around|half (?:past )?\d+|quarter (?:past|to)|midnight|noon|sunset|parking|kiosk|counter|tuck ?shop|quicket|webtickets|computicket|howler|ticketpro|plankton|nutickets|tba|tbc|drops|to be|will be|revealed|announced|sent|shared|sharp|https?|www)s?\b|^\d{1,2}(?:\s*(?:[,&:.!?]|[ap]m\b|for\b|vir\b|in the\b|o['’]?clock\b|uur\b|$)|h)/i;

/** The names in a line that may be places. */
const placesIn = (line: string) =>
  sentencesIn(line)
    .flatMap((sentence) => piecesOf(withoutOrnaments(sentence)))
    .map((piece) =>
      clean(piece).replace(/,? then\b.*|[.,]? free (?:before|till?|until|for|entry)\b.*|[.!,;:]+$/i, ''),
    )
    .filter((place) => place.length <= LONGEST && !looksLikeProse(place) && !NO_PLACE.test(place));

/** "Emmarentia Dam, Johannesburg" */
const BEFORE_A_CITY = new RegExp(`^[^,]{3,}.*,\\s*${TOWN}(?: \\([^)]*\\))?$`, 'i');

/** "@" before a handle, and words that only begin like a marker, are none. */
const AT = /(?:^|[^\w@])(?:@(?=[\s:])|at\b)\s*:?\s*/gi;
const LABEL =
  /(?:^(?:venue|location|where|waar|plek|indawo|sebaka)\b|\b(?:venue|location|where|place)(?=\s*[:–-]))\s*[:–-]?\s*/gi;
const PIN = /📍\s*(?:(?:venue|location|where|address)\s*[:–-]?\s*)?/gi;

/** The first place that stands after a marker; after one that ends its line, on the next line. */
function marked(lines: string[], marker: RegExp) {
  for (const [at, line] of lines.entries())
    for (const { index, 0: sign } of line.matchAll(marker)) {
      const rest = line.slice(index + sign.length, index + sign.length + 300) || lines[at + 1] || '';
      const [place] = NO_PLACE.test(rest) ? [] : placesIn(sentencesIn(rest)[0]);
      if (!place) continue;
      const isSure = VENUE_WORD.test(place) || /\d/.test(place) || BEFORE_A_CITY.test(place);
      if (isSure || place.split(' ').length <= 6) return place;
    }
  return null;
}

/** What tells a place that no marker stands before, the surest first, and of how many words it may be. */
const SIGNS: [sign: RegExp, mostWords: number][] = [
  [VENUE_WORD, SHORT],
  [ADDRESS, Infinity],
  [BEFORE_A_CITY, SHORT],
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
        !OCCASION.test(line) &&
        !isOffered(line) &&
        placesIn(line)[0] === line,
    );

/** The surest of the places that no marker tells. */
function unmarked(lines: string[]) {
  const places = lines
    .flatMap(placesIn)
    .filter((place) => isPlace(place) && !OCCASION.test(place) && !isOffered(place));
  return places.sort((a, b) => signOf(a) - signOf(b))[0] ?? null;
}

/**
 * Where it is. The title may hold a venue's word and is no venue; nor is the first line, if others name one. "New Year at
 * The Corner" and "Afterparty at The Corner" don't say it where a line of its own does.
 */
export function parseVenue(said: string[], heading?: { line: string; title: string }) {
  const lines = said.map(inFigures);
  const [first = '', ...others] = said.map((line) =>
    inFigures(line === heading?.line ? line.replace(heading.title, '') : line),
  );
  return (
    marked(lines, PIN) ??
    marked(lines, LABEL) ??
    alone(others) ??
    marked(lines, AT) ??
    unmarked(others) ??
    unmarked([first])
  );
}

/** Whether a line says nothing but where it is. */
export const isVenueLine = (line: string, venue: string | null) =>
  !!venue && line.includes(venue) && placesIn(line)[0] === venue;
