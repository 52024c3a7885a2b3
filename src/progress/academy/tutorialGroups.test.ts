import { TUTORIALS, tutorialsForFeatures } from '../../shell/tutorials/tutorials';
import { ALL_TUTORIALS, groupTutorials, toPercentage } from './tutorialGroups';

const ids = (category: string, search: string) =>
  groupTutorials(category, search).flatMap(({ tutorials }) => tutorials.map(({ id }) => id));

test('puts every tutorial into one group, including unlisted categories', () => {
  expect(ids(ALL_TUTORIALS, '  ').toSorted()).toEqual(TUTORIALS.map(({ id }) => id).toSorted());
  expect(groupTutorials(ALL_TUTORIALS, '').at(-1)?.category).toBe('Safety & Trust');
});

test('searches titles and categories, ignoring case', () => {
  expect(ids(ALL_TUTORIALS, 'WELCOME')).toContain('welcome');
  expect(
    groupTutorials(
      ALL_TUTORIALS,
      'biz hub',
      tutorialsForFeatures(() => true),
    )[0].tutorials,
  ).toHaveLength(4);
  expect(ids('Reels', 'welcome')).toEqual([]);
});

test.each([
  [0, 0, 0],
  [1, 8, 13],
  [25, 25, 100],
])('for %i of %i, returns %i %%', (done, total, share) => expect(toPercentage(done, total)).toBe(share));
