import { TUTORIALS, tutorialsForFeatures } from '../../shell/tutorials/tutorials';
import { ALL_CATEGORIES, groupTutorials, toPercentage } from './tutorialGroups';

const ids = (category: string, search: string) =>
  groupTutorials(category, search).flatMap(({ tutorials }) => tutorials.map(({ id }) => id));

test('every tutorial stands on one shelf, also of a category without a chip', () => {
  expect(ids(ALL_CATEGORIES, '  ').toSorted()).toEqual(TUTORIALS.map(({ id }) => id).toSorted());
  expect(groupTutorials(ALL_CATEGORIES, '').at(-1)?.category).toBe('Safety & Trust');
});

test('a search looks into titles and categories, whatever the letters', () => {
  expect(ids(ALL_CATEGORIES, 'WELCOME')).toContain('welcome');
  expect(
    groupTutorials(
      ALL_CATEGORIES,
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
])('%i of %i is %i %%', (done, total, share) => expect(toPercentage(done, total)).toBe(share));
