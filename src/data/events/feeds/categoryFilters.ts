import { categoryOfInterest } from '../../../core/text/interest';
import { matchesCategories } from './matchesCategories';

/**
 * All categories by group, with the feed filter of each group. The first key is the group's main category.
 */
export const CATEGORY_GROUP_KEYS: readonly (readonly [group: string, filterKey: string, keys: string])[] = [
  [
    'Music',
    'music',
    'music afrobeats amapiano afrojuju highlife fuji afropop gospel choir hiphop rap trap drill rnb soul neosoul jazz blues classical opera orchestral electronic edm house deephouse techhouse afrohouse techno trance psytrance dubstep dnb jungle grime ukgarage ambient lofi chillout downtempo triphop reggae dancehall soca calypso latin salsa merengue bachata cumbia reggaeton country folk bluegrass americana indie alternative punk metal deathmetal blackmetal progmetal nymetal emo postrock shoegaze dreampop synthpop newwave disco funk groove kpop jpop cpop bollywood qawwali bhangra carnatic hindustani celtic worldmusic afrofusion gospel_praise acapella karaoke open_mic battle djset liveband concert festival_music rave club_night',
  ],
  [
    'Dance',
    'dance',
    'dance ballet contemporary hiphop_dance breakdance streetdance afrobeats_dance amapiano_dance gqom_dance kizomba zouk twerking linedance swing waltz tango tap_dance bollywood_dance kathak flamenco irish_dance danceworkshop dancebattle dancesocial',
  ],
  [
    'Sport',
    'sport',
    'sport football basketball tennis cricket rugby boxing mma wrestling athletics swimming cycling triathlon marathon crossfit weightlifting powerlifting bodybuilding calisthenics gymnastics parkour rockclimbing bouldering hiking trailrunning mountainbike bmx skateboarding surfing snowboarding skiing iceskating icehockey fieldhockey baseball softball americanfootball volleyball beachvolleyball tabletennis badminton squash handball netball polo equestrian archery judo karate taekwondo kungfu muaythai bjj capoeira kickboxing fencing rowing kayaking canoeing scuba snorkeling kitesurf windsurfing golf darts billiards bowls bowling fishing hunting paintball lasertagsport esports_sport chess sportsday charity_run fun_run',
  ],
  [
    'Fitness & Wellness',
    'wellness',
    'fitness yoga hotfyoga hatha vinyasa kundalini ashtanga pilates taichi qigong meditation mindfulness breathwork stretching hiit zumba aerobics spin barre wellness spa nutrition mentalhealth therapy_group detox fasting naturopathy reiki acupuncture massage cold_therapy sauna',
  ],
  [
    'Food & Drink',
    'food',
    'food restaurant brunch breakfast lunch dinner supper braai picnic streetfood foodmarket foodfestival wine_tasting beer cocktails whiskey gin coffee coffee_cupping tea cooking baking pastry vegan vegetarian sushi halaal kosher african_food asian_food mediterranean mexican_food indian_food masterchef cheesetasting chocolate nonalcoholic bubbletea',
  ],
  [
    'Arts & Culture',
    'art',
    'art painting drawing sculpture photography streetphotog portraitphotog film_photog videography film cinema documentary shortfilm theatre musicaltheatre improv standup comedy poetry spoken_word storytelling gallery exhibition artwalk mural graffiti digitalart nft_art animation manga anime cosplay craft pottery ceramics glassblowing jewellery candle_making origami knitting crochet sewing embroidery woodwork leatherwork printmaking calligraphy culture heritage museum history archaeology',
  ],
  [
    'Fashion & Beauty',
    'fashion',
    'fashion fashionshow runway streetstyle vintage thriftstore sustainable_fashion sneakers luxury_fashion menswear womenswear kidswear jewellery_fashion beauty makeup skincare haircare nailart locs naturalhai barbershop tattoo piercing wellness_beauty',
  ],
  [
    'Technology',
    'gaming',
    'tech startup hackathon coding webdev mobiledev ai blockchain crypto web3 cybersecurity data_science cloud devops ux_design product robotics iot ar_vr gaming_dev open_source techworkshop techtalks pitch accelerator fintech healthtech edtech cleantech spacetech',
  ],
  [
    'Business',
    'biz',
    'business networking conference summit workshop seminar masterclass mentoring coaching leadership entrepreneurship investment realestate finance marketing branding socialmedia pr sales ecommerce logistics legal hr management womeninbiz youthbiz sme franchise agribiz creative_biz',
  ],
  [
    'Education',
    'edu',
    'edu school university graduation lecture tutorial study_group debate quiz science mathematics languages english afrikaans zulu xhosa french arabic mandarin spanish portuguese swahili sign_language literacy tutoring eduwomen stem coding_kids',
  ],
  [
    'Travel',
    'travel',
    'travel adventure camping glamping roadtrip backpacking safaari beachtrip island_hopping cruise citybreak voluntourism cultural_tour food_tour wine_tour motorcycle trekkings skydiving bungee paragliding whitewater spelunking stargazing birdwatching wildflowers sunrise_hike night_hike',
  ],
  [
    'Gaming',
    'gaming',
    'gaming esports lan_party gaming_tourney retro_gaming tabletop boardgames cardgames poker chess_event puzzles vrgaming mobile_gaming speedrun minecraft cosplay_gaming streamer',
  ],
  [
    'Social',
    'dating',
    'social meetup party birthday anniversary wedding engagement babyshower graduation_party housewarming rooftop pool_party beach_party garden_party house_party vip_event speed_dating singles_night dating lgbtq pride community charity fundraiser volunteering neighbourhood reunion memorial',
  ],
  [
    'Family',
    'kids',
    'kids parenting babies toddlers playdate kidsfitness storytime kidscooking kidsart kidssports carnival funfair familydayout homeschool seniors youth',
  ],
  [
    'Faith',
    'religion',
    'religion christianity islam judaism hinduism buddhism traditional interfaith prayer bible_study retreat crusade eid diwali hanukkah christmas easter ramadan passover navratri',
  ],
  [
    'Civic',
    'politics',
    'politics activist protest townhall election panel petition human_rights gender_rights environment climate clean_up tree_planting food_drive indigenous social_justice',
  ],
  [
    'Health',
    'health',
    'health medicine mental_wellness therapy rehab fundraise_health blood_drive hiv_aids cancer diabetes womens_health mens_health reproductive addiction grief disability autism',
  ],
  [
    'Science',
    'science',
    'science_event astronomy physics biology chemistry geology marine wildlife conservation nature gardening urban_farming composting beekeeping animals pets dogs cats horses',
  ],
  [
    'Virtual',
    'virtual',
    'virtual webinar livestream podcast online_course virtual_concert virtual_tour online_party discord zoom_event clubhouse',
  ],
  [
    'Nightlife',
    'nightlife',
    'nightlife bar_night lounge jazz_bar comedy_night karaoke_bar trivia_night game_night movie_night drag burlesque',
  ],
  [
    'Markets',
    'market',
    'market crafts_market artmarket pop_up car_boot flea_market fashion_market tech_market bookfair plant_sale food_swap',
  ],
  [
    'Cars & Motors',
    'cars',
    'cars carshow carwash motorsport karting f1 classic_cars offroad motorbikes trucks',
  ],
  [
    'Books & Writing',
    'books',
    'books bookclub author_talk creative_writing journalism publishing blogging zine comics screenwriting',
  ],
  [
    'Hobbies',
    'crafts',
    'hobbies astronomy_hobby meteorology geology_hobby magic circus juggling kite_flying model_making drone_racing rc_cars board_sports rollerblading scooter foraging mycology numismatics stamps antiques escape_room murder_mystery wine_beer_hobby perfumery feng_shui tarot astrology zodiac',
  ],
];

/** Additional categories that a filter includes. */
const EXTRA_CATEGORIES: Record<string, string> = {
  religion: 'gospel gospel_praise',
  nightlife: 'club_night',
  market: 'braai food foodmarket picnic streetfood',
  crafts:
    'calligraphy candle_making ceramics craft crochet embroidery glassblowing jewellery knitting leatherwork origami pottery printmaking sewing woodwork',
  comedy: 'comedy_night improv karaoke open_mic sketch standup',
  film: 'animation cinema documentary shortfilm videography',
  photography: 'film_photog portraitphotog streetphotog videography',
  fitness: 'aerobics barre bootcamp calisthenics crossfit fun_run hiit kidsfitness spin sportsday zumba',
  yoga: 'ashtanga hatha hotfyoga kundalini pilates qigong taichi vinyasa',
  beauty: 'barbershop haircare locs makeup nailart naturalhai piercing skincare tattoo wellness_beauty',
  esports:
    'boardgames cardgames chess_event cosplay_gaming esports_sport gaming gaming_tourney lan_party minecraft mobile_gaming poker retro_gaming speedrun streamer tabletop vrgaming',
  startup:
    'accelerator cleantech edtech entrepreneurship fintech healthtech open_source pitch product spacetech youthbiz',
  networking: 'dating meetup singles_night speed_dating',
  conference: 'masterclass panel seminar summit techtalks',
  workshop: 'coaching danceworkshop masterclass mentoring study_group techworkshop tutorial',
  festival: 'club_night festival_music foodfestival rave',
  party:
    'anniversary beach_party birthday garden_party graduation_party house_party housewarming pool_party rooftop vip_event',
  culture: 'archaeology cultural_tour heritage history indigenous interfaith museum traditional',
  mental: 'addiction breathwork grief mental_wellness mentalhealth mindfulness therapy therapy_group',
  parenting: 'babies homeschool playdate storytime toddlers',
  nature:
    'animals beekeeping birdwatching camping clean_up conservation environment foraging gardening hiking marine mountainbike mycology night_hike plant_sale safaari stargazing sunrise_hike trailrunning tree_planting trekkings urban_farming wildflowers wildlife',
  seniors: '',
  lgbtq: 'pride',
  cooking: 'baking cheesetasting chocolate coffee coffee_cupping kidscooking masterchef pastry tea',
  wine: 'beer bubbletea cocktails gin nonalcoholic whiskey wine_tasting',
  motorsport: 'carshow classic_cars f1 karting motorbikes offroad trucks',
  anime: 'cosplay cosplay_gaming manga',
  poetry: 'open_mic spoken_word storytelling',
  standup: 'comedy comedy_night improv',
  property: 'housewarming realestate',
  charity:
    'blood_drive cancer clean_up disability food_drive fundraiser hiv_aids neighbourhood tree_planting volunteering',
};

/** Feed filter by group. Events store it in `category`. */
export const GROUP_FILTER_KEYS: Readonly<Record<string, string>> = Object.fromEntries(
  CATEGORY_GROUP_KEYS.map(([group, filterKey]) => [group, filterKey]),
);

/** Category keys by feed filter. A key without an entry matches only itself. */
export const CAT_KEY_TO_SUBCATS: Readonly<Partial<Record<string, ReadonlySet<string>>>> = (() => {
  const sets: Record<string, Set<string>> = Object.create(null);
  const add = (filterKey: string, keys: string) => {
    sets[filterKey] ??= new Set([filterKey]);
    for (const key of keys.split(' ')) if (key) sets[filterKey].add(key);
  };
  for (const [, filterKey, keys] of CATEGORY_GROUP_KEYS) add(filterKey, keys);
  for (const [filterKey, keys] of Object.entries(EXTRA_CATEGORIES)) add(filterKey, keys);
  return sets;
})();

/** Returns the categories of a filter; null for "all", which applies no filter. */
export const categoriesOfFilter = (filterKey: string): ReadonlySet<string> | null =>
  filterKey === 'all' ? null : (CAT_KEY_TO_SUBCATS[filterKey] ?? new Set([filterKey]));

const groupOfMainCategory = (key: string) =>
  CATEGORY_GROUP_KEYS.find(([, , keys]) => keys.startsWith(`${key} `));

/** Returns the categories that match an interest. A group's main category stands for the whole group. */
export function categoriesOfInterest(interest: string): string[] {
  const key = categoryOfInterest(interest);
  const group = groupOfMainCategory(key);
  return group ? [...new Set([group[1], ...group[2].split(' ')])] : [...(categoriesOfFilter(key) ?? [])];
}

/**
 * Returns the interest with all categories that it includes, in lower case, so that "Music" also finds people
 * who like amapiano.
 */
export function expandInterest(interest: string): string[] {
  const key = categoryOfInterest(interest);
  const within = groupOfMainCategory(key)?.[2].split(' ') ?? categoriesOfFilter(key) ?? [];
  return [...new Set([interest.trim().toLowerCase(), ...within])];
}

/** Returns whether an event matches a feed filter. */
export const isInCategory = (event: Parameters<typeof matchesCategories>[0], filterKey: string) =>
  matchesCategories(event, categoriesOfFilter(filterKey));
