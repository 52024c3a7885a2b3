import type { BadgeCounts } from '../../data/progress/badges';
import { BADGE_CATALOGUE } from './badgeCatalogue';
import { type BadgeProfile, badgeChangesOf, checkBadges, sortEarnedFirst } from './badgeRules';

const NOTHING: BadgeCounts = {
  events: 0,
  standing_events: 0,
  most_vibes: 0,
  following: 0,
  echoes: 0,
  saves: 0,
  admissions: 0,
  answers: 0,
  late_answers: 0,
  early_answers: 0,
  cities: 0,
};

test.each<[string, Partial<BadgeCounts>, BadgeProfile, string[]]>([
  ['nothing', {}, {}, []],
  ['a first event and 150 points', { events: 1 }, { vibe_score: 150 }, ['first_yolv', '100_vibes']],
  ['five events with one cancelled', { events: 5, standing_events: 4 }, {}, ['first_yolv']],
  [
    'five events without a cancellation',
    { events: 5, standing_events: 5 },
    {},
    ['first_yolv', 'yolv_master'],
  ],
  [
    'badges stored by the backend',
    {},
    { badges: ['loyal_raroz', 'yolv_master'] },
    ['yolv_master', 'loyal_raroz'],
  ],
  ['one check-in', { admissions: 1 }, {}, ['touched_down']],
  ['a profile without a city', {}, { username: 'a', bio: 'b', avatar_url: 'c', city: '' }, []],
  ['a complete profile', {}, { username: 'a', bio: ' ', avatar_url: 'c', city: 'd' }, ['verified_citizen']],
  ['three referrals', {}, { referral_count: 3 }, ['recruiter', 'connector']],
  [
    'RSVPs at two in the morning',
    { answers: 5, late_answers: 5, early_answers: 5, cities: 3 },
    {},
    ['committed', 'night_owl', 'early_bird', 'explorer'],
  ],
])('awards badges for %s', (_, counts, profile, earned) =>
  expect(checkBadges({ ...NOTHING, ...counts }, profile)).toEqual(earned),
);

test('awards all badges except the discontinued one and those of the backend', () => {
  const highCounts = Object.fromEntries(
    Object.keys(NOTHING).map((key) => [key, 100]),
  ) as unknown as BadgeCounts;
  const completeProfile = {
    vibe_score: 5000,
    referral_count: 10,
    username: 'a',
    bio: 'b',
    avatar_url: 'c',
    city: 'd',
  };
  const earned = checkBadges(highCounts, completeProfile);
  expect(BADGE_CATALOGUE.filter(({ id }) => !earned.includes(id)).map(({ id }) => id)).toEqual([
    'early_adopter',
    'loyal_raroz',
    'social_elite',
  ]);
  expect(earned).toHaveLength(33);
});

test('detects changed badges and ignores those awarded by the backend', () => {
  expect(badgeChangesOf(['committed', 'loyal_raroz'], ['loyal_raroz'])).toEqual({
    newBadges: ['committed'],
    hasChanged: true,
  });
  expect(badgeChangesOf(['committed', 'loyal_raroz'], ['loyal_raroz', 'committed'])).toEqual({
    newBadges: [],
    hasChanged: false,
  });
  expect(badgeChangesOf([], ['100_vibes'])).toEqual({ newBadges: [], hasChanged: true });
  expect(
    sortEarnedFirst(['committed', 'first_yolv'])
      .slice(0, 3)
      .map(({ id }) => id),
  ).toEqual(['first_yolv', 'committed', '100_vibes']);
});
