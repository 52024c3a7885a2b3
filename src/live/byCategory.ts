import type { Event } from '../data/records';

/** Where people buy from stalls, */
const VENDOR_CATEGORIES = ['food', 'market', 'pop-up', 'expo', 'fair', 'festival'];
/** and where teams are judged. */
const LEADERBOARD_CATEGORIES = ['hackathon', 'competition', 'dance', 'talent', 'gaming', 'esports'];

type Categorised = Partial<Pick<Event, 'category' | 'categories'>>;

/** "festival_music" is a festival too. */
const isAmong = (listed: string[]) => (event: Categorised) =>
  [event.category, ...(event.categories ?? [])].some((category) => {
    const key = (category ?? '').toLowerCase().replaceAll('_', '-');
    return listed.some((one) => key === one || key.startsWith(`${one}-`));
  });

export const hasStalls = isAmong(VENDOR_CATEGORIES);
export const hasTeams = isAmong(LEADERBOARD_CATEGORIES);
