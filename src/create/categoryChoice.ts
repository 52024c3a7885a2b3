import {
  ALL_CATEGORIES_MAP,
  type Category,
  findCategoryByName,
  searchCategories,
} from '../data/events/feeds/categoryVocabulary';
import { getCategoryLabel } from '../eventkit/categories';

export const ALL_GROUPS = 'All';

/** The categories of a group that the search text finds. */
export const filterCategories = (search: string, group: string): readonly Category[] => {
  const matches = searchCategories(search);
  return group === ALL_GROUPS ? matches : matches.filter((category) => category.group === group);
};

/** Adds a key, unless there are as many as may be. */
export const addCategoryKey = (keys: string[], key: string, maxSelect = Number.POSITIVE_INFINITY) =>
  keys.includes(key) || keys.length >= maxSelect ? keys : [...keys, key];

export const toggleCategoryKey = (keys: string[], key: string, maxSelect?: number) =>
  keys.includes(key)
    ? keys.filter((selectedKey) => selectedKey !== key)
    : addCategoryKey(keys, key, maxSelect);

/** The key of a category that somebody typed: a match under a made-up one would have no teams, fixtures or table. */
export const categoryKeyOf = (text: string) =>
  findCategoryByName(text)?.key ?? `custom_${text.trim().toLowerCase().replace(/\s+/g, '_')}`;

/** As the event's card will call it; one that somebody made up is called as it was typed. */
export const categoryLabel = (key: string) =>
  ALL_CATEGORIES_MAP[key]?.label ?? getCategoryLabel(key).replace('custom_', '').replaceAll('_', ' ');
