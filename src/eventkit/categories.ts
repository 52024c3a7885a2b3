import type Feather from '@expo/vector-icons/Feather';
import type { ComponentProps } from 'react';
import { getOwnValue } from '../core/text/records';
import { CARD_LABELS } from '../data/events/feeds/cardLabels';
import type { Event } from '../data/records';

export type CategoryDisplay = { label: string; color: string; icon: ComponentProps<typeof Feather>['name'] };

/** Main categories for browsing and filtering, in display order. `all` means no filter. */
export const CATEGORY_CONFIG: Readonly<Record<string, CategoryDisplay>> = {
  all: { label: 'All', color: '#00f2ff', icon: 'globe' },
  music: { label: 'Music', color: '#8b5cf6', icon: 'music' },
  party: { label: 'Party', color: '#ec4899', icon: 'activity' },
  food: { label: 'Food & Markets', color: '#f97316', icon: 'coffee' },
  sport: { label: 'Sport & Fitness', color: '#10b981', icon: 'award' },
  gaming: { label: 'Gaming & Tech', color: '#3b82f6', icon: 'tv' },
  art: { label: 'Arts & Theatre', color: '#f472b6', icon: 'image' },
  edu: { label: 'Education', color: '#0891b2', icon: 'book' },
  biz: { label: 'Business', color: '#6366f1', icon: 'briefcase' },
  comedy: { label: 'Comedy', color: '#f59e0b', icon: 'smile' },
  wellness: { label: 'Wellness', color: '#10b981', icon: 'heart' },
  fashion: { label: 'Fashion', color: '#d946ef', icon: 'tag' },
  travel: { label: 'Travel', color: '#0ea5e9', icon: 'compass' },
  networking: { label: 'Networking', color: '#6366f1', icon: 'users' },
  film: { label: 'Film', color: '#dc2626', icon: 'video' },
  photography: { label: 'Photography', color: '#7c3aed', icon: 'camera' },
  dance: { label: 'Dance', color: '#ec4899', icon: 'zap' },
  culture: { label: 'Culture & Heritage', color: '#f97316', icon: 'map' },
  charity: { label: 'Charity', color: '#10b981', icon: 'gift' },
  kids: { label: 'Kids & Family', color: '#f59e0b', icon: 'smile' },
  pets: { label: 'Pets', color: '#84cc16', icon: 'heart' },
  cars: { label: 'Cars', color: '#64748b', icon: 'tool' },
  crafts: { label: 'Crafts', color: '#d97706', icon: 'feather' },
  wine: { label: 'Wine & Spirits', color: '#be185d', icon: 'shopping-bag' },
  science: { label: 'Science', color: '#0891b2', icon: 'settings' },
  religion: { label: 'Faith', color: '#a78bfa', icon: 'sun' },
  politics: { label: 'Civic', color: '#1d4ed8', icon: 'edit-3' },
  environment: { label: 'Environment', color: '#16a34a', icon: 'wind' },
  books: { label: 'Books', color: '#92400e', icon: 'book-open' },
  startup: { label: 'Startups', color: '#7c3aed', icon: 'trending-up' },
  beauty: { label: 'Beauty', color: '#f472b6', icon: 'scissors' },
  esports: { label: 'Esports', color: '#3b82f6', icon: 'play-circle' },
  virtual: { label: 'Virtual', color: '#6366f1', icon: 'monitor' },
  health: { label: 'Health', color: '#10b981', icon: 'activity' },
  property: { label: 'Property', color: '#78716c', icon: 'home' },
  nightlife: { label: 'Nightlife', color: '#7c3aed', icon: 'moon' },
  workshop: { label: 'Workshop', color: '#0891b2', icon: 'sliders' },
  conference: { label: 'Conference', color: '#4f46e5', icon: 'mic' },
  festival: { label: 'Festival', color: '#f59e0b', icon: 'gift' },
  market: { label: 'Market', color: '#f97316', icon: 'shopping-cart' },
  hackathon: { label: 'Hackathon', color: '#3b82f6', icon: 'cpu' },
  dating: { label: 'Social & Dating', color: '#ec4899', icon: 'heart' },
  mental: { label: 'Mental Health', color: '#a78bfa', icon: 'shield' },
  parenting: { label: 'Parenting', color: '#f59e0b', icon: 'users' },
  seniors: { label: '55+', color: '#64748b', icon: 'heart' },
  lgbtq: { label: 'LGBTQ+', color: '#f97316', icon: 'flag' },
  indigenous: { label: 'Indigenous', color: '#d97706', icon: 'feather' },
  cooking: { label: 'Cooking', color: '#f97316', icon: 'coffee' },
  fitness: { label: 'Fitness', color: '#10b981', icon: 'activity' },
  yoga: { label: 'Yoga', color: '#a78bfa', icon: 'heart' },
  motorsport: { label: 'Motorsport', color: '#ef4444', icon: 'fast-forward' },
  anime: { label: 'Anime', color: '#8b5cf6', icon: 'tv' },
  poetry: { label: 'Poetry', color: '#7c3aed', icon: 'edit' },
  standup: { label: 'Stand-Up', color: '#f59e0b', icon: 'mic' },
};

export const CATEGORY_KEYS: readonly string[] = Object.keys(CATEGORY_CONFIG);

// Event rows may contain specific, custom or old keys, so check that the key exists.
const findCategory = (key?: string | null) => getOwnValue(CATEGORY_CONFIG, key);

export const getCategoryColor = (key?: string | null) => findCategory(key)?.color ?? '#00f2ff';

/** Returns the label of a category. Custom keys such as "custom_night_market" are converted to words. */
export const getCategoryLabel = (key?: string | null) =>
  findCategory(key)?.label ??
  getOwnValue(CARD_LABELS, key) ??
  (key ?? '')
    .replace(/^custom_/, '')
    .replaceAll('_', ' ')
    .replace(/^./, (letter) => letter.toUpperCase());

type CategorizedEvent = Pick<Event, 'category'> & Partial<Pick<Event, 'categories'>>;

/**
 * Returns the event's specific category, such as "Memorial". The column `category` contains only the main one
 * ("Social & Dating").
 */
export const getEventCategoryLabel = ({ categories, category }: CategorizedEvent) =>
  getCategoryLabel(categories?.[0] || category);
