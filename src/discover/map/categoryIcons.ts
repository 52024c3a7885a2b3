import { getOwnValue } from '../../core/text/records';

/** Material icon of each category. */
const CATEGORY_GLYPHS: Record<string, string> = {
  music: 'music',
  nightlife: 'weather-night',
  sport: 'trophy',
  art: 'palette',
  food: 'silverware-fork-knife',
  culture: 'bank',
  wellness: 'meditation',
  tech: 'laptop',
  fashion: 'hanger',
  comedy: 'emoticon-lol',
  outdoor: 'leaf',
  film: 'movie-open',
  esports: 'gamepad-variant',
  festival: 'tent',
  party: 'party-popper',
  networking: 'handshake',
  business: 'briefcase',
  biz: 'briefcase',
  gaming: 'gamepad',
  dance: 'dance-ballroom',
};

export const getIcon = (category: string | null | undefined) =>
  getOwnValue(CATEGORY_GLYPHS, category?.toLowerCase()) ?? 'map-marker';

const CATEGORY_EMOJI: Record<string, string> = {
  music: '🎵',
  nightlife: '🌙',
  sport: '⚡',
  art: '🎨',
  food: '🍽️',
  culture: '🏛️',
  wellness: '🧘',
  tech: '💻',
  fashion: '👗',
  comedy: '😂',
  outdoor: '🌿',
  film: '🎬',
  biz: '💼',
};

export const emoji = (category: string | null | undefined) =>
  getOwnValue(CATEGORY_EMOJI, category?.toLowerCase()) ?? '📍';
