import { MONTH, WEEKDAY } from './dates';
import { clean, without, withoutOrnaments } from './text';

const SA_CITIES = [
  'johannesburg',
  'joburg',
  'jozi',
  'sandton',
  'soweto',
  'midrand',
  'randburg',
  'roodepoort',
  'pretoria',
  'centurion',
  'tshwane',
  'cape town',
  'kaapstad',
  'durban',
  'ethekwini',
  'umhlanga',
  'port elizabeth',
  'gqeberha',
  'bloemfontein',
  'polokwane',
  'nelspruit',
  'mbombela',
  'kimberley',
  'rustenburg',
  'east london',
  'pietermaritzburg',
  'stellenbosch',
  'kempton park',
  'benoni',
  'boksburg',
  'germiston',
  'vereeniging',
  'welkom',
  'george',
  'knysna',
  'ballito',
  'edenvale',
  'krugersdorp',
  'vanderbijlpark',
  'newcastle',
  'witbank',
  'emalahleni',
];
/** Words of everyday speech, and a man's name, beside being towns. */
const ALSO_WORDS = ['welkom', 'george'];

/** "53 Rustenburg Road" may lie in any town. */
const STREET_NAMES = /\b[a-z]+ (?:road|rd|street|st|avenue|ave|drive|lane)\b/g;

/** The town that the venue names, else one that the text names. */
export function parseCity(text: string, venue = '') {
  const [place, all] = [venue, text].map((part) => without(part.toLowerCase(), STREET_NAMES));
  const isMeant = (name: string) =>
    ALSO_WORDS.includes(name) ? new RegExp(`(?:^|\\bin |\\bte |, )${name}\\b`).test(all) : all.includes(name);
  const city = SA_CITIES.find((name) => place.includes(name)) ?? SA_CITIES.find(isMeant);
  if (!city) return null;
  return city === 'joburg' || city === 'jozi'
    ? 'Johannesburg'
    : city.replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
}

/** Also the name of what happens there: a heading with one of these may be a title. */
const MARKETS = 'market|expo|convention|park|rooftop|gardens?|studio|deck|yard';
const BUILDINGS =
  'club|lounge|arena|hall|centre|center|stadium|theatre|theater|bar|hotel|resort|racecourse|amphitheatre|dome|grounds?|venue|palace|hub|warehouse|estate|winery|vineyard|cafe|restaurant';
export const BUILDING = new RegExp(`\\b(?:${BUILDINGS})\\b`, 'i');
export const VENUE_WORD = new RegExp(`\\b(?:${BUILDINGS}|${MARKETS})\\b`, 'i');
const STREET = /\b(?:street|st|road|rd|avenue|ave|drive|dr|lane|blvd|boulevard|straat|weg|laan)\b/i;

const PROSE =
  /\b(?:with|come|join|we|us|our|your|you|best|biggest|don['’]?t|miss|bring|expect|enjoy|experience|featuring|presents|ready|get)\b/i;
export const looksLikeProse = (text: string) => text.split(/\s+/).length > 5 && PROSE.test(text);

/** Where the place ends and the day, the time or the price begins. */
const NO_MORE_PLACE = new RegExp(
  `[|•]|[-–—,.(]\\s*r ?\\d|\\b\\d{1,2}\\s*[:h]\\s*\\d\\d|\\b(?:${WEEKDAY}|\\d{1,2}(?:st|nd|rd|th)?\\s+(?:of\\s+)?${MONTH}|\\d{1,2}\\s*[ap]m|doors?|time|tickets?|entry|entrance)\\b`,
);
const LEADING_ON = /(?:[\s,.(–—-]|\b(?:on|from|this|every|next|the)\s)+$/i;

function placeIn(text: string) {
  const end = text.toLowerCase().search(NO_MORE_PLACE);
  return end < 0 ? text : text.slice(0, end).replace(LEADING_ON, '');
}

/** "At the door", "at your own risk", "at Quicket": no place to go to. */
const NO_PLACE =
  /^(?:the )?(?:door|gate|entrance|least|all|once|home|your|my|our|its?|an?|only|just|midnight|noon|sunset|quicket|webtickets|computicket|howler|ticketpro|plankton|nutickets|tba|tbc|drops|to be|will be|revealed|announced|https?|www)s?\b|^\d{1,2}\s*(?:[,&]|$)/i;

/** "Start 06:00, " */
const TIME_BEFORE = /^[^,|•]{0,25}\b\d{1,2}(?:[:h]\d\d|\s*[ap]m)\s*[,|•–-]+\s*/i;

function asVenue(text: string) {
  const place = clean(placeIn(withoutOrnaments(text).replace(TIME_BEFORE, ''))).replace(/[.!,;:]+$/, '');
  return place && place.length <= 80 && /[a-z]{2}/i.test(place) && !looksLikeProse(place) ? place : null;
}

/** "@" before a handle, and words that only begin like a marker, are none. */
const MARKER =
  /(?:^|[^\w@])(?:@(?=[\s:])|(?:at|venue|location|where|waar|plek|indawo|sebaka)\b)\s*[:–-]?\s*/gi;
const PIN = /📍\s*(?:(?:venue|location|where|address)\s*[:–-]?\s*)?/gi;

/** The first place that stands after a marker; after one that ends its line, on the next line. */
function marked(lines: string[], marker: RegExp) {
  for (const [at, line] of lines.entries())
    for (const { index, 0: sign } of line.matchAll(marker)) {
      const rest = line.slice(index + sign.length, index + sign.length + 300) || lines[at + 1] || '';
      const place = NO_PLACE.test(rest) ? null : asVenue(rest);
      if (place && (VENUE_WORD.test(place) || /\d/.test(place) || place.split(' ').length <= 6)) return place;
    }
  return null;
}

/** "Emmarentia Dam, Johannesburg" */
const BEFORE_A_CITY = new RegExp(`^[^,]{3,}.*,\\s*(?:${SA_CITIES.join('|')})$`, 'i');
const fits = (line: string, mostWords: number) => (asVenue(line)?.split(' ').length ?? Infinity) <= mostWords;

/** Where it is. The title may hold a venue's word and is no venue. */
export function parseVenue(lines: string[], title = '') {
  const others = lines.filter((line) => line !== title);
  return (
    marked(lines, PIN) ??
    marked(lines, MARKER) ??
    asVenue(
      others.find((line) => VENUE_WORD.test(line) && fits(line, 8)) ??
        others.find((line) => STREET.test(line) && asVenue(line)) ??
        others.find((line) => BEFORE_A_CITY.test(asVenue(line) ?? '') && fits(line, 8)) ??
        '',
    )
  );
}

/** Whether a line says nothing but where it is. */
export const isVenueLine = (line: string, venue: string | null) =>
  !!venue && line.includes(venue) && asVenue(line.replace(/^(?:at|@)\s+/i, '')) === venue;
