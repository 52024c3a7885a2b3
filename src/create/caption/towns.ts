import { blankOut } from './text';

const TOWN_NAMES = [
  'johannesburg|joburg|jozi|sandton|soweto|midrand|randburg|roodepoort|pretoria|centurion|tshwane',
  'cape town|kaapstad|durban|ethekwini|umhlanga|port elizabeth|gqeberha|bloemfontein|polokwane',
  'nelspruit|mbombela|kimberley|rustenburg|east london|pietermaritzburg|stellenbosch|kempton park',
  'benoni|boksburg|germiston|vereeniging|welkom|george|knysna|ballito|edenvale|krugersdorp',
  'vanderbijlpark|newcastle|witbank|emalahleni',
  'alberton|brakpan|springs|tembisa|potchefstroom|klerksdorp|mahikeng|mafikeng|brits|hartbeespoort|parys|bethlehem',
  'harrismith|clarens|upington|makhanda|grahamstown|mthatha|komani|queenstown|jeffreys bay|plettenberg bay|mossel bay',
  'oudtshoorn|paarl|franschhoek|somerset west|worcester|hermanus|langebaan|richards bay|empangeni|ladysmith',
  'port shepstone|margate|white river|hazyview|secunda|middelburg|ermelo|thohoyandou|tzaneen|mokopane|bela-bela',
  'magaliesburg|sun city|dullstroom|riebeek[- ]kasteel|riebeek[- ]west|swellendam|malmesbury|tulbagh|vredenburg|saldanha',
  'beaufort west|graaff-reinet|port alfred|kokstad|vryheid|estcourt|howick|scottburgh|eshowe|ulundi|phalaborwa|barberton',
  'graskop|louis trichardt|musina|modimolle|lephalale|sasolburg|kroonstad|ficksburg|lichtenburg|vryburg|kuruman|randfontein',
  'ixopo|underberg|himeville|bergville|greyton|gansbaai|kleinmond|paternoster|hogsback|cullinan|bronkhorstspruit|thabazimbi',
].flatMap((names) => names.split('|'));
export const TOWN_PATTERN = `(?:${TOWN_NAMES.join('|')})`;

/** Suburbs and townships that exist in only one town. */
const AREAS_BY_TOWN: Record<string, string> = {
  Johannesburg: [
    'braamfontein|braam|maboneng|newtown|melville|rosebank|parkhurst|greenside|norwood|linden|illovo|craighall|parkview',
    'emmarentia|melrose|houghton|kramerville|alexandra|alex|fourways|bryanston|sunninghill|rivonia|lonehill|hyde park',
    'northcliff|parktown|auckland park|bez valley|fairland|honeydew|milpark|jeppestown|yeoville|hillbrow',
    'lenasia|eldorado park',
  ].join('|'),
  Soweto: 'orlando|meadowlands|diepkloof|dobsonville',
  Pretoria:
    'hatfield|menlyn|menlopark|arcadia|sunnyside|mamelodi|atteridgeville|soshanguve|hammanskraal|irene',
  'Cape Town': [
    'woodstock|observatory|obs|salt river|sea ?point|green point|camps bay|de waterkant|bo-kaap|district six',
    'rondebosch|kenilworth|muizenberg|kalk bay|fish hoek|constantia|hout bay|milnerton|table view|bellville|goodwood|athlone',
    'tokai|noordhoek|durbanville|brackenfell|kraaifontein|mitchells plain|khayelitsha|gugulethu|langa|nyanga|blouberg',
  ].join('|'),
  Durban: 'glenwood|umlazi|kwa-?mashu|inanda|phoenix|chatsworth|pinetown|westville|hillcrest|amanzimtoti',
  'East London': 'mdantsane',
  Gqeberha: 'new brighton|kwazakhele|summerstrand',
  Bloemfontein: 'mangaung|botshabelo',
};

/** Includes provinces and suburbs that exist in several towns: "Kitcheners, Braamfontein" is a venue. */
export const AREA_PATTERN = `(?:${[
  ...Object.values(AREAS_BY_TOWN),
  'wynberg|parkwood|kensington|muldersdrift|brooklyn|gardens|newlands|claremont|strand|morningside|berea|walmer',
  'katlehong|vosloorus|thokoza|daveyton|kwa-?thema|sebokeng|evaton|bedfordview|ekurhuleni',
  'jhb|cpt|pta|dbn|free state|gauteng|kzn|kwazulu[- ]natal|limpopo|mpumalanga|north west|(?:western|eastern|northern) cape',
].join('|')})`;

export const STREET_PATTERN =
  '(?:street|str|st|road|rd|avenue|ave|drive|dr|lane|blvd|boulevard|straat|weg|laan)';

/** Towns whose name is also a common word or a first name. */
const AMBIGUOUS_TOWNS = ['welkom', 'george', 'springs'];

/** "53 Rustenburg Road" and "St George's" can be in any town. */
const STREET_NAMES = new RegExp(`\\b[a-z]+ ${STREET_PATTERN}\\b|\\bst\\.? george\\b`, 'g');

/** "eSoweto" and "Durbanville" name a town, "Sho Madjozi" doesn't. */
const TOWN_MATCHERS = TOWN_NAMES.map((name) => ({
  name,
  namePattern: new RegExp(`\\be?${name}(?:ville)?\\b`),
  contextPattern: new RegExp(
    AMBIGUOUS_TOWNS.includes(name) ? `(?:^|\\bin |\\bte |, )${name}\\b` : `\\be?${name}(?:ville)?\\b`,
  ),
}));

/** Matches abbreviations such as "JHB" in "Zoo Lake, JHB". */
const TOWN_ABBREVIATIONS = {
  Johannesburg: /\bjhb\b/,
  'Cape Town': /\bcpt\b/,
  Pretoria: /\bpta\b/,
  Durban: /\bdbn\b/,
};
/** Match suburbs and townships in venue names: "KwaMashu Community Centre", "Kitcheners, Braamfontein". */
const AREA_MATCHERS = Object.entries(AREAS_BY_TOWN).map(
  ([town, areas]) => [town, new RegExp(`\\b(?:${areas})\\b`)] as const,
);
const named = (names: (readonly [town: string, name: RegExp])[], text: string) =>
  names.find(([, name]) => name.test(text))?.[0] ?? null;

/** Returns the town in the venue's name, or else in the text, or else the town of the venue's suburb. */
export function parseCity(text: string, venue = '') {
  const [venueText, fullText] = [venue, text].map((part) => blankOut(part.toLowerCase(), STREET_NAMES));
  const { name: city } =
    TOWN_MATCHERS.find(({ namePattern }) => namePattern.test(venueText)) ??
    TOWN_MATCHERS.find(({ contextPattern }) => contextPattern.test(fullText)) ??
    {};
  if (!city)
    return (
      named(Object.entries(TOWN_ABBREVIATIONS), `${venueText} ${fullText}`) ?? named(AREA_MATCHERS, venueText)
    );
  return city === 'joburg' || city === 'jozi'
    ? 'Johannesburg'
    : city.replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
}
