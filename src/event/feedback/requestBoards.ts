import { categoriesOfFilter } from '../../data/events/feeds/categoryFilters';
import type { Event } from '../../data/records';

interface RequestBoard {
  /** Title of the board. */
  type: string;
  /** Placeholder of the text field. */
  action: string;
}

const BOARDS_BY_CATEGORY: (RequestBoard & { categories: string[] })[] = [
  {
    categories: ['music', 'dance', 'party', 'nightlife'],
    type: 'The Jukebox',
    action: 'Request a song or set…',
  },
  {
    categories: ['food', 'wine', 'cooking', 'market'],
    type: 'The Menu',
    action: 'Request a vibe special…',
  },
  {
    categories: ['sport', 'motorsport', 'esports', 'fitness'],
    type: 'The Fixture',
    action: 'Request a drill or map…',
  },
  {
    categories: ['hackathon', 'faith', 'religion', 'business', 'biz', 'education', 'edu'],
    type: 'The Forum',
    action: 'Request a key topic…',
  },
  {
    categories: ['fashion', 'arts', 'art', 'anime', 'cars'],
    type: 'The Showcase',
    action: 'Request a feature…',
  },
  {
    categories: ['mental health', 'mental', 'wellness', 'yoga', 'parenting'],
    type: 'The Focus',
    action: 'Vote a zen focus…',
  },
];

const DEFAULT_BOARD: RequestBoard = { type: 'The Spotlight', action: 'Request a prompt…' };

const boardOfCategory = (category: string) =>
  BOARDS_BY_CATEGORY.find(({ categories }) => categories.includes(category)) ??
  BOARDS_BY_CATEGORY.find(({ categories }) =>
    categories.some((filter) => categoriesOfFilter(filter)?.has(category)),
  );

/** Returns the request board of an event, by its selected categories or else their group. */
export function requestBoardOf({
  category,
  categories,
}: Partial<Pick<Event, 'category' | 'categories'>>): RequestBoard {
  for (const categoryKey of [...(categories ?? []), category ?? '']) {
    const board = boardOfCategory(categoryKey.toLowerCase());
    if (board) return board;
  }
  return DEFAULT_BOARD;
}

/** Returns the request board of one category. */
export const CATEGORY_TEMPLATE = (category: string | null | undefined): RequestBoard =>
  requestBoardOf({ category });
