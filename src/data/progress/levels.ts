import { VIBE_RANKS } from '../people/ranks';

type LevelName = (typeof VIBE_RANKS)[number]['name'];

export interface VibeLevelInfo {
  name: LevelName;
  min: number;
  max: number;
  /** Null at the highest level. */
  next: LevelName | null;
  /** Points missing to the next level. */
  toNext: number;
  /** From 0 to 100, not rounded. */
  progress: number;
}

export interface LevelPower {
  key: string;
  label: string;
  /** Name in the line icon set. */
  icon: string;
  /** Earned by contributing to the community; shown with a small shield. */
  earned: boolean;
}

/** Powers by level. For display only: the app doesn't check them. */
export const LEVEL_UNLOCKS: Record<LevelName, LevelPower[]> = {
  Raroz: [{ key: 'core', label: 'Discover, Touch Down, Voru, Crew & post Zuzez', icon: 'zap', earned: true }],
  'Elite Raroz': [
    {
      key: 'who_was_there',
      label: 'Who Was There — investigate a venue/time',
      icon: 'search',
      earned: false,
    },
    { key: 'crossed_history', label: 'Deeper Crossed Paths history', icon: 'shuffle', earned: false },
    { key: 'beacon', label: '"I\'m out — pull up" beacon to your Crew', icon: 'radio', earned: false },
    { key: 'create_crew', label: 'Create your own Crew + group chat', icon: 'users', earned: false },
    { key: 'who_viewed', label: 'See who viewed your Rera Vode', icon: 'eye', earned: false },
    { key: 'streak_mult', label: 'Streak multiplier — level up faster', icon: 'trending-up', earned: false },
  ],
  'Royal Raroz': [
    { key: 'host_featured', label: 'Host featured / bigger Zuzez', icon: 'star', earned: false },
    { key: 'recurring', label: 'Recurring series + co-host roles', icon: 'repeat', earned: false },
    { key: 'crew_only', label: 'Crew-only / private Zuzez', icon: 'lock', earned: false },
    { key: 'analytics', label: 'Mini analytics on your Zuzez', icon: 'bar-chart-2', earned: false },
    { key: 'vouch', label: 'Vouch / verify a Yolv — your stamp counts', icon: 'shield', earned: true },
    { key: 'skip_waitlist', label: 'Skip-the-waitlist priority', icon: 'fast-forward', earned: false },
    {
      key: 'ghost_touchdown',
      label: 'Ghost Touch Down — counted but anonymous',
      icon: 'eye-off',
      earned: false,
    },
    { key: 'boost_credits', label: 'Monthly boost credits for your Zuzez', icon: 'gift', earned: false },
  ],
  'Yolv Master': [
    { key: 'curate', label: 'Curate a scene / trusted-moderator powers', icon: 'award', earned: true },
    { key: 'verified_badge', label: 'Verified "Yolv Master" badge', icon: 'check-circle', earned: true },
    { key: 'endorse', label: 'Endorsements that nudge the Lineup', icon: 'trending-up', earned: true },
    { key: 'secret_zuzez', label: 'Access secret / underground Zuzez', icon: 'key', earned: true },
    { key: 'tastemaker', label: 'Tastemaker rail others can follow', icon: 'list', earned: true },
    { key: 'spotlight', label: 'Profile spotlight in "Ravazu to know"', icon: 'sun', earned: true },
  ],
  'Grand Raroz': [
    { key: 'collectible_card', label: '1-of-a-kind animated Rera Vode', icon: 'star', earned: true },
    { key: 'found_movement', label: 'Found an official scene / movement', icon: 'flag', earned: true },
    { key: 'ambassador', label: 'Ambassador status — real-world perks', icon: 'globe', earned: true },
    { key: 'shape_product', label: "Shape the product (founder's council)", icon: 'compass', earned: true },
  ],
};

const toPoints = (score: unknown) => Math.max(0, Number(score) || 0);
const levelIndexOf = (points: number) => VIBE_RANKS.findLastIndex(({ min }) => points >= min);

/** Returns the level of a score. Scores between two levels belong to the lower one. */
export function getVibeLevel(score: unknown = 0): VibeLevelInfo {
  const points = toPoints(score);
  const levelIndex = levelIndexOf(points);
  const level = VIBE_RANKS[levelIndex];
  const next = VIBE_RANKS[levelIndex + 1];
  if (!next) return { ...level, next: null, toNext: 0, progress: 100 };
  return {
    ...level,
    next: next.name,
    toNext: next.min - points,
    progress: ((points - level.min) / (next.min - level.min)) * 100,
  };
}

export const unlocksForLevel = (name: string | null): LevelPower[] =>
  name && Object.hasOwn(LEVEL_UNLOCKS, name) ? LEVEL_UNLOCKS[name as LevelName] : [];

/** Returns the powers of the current level and of all lower ones. */
export const unlockedSoFar = (score: unknown) =>
  VIBE_RANKS.slice(0, levelIndexOf(toPoints(score)) + 1).flatMap(({ name }) => LEVEL_UNLOCKS[name]);

export const nextUnlocks = (score: unknown) => unlocksForLevel(getVibeLevel(score).next);
