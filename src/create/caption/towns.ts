import { without } from './text';

const TOWNS = [
  'johannesburg|joburg|jozi|sandton|soweto|midrand|randburg|roodepoort|pretoria|centurion|tshwane',
  'cape town|kaapstad|durban|ethekwini|umhlanga|port elizabeth|gqeberha|bloemfontein|polokwane',
  'nelspruit|mbombela|kimberley|rustenburg|east london|pietermaritzburg|stellenbosch|kempton park',
  'benoni|boksburg|germiston|vereeniging|welkom|george|knysna|ballito|edenvale|krugersdorp',
  'vanderbijlpark|newcastle|witbank|emalahleni',
  'alberton|brakpan|springs|tembisa|potchefstroom|klerksdorp|mahikeng|mafikeng|brits|hartbeespoort|parys|bethlehem',
  'harrismith|clarens|upington|makhanda|grahamstown|mthatha|komani|queenstown|jeffreys bay|plettenberg bay|mossel bay',
  'oudtshoorn|paarl|franschhoek|somerset west|worcester|hermanus|langebaan|richards bay|empangeni|ladysmith',
  'port shepstone|margate|white river|hazyview|secunda|middelburg|ermelo|thohoyandou|tzaneen|mokopane|bela-bela',
].flatMap((names) => names.split('|'));
export const TOWN = `(?:${TOWNS.join('|')})`;

/** Suburbs, townships and provinces: "Kitcheners, Braamfontein" is a place. */
export const AREA = `(?:${[
  'braamfontein|braam|maboneng|newtown|melville|rosebank|parkhurst|greenside|norwood|linden|illovo|craighall|parkview',
  'emmarentia|melrose|houghton|kramerville|wynberg|alexandra|alex|fourways|bryanston|sunninghill|rivonia|lonehill|hyde park',
  'northcliff|parkwood|parktown|auckland park|kensington|bez valley|fairland|honeydew|muldersdrift|milpark|jeppestown|yeoville|hillbrow|orlando|meadowlands|diepkloof|dobsonville',
  'tembisa|katlehong|vosloorus|thokoza|daveyton|kwa-?thema|lenasia|eldorado park|sebokeng|evaton|alberton|bedfordview',
  'hatfield|brooklyn|menlyn|menlopark|arcadia|sunnyside|mamelodi|atteridgeville|soshanguve|hammanskraal|irene|hartbeespoort',
  'woodstock|observatory|obs|salt river|gardens|sea point|green point|camps bay|de waterkant|bo-kaap|district six',
  'newlands|claremont|rondebosch|kenilworth|muizenberg|kalk bay|fish hoek|constantia|hout bay|milnerton|table view|bellville',
  'goodwood|athlone|tokai|noordhoek|durbanville|brackenfell|kraaifontein|mitchells plain|khayelitsha|gugulethu|langa|nyanga|somerset west|strand|blouberg',
  'glenwood|morningside|berea|umlazi|kwa-?mashu|inanda|phoenix|chatsworth|pinetown|westville|hillcrest|amanzimtoti',
  'free state|gauteng|kzn|kwazulu[- ]natal|limpopo|mpumalanga|north west|(?:western|eastern|northern) cape',
  'mdantsane|new brighton|kwazakhele|walmer|summerstrand|mangaung|botshabelo|ekurhuleni',
].join('|')})`;

export const STREET = '(?:street|str|st|road|rd|avenue|ave|drive|dr|lane|blvd|boulevard|straat|weg|laan)';

/** Towns whose name is a common word or a first name. */
const ALSO_WORDS = ['welkom', 'george', 'springs'];

/** "53 Rustenburg Road" and "St George's" may lie in any town. */
const STREET_NAMES = new RegExp(`\\b[a-z]+ ${STREET}\\b|\\bst\\.? george\\b`, 'g');

/** "eSoweto" and "Durbanville" name a town, "Sho Madjozi" doesn't. */
const CITIES = TOWNS.map((name) => ({
  name,
  named: new RegExp(`\\be?${name}(?:ville)?\\b`),
  meant: new RegExp(
    ALSO_WORDS.includes(name) ? `(?:^|\\bin |\\bte |, )${name}\\b` : `\\be?${name}(?:ville)?\\b`,
  ),
}));

/** The town that the venue names, else one that the text names. */
export function parseCity(text: string, venue = '') {
  const [place, all] = [venue, text].map((part) => without(part.toLowerCase(), STREET_NAMES));
  const { name: city } =
    CITIES.find(({ named }) => named.test(place)) ?? CITIES.find(({ meant }) => meant.test(all)) ?? {};
  if (!city) return null;
  return city === 'joburg' || city === 'jozi'
    ? 'Johannesburg'
    : city.replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
}
