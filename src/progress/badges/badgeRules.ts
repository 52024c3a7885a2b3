import type { BadgeCounts } from '../../data/progress/badges';
import { BADGE_CATALOGUE } from './badgeCatalogue';

/** Profile fields that affect badges. */
export interface BadgeProfile {
  vibe_score?: number | null;
  referral_count?: number | null;
  username?: string | null;
  bio?: string | null;
  avatar_url?: string | null;
  city?: string | null;
  badges?: readonly string[] | null;
}

/** Counters with their thresholds, in the order of the announcements. */
const BADGE_STEPS: [
  count: (counts: BadgeCounts, profile: BadgeProfile) => number,
  steps: [number, string][],
][] = [
  [
    ({ events }) => events,
    [
      [1, 'first_yolv'],
      [5, 'yolv_master'],
      [10, 'event_machine'],
      [25, 'impresario'],
    ],
  ],
  [
    (_, { vibe_score }) => Number(vibe_score ?? 0),
    [
      [100, '100_vibes'],
      [500, '500_vibes'],
      [1000, '1000_vibes'],
      [2500, 'vibe_legend'],
      [5000, 'vibe_deity'],
    ],
  ],
  [
    ({ following }) => following,
    [
      [10, 'networker'],
      [50, 'social_butterfly'],
      [100, 'influencer'],
    ],
  ],
  [
    ({ echoes }) => echoes,
    [
      [1, 'first_voice'],
      [20, 'echo_chamber'],
      [100, 'town_crier'],
    ],
  ],
  [
    ({ saves }) => saves,
    [
      [5, 'collector'],
      [20, 'super_saver'],
    ],
  ],
  [
    (_, { referral_count }) => referral_count ?? 0,
    [
      [1, 'recruiter'],
      [3, 'connector'],
      [10, 'kingmaker'],
    ],
  ],
  [
    ({ admissions }) => admissions,
    [
      [1, 'touched_down'],
      [5, 'vibe_scout'],
      [25, 'local_legend'],
    ],
  ],
  [
    (_, { username, bio, avatar_url, city }) => Number(!!username && !!bio && !!avatar_url && !!city),
    [[1, 'verified_citizen']],
  ],
  [
    ({ most_vibes }) => most_vibes,
    [
      [50, 'popular_host'],
      [100, 'headliner'],
    ],
  ],
  [
    ({ answers }) => answers,
    [
      [1, 'committed'],
      [10, 'rsvp_king'],
      [25, 'always_out'],
    ],
  ],
  [({ late_answers }) => late_answers, [[5, 'night_owl']]],
  [({ early_answers }) => early_answers, [[5, 'early_bird']]],
  [
    ({ cities }) => cities,
    [
      [3, 'explorer'],
      [5, 'globetrotter'],
    ],
  ],
];

/** Badges that only the backend awards: for visiting on seven days in a row, and for the highest integrity score. */
const BACKEND_BADGES = ['loyal_raroz', 'social_elite'];

/** The backend awards this badge itself, for events that weren't removed, and never revokes it. */
const SERVER_BADGE = 'yolv_master';
const SERVER_BADGE_MIN_EVENTS = 5;

export function checkBadges(counts: BadgeCounts, profile: BadgeProfile): string[] {
  const hasServerBadge =
    profile.badges?.includes(SERVER_BADGE) || counts.standing_events >= SERVER_BADGE_MIN_EVENTS;
  const reachedBadges = BADGE_STEPS.flatMap(([count, steps]) => {
    const reached = count(counts, profile);
    return steps
      .filter(([from, id]) => (id === SERVER_BADGE ? hasServerBadge : reached >= from))
      .map(([, id]) => id);
  });
  return [...reachedBadges, ...BACKEND_BADGES.filter((id) => profile.badges?.includes(id))];
}

const isInCatalogue = (id: string) => BADGE_CATALOGUE.some((badge) => badge.id === id);

/** Returns newly earned badges, and whether the stored list has to be updated. */
export function badgeChangesOf(earned: readonly string[], storedBadges: readonly string[]) {
  const newBadges = earned.filter((id) => !storedBadges.includes(id));
  return {
    newBadges,
    hasChanged: newBadges.length > 0 || storedBadges.some((id) => isInCatalogue(id) && !earned.includes(id)),
  };
}

/** Returns all badges, earned ones first. */
export const sortEarnedFirst = (earned: readonly string[]) => [
  ...BADGE_CATALOGUE.filter(({ id }) => earned.includes(id)),
  ...BADGE_CATALOGUE.filter(({ id }) => !earned.includes(id)),
];
