/*
 * Works out the South African town of an event from its text and venue name, and exports pattern
 * strings for towns, areas, landmarks, buildings and streets that other code builds into larger
 * expressions. The same name lists serve both purposes: joined into one alternation they answer
 * whether a place is named, and compiled separately they tell which town it belongs to. parseCity
 * tries the venue before the text, and falls back to weaker hints such as abbreviations and
 * suburbs when no town is named. The expressions it searches with are built once at load and
 * expect lowercase input.
 */
import { blankOut } from './text';

/**
 * Every line is split at "|" and each piece becomes an expression of its own, so an entry may use
 * "[- ]" or "?" but no group with "|" inside, which the split would cut in half. The area and
 * landmark lists below aren't split and may contain such groups. Names must be lowercase, because
 * parseCity lowercases its input and the expressions made from them have no "i" flag.
 */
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
  "sutherland|belfast|muldersdrift|ndwedwe|stanger|kwadukuza|tongaat|hluhluwe|st lucia|jozini|pongola|piet retief|volksrust|standerton|bethal|delmas|nigel|heidelberg|meyerton|carletonville|zeerust|groblersdal|giyani|malelane|komatipoort|sabie|lydenburg|colesberg|cradock|somerset east|bathurst|kenton-on-sea|port st johns|coffee bay|butterworth|idutywa|bhisho|king william['’]?s town|qonce|stutterheim|aliwal north|wilderness|sedgefield|robertson|montagu|barrydale|ceres|wellington|darling|yzerfontein|velddrif|clanwilliam|citrusdal|springbok|calvinia|nieuwoudtville|kempton|mooi river|umzimkhulu|bapsfontein|genadendal|kariega|uitenhage|despatch|hilton|stilfontein|orkney|elgin|grabouw|ixopo|underberg|himeville|bergville|greyton|gansbaai|kleinmond|paternoster|hogsback|cullinan|bronkhorstspruit|thabazimbi",
  'bultfontein|brandfort|theunissen|odendaalsrus|bothaville|viljoenskroon|heilbron|senekal|winburg',
  'philippolis|bethulie|ladybrand|thaba nchu|qwaqwa|phuthaditjhaba|wakkerstroom|greytown|nottingham road',
  'lidgetton|hibberdene|southbroom|ramsgate|port edward|uvongo|shelly beach|umzinto|umhlali|zinkwazi',
  'mandeni|mtunzini|melmoth|barkly east|matatiele|lusikisiki|bizana|fort beaufort|willowmore|uniondale',
  'jansenville|burgersdorp|lady grey|hopetown|prieska|carnarvon|victoria west|fraserburg|laingsburg',
  'matjiesfontein|ladismith|calitzdorp|de rust|stilbaai|still bay|riversdale|albertinia|bredasdorp',
  "struisbaai|arniston|villiersdorp|betty['’]?s bay|pringle bay|mcgregor|bonnievale|de doorns",
  "touws river|rawsonville|wolseley|porterville|piketberg|moorreesburg|lambert['’]?s bay|elands bay",
  'st helena bay|vanrhynsdorp|vredendal|port nolloth|pofadder|kakamas|keimoes|kathu|postmasburg',
  'delareyville|schweizer-reneke|wolmaransstad|ventersdorp|swartruggens|groot marico|vaalwater',
  'burgersfort|hoedspruit|acornhoek|bushbuckridge|kaapsehoop|machadodorp|siyabuswa|marble hall|vosloorus',
  'katlehong|daveyton|kwa-?thema|sebokeng|evaton|bedfordview|duduza|tsakane|ngcobo|engcobo|cofimvaba|tsolo|qumbu',
  'simondium|riviersonderend|nieu[- ]bethesda|rosendal|frankfort|reitz|dundee|paulpietersburg|dordrecht|maclear|flagstaff|garies|jagersfontein|trompsburg|smithfield|rouxville|nquthu|stellies|potch|maritzburg|bloem|egoli|pitori|somerset-wes|oos-londen',
].flatMap((names) => names.split('|'));
/**
 * The group keeps the alternatives together when the string is put into a longer expression;
 * without it, the first and last "|" would cut the surrounding expression apart. It contains no
 * word boundaries and no case flag, so whoever embeds it has to add both.
 */
export const TOWN_PATTERN = `(?:${TOWN_NAMES.join('|')})`;

/** Suburbs and townships that exist in only one town. */
const AREAS_BY_TOWN: Record<string, string> = {
  Johannesburg: [
    'glenhazel|highlands north|orchards|birdhaven|darrenwood|kya sand|dainfern|broadacres|paulshof|woodmead|bruma|modderfontein',
    'fordsburg|mayfair|melrose arch|booysens|ormonde|robertsham|southgate|crown mines|cottesloe|sandringham',
    'braamfontein|braam|maboneng|newtown|melville|rosebank|parkhurst|greenside|norwood|linden|illovo|craighall|parkview',
    'emmarentia|melrose|houghton|kramerville|alexandra|alex|fourways|bryanston|sunninghill|rivonia|lonehill|hyde park',
    'northcliff|parktown|auckland park|bez valley|fairland|honeydew|milpark|jeppestown|jeppe|yeoville|hillbrow',
    'lenasia|eldorado park|doornfontein|brixton|westdene|killarney|saxonwold|dunkeld|bramley|marlboro|ferndale',
    'northriding|north riding|douglasdale|cosmo city|diepsloot|ennerdale|orange farm|selby|city deep|troyeville',
    'lorentzville|new doornfontein|parktown north|forest town|marshalltown|linksfield|cyrildene|athol+|wendywood|kelvin',
    'buccleuch|weltevreden park|bassonia|mondeor|turffontein|rosettenville|bertrams|blairgowrie|randpark|cresta',
    'victory park|sophiatown|riverlea|westbury|industria|lanseria|rossmore|glenvista|kibler park|northgate|westcliff|gresswold',
  ].join('|'),
  Soweto:
    'orlando(?: (?:east|west))?|meadowlands|diepkloof|dobsonville|protea glen|pimville|zola|jabulani|mofolo|vilakazi|kliptown|naledi|rockville|moroka|jabavu|phefeni|tladi|moletsane|mapetla|senaoane|emdeni|noordgesig|chiawelo|dube village',
  Pretoria: [
    'wapadrand|equestria|meyerspark|gezina|capital park|danville|lotus gardens|nellmapius|saulsville|winterveldt|die wilgers',
    'hatfield|menlyn|menlopark|menlo park|arcadia|sunnyside|mamelodi|atteridgeville|soshanguve|hammanskraal|irene',
    'lynnwood|silver lakes|faerie glen|moot|ga-?rankuwa|mabopane|montana|garsfontein|waterkloof|hazelwood|silverton|waverley',
    'groenkloof|queenswood|villieria|wonderboom|sinoville|akasia|laudium|eersterust|mooikloof|moreleta',
  ].join('|'),
  'Cape Town': [
    "heideveld|lavender hill|ocean view|bothasig|monte vista|thornton|melkbosstrand|atlantis|mamre|parklands|gordon['’]?s bay",
    'woodstock|observatory|obs|salt river|sea ?point|green point|camps bay|de waterkant|bo-kaap|district six',
    'rondebosch|kenilworth|muizenberg|kalk bay|fish hoek|constantia|hout bay|milnerton|table view|bellville|goodwood|athlone',
    "tokai|noordhoek|brackenfell|kraaifontein|mitchell['’]?s plain|khayelitsha|gugulethu|langa|nyanga|blouberg(?:strand)?",
    "oranjezicht|tamboerskloof|vredehoek|zonnebloem|fresnaye|bantry bay|clifton|simon['’]?s town|kommetjie|scarborough|llandudno",
    'century city|paarden eiland|maitland|pinelands|philippi|delft|parow|elsies river|grassy park|steenberg|wetton',
    'mowbray|gatesville|rylands|plumstead|diep river|bergvliet|strandfontein|masiphumelele|kuils river|bonteheuwel',
    'manenberg|hanover park|lansdowne|ottery|tyger ?valley|eerste ?rivi?er|blue downs|mfuleni|plattekloof|edgemead|mouille point|harfield|higgovale|ndabeni|epping|groenpunt|seepunt|houtbaai|schotsche kloof',
  ].join('|'),
  Durban: [
    "greyville|overport|sydenham|kwadabeka|queensburgh|shallcross|waterfall|assagay|botha['’]?s hill",
    'glenwood|umlazi|kwa-?mashu|inanda|phoenix|chatsworth|pinetown|westville|hillcrest|amanzimtoti',
    'la lucia|durban north|florida road|ntuzuma|clermont|(?<!(?:schotsche|toits) )kloof|isipingo|lamontville|musgrave|umbilo|bluff|verulam|tongaat',
    'reservoir hills|cato manor|mayville|montclair|wentworth|merebank|gillitts|hammarsdale|mount edgecombe|umdloti',
  ].join('|'),
  'East London': 'mdantsane|quigney|southernwood|duncan village|amalinda|nahoon|gonubie|beacon bay|vincent',
  Gqeberha:
    'new brighton|kwazakhele|summerstrand|newton park|korsten|gelvandale|bethelsdorp|mill park|humewood|zwide|motherwell|richmond hill',
  Bloemfontein: 'mangaung|langenhovenpark|universitas|heidedal|botshabelo',
  Centurion: 'eldoraigne|rooihuiskraal|lyttelton|wierda park|midstream|olievenhoutbosch',
  Midrand: 'kyalami|vorna valley|noordwyk|halfway house',
  Roodepoort: 'wilgeheuwel|ruimsig|strubensvallei|helderkruin|little falls',
  'Kempton Park': 'birch acres|norkem park|bonaero park|glen marais',
  Benoni: 'northmead|rynfield|farrarmere',
  Boksburg: 'beyers park|sunward park|parkrand',
  Pietermaritzburg: 'scottsville|northdale|imbali|edendale|hayfields|chase valley',
  Polokwane: 'seshego|bendor|flora park',
  Stellenbosch: 'kayamandi|idas valley|cloetesville|techno park',
  Kimberley: 'galeshewe',
  Vereeniging: 'sharpeville',
  Rustenburg: 'phokeng|tlhabane',
  Mahikeng: 'mmabatho',
  Welkom: 'thabong',
  George: 'thembalethu|pacaltsdorp',
};

/** Well-known venues. Flyers name them without the town. */
const LANDMARKS_BY_TOWN: Record<string, string> = {
  Johannesburg: [
    'zoo lake|gold reef city|montecasino|ellis park|wanderers|nasrec|constitution hill|44 stanley|wits|arts on main|uj|marks park|delta (?:park|environmental)',
    '(?:ticketpro|coca-cola) dome|mary fitzgerald square|market theatre|joburg theatre|victoria yards|keyes art mile',
  ].join('|'),
  Soweto: 'fnb stadium|soccer city|soweto theatre|walter sisulu square|thokoza park',
  Pretoria:
    'loftus(?: versfeld)?|sun ?bet arena|atterbury (?:teater|theatre)|union buildings|freedom park|voortrekker monument|tuks',
  'Kempton Park': 'emperors palace',
  Boksburg: 'carnival city',
  Krugersdorp: 'cradle of humankind|maropeng',
  'Cape Town': [
    'kirstenbosch|v ?& ?a(?: waterfront)?|grand ?west|canal walk|artscape|baxter|dhl stadium|signal hill|table mountain|old biscuit mill',
    "company['’]?s gardens?|two oceans aquarium|zeitz|cape point|cticc|uct|(?:lower )?cable station|lion['’]s head",
  ].join('|'),
  Durban: 'moses mabhida|kingsmead|kings park|suncoast|ushaka|blue lagoon|ukzn|maydon wharf|durban icc',
  Stellenbosch: 'coetzenburg|spier|danie craven',
  Bloemfontein: 'toyota stadium|free state stadium',
  Gqeberha: 'nelson mandela bay stadium|boardwalk',
  Polokwane: 'peter mokaba',
};
/**
 * Drops the towns and keeps just the place names, for code that asks whether a landmark is
 * mentioned and not where it is. The group makes the "\\b" on either side in LANDMARK apply to
 * each name; ungrouped, they would bind to the first and the last name alone, and "uj" would match
 * inside other words.
 */
export const LANDMARK_PATTERN = `(?:${Object.values(LANDMARKS_BY_TOWN).join('|')})`;
/** Matches "Moyo Zoo Lake" and "The Lawns, Kirstenbosch". */
export const LANDMARK = new RegExp(`\\b${LANDMARK_PATTERN}\\b`, 'i');

/** Includes provinces and suburbs that exist in several towns: "Kitcheners, Braamfontein" is a venue. */
export const AREA_PATTERN = `(?:${[
  ...Object.values(AREAS_BY_TOWN),
  'wynberg|parkwood|kensington|brooklyn|gardens|newlands|claremont|strand|morningside|berea|walmer',
  'katlehong|vosloorus|thokoza|daveyton|kwa-?thema|sebokeng|evaton|bedfordview|ekurhuleni',
  'jhb|cpt|pta|dbn|free state|gauteng|kzn|kwazulu[- ]natal|limpopo|mpumalanga|north west|(?:western|eastern|northern) cape',
].join('|')})`;

/** Words that end the name of a venue, but not that of an event: "Riverside Hall". */
export const BUILDING_PATTERN =
  '(?<!\\b(?:run(?:ning)?|cycle|drama|surf|hockey|bridge|car|swim|athletics|harriers|polo|debating|diving|swimming|bike|biker|press|boxing|angling|book|supper|dinner|wine|social|cycling|chess|film|fan|hiking|breakfast|youth|kids|holiday) )club|nightclub|lounge|arena|hall|centre|center|stadium|theatre|theater|bar(?! (?:tab|voucher|special|open|close)s?)|hotel|resort|racecourse|amphitheatre|auditorium|dome|grounds?|venue|palace|hub|warehouse|estate|winery|vineyard|cafe|restaurant';

/**
 * Short forms such as "st" and "dr" are also the start of ordinary words, so an expression using
 * this needs "\\b" after it: with the boundary, "st" doesn't match in "strand". STREET_NAMES and
 * the address patterns also require a space in front, so joined names such as "Kerkstraat" need an
 * alternative of their own.
 */
export const STREET_PATTERN =
  '(?:street|str|st|road|rd|avenue|ave|drive|dr|lane|blvd|boulevard|crescent|cres|highway|singel|straat|weg|laan)';

/** Nicknames and districts that are written like a town. */
const TOWN_ALIASES = new Map([
  ['joburg', 'Johannesburg'],
  ['jozi', 'Johannesburg'],
  ['kaapstad', 'Cape Town'],
  ['tshwane', 'Pretoria'],
  ['kempton', 'Kempton Park'],
  ['ethekwini', 'Durban'],
  ['stellies', 'Stellenbosch'],
  ['potch', 'Potchefstroom'],
  ['maritzburg', 'Pietermaritzburg'],
  ['bloem', 'Bloemfontein'],
  ['egoli', 'Johannesburg'],
  ['somerset-wes', 'Somerset West'],
  ['oos-londen', 'East London'],
  ['pitori', 'Pretoria'],
  ['durbanville', 'Cape Town'],
]);

/** Towns whose name is also a common word or a first name. */
const AMBIGUOUS_TOWNS =
  'welkom george springs springbok belfast darling wellington ceres robertson wilderness nigel bethal'.split(
    ' ',
  );

/** "53 Rustenburg Road" and "St George's" can be in any town. */
const STREET_NAMES = new RegExp(
  `\\b(?!vilakazi|florida)(?:[a-z]+ ){1,3}${STREET_PATTERN}\\b|\\bst\\.? george\\b`,
  'g',
);

/** "eSoweto" names a town, "Sho Madjozi" doesn't. */
const TOWNS_IN_VENUES = TOWN_NAMES.map((name) => new RegExp(`\\be?(${name})\\b`));
/**
 * Running text needs more evidence than a venue name. An ambiguous town counts only at the very
 * start of the text or after "in ", "te " or ", ": "live in george" gives George, but "with
 * george" gives nothing. Other towns reuse the venue expression at the same index, so both arrays
 * must keep the order of TOWN_NAMES. An ambiguous name must be spelled exactly as in TOWN_NAMES,
 * or the includes check misses it.
 */
const TOWNS_IN_TEXTS = TOWN_NAMES.map((name, index) =>
  AMBIGUOUS_TOWNS.includes(name) ? new RegExp(`(?:^|\\bin |\\bte |, )(${name})\\b`) : TOWNS_IN_VENUES[index],
);
/**
 * The order of the patterns decides, not the position in the text: "from cape town to pretoria"
 * gives "pretoria", because that name comes earlier in TOWN_NAMES. The expressions are shared
 * between calls and must not get a "g" flag, since exec would then continue from the previous
 * match and miss names.
 */
const findTown = (patterns: RegExp[], text: string) => {
  for (const pattern of patterns) {
    // Group 1 holds the name without what precedes it, so "esoweto" gives "soweto" and "in george"
    // gives "george". Both kinds of town expression have to keep the name in that group.
    const town = pattern.exec(text)?.[1];
    if (town) return town;
  }
  // Lets the "??" chains in parseCity move on to the next source.
  return undefined;
};

/** Matches abbreviations such as "JHB" in "Zoo Lake, JHB". */
const TOWN_ABBREVIATIONS = {
  Johannesburg: /\bjhb\b/,
  'Cape Town': /\bcpt\b|, ct\b/,
  Pretoria: /\bpta\b/,
  Durban: /\bdbn\b/,
  Pietermaritzburg: /\bpmb\b/,
  Bloemfontein: /\bbfn\b/,
  Gqeberha: /, pe\b/,
};
/** Match suburbs and landmarks in venue names: "KwaMashu Community Centre", "Kitcheners, Braamfontein". */
const toMatchers = (placesByTown: Record<string, string>) =>
  Object.entries(placesByTown).map(([town, places]) => [town, new RegExp(`\\b(?:${places})\\b`)] as const);
/**
 * Kept apart from the suburbs because parseCity accepts a landmark anywhere in the venue name, but
 * a suburb at first only after a comma.
 */
const LANDMARK_MATCHERS = toMatchers(LANDMARKS_BY_TOWN);
/**
 * Landmarks come first, so they win over a suburb in the same text. For "Main Stage, Baxter,
 * Rosebank" the part after the first comma gives Cape Town through "baxter"; with the suburbs
 * first, "rosebank" would give Johannesburg. A town can occur twice in this list, which is
 * harmless as the search stops at the first match.
 */
const AREA_MATCHERS = [...LANDMARK_MATCHERS, ...toMatchers(AREAS_BY_TOWN)];
/**
 * Returns the key of the first entry that matches, already in its display spelling, so these
 * results skip the aliases and capitalisation at the end of parseCity. An empty text matches no
 * entry and gives null.
 */
const named = (names: (readonly [town: string, name: RegExp])[], text: string) =>
  names.find(([, name]) => name.test(text))?.[0] ?? null;

/**
 * Returns the town in the venue's name or the town of its suburb, or else the town or suburb in the text.
 * Suburbs of one word are also first names: "Alex turns 30".
 */
export function parseCity(text: string, venue = '') {
  // Lowercasing has to come before the street names are handled and before any lookup, as
  // STREET_NAMES and the town, suburb and landmark expressions contain only lowercase letters.
  // STREET_NAMES doesn't match "8 florida road" or "8 vilakazi street", because those two streets
  // are listed as areas and identify Durban and Soweto. Without a venue, the empty default finds
  // nothing and the text decides.
  const [venueText, fullText] = [venue, text].map((part) => blankOut(part.toLowerCase(), STREET_NAMES));
  // "Knysna Elephant Park, Plettenberg Bay" is in Plettenberg Bay.
  const venueTown =
    findTown(TOWNS_IN_VENUES, venueText.split(',').at(-1)!) ?? findTown(TOWNS_IN_VENUES, venueText);
  // "Soweto Voices" don't sing in Soweto if the venue is "Linder Auditorium, Parktown".
  const venueArea = named(AREA_MATCHERS, venueText.split(',').slice(1).join(','));
  // A suburb after the first comma is read as an address and settles the town before the text is
  // searched. It also precedes the landmark check: "Wanderers Club, Clifton" gives Cape Town,
  // although "wanderers" belongs to Johannesburg. A town named in the venue itself still wins.
  if (!venueTown && venueArea) return venueArea;
  // Unlike suburbs, landmarks count in the first part of the venue too, so "Moyo Zoo Lake" gives
  // Johannesburg even if the text mentions Pretoria.
  const landmarkTown = named(LANDMARK_MATCHERS, venueText);
  if (!venueTown && landmarkTown) return landmarkTown;
  // The text is searched only if the venue names no town. The result is still lowercase and
  // spelled as it was written, which the alias lookup at the end relies on.
  const city = venueTown ?? findTown(TOWNS_IN_TEXTS, fullText);
  // Weaker hints, strongest first. A suburb in the first part of the venue waits until here
  // because it may be just a name: "Clifton Hall" gives Durban if the text says "in Durban", and
  // Cape Town otherwise. Suburbs and landmarks in the text count only if the match contains a
  // space: in "Alex plays in Hout Bay", "alex" is passed over and "hout bay" gives Cape Town. If
  // nothing matches, the result is null.
  if (!city)
    return (
      named(Object.entries(TOWN_ABBREVIATIONS), venueText) ??
      named(AREA_MATCHERS, venueText) ??
      named(Object.entries(TOWN_ABBREVIATIONS), fullText) ??
      (/, (?:gardens|newlands|claremont)$/.test(venueText.trim()) ? 'Cape Town' : null) ??
      AREA_MATCHERS.find(([, areas]) => areas.exec(fullText)?.[0].includes(' '))?.[0] ??
      null
    );
  // Alias keys are compared with the lowercase match, so "jozi" becomes "Johannesburg". Other
  // names get a capital at each word start, including after a hyphen: "bela-bela" becomes
  // "Bela-Bela". The lookbehind skips the letter after an apostrophe, which would otherwise turn
  // "lambert's bay" into "Lambert'S Bay".
  return TOWN_ALIASES.get(city) ?? city.replace(/(?<!['’])\b[a-z]/g, (letter) => letter.toUpperCase());
}
