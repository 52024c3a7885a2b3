import {
  ALL_CATEGORIES_MAP,
  type Category,
  findCategoryByName,
  searchCategories,
} from '../data/events/feeds/categoryVocabulary';
import { getCategoryLabel } from '../eventkit/categories';

export const ALL_GROUPS = 'All';

/** Returns the group's categories that match the search text. */
export const filterCategories = (search: string, group: string): readonly Category[] => {
  const matches = searchCategories(search);
  return group === ALL_GROUPS ? matches : matches.filter((category) => category.group === group);
};

/** Adds a key unless the maximum is reached. */
export const addCategoryKey = (keys: string[], key: string, maxSelect = Number.POSITIVE_INFINITY) =>
  keys.includes(key) || keys.length >= maxSelect ? keys : [...keys, key];

export const toggleCategoryKey = (keys: string[], key: string, maxSelect?: number) =>
  keys.includes(key)
    ? keys.filter((selectedKey) => selectedKey !== key)
    : addCategoryKey(keys, key, maxSelect);

/**
 * Returns the key of a typed category. Known names use the existing key, since events with a custom category
 * have no teams, fixtures or table.
 */
export const categoryKeyOf = (text: string) =>
  findCategoryByName(text)?.key ?? `custom_${text.trim().toLowerCase().replace(/\s+/g, '_')}`;

/** Returns the label shown on the event's card. Custom categories keep the typed text. */
export const categoryLabel = (key: string) =>
  ALL_CATEGORIES_MAP[key]?.label ?? getCategoryLabel(key).replace('custom_', '').replaceAll('_', ' ');
