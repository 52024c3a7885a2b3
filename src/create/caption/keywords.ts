import { getOwnValue } from '../../core/text/records';
import keywords from './keywords.json';

type KeywordRule = [key: string, words: RegExp];

const toKeywordRules = (table: Record<string, string[]>): KeywordRule[] =>
  Object.entries(table).map(([key, keywordList]) => [
    key,
    new RegExp(`\\b(?:${keywordList.join('|')})\\b`, 'i'),
  ]);

const CATEGORY_RULES = toKeywordRules(keywords.categories);
const EVENT_TAG_RULES = toKeywordRules(keywords.tags);
const EVENT_FORMAT_RULES = toKeywordRules(keywords.formats);
const MAX_CATEGORIES = 3;

const matchingKeys = (table: KeywordRule[], text: string) =>
  table.filter(([, pattern]) => pattern.test(text)).map(([key]) => key);

export const detectCategories = (text: string) => matchingKeys(CATEGORY_RULES, text).slice(0, MAX_CATEGORIES);

const [[, PLAYED], [, WATCHED], [, SHOWN]] = toKeywordRules({
  played: keywords.played,
  watched: keywords.watched,
  shown: keywords.shown,
});

/** Where a text first names something of a category. */
const firstMentionIndex = (category: string, text: string) =>
  text.search(CATEGORY_RULES.find(([key]) => key === category)![1]);

/**
 * A tournament is one also with a DJ between the matches: only there are teams, results and a table. A braai where a match is
 * shown has a menu instead; a match that is named before the braai is what people come for, and look for under sport.
 */
function putSportFirst(categories: string[], text: string) {
  const isBraai =
    categories.includes('food') && firstMentionIndex('food', text) < firstMentionIndex('sport', text);
  if (categories[0] === 'sport' && isBraai && SHOWN.test(text) && !PLAYED.test(text))
    return ['food', ...categories.filter((key) => key !== 'food')];
  const isSport =
    categories.includes('sport') || Object.values(keywords.signs.sport).some((emoji) => text.includes(emoji));
  return isSport && PLAYED.test(text) && !WATCHED.test(text)
    ? ['sport', ...categories.filter((key) => key !== 'sport')]
    : categories;
}

/**
 * The one sport or contest that a text names goes before its broad category: by it goals are told and counted, and
 * judges have their scores. A sports day of several stays one.
 */
export function preferSpecificCategory(detected: string[], text: string) {
  const categories = putSportFirst(detected, text);
  const namedBy = (keywordTable: Record<string, Record<string, string[]>>) =>
    matchingKeys(toKeywordRules(getOwnValue(keywordTable, categories[0]) ?? {}), text);
  // In chats a ball often says it alone; 🏐 and 🏀 stand for netball too.
  const emojiMatches = Object.entries(
    getOwnValue<Record<string, string>>(keywords.signs, categories[0]) ?? {},
  )
    .filter(([, emoji]) => text.includes(emoji))
    .map(([key]) => key);
  // Other sports have clubs and small sides too.
  const specificKeys = [namedBy(keywords.exact), emojiMatches, namedBy(keywords.likely)].find(
    ({ length }) => length,
  );
  return specificKeys?.length === 1 ? [...specificKeys, ...categories] : categories;
}

/** What is good to know: access, parking, noise. */
export const detectEventTags = (text: string) => matchingKeys(EVENT_TAG_RULES, text);

export const parseEventFormat = (text: string) =>
  EVENT_FORMAT_RULES.find(([, pattern]) => pattern.test(text))?.[0] ?? '';
