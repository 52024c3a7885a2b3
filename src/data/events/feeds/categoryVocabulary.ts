/*
 * Builds the flat list of categories once, when the module loads, by joining the groups and keys
 * of `CATEGORY_GROUP_KEYS` with the colours, icons and labels in the tables below. Keys are
 * written as strings separated by spaces and split here, which keeps the tables compact. A
 * category takes its colour from its group, while its icon and label may come from a table of
 * exceptions. The lookup map, the search and the label function all read this one list, so a key
 * that is missing from `CATEGORY_GROUP_KEYS` stays unknown to them, even if it has an icon, a
 * label or synonyms here.
 */
import { matchesName, normalizeName } from '../../../core/text/matchesName';
import { CARD_LABELS } from './cardLabels';
import { CATEGORY_GROUP_KEYS } from './categoryFilters';

/**
 * One entry of `ALL_CATEGORIES`. The records are built once and shared by the list, the map and
 * the search results, so a change to one of them would show everywhere.
 */
export interface Category {
  /**
   * Identifier that joins the tables of this file. It can't contain a space, because the key lists
   * are split at spaces. Underscores become spaces in a derived label.
   */
  key: string;
  /**
   * Text for the user, from `CATEGORY_LABELS` or else derived from the key. The search compares it
   * in small letters.
   */
  label: string;
  /**
   * Hex value from `CATEGORY_PALETTE`, not the colour's name. It is the same for the whole group.
   */
  color: string;
  /** Name in the material icon set. */
  icon: string;
  /**
   * Name of the group as in `CATEGORY_GROUPS`. `searchCategories` also matches it, so the name of
   * a group finds its members.
   */
  group: string;
}

/**
 * `as const` keeps the names as literal types, so `GROUP_STYLES` accepts only colours that exist
 * here and a misspelt one fails the type check. Several groups may share a colour, so it doesn't
 * identify a group.
 */
export const CATEGORY_PALETTE = {
  purple: '#8b5cf6',
  violet: '#7c3aed',
  indigo: '#6366f1',
  blue: '#3b82f6',
  sky: '#0ea5e9',
  cyan: '#06b6d4',
  teal: '#0d9488',
  green: '#10b981',
  lime: '#84cc16',
  yellow: '#f59e0b',
  amber: '#d97706',
  orange: '#f97316',
  red: '#ef4444',
  rose: '#f43f5e',
  pink: '#ec4899',
  fuchsia: '#d946ef',
  slate: '#64748b',
  stone: '#78716c',
} as const;

/** Colour and icon of each group, in the order of `CATEGORY_GROUP_KEYS`. */
const GROUP_STYLES: [color: keyof typeof CATEGORY_PALETTE, icon: string][] = [
  ['purple', 'music'],
  ['pink', 'dance-ballroom'],
  ['green', 'trophy'],
  ['green', 'arm-flex'],
  ['orange', 'noodles'],
  ['fuchsia', 'palette'],
  ['fuchsia', 'hanger'],
  ['blue', 'laptop'],
  ['indigo', 'briefcase'],
  ['sky', 'bookshelf'],
  ['sky', 'airplane'],
  ['purple', 'gamepad-variant'],
  ['pink', 'account-group'],
  ['yellow', 'account-group'],
  ['violet', 'hands-pray'],
  ['indigo', 'vote'],
  ['teal', 'hospital-building'],
  ['sky', 'microscope'],
  ['indigo', 'laptop'],
  ['violet', 'weather-night'],
  ['orange', 'cart'],
  ['slate', 'car'],
  ['stone', 'book-open-variant'],
  ['teal', 'target'],
];

/** Icons of single categories. All others use their group's icon. */
const CATEGORY_ICONS: [icon: string, keys: string][] = [
  [
    'microphone-variant',
    'gospel choir soul neosoul rap hiphop karaoke open_mic acapella karaoke_bar standup comedy_night spoken_word',
  ],
  ['saxophone', 'jazz blues jazz_bar'],
  ['violin', 'classical opera orchestral celtic'],
  [
    'headphones',
    'electronic edm house deephouse techhouse afrohouse techno trance psytrance dubstep dnb djset amapiano',
  ],
  ['guitar-acoustic', 'country folk bluegrass americana indie latin'],
  [
    'guitar-electric',
    'alternative punk metal deathmetal blackmetal progmetal nymetal emo postrock liveband concert',
  ],
  ['human-female-dance', 'ballet contemporary afrobeats_dance amapiano_dance gqom_dance dancesocial'],
  ['soccer', 'football'],
  ['basketball', 'basketball'],
  ['tennis', 'tennis badminton squash'],
  ['cricket', 'cricket'],
  ['rugby', 'rugby americanfootball'],
  ['boxing-glove', 'boxing mma kickboxing muaythai'],
  ['karate', 'judo karate taekwondo kungfu bjj capoeira'],
  ['run-fast', 'athletics marathon trailrunning charity_run fun_run triathlon'],
  ['swim', 'swimming pool_party scuba snorkeling'],
  ['bike', 'cycling mountainbike bmx'],
  ['weight-lifter', 'weightlifting powerlifting bodybuilding crossfit hiit'],
  ['hiking', 'hiking rockclimbing bouldering trekkings sunrise_hike night_hike wildflowers'],
  ['skateboard', 'skateboarding board_sports'],
  ['surfing', 'surfing kitesurf windsurfing'],
  ['volleyball', 'volleyball beachvolleyball netball handball'],
  ['golf', 'golf'],
  ['horse-variant', 'equestrian polo horses'],
  ['fish', 'fishing sushi marine'],
  ['chess-knight', 'chess chess_event boardgames'],
  ['yoga', 'yoga hotfyoga hatha vinyasa kundalini ashtanga pilates taichi qigong'],
  ['meditation', 'meditation mindfulness breathwork'],
  ['spa', 'wellness spa massage sauna reiki'],
  ['heart-pulse', 'mentalhealth mental_wellness therapy therapy_group womens_health mens_health'],
  ['silverware-fork-knife', 'restaurant brunch breakfast lunch dinner supper african_food'],
  ['grill', 'braai'],
  ['glass-wine', 'wine_tasting wine_tour'],
  ['glass-mug-variant', 'beer bar_night wine_beer_hobby'],
  ['glass-cocktail', 'cocktails whiskey gin nonalcoholic lounge'],
  ['coffee', 'coffee coffee_cupping tea bubbletea'],
  ['chef-hat', 'cooking baking pastry masterchef kidscooking'],
  ['leaf', 'vegan vegetarian gardening urban_farming composting nature environment climate'],
  ['brush', 'painting drawing mural graffiti calligraphy kidsart'],
  ['camera', 'photography streetphotog portraitphotog film_photog'],
  ['movie-open', 'film cinema documentary shortfilm videography animation movie_night'],
  ['drama-masks', 'theatre musicaltheatre improv comedy drag burlesque'],
  ['bank', 'museum heritage culture history gallery exhibition'],
  ['needle', 'knitting crochet sewing embroidery'],
  ['shoe-sneaker', 'sneakers streetstyle'],
  ['lipstick', 'beauty makeup skincare'],
  ['content-cut', 'haircare barbershop locs naturalhai'],
  ['rocket-launch', 'startup accelerator pitch spacetech entrepreneurship'],
  ['code-tags', 'coding webdev mobiledev hackathon open_source coding_kids devops'],
  ['robot', 'ai robotics'],
  ['bitcoin', 'crypto blockchain web3'],
  ['handshake', 'networking mentoring coaching'],
  ['chart-line', 'finance investment sales fintech'],
  ['home-city', 'realestate housewarming'],
  ['school', 'school university graduation graduation_party'],
  ['translate', 'languages english afrikaans zulu xhosa french arabic mandarin spanish portuguese swahili'],
  ['flask', 'science stem chemistry'],
  ['tent', 'camping glamping backpacking'],
  ['binoculars', 'safaari birdwatching wildlife'],
  ['parachute', 'skydiving bungee paragliding'],
  ['motorbike', 'motorcycle motorbikes'],
  ['cards-playing', 'cardgames poker'],
  ['dice-multiple', 'tabletop game_night'],
  ['puzzle', 'puzzles escape_room'],
  [
    'party-popper',
    'party birthday anniversary rooftop beach_party garden_party house_party rave festival_music club_night',
  ],
  ['ring', 'wedding engagement'],
  ['heart', 'dating speed_dating singles_night'],
  ['flag', 'lgbtq pride'],
  ['hand-heart', 'charity fundraiser volunteering voluntourism food_drive fundraise_health'],
  ['baby-carriage', 'babyshower babies toddlers parenting'],
  ['ferris-wheel', 'carnival funfair'],
  ['cross', 'christianity bible_study crusade easter gospel_praise christmas'],
  ['star-crescent', 'islam eid ramadan'],
  ['star-david', 'judaism hanukkah passover'],
  ['om', 'hinduism diwali navratri'],
  ['tree', 'tree_planting conservation'],
  ['water', 'blood_drive'],
  ['ribbon', 'hiv_aids cancer'],
  ['telescope', 'astronomy stargazing astronomy_hobby'],
  ['paw', 'animals pets dogs cats'],
  ['podcast', 'podcast livestream'],
  ['racing-helmet', 'motorsport karting f1'],
  ['truck', 'trucks offroad'],
  ['wizard-hat', 'magic circus'],
  ['crystal-ball', 'tarot astrology zodiac'],
];

/** Labels that can't be derived from the key. */
const CATEGORY_LABELS: Record<string, string> = {
  ...CARD_LABELS,
  acapella: 'A Cappella',
  hiphop_dance: 'Hip-Hop Dance',
  breakdance: 'Breakdancing',
  twerking: 'Twerk',
  dancesocial: 'Social Dancing',
  mountainbike: 'Mountain Biking',
  scuba: 'Scuba Diving',
  snorkeling: 'Snorkelling',
  kitesurf: 'Kitesurfing',
  bowls: 'Lawn Bowls',
  hatha: 'Hatha Yoga',
  spin: 'Spin Class',
  spa: 'Spa & Relaxation',
  therapy_group: 'Group Therapy',
  restaurant: 'Restaurant Night',
  supper: 'Supper Club',
  braai: 'Braai / BBQ',
  beer: 'Beer & Brewing',
  cocktails: 'Cocktail Night',
  whiskey: 'Whiskey Tasting',
  gin: 'Gin Tasting',
  tea: 'Tea Ceremony',
  african_food: 'African Cuisine',
  asian_food: 'Asian Cuisine',
  mexican_food: 'Mexican Cuisine',
  indian_food: 'Indian Cuisine',
  nonalcoholic: 'Mocktails',
  art: 'Arts & Theatre',
  cinema: 'Cinema Night',
  gallery: 'Art Gallery',
  mural: 'Mural Art',
  nft_art: 'NFT Art',
  manga: 'Manga & Comics',
  craft: 'Crafts',
  jewellery: 'Jewellery Making',
  culture: 'Culture & Heritage',
  vintage: 'Vintage Fashion',
  sneakers: 'Sneaker Culture',
  jewellery_fashion: 'Jewellery',
  locs: 'Locs & Braids',
  wellness_beauty: 'Beauty & Wellness',
  startup: 'Startups',
  ai: 'AI & Machine Learning',
  cloud: 'Cloud Computing',
  ux_design: 'UX Design',
  gaming_dev: 'Game Dev',
  pitch: 'Pitch Night',
  spacetech: 'Space & Astronomy',
  hr: 'HR & Recruiting',
  quiz: 'Quiz Night',
  coding_kids: 'Coding for Kids',
  motorcycle: 'Motorcycle Ride',
  bungee: 'Bungee Jumping',
  whitewater: 'White-Water Rafting',
  spelunking: 'Cave Exploration',
  wildflowers: 'Nature Walk',
  tabletop: 'Tabletop RPG',
  chess_event: 'Chess',
  cosplay_gaming: 'Gaming Cosplay',
  streamer: 'Streamer Meet',
  rooftop: 'Rooftop Party',
  dating: 'Social & Dating',
  kids: 'Kids & Family',
  seniors: '55+',
  religion: 'Faith',
  politics: 'Civic',
  activist: 'Activism',
  panel: 'Panel Discussion',
  climate: 'Climate Action',
  fundraise_health: 'Health Fundraiser',
  hiv_aids: 'HIV Awareness',
  cancer: 'Cancer Awareness',
  reproductive: 'Reproductive Health',
  addiction: 'Addiction Recovery',
  grief: 'Grief Support',
  autism: 'Autism Awareness',
  marine: 'Marine Life',
  animals: 'Animals & Pets',
  drag: 'Drag Show',
  f1: 'F1 Watch Party',
  astronomy_hobby: 'Astronomy',
  geology_hobby: 'Rock Collecting',
  circus: 'Circus Arts',
  rc_cars: 'RC Cars',
  numismatics: 'Coin Collecting',
  stamps: 'Stamp Collecting',
  wine_beer_hobby: 'Home Brewing',
};

/**
 * Turns the table around, from one icon with many keys to one entry per key: the row for 'jazz
 * blues jazz_bar' becomes three entries that point to 'saxophone'. If a key stands in two rows,
 * the later row wins.
 */
const iconByCategory = new Map(
  CATEGORY_ICONS.flatMap(([icon, keys]) => keys.split(' ').map((key) => [key, icon])),
);

/**
 * Capitalizes each part between underscores: 'open_mic' becomes 'Open Mic'. Words that run
 * together stay one word, so 'mountainbike' would become 'Mountainbike' and needs an entry in
 * `CATEGORY_LABELS`. An empty part has no first letter and throws, so a key can't start or end
 * with an underscore or have two in a row.
 */
const labelFromKey = (key: string) =>
  key
    .split('_')
    .map((word) => word[0].toUpperCase() + word.slice(1))
    .join(' ');

/** All categories for the pickers. Large: load this file with `import()`. */
export const ALL_CATEGORIES: readonly Category[] = CATEGORY_GROUP_KEYS.flatMap(([group, , keys], index) => {
  // Groups and styles are matched by position alone. A group inserted in the middle needs its
  // style at the same index, or the groups after it take the colour and icon of their neighbour. A
  // group without a style throws while the module loads.
  const [color, icon] = GROUP_STYLES[index];
  // The first key of a group keeps the group's icon, even if `CATEGORY_ICONS` lists it. For later
  // keys the single icon wins, and a key without one falls back to the group's: 'jazz' gets
  // 'saxophone' unless it stands first. A label from the table likewise goes before the derived
  // one.
  return keys.split(' ').map((key, position) => ({
    key,
    label: CATEGORY_LABELS[key] ?? labelFromKey(key),
    color: CATEGORY_PALETTE[color],
    icon: (position > 0 && iconByCategory.get(key)) || icon,
    group,
  }));
});

/**
 * Has no prototype, so a text such as 'constructor' finds nothing instead of an inherited
 * function. This matters because `interestLabel` also looks up custom interests. If a key stood in
 * two groups, the later one would win here, while `findCategoryByName` returns the earlier one.
 */
export const ALL_CATEGORIES_MAP: Readonly<Partial<Record<string, Category>>> = Object.assign(
  Object.create(null),
  Object.fromEntries(ALL_CATEGORIES.map((category) => [category.key, category])),
);

/**
 * Keeps the order of `CATEGORY_GROUP_KEYS`, which is also the order in which the groups follow
 * each other in `ALL_CATEGORIES`.
 */
export const CATEGORY_GROUPS: readonly string[] = CATEGORY_GROUP_KEYS.map(([group]) => group);

/** Synonyms of each category for the search. `app.category_search_text` has the same list. */
export const CATEGORY_SYNONYMS: Readonly<Partial<Record<string, string[]>>> = {
  football: ['soccer', 'footie', 'diski', 'sokker'],
  rugby: ['rugga'],
  braai: ['shisa nyama', 'shisanyama', 'barbecue'],
  amapiano: ['yanos'],
  christianity: ['church', 'kerk'],
  kids: ['children', 'kinders'],
  party: ['jol'],
  club_night: ['nightclub'],
  film: ['movie', 'bioscope'],
  theatre: ['theater'],
  lgbtq: ['gay', 'queer'],
  christmas: ['xmas'],
};
/**
 * Collects the texts by which a category can be found. For 'braai' these are 'braai / bbq',
 * 'braai', 'shisa nyama', 'shisanyama' and 'barbecue'. The label and key often repeat each other,
 * which does no harm, as one match is enough. The group is left out, because `findCategoryByName`
 * would otherwise return the first member of a group for the group's name.
 */
const categoryNames = ({ label, key }: Category) => [
  label.toLowerCase(),
  key,
  ...(CATEGORY_SYNONYMS[key] ?? []),
];

/** Returns the categories whose name, group or key contains the text; all of them for an empty text. */
export function searchCategories(query: string): readonly Category[] {
  // Synonyms count as names, so 'sokker' finds football. The group is added only here, which makes
  // a search for a group list its members. Results keep the order of `ALL_CATEGORIES` and aren't
  // ranked by how well they match.
  return ALL_CATEGORIES.filter((category) =>
    matchesName([...categoryNames(category), category.group], query),
  );
}

/** Returns the category with this name or synonym. */
export const findCategoryByName = (name: string) =>
  ALL_CATEGORIES.find((category) =>
    categoryNames(category).some((categoryName) => normalizeName(categoryName) === normalizeName(name)),
  );

/** Returns the label of an interest. Custom interests keep the user's spelling. */
export const interestLabel = (key: string) =>
  ALL_CATEGORIES_MAP[key]?.label ?? key.replace(/^custom_/, '').replace(/_/g, ' ');
