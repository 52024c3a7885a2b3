import { TUTORIALS, tutorialsWith } from '../../shell/tutorials/tutorials';
import { ALL, shareOf, shelvesOf } from './shelves';

const ids = (category: string, search: string) =>
  shelvesOf(category, search).flatMap(({ tutorials }) => tutorials.map(({ id }) => id));

test('every tutorial stands on one shelf, also of a category without a chip', () => {
  expect(ids(ALL, '  ').toSorted()).toEqual(TUTORIALS.map(({ id }) => id).toSorted());
  expect(shelvesOf(ALL, '').at(-1)?.category).toBe('Safety & Trust');
});

test('a search looks into titles and categories, whatever the letters', () => {
  expect(ids(ALL, 'WELCOME')).toContain('welcome');
  expect(
    shelvesOf(
      ALL,
      'biz hub',
      tutorialsWith(() => true),
    )[0].tutorials,
  ).toHaveLength(4);
  expect(ids('Reels', 'welcome')).toEqual([]);
});

test.each([
  [0, 0, 0],
  [1, 8, 13],
  [25, 25, 100],
])('%i of %i is %i %%', (done, total, share) => expect(shareOf(done, total)).toBe(share));
