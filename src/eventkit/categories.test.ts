import glyphs from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/MaterialCommunityIcons.json';
import {
  CAT_KEY_TO_SUBCATS,
  categoriesOfInterest,
  GROUP_FILTER_KEYS,
  isInCategory,
} from '../data/events/feeds/categoryFilters';
import {
  ALL_CATEGORIES,
  ALL_CATEGORIES_MAP,
  CATEGORY_GROUPS,
  searchCategories,
} from '../data/events/feeds/categoryVocabulary';
import { CATEGORY_CONFIG } from './categories';

const found = (query: string) => searchCategories(query).map(({ key }) => key);

test('each category has a unique key, an icon and a group with a filter', () => {
  expect(ALL_CATEGORIES).toHaveLength(668);
  expect(new Set(ALL_CATEGORIES.map(({ key }) => key)).size).toBe(668);
  expect(ALL_CATEGORIES.filter(({ icon }) => !(icon in glyphs))).toEqual([]);
  expect(CATEGORY_GROUPS).toHaveLength(24);
  expect(Object.values(GROUP_FILTER_KEYS).filter((key) => !(key in CATEGORY_CONFIG))).toEqual([]);
  expect(ALL_CATEGORIES_MAP.hiphop).toMatchObject({ label: 'Hip-Hop', group: 'Music' });
  expect(ALL_CATEGORIES_MAP.charity_run).toMatchObject({ label: 'Charity Run', icon: 'run-fast' });
  expect(ALL_CATEGORIES_MAP.constructor).toBeUndefined();
});

test('finds categories by name, group or key, ignoring spaces', () => {
  expect(found('   ')).toHaveLength(668);
  expect(found('yoga')).toEqual(['yoga', 'hotfyoga', 'hatha']);
  expect(found('jazz')).toEqual(['jazz', 'jazz_bar']);
  expect(found('jazz ')).toEqual(['jazz', 'jazz_bar']);
  expect(found('music')).toHaveLength(94);
  expect(found('Food')).toHaveLength(41);
});

test('each feed filter includes its categories', () => {
  const sizes = Object.entries(CAT_KEY_TO_SUBCATS).map(([key, set]) => `${key} ${set?.size}`);
  expect(sizes.sort().join(', ')).toBe(
    'anime 4, art 52, beauty 11, biz 31, books 10, cars 10, charity 11, comedy 7, conference 6, cooking 10, ' +
      'crafts 43, culture 9, dance 24, dating 28, edu 28, esports 17, fashion 24, festival 5, film 6, fitness 12, ' +
      'food 38, gaming 47, health 17, kids 16, lgbtq 2, market 16, mental 9, motorsport 8, music 93, nature 25, networking 5, ' +
      'nightlife 12, parenting 6, party 11, photography 5, poetry 4, politics 16, property 3, religion 22, ' +
      'science 20, seniors 1, sport 77, standup 4, startup 12, travel 27, virtual 11, wellness 32, wine 8, ' +
      'workshop 8, yoga 9',
  );
});

test.each<[string, Parameters<typeof isInCategory>[0], boolean]>([
  ['gaming', { category: 'ai' }, true],
  ['market', { category: 'food', categories: ['Braai'] }, true],
  ['pets', { category: 'pets' }, true],
  ['biz', { category: 'biz' }, true],
  ['music', { category: 'food', categories: null }, false],
  ['all', {}, true],
  ['constructor', { category: 'music' }, false],
])('the filter %s matches %j: %s', (filter, event, expected) =>
  expect(isInCategory(event, filter)).toBe(expected),
);

test('interest in nature includes hikes, wildlife and gardens', () =>
  expect(categoriesOfInterest('Nature')).toEqual(
    expect.arrayContaining(['hiking', 'wildlife', 'gardening']),
  ));
