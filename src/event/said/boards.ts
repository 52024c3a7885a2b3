/**
 * Picks the name and the field prompt of an event's request board by looking its category up in a
 * fixed table, with a general board for whatever isn't listed.
 */
interface Board {
  /** The board's name. */
  type: string;
  /** What its field asks for. */
  action: string;
}

/**
 * Categories must be written in lower case, as only the event's side is lowered: "Music" finds
 * 'music' and gives The Jukebox. The first match wins, so a category listed twice would count only
 * in the upper entry.
 */
const BOARDS: (Board & { categories: string[] })[] = [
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
    categories: ['hackathon', 'faith', 'business', 'education'],
    type: 'The Forum',
    action: 'Request a key topic…',
  },
  {
    categories: ['fashion', 'arts', 'anime', 'cars'],
    type: 'The Showcase',
    action: 'Request a feature…',
  },
  {
    categories: ['mental health', 'yoga', 'parenting'],
    type: 'The Focus',
    action: 'Vote a zen focus…',
  },
];

/** How an event's request board is called, by its category. */
export const CATEGORY_TEMPLATE = (category: string | null | undefined): Board =>
  BOARDS.find(({ categories }) => categories.includes((category ?? '').toLowerCase())) ?? {
    type: 'The Spotlight',
    action: 'Request a prompt…',
  };
