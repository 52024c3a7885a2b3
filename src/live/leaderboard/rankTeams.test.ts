import type { ContestTeamSummary, TeamScore } from '../../data/events/night/teams';
import { scoreColor } from '../../eventkit/scoreColor';
import { SIGNAL_COLORS } from '../../theme';
import { rankTeams } from './rankTeams';

const team = (id: string) => ({ id, name: id }) as ContestTeamSummary;
const score = (team_id: string, category: string, judged: number, percent: number): TeamScore => ({
  team_id,
  category,
  judged,
  percent,
});

test('ranks teams by score, with ties by name and unjudged last', () => {
  const list = rankTeams(['ants', 'bees', 'cats', 'dogs', 'eels'].map(team), [
    score('bees', 'Idea', 1, 80),
    score('bees', 'Build', 1, 60),
    score('dogs', 'Idea', 3, 210),
    score('eels', 'Idea', 1, 0),
    score('cats', 'Idea', 1, 90),
  ]);
  expect(list.map(({ id, avgScore, scoreCount }) => [id, avgScore, scoreCount])).toEqual([
    ['cats', 90, 1],
    ['bees', 70, 2],
    ['dogs', 70, 3],
    ['eels', 0, 1],
    ['ants', null, 0],
  ]);
  expect(list[2].byCategory).toEqual([{ category: 'Idea', percent: 70 }]);
});

test.each([
  [null, null],
  [75, SIGNAL_COLORS.success],
  [74.6, SIGNAL_COLORS.warning],
  [50, SIGNAL_COLORS.warning],
  [49.9, SIGNAL_COLORS.danger],
])('returns the colour for an average of %p', (average, colour) => expect(scoreColor(average)).toBe(colour));
