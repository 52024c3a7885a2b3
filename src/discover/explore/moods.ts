export interface ExploreMood {
  key: string;
  label: string;
  icon: string;
  color: string;
  /** Categories that match this mood. */
  cats: readonly string[];
}

export const EXPLORE_MOODS: readonly ExploreMood[] = [
  {
    key: 'hype',
    label: 'Hype',
    icon: 'zap',
    color: '#f97316',
    cats: ['music', 'party', 'nightlife', 'rave'],
  },
  {
    key: 'chill',
    label: 'Chill',
    icon: 'coffee',
    color: '#06b6d4',
    cats: ['food', 'art', 'wellness', 'lounge'],
  },
  {
    key: 'culture',
    label: 'Culture',
    icon: 'globe',
    color: '#8b5cf6',
    cats: ['art', 'film', 'gallery', 'heritage'],
  },
  { key: 'sport', label: 'Sport', icon: 'activity', color: '#10b981', cats: ['sport', 'fitness', 'outdoor'] },
  { key: 'family', label: 'Family', icon: 'users', color: '#f59e0b', cats: ['kids', 'family', 'carnival'] },
  {
    key: 'network',
    label: 'Network',
    icon: 'briefcase',
    color: '#3b82f6',
    cats: ['tech', 'business', 'workshop'],
  },
  {
    key: 'rave',
    label: 'Rave',
    icon: 'headphones',
    color: '#ec4899',
    cats: ['rave', 'edm', 'techno', 'nightlife'],
  },
  { key: 'foodie', label: 'Foodie', icon: 'coffee', color: '#f59e0b', cats: ['food', 'market', 'pop-up'] },
  { key: 'romance', label: 'Romance', icon: 'heart', color: '#f43f5e', cats: ['date', 'social', 'dinner'] },
  {
    key: 'spiritual',
    label: 'Spiritual',
    icon: 'sun',
    color: '#a78bfa',
    cats: ['wellness', 'retreat', 'meditation'],
  },
  {
    key: 'comedy',
    label: 'Comedy',
    icon: 'smile',
    color: '#facc15',
    cats: ['comedy', 'standup', 'entertainment'],
  },
  { key: 'fashion', label: 'Fashion', icon: 'star', color: '#e879f9', cats: ['fashion', 'pop-up', 'market'] },
  {
    key: 'outdoor',
    label: 'Outdoor',
    icon: 'map-pin',
    color: '#34d399',
    cats: ['outdoor', 'nature', 'hiking'],
  },
  { key: 'gaming', label: 'Gaming', icon: 'monitor', color: '#60a5fa', cats: ['esports', 'gaming', 'tech'] },
  {
    key: 'arts',
    label: 'Arts & Crafts',
    icon: 'edit-2',
    color: '#fb923c',
    cats: ['art', 'gallery', 'workshop'],
  },
  { key: 'dance', label: 'Dance', icon: 'music', color: '#f472b6', cats: ['dance', 'music', 'party'] },
  {
    key: 'education',
    label: 'Education',
    icon: 'book',
    color: '#38bdf8',
    cats: ['workshop', 'conference', 'tech'],
  },
  {
    key: 'wellness',
    label: 'Wellness',
    icon: 'heart',
    color: '#4ade80',
    cats: ['wellness', 'yoga', 'retreat'],
  },
  {
    key: 'social',
    label: 'Social',
    icon: 'users',
    color: '#c084fc',
    cats: ['social', 'meetup', 'networking'],
  },
  {
    key: 'heritage',
    label: 'Heritage',
    icon: 'flag',
    color: '#fbbf24',
    cats: ['heritage', 'culture', 'art'],
  },
  {
    key: 'film',
    label: 'Film & TV',
    icon: 'film',
    color: '#818cf8',
    cats: ['film', 'gallery', 'entertainment'],
  },
  { key: 'kids', label: 'Kids Fun', icon: 'gift', color: '#fb7185', cats: ['kids', 'family', 'carnival'] },
  {
    key: 'late_night',
    label: 'Late Night',
    icon: 'moon',
    color: '#6366f1',
    cats: ['nightlife', 'rave', 'party'],
  },
  {
    key: 'market',
    label: 'Market',
    icon: 'shopping-bag',
    color: '#d97706',
    cats: ['market', 'food', 'pop-up', 'fashion'],
  },
];

/** Sports to filter by; the keys are values of `sport_type`. */
export const EXPLORE_SPORTS = [
  { key: 'soccer', label: 'Soccer', icon: 'activity' },
  { key: 'rugby', label: 'Rugby', icon: 'award' },
  { key: 'basketball', label: 'Basketball', icon: 'target' },
  { key: 'cricket', label: 'Cricket', icon: 'star' },
  { key: 'athletics', label: 'Athletics', icon: 'wind' },
  { key: 'tennis', label: 'Tennis', icon: 'circle' },
  { key: 'boxing', label: 'Boxing', icon: 'shield' },
  { key: 'esports', label: 'Esports', icon: 'play' },
  { key: 'golf', label: 'Golf', icon: 'flag' },
  { key: 'swimming', label: 'Swimming', icon: 'droplet' },
  { key: 'volleyball', label: 'Volleyball', icon: 'circle' },
  { key: 'cycling', label: 'Cycling', icon: 'navigation' },
] as const;

/** Background colours for people without a profile picture. */
export const EXPLORE_AVATAR_PALETTE = ['#0891b2', '#7c3aed', '#059669'] as const;
