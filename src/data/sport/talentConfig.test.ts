import {
  leaderboardMetrics,
  playerOVR,
  resolveStat,
  statLabel,
  talentCategoryOf,
  talentConfig,
} from './talentConfig';
import { countRoleVotes } from './tournamentEngine';

test.each([
  [null, 0],
  [{ career_rating: 7.2 }, 71],
  [{ career_rating: 10 }, 99],
  [{ career_rating: 0, career_goals: 4, career_apps: 10 }, 66],
  [{ career_goals: 20, career_apps: 60 }, 85],
  [{ career_goals: 'many' }, 55],
])('playerOVR: %j is %i', (player, rating) => expect(playerOVR(player)).toBe(rating));

test.each([
  ['music', 'follower_count', 'Fans'],
  ['sport', 'career_goals', 'Goals'],
  ['music', 'career_apps', 'Apps'],
  [null, 'metric:wins', 'Wins'],
])('statLabel: %s labels %s as "%s"', (category, key, label) => expect(statLabel(category, key)).toBe(label));

test.each([
  ['Music', 'Artist'],
  ['football', 'Talent'],
  ['constructor', 'Talent'],
  [undefined, 'Talent'],
])('talentConfig: %s has the noun "%s"', (category, noun) => expect(talentConfig(category).noun).toBe(noun));

test.each([
  ['sport', ['football', 'nightlife'], 'sport'],
  ['nightlife', ['nightlife', 'football'], 'sport'],
  ['nightlife', ['comedy_night'], 'comedy'],
  ['art', ['standup', 'nightlife'], 'comedy'],
  ['music', ['jazz', 'comedy'], 'music'],
  ['nightlife', ['club_night'], 'music'],
  ['food', [], null],
])('talentCategoryOf %s with %j is %s', (category, categories, kind) =>
  expect(talentCategoryOf({ category, categories, sport_type: null })).toBe(kind),
);

test('reads statistics from columns and metrics, with labels', () => {
  const artist = { career_rating: '8.5', metrics: { shows: 12 } };
  expect(['career_rating', 'metric:shows', 'metric:wins'].map((key) => resolveStat(artist, key))).toEqual([
    8.5, 12, 0,
  ]);
  expect(leaderboardMetrics('hackathon').map(({ label }) => label)).toEqual([
    'Awards',
    'Rating',
    'Events',
    'Fans',
  ]);
});

test('counts one vote per club and keeps the order of ties', () => {
  const vote = (id: string, voter_club_id: string) => ({
    candidate: { id, username: id, avatar_url: null },
    voter_club_id,
  });
  const votes = [
    vote('b', '1'),
    vote('a', '1'),
    vote('b', '1'),
    vote('b', '2'),
    vote('c', '3'),
    vote('c', '4'),
  ];
  expect(countRoleVotes(votes).map((result) => [result.candidate_id, result.votes])).toEqual([
    ['b', 2],
    ['c', 2],
    ['a', 1],
  ]);
});
