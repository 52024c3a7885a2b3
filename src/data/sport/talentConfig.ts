import { getOwnValue } from '../../core/text/records';
import { sportOf } from './sportRegistry';

export const capitalize = (text: string) =>
  text === 'dj' ? 'DJ' : text.charAt(0).toUpperCase() + text.slice(1);

interface TaggedName {
  player: { known_as: string | null; full_name: string } | null;
  guest_name: string | null;
  profile: { username: string } | null;
}

/** Terms and statistics for one kind of talent. */
export interface TalentCategory {
  noun: string;
  icon: string;
  /** Statistics on the card: player columns, or "metric:<name>" from `metrics`. */
  cardStats: string[];
  statLabels: Record<string, string>;
  leaderboard: string[];
  /** Possible roles at an event, most common first. */
  roles: string[];
  eventFigures: Record<string, string>;
}

export const TALENT_CATEGORIES: Record<string, TalentCategory> = {
  sport: {
    noun: 'Player',
    icon: 'activity',
    cardStats: ['career_goals', 'career_assists', 'career_apps', 'career_rating'],
    statLabels: { career_goals: 'Goals', career_assists: 'Assists', career_apps: 'Apps' },
    leaderboard: ['goals', 'assists', 'rating', 'apps', 'followers'],
    roles: ['player', 'coach', 'referee', 'guest'],
    eventFigures: { goals: 'Goals', assists: 'Assists' },
  },
  music: {
    noun: 'Artist',
    icon: 'music',
    cardStats: ['metric:shows', 'follower_count', 'career_awards', 'career_rating'],
    statLabels: { 'metric:shows': 'Shows' },
    leaderboard: ['rating', 'events', 'followers', 'awards'],
    roles: ['performer', 'dj', 'host', 'guest'],
    eventFigures: { crowd: 'Crowd (1-10)', set_min: 'Set (min)' },
  },
  comedy: {
    noun: 'Comedian',
    icon: 'mic',
    cardStats: ['metric:sets', 'follower_count', 'career_awards', 'career_rating'],
    statLabels: { 'metric:sets': 'Sets' },
    leaderboard: ['rating', 'events', 'followers', 'awards'],
    roles: ['performer', 'host', 'guest'],
    eventFigures: { laughs: 'Laughs (1-10)' },
  },
  hackathon: {
    noun: 'Builder',
    icon: 'code',
    cardStats: ['metric:builds', 'career_awards', 'career_events', 'career_rating'],
    statLabels: { 'metric:builds': 'Builds' },
    leaderboard: ['awards', 'rating', 'events', 'followers'],
    roles: ['builder', 'mentor', 'judge', 'guest'],
    eventFigures: { placement: 'Placement' },
  },
  fashion: {
    noun: 'Model',
    icon: 'star',
    cardStats: ['metric:shows', 'follower_count', 'career_awards', 'career_rating'],
    statLabels: { 'metric:shows': 'Shows' },
    leaderboard: ['rating', 'followers', 'events', 'awards'],
    roles: ['model', 'designer', 'judge', 'guest'],
    eventFigures: { walks: 'Walks' },
  },
  esports: {
    noun: 'Gamer',
    icon: 'target',
    cardStats: ['metric:wins', 'career_awards', 'career_events', 'career_rating'],
    statLabels: { 'metric:wins': 'Wins' },
    leaderboard: ['awards', 'rating', 'events', 'followers'],
    roles: ['player', 'coach', 'caster', 'guest'],
    eventFigures: { kills: 'Kills', placement: 'Placement' },
  },
  debate: {
    noun: 'Debater',
    icon: 'message-circle',
    cardStats: ['metric:wins', 'career_awards', 'career_events', 'career_rating'],
    statLabels: { 'metric:wins': 'Wins' },
    leaderboard: ['awards', 'rating', 'events', 'followers'],
    roles: ['speaker', 'judge', 'guest'],
    eventFigures: { points: 'Points' },
  },
  default: {
    noun: 'Talent',
    icon: 'star',
    cardStats: ['career_events', 'follower_count', 'career_awards', 'career_rating'],
    statLabels: {},
    leaderboard: ['rating', 'events', 'followers', 'awards'],
    roles: ['performer', 'host', 'judge', 'guest'],
    eventFigures: {},
  },
};

const TALENT_KINDS = Object.keys(TALENT_CATEGORIES).filter((key) => key !== 'default');

/** Options for filter chips, such as "Sport". */
export const TALENT_OPTIONS = TALENT_KINDS.map((key) => ({ key, label: capitalize(key) }));

/** Statistics of every kind of talent. */
export const UNIVERSAL = {
  events: { key: 'career_events', label: 'Events', icon: 'calendar' },
  rating: { key: 'career_rating', label: 'Rating', icon: 'star' },
  awards: { key: 'career_awards', label: 'Awards', icon: 'award' },
  fans: { key: 'follower_count', label: 'Fans', icon: 'users' },
} as const;

const METRIC_LABELS: Record<string, string> = {
  goals: 'Goals',
  assists: 'Assists',
  rating: 'Rating',
  apps: 'Apps',
  events: 'Events',
  awards: 'Awards',
  followers: 'Fans',
};

const METRIC_PREFIX = 'metric:';

export const talentConfig = (category: string | null | undefined): TalentCategory =>
  getOwnValue(TALENT_CATEGORIES, (category ?? '').toLowerCase()) ?? TALENT_CATEGORIES.default;

const CATEGORY_ALIASES: Record<string, string> = {
  standup: 'comedy',
  comedy_night: 'comedy',
  improv: 'comedy',
};

/** Returns the talent category of an event: the main category has priority; null if none matches. */
export function talentCategoryOf(event: Parameters<typeof sportOf>[0]) {
  const keys = [event.category ?? '', ...(event.categories ?? [])].map((key) => CATEGORY_ALIASES[key] ?? key);
  const kind = keys.find((key) => TALENT_KINDS.includes(key));
  if (kind) return kind;
  if (sportOf(event) !== 'other') return 'sport';
  // Check nightlife last, because sport and comedy events are often listed there too.
  return keys.includes('nightlife') ? 'music' : null;
}

export function statLabel(category: string | null | undefined, key: string): string {
  const label =
    getOwnValue(talentConfig(category).statLabels, key) ??
    Object.values(UNIVERSAL).find((stat) => stat.key === key)?.label;
  return (
    label ??
    capitalize(key.startsWith(METRIC_PREFIX) ? key.slice(METRIC_PREFIX.length) : key.replace('career_', ''))
  );
}

/** Returns the value of a statistic; 0 if it is missing. */
export function resolveStat(player: object | null | undefined, key: string): number {
  const stats = player as Record<string, any> | null | undefined;
  const value = key.startsWith(METRIC_PREFIX)
    ? stats?.metrics?.[key.slice(METRIC_PREFIX.length)]
    : stats?.[key];
  return Number(value) || 0;
}

export const leaderboardMetrics = (category: string | null | undefined) =>
  talentConfig(category).leaderboard.map((key) => ({ key, label: METRIC_LABELS[key] ?? key }));

/** Returns the display name or, if there is none, the full name. */
export const playerName = (player: { known_as?: string | null; full_name?: string | null }) =>
  player.known_as || player.full_name || 'Unknown';

/**
 * Returns all names of a tagged person. The name entered by the host comes first, because any user can claim
 * a card and rename it.
 */
export const guestNames = ({ player, guest_name, profile }: TaggedName) =>
  [guest_name, player?.known_as, player?.full_name, profile?.username].filter((name) => !!name) as string[];

export const guestName = (guest: TaggedName) => guestNames(guest)[0] ?? 'Guest';

/**
 * Returns whether a tag's card belongs to the person whom the host tagged, not to another user who claimed it
 * later.
 */
export const isGuestsOwnCard = (guest: { player: { is_claimed: boolean } | null; user_id: string | null }) =>
  !guest.player?.is_claimed || !!guest.user_id;

/** Returns the overall rating, based on fan ratings or, without them, on games and goals. */
export function playerOVR(player: object | null | undefined): number {
  if (!player) return 0;
  const rating = resolveStat(player, 'career_rating');
  if (rating > 0) return Math.min(99, Math.round(rating * 9.9));
  const goals = Math.min(25, resolveStat(player, 'career_goals') * 2);
  const apps = Math.min(10, Math.floor(resolveStat(player, 'career_apps') / 3));
  return Math.min(85, 55 + goals + apps);
}

/** Formats a rating with one decimal, such as "7.3". */
export const formatRating = (rating: unknown) => (Math.round((Number(rating) || 0) * 10) / 10).toFixed(1);
