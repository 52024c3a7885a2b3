import { blankOut } from './text';

const TOWN_NAMES = [
  'johannesburg|joburg|jozi|sandton|soweto|midrand|randburg|roodepoort|pretoria|centurion|tshwane',
  'cape town|kaapstad|durbanville|durban|ethekwini|umhlanga|port elizabeth|gqeberha|bloemfontein|polokwane',
  'nelspruit|mbombela|kimberley|rustenburg|east london|pietermaritzburg|stellenbosch|kempton park',
  'benoni|boksburg|germiston|vereeniging|welkom|george|knysna|ballito|edenvale|krugersdorp',
  'vanderbijlpark|newcastle|witbank|emalahleni',
  'alberton|brakpan|springs|tembisa|potchefstroom|klerksdorp|mahikeng|mafikeng|brits|hartbeespoort|parys|bethlehem',
  'harrismith|clarens|upington|makhanda|grahamstown|mthatha|komani|queenstown|jeffreys bay|plettenberg bay|mossel bay',
  'oudtshoorn|paarl|franschhoek|somerset west|worcester|hermanus|langebaan|richards bay|empangeni|ladysmith',
  'port shepstone|margate|white river|hazyview|secunda|middelburg|ermelo|thohoyandou|tzaneen|mokopane|bela-bela',
  'prince albert|prins albert|de aar|parys|nongoma|mtubatuba|umkomaas|park rynie|pennington|salt rock|amersfoort',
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
    'northcliff|parktown|auckland park|bez valley|fairland|honeydew|milpark|jeppestown|jeppe|yeoville|hillbrow',
    'lenasia|eldorado park|doornfontein|brixton|westdene|killarney|saxonwold|dunkeld|bramley|marlboro|ferndale',
    'northriding|north riding|douglasdale|cosmo city|diepsloot|ennerdale|orange farm|selby|city deep|troyeville',
    'lorentzville|new doornfontein|parktown north|forest town|marshalltown|linksfield|cyrildene|athol+|wendywood|kelvin',
    'buccleuch|weltevreden park|bassonia|mondeor|turffontein|rosettenville|bertrams|blairgowrie|randpark|cresta',
    'victory park|sophiatown|riverlea|westbury|rossmore|glenvista|kibler park|northgate|westcliff|gresswold',
  ].join('|'),
  Soweto:
    'orlando(?: (?:east|west))?|meadowlands|diepkloof|dobsonville|protea glen|pimville|zola|jabulani|mofolo|vilakazi|kliptown|naledi|chiawelo|dube village',
  Pretoria: [
    'hatfield|menlyn|menlopark|menlo park|arcadia|sunnyside|mamelodi|atteridgeville|soshanguve|hammanskraal|irene',
    'lynnwood|silver lakes|faerie glen|moot|ga-?rankuwa|mabopane|montana|garsfontein|waterkloof|hazelwood|silverton|waverley',
    'groenkloof|queenswood|villieria|wonderboom|sinoville|akasia|laudium|eersterust|mooikloof|moreleta',
  ].join('|'),
  'Cape Town': [
    'woodstock|observatory|obs|salt river|sea ?point|green point|camps bay|de waterkant|bo-kaap|district six',
    'rondebosch|kenilworth|muizenberg|kalk bay|fish hoek|constantia|hout bay|milnerton|table view|bellville|goodwood|athlone',
    "tokai|noordhoek|brackenfell|kraaifontein|mitchell['’]?s plain|khayelitsha|gugulethu|langa|nyanga|blouberg(?:strand)?",
    "oranjezicht|tamboerskloof|vredehoek|zonnebloem|fresnaye|bantry bay|clifton|simon['’]?s town|kommetjie|scarborough|llandudno",
    'century city|paarden eiland|maitland|pinelands|philippi|delft|parow|elsies river|grassy park|steenberg|wetton',
    'mowbray|gatesville|rylands|plumstead|diep river|bergvliet|strandfontein|masiphumelele|kuils river|bonteheuwel',
    'manenberg|hanover park|lansdowne|ottery|tyger ?valley|plattekloof|edgemead|mouille point|harfield|higgovale',
  ].join('|'),
  Durban: [
    'glenwood|umlazi|kwa-?mashu|inanda|phoenix|chatsworth|pinetown|westville|hillcrest|amanzimtoti',
    'la lucia|durban north|florida road|ntuzuma|clermont|kloof|isipingo|lamontville|musgrave|umbilo|bluff|verulam|tongaat',
    'reservoir hills|cato manor|mayville|montclair|wentworth|merebank|gillitts|hammarsdale|mount edgecombe|umdloti',
  ].join('|'),
  'East London': 'mdantsane|nahoon|gonubie|beacon bay|vincent',
  Gqeberha: 'new brighton|kwazakhele|summerstrand|humewood|zwide|motherwell|richmond hill',
  Bloemfontein: 'mangaung|botshabelo',
};

/** Well-known venues. Flyers name them without the town. */
const LANDMARKS_BY_TOWN: Record<string, string> = {
  Johannesburg: [
    'zoo lake|gold reef city|montecasino|ellis park|wanderers|nasrec|constitution hill|44 stanley|wits|arts on main|uj',
    '(?:ticketpro|coca-cola) dome|mary fitzgerald square|market theatre|joburg theatre|victoria yards|keyes art mile',
  ].join('|'),
  Soweto: 'fnb stadium|soccer city|soweto theatre|walter sisulu square|thokoza park',
  Pretoria:
    'loftus(?: versfeld)?|sun ?bet arena|atterbury (?:teater|theatre)|union buildings|freedom park|voortrekker monument|tuks',
  'Kempton Park': 'emperors palace',
  Boksburg: 'carnival city',
  Krugersdorp: 'cradle of humankind|maropeng',
  'Cape Town': [
    'kirstenbosch|v ?& ?a waterfront|grand ?west|artscape|baxter|dhl stadium|signal hill|table mountain|old biscuit mill',
    "company['’]?s gardens?|two oceans aquarium|zeitz|cticc|uct|(?:lower )?cable station|lion['’]s head",
  ].join('|'),
  Durban: 'moses mabhida|kingsmead|kings park|suncoast|ushaka|blue lagoon|ukzn|maydon wharf',
  Stellenbosch: 'coetzenburg|spier|danie craven',
  Bloemfontein: 'toyota stadium|free state stadium',
  Gqeberha: 'nelson mandela bay stadium|boardwalk',
  Polokwane: 'peter mokaba',
};
const LANDMARK_PATTERN = `(?:${Object.values(LANDMARKS_BY_TOWN).join('|')})`;
/** Matches "Moyo Zoo Lake" and "The Lawns, Kirstenbosch". */
export const LANDMARK = new RegExp(`\\b${LANDMARK_PATTERN}\\b`, 'i');

/** Includes provinces and suburbs that exist in several towns: "Kitcheners, Braamfontein" is a venue. */
export const AREA_PATTERN = `(?:${[
  ...Object.values(AREAS_BY_TOWN),
  'wynberg|parkwood|kensington|muldersdrift|brooklyn|gardens|newlands|claremont|strand|morningside|berea|walmer',
  'katlehong|vosloorus|thokoza|daveyton|kwa-?thema|sebokeng|evaton|bedfordview|ekurhuleni',
  'jhb|cpt|pta|dbn|free state|gauteng|kzn|kwazulu[- ]natal|limpopo|mpumalanga|north west|(?:western|eastern|northern) cape',
].join('|')})`;

/** Words that end the name of a venue, but not that of an event: "Riverside Hall". */
export const BUILDING_PATTERN =
  '(?<!\\b(?:run(?:ning)?|book|supper|dinner|wine|social|cycling|chess|film|fan|hiking|breakfast|youth|kids|holiday) )club|nightclub|lounge|arena|hall|centre|center|stadium|theatre|theater|bar(?! (?:tab|voucher|special|open|close)s?)|hotel|resort|racecourse|amphitheatre|auditorium|dome|grounds?|venue|palace|hub|warehouse|estate|winery|vineyard|cafe|restaurant';

export const STREET_PATTERN =
  '(?:street|str|st|road|rd|avenue|ave|drive|dr|lane|blvd|boulevard|straat|weg|laan)';

/** Nicknames and districts that are written like a town. */
const TOWN_ALIASES = new Map([
  ['joburg', 'Johannesburg'],
  ['jozi', 'Johannesburg'],
  ['kaapstad', 'Cape Town'],
  ['durbanville', 'Cape Town'],
]);

/** Towns whose name is also a common word or a first name. */
const AMBIGUOUS_TOWNS = ['welkom', 'george', 'springs'];

/** "53 Rustenburg Road" and "St George's" can be in any town. */
const STREET_NAMES = new RegExp(`\\b[a-z]+ ${STREET_PATTERN}\\b|\\bst\\.? george\\b`, 'g');

/** "eSoweto" names a town, "Sho Madjozi" doesn't. */
const TOWN_MATCHERS = TOWN_NAMES.map((name) => ({
  name,
  namePattern: new RegExp(`\\be?${name}\\b`),
  contextPattern: new RegExp(
    AMBIGUOUS_TOWNS.includes(name) ? `(?:^|\\bin |\\bte |, )${name}\\b` : `\\be?${name}\\b`,
  ),
}));

/** Matches abbreviations such as "JHB" in "Zoo Lake, JHB". */
const TOWN_ABBREVIATIONS = {
  Johannesburg: /\bjhb\b/,
  'Cape Town': /\bcpt\b/,
  Pretoria: /\bpta\b/,
  Durban: /\bdbn\b/,
};
/** Match suburbs and landmarks in venue names: "KwaMashu Community Centre", "Kitcheners, Braamfontein". */
const AREA_MATCHERS = [...Object.entries(LANDMARKS_BY_TOWN), ...Object.entries(AREAS_BY_TOWN)].map(
  ([town, places]) => [town, new RegExp(`\\b(?:${places})\\b`)] as const,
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
  return TOWN_ALIASES.get(city) ?? city.replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
}
