import { getOwnValue } from '../../core/text/records';
import type { Event } from '../records';

type ProgrammeFeature =
  | 'lineup'
  | 'stages'
  | 'setlist'
  | 'vendors'
  | 'sessions'
  | 'speakers'
  | 'teams'
  | 'judge_scores'
  | 'live_updates'
  | 'gallery'
  | 'guest_list';

/** Features and options for organising events of one kind. */
export interface EventKindConfig {
  label: string;
  icon: string;
  color: string;
  features: ProgrammeFeature[];
  lineup_roles?: string[];
  session_types?: string[];
  vendor_categories?: string[];
}

/** Configuration by category. "default" covers all others. */
export const EVENT_MGMT_CONFIG: Readonly<Record<string, EventKindConfig>> = {
  music: {
    label: 'Music Event',
    icon: '🎵',
    color: '#8b5cf6',
    features: ['lineup', 'stages', 'setlist', 'live_updates', 'gallery'],
    lineup_roles: ['Headliner', 'Co-Headliner', 'Support Act', 'Opening Act', 'DJ', 'MC', 'Guest'],
  },
  festival: {
    label: 'Festival',
    icon: '🎪',
    color: '#f59e0b',
    features: ['lineup', 'stages', 'setlist', 'vendors', 'live_updates', 'gallery'],
    lineup_roles: ['Headliner', 'Sub-Headliner', 'Support', 'Opening', 'DJ', 'Spoken Word', 'Dance'],
  },
  standup: {
    label: 'Comedy / Stand-Up',
    icon: '🎙️',
    color: '#f59e0b',
    features: ['lineup', 'live_updates', 'gallery'],
    lineup_roles: ['Headliner', 'Feature', 'Opener', 'MC', 'Guest Spot'],
  },
  dance: {
    label: 'Dance Event',
    icon: '💃',
    color: '#ec4899',
    features: ['lineup', 'stages', 'live_updates', 'gallery', 'judge_scores'],
    lineup_roles: ['Headliner', 'Guest Artist', 'Workshop Leader', 'Battle Competitor', 'Judge'],
  },
  film: {
    label: 'Film / Theatre',
    icon: '🎬',
    color: '#dc2626',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: ['Director', 'Lead Actor', 'Supporting Actor', 'Writer', 'Producer', 'Cinematographer'],
  },
  charity: {
    label: 'Charity / Fundraiser',
    icon: '❤️',
    color: '#10b981',
    features: ['speakers', 'sessions', 'live_updates', 'gallery'],
    session_types: ['talk', 'award', 'performance', 'ceremony'],
  },
  fundraiser: {
    label: 'Fundraiser',
    icon: '💰',
    color: '#10b981',
    features: ['speakers', 'sessions', 'live_updates', 'gallery'],
    session_types: ['talk', 'auction', 'award', 'ceremony'],
  },
  kids: {
    label: 'Kids & Family',
    icon: '👨‍👩‍👧',
    color: '#f59e0b',
    features: ['sessions', 'live_updates', 'gallery'],
    session_types: ['performance', 'workshop', 'break', 'ceremony'],
  },
  sport: {
    label: 'Sport Event',
    icon: '🏆',
    color: '#10b981',
    features: ['lineup', 'sessions', 'judge_scores', 'live_updates', 'gallery'],
    lineup_roles: ['Athlete', 'Captain', 'Coach', 'Referee', 'MC', 'Sponsor Rep'],
    session_types: ['match', 'semifinal', 'final', 'award', 'warm_up', 'break'],
  },
  esports: {
    label: 'Esports / Gaming',
    icon: '🎮',
    color: '#3b82f6',
    features: ['teams', 'sessions', 'judge_scores', 'live_updates', 'gallery'],
    session_types: ['group_stage', 'quarterfinal', 'semifinal', 'final', 'show_match', 'award'],
  },
  football: {
    label: 'Football',
    icon: '⚽',
    color: '#10b981',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: [
      'Goalkeeper',
      'Defender',
      'Midfielder',
      'Striker',
      'Captain',
      'Substitute',
      'Coach',
      'Referee',
    ],
    session_types: ['match', 'first_half', 'second_half', 'extra_time', 'penalty', 'award'],
  },
  basketball: {
    label: 'Basketball',
    icon: '🏀',
    color: '#f97316',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: [
      'Point Guard',
      'Shooting Guard',
      'Small Forward',
      'Power Forward',
      'Center',
      'Coach',
      'Referee',
    ],
    session_types: ['match', 'q1', 'q2', 'q3', 'q4', 'overtime', 'award'],
  },
  boxing: {
    label: 'Boxing / MMA',
    icon: '🥊',
    color: '#ef4444',
    features: ['lineup', 'sessions', 'judge_scores', 'live_updates', 'gallery'],
    lineup_roles: ['Fighter', 'Corner Coach', 'Referee', 'Ring Announcer', 'Judge', 'Promoter'],
    session_types: ['undercard', 'main_event', 'round', 'award'],
  },
  marathon: {
    label: 'Marathon / Run',
    icon: '🏃',
    color: '#f59e0b',
    features: ['sessions', 'judge_scores', 'live_updates', 'gallery'],
    session_types: ['registration', 'warm_up', 'race', 'finish', 'award'],
  },
  theatre: {
    label: 'Theatre / Play',
    icon: '🎭',
    color: '#7c3aed',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: ['Lead Actor', 'Supporting Actor', 'Director', 'Stage Manager', 'Crew', 'Understudy'],
    session_types: ['rehearsal', 'show', 'matinee', 'evening', 'q_and_a'],
  },
  comedy: {
    label: 'Comedy Show',
    icon: '😂',
    color: '#f59e0b',
    features: ['lineup', 'live_updates', 'gallery'],
    lineup_roles: ['Headliner', 'Feature', 'Opener', 'MC', 'Guest Spot'],
  },
  poetry: {
    label: 'Poetry / Spoken Word',
    icon: '📝',
    color: '#7c3aed',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: ['Poet', 'MC', 'Featured Artist', 'Open-Mic Performer'],
    session_types: ['open_mic', 'featured', 'workshop', 'q_and_a'],
  },
  fashion: {
    label: 'Fashion Show',
    icon: '👗',
    color: '#d946ef',
    features: ['lineup', 'stages', 'judge_scores', 'live_updates', 'gallery'],
    lineup_roles: ['Designer', 'Model', 'Stylist', 'Makeup Artist', 'Photographer', 'Brand', 'MC'],
  },
  food: {
    label: 'Food & Market',
    icon: '🍜',
    color: '#f97316',
    features: ['vendors', 'live_updates', 'gallery'],
    vendor_categories: [
      'Food',
      'Drinks',
      'Desserts',
      'Street Food',
      'Bakery',
      'Vegan',
      'Halaal',
      'Traditional',
      'International',
      'Beverages',
    ],
  },
  market: {
    label: 'Market / Expo',
    icon: '🛒',
    color: '#f97316',
    features: ['vendors', 'live_updates', 'gallery'],
    vendor_categories: [
      'Crafts',
      'Fashion',
      'Art',
      'Jewellery',
      'Books',
      'Plants',
      'Tech',
      'Beauty',
      'Food',
      'Services',
    ],
  },
  foodfestival: {
    label: 'Food Festival',
    icon: '🎪',
    color: '#f97316',
    features: ['vendors', 'lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: ['Celebrity Chef', 'Host', 'Judge', 'Demonstrator'],
    session_types: ['cook_off', 'demo', 'award', 'talk', 'tasting'],
    vendor_categories: ['Food', 'Street Food', 'Desserts', 'Drinks', 'Artisan', 'Traditional'],
  },
  braai: {
    label: 'Braai / BBQ',
    icon: '🔥',
    color: '#ef4444',
    features: ['vendors', 'judge_scores', 'live_updates', 'gallery'],
    vendor_categories: ['Meat Cuts', 'Sides', 'Drinks', 'Desserts'],
  },
  wine_tasting: {
    label: 'Wine & Spirits Tasting',
    icon: '🍷',
    color: '#be185d',
    features: ['vendors', 'sessions', 'judge_scores', 'live_updates', 'gallery'],
    session_types: ['tasting', 'talk', 'masterclass', 'award', 'networking'],
    vendor_categories: ['Red Wine', 'White Wine', 'Rosé', 'Spirits', 'Beer', 'Craft Drinks', 'Non-Alcoholic'],
  },
  culture: {
    label: 'Culture & Heritage',
    icon: '🌍',
    color: '#f97316',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: ['Cultural Ambassador', 'Speaker', 'Performer', 'Storyteller', 'Elder', 'MC'],
    session_types: ['performance', 'talk', 'storytelling', 'q_and_a', 'ceremony'],
  },
  community: {
    label: 'Community Event',
    icon: '🏘️',
    color: '#10b981',
    features: ['sessions', 'speakers', 'live_updates', 'gallery'],
    session_types: ['talk', 'workshop', 'activity', 'q_and_a', 'networking'],
  },
  religion: {
    label: 'Faith Event',
    icon: '🙏',
    color: '#a78bfa',
    features: ['lineup', 'sessions', 'live_updates'],
    lineup_roles: ['Preacher', 'Worship Leader', 'Choir', 'Guest Speaker', 'MC'],
    session_types: ['worship', 'sermon', 'prayer', 'testimony', 'altar_call', 'fellowship'],
  },
  gospel: {
    label: 'Gospel Concert',
    icon: '🙏',
    color: '#6366f1',
    features: ['lineup', 'stages', 'live_updates', 'gallery'],
    lineup_roles: ['Headliner', 'Choir', 'Worship Leader', 'Guest Artist', 'MC', 'Guest Speaker'],
  },
  tech: {
    label: 'Tech Event',
    icon: '💻',
    color: '#3b82f6',
    features: ['sessions', 'speakers', 'live_updates', 'gallery'],
    session_types: ['keynote', 'talk', 'panel', 'demo', 'workshop', 'q_and_a', 'networking'],
  },
  startup: {
    label: 'Startup / Pitch Night',
    icon: '🚀',
    color: '#7c3aed',
    features: ['lineup', 'sessions', 'judge_scores', 'live_updates', 'gallery'],
    lineup_roles: ['Founder', 'Investor', 'Judge', 'Mentor', 'MC', 'Host'],
    session_types: ['pitch', 'panel', 'keynote', 'q_and_a', 'networking', 'award'],
  },
  hackathon: {
    label: 'Hackathon',
    icon: '⚡',
    color: '#3b82f6',
    features: ['teams', 'sessions', 'judge_scores', 'live_updates', 'gallery'],
    session_types: ['workshop', 'demo', 'keynote', 'award'],
  },
  wellness: {
    label: 'Wellness / Mindfulness',
    icon: '🧘',
    color: '#10b981',
    features: ['sessions', 'speakers', 'live_updates'],
    session_types: ['workshop', 'talk', 'q_and_a'],
  },
  yoga: {
    label: 'Yoga / Fitness Class',
    icon: '🧘‍♀️',
    color: '#a78bfa',
    features: ['sessions', 'speakers', 'live_updates'],
    session_types: ['workshop', 'break'],
  },
  fitness: {
    label: 'Fitness / Bootcamp',
    icon: '💪',
    color: '#10b981',
    features: ['sessions', 'live_updates'],
    session_types: ['warm_up', 'circuit', 'cool_down', 'challenge', 'award'],
  },
  nightlife: {
    label: 'Nightlife / Club',
    icon: '🌙',
    color: '#7c3aed',
    features: ['lineup', 'live_updates', 'gallery', 'guest_list'],
    lineup_roles: ['Resident DJ', 'Guest DJ', 'Headliner DJ', 'MC', 'Bartender Special'],
  },
  party: {
    label: 'Party',
    icon: '🎉',
    color: '#ec4899',
    features: ['lineup', 'live_updates', 'gallery'],
    lineup_roles: ['DJ', 'MC', 'Performer', 'Host', 'Guest of Honour'],
  },
  travel: {
    label: 'Travel / Group Trip',
    icon: '✈️',
    color: '#0ea5e9',
    features: ['sessions', 'speakers', 'live_updates'],
    lineup_roles: ['Tour Guide', 'Driver', 'Organiser', 'Guest Speaker'],
    session_types: ['departure', 'stop', 'activity', 'meal', 'accommodation', 'return'],
  },
  camping: {
    label: 'Camping / Outdoor',
    icon: '⛺',
    color: '#84cc16',
    features: ['sessions', 'vendors', 'live_updates', 'gallery'],
    session_types: ['activity', 'meal', 'workshop', 'campfire', 'sunrise', 'sunset'],
    vendor_categories: ['Food', 'Gear', 'Drinks', 'Crafts'],
  },
  biz: {
    label: 'Business / Networking',
    icon: '💼',
    color: '#6366f1',
    features: ['sessions', 'speakers', 'lineup', 'live_updates'],
    lineup_roles: ['Keynote Speaker', 'Panelist', 'Facilitator', 'Sponsor Rep', 'Exhibitor'],
  },
  conference: {
    label: 'Conference',
    icon: '🎤',
    color: '#4f46e5',
    features: ['sessions', 'speakers', 'live_updates', 'gallery'],
    session_types: ['keynote', 'talk', 'panel', 'workshop', 'breakout', 'q_and_a', 'networking', 'demo'],
  },
  workshop: {
    label: 'Workshop / Masterclass',
    icon: '🛠️',
    color: '#0891b2',
    features: ['speakers', 'sessions', 'live_updates'],
    session_types: ['workshop', 'demo', 'q_and_a'],
  },
  networking: {
    label: 'Networking',
    icon: '🤝',
    color: '#6366f1',
    features: ['speakers', 'sessions', 'live_updates'],
  },
  edu: {
    label: 'Education / Training',
    icon: '📚',
    color: '#0891b2',
    features: ['sessions', 'speakers', 'live_updates'],
    session_types: ['talk', 'workshop', 'breakout', 'q_and_a', 'demo'],
  },
  graduation: {
    label: 'Graduation',
    icon: '🎓',
    color: '#f59e0b',
    features: ['lineup', 'sessions', 'live_updates', 'gallery'],
    lineup_roles: ['Graduate', 'Valedictorian', 'Dean', 'Guest Speaker', 'MC'],
    session_types: ['procession', 'speech', 'awards', 'ceremony', 'reception'],
  },
  wedding: {
    label: 'Wedding',
    icon: '💍',
    color: '#ec4899',
    features: ['lineup', 'sessions', 'vendors', 'live_updates', 'gallery'],
    lineup_roles: ['Bride', 'Groom', 'Best Man', 'Maid of Honour', 'Officiant', 'MC', 'DJ', 'Live Band'],
    session_types: ['ceremony', 'cocktail_hour', 'reception', 'speeches', 'first_dance', 'cake_cutting'],
    vendor_categories: ['Catering', 'Bar', 'Florist', 'Photographer', 'Cake', 'Decor'],
  },
  birthday: {
    label: 'Birthday Party',
    icon: '🎂',
    color: '#f59e0b',
    features: ['lineup', 'vendors', 'live_updates', 'gallery'],
    lineup_roles: ['Birthday Person', 'DJ', 'MC', 'Performer', 'Host'],
    vendor_categories: ['Catering', 'Cake', 'Bar', 'Decor', 'Entertainment'],
  },
  art: {
    label: 'Arts / Exhibition',
    icon: '🎨',
    color: '#f472b6',
    features: ['lineup', 'live_updates', 'gallery'],
    lineup_roles: ['Featured Artist', 'Guest Artist', 'Curator', 'Gallery Guide', 'Performer'],
  },
  default: {
    label: 'General Event',
    icon: '🎉',
    color: '#00f2ff',
    features: ['lineup', 'live_updates', 'gallery'],
    lineup_roles: ['Featured Guest', 'Host', 'Speaker', 'Performer', 'VIP'],
  },
};

/** Looks up the exact category. Unknown ones get the default configuration. */
export const getEventMgmtConfig = (category: string | null | undefined): EventKindConfig =>
  getOwnValue(EVENT_MGMT_CONFIG, category) ?? EVENT_MGMT_CONFIG.default;

const toKind = (category: string | null | undefined) =>
  category === 'festival_music' ? 'festival' : (category ?? null);

/**
 * Returns the kind of an event: its first category if there is a configuration for it, else its main
 * category.
 */
export function eventKindOf({ category, categories }: Partial<Pick<Event, 'category' | 'categories'>>) {
  const firstCategory = toKind(categories?.[0]);
  return getOwnValue(EVENT_MGMT_CONFIG, firstCategory) ? firstCategory : toKind(category);
}

/** Categories with a contest. Their teams are scored, whatever kind the event is. */
const CONTEST_CATEGORIES = ['hackathon', 'competition', 'dance', 'talent', 'gaming', 'esports'];

/** Returns whether one of the event's categories is in the list: "festival_music" matches "festival". */
export const hasCategoryIn =
  (listed: readonly string[]) => (event: Partial<Pick<Event, 'category' | 'categories'>>) =>
    [event.category, ...(event.categories ?? [])].some((category) => {
      const key = (category ?? '').toLowerCase().replaceAll('_', '-');
      return listed.some((listedCategory) => key === listedCategory || key.startsWith(`${listedCategory}-`));
    });
const isContest = hasCategoryIn(CONTEST_CATEGORIES);

/**
 * Returns the configuration for the event's team. Vendors and scores are included if any of the event's
 * categories offers them, because visitors look for them there.
 */
export function programmeConfig(event: Partial<Pick<Event, 'category' | 'categories'>>): EventKindConfig {
  const kind = getEventMgmtConfig(eventKindOf(event));
  const features = [...kind.features];
  if (isContest(event) && !features.includes('judge_scores')) features.push('judge_scores');
  if (features.includes('vendors')) return { ...kind, features };
  const market = [event.category, ...(event.categories ?? [])]
    .map((kind) => getOwnValue(EVENT_MGMT_CONFIG, toKind(kind)))
    .find((config) => config?.features.includes('vendors'));
  return market
    ? { ...kind, features: [...features, 'vendors'], vendor_categories: market.vendor_categories }
    : { ...kind, features };
}
