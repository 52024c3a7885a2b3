import { getOwnValue } from '../../core/text/records';
import keywords from './keywords.json';

type KeywordRule = [key: string, words: RegExp];

const toKeywordRules = (table: Record<string, string[]>): KeywordRule[] =>
  Object.entries(table).map(([key, keywordList]) => [
    key,
    new RegExp(`\\b(?:${keywordList.join('|')})\\b`, 'i'),
  ]);

const CATEGORY_RULES = toKeywordRules(keywords.categories);
const SPECIFIC_CATEGORY_RULES = toKeywordRules(keywords.specificCategories);
const EVENT_TAG_RULES = toKeywordRules(keywords.tags);
const EVENT_FORMAT_RULES = toKeywordRules(keywords.formats);
const MAX_CATEGORIES = 3;

const matchingKeys = (table: KeywordRule[], text: string) =>
  table.filter(([, pattern]) => pattern.test(text)).map(([key]) => key);

/**
 * Returns up to three categories. The first one decides where the event is listed, so the title's categories
 * come before those of the text. Specific ones, such as "trivia_night", are used if no broad one applies there.
 */
export function detectCategories(text: string, title = '') {
  const titleCategories = matchingKeys(CATEGORY_RULES, title);
  const broadCategories = [
    // `putSportFirst` decides whether a sport comes first.
    ...(titleCategories.includes('sport') ? [] : titleCategories),
    ...matchingKeys(CATEGORY_RULES, text),
  ];
  const titleDetails = titleCategories.length
    ? []
    : matchingKeys(SPECIFIC_CATEGORY_RULES, title).filter((key) => !(key in keywords.categories));
  const categories = [...titleDetails, ...broadCategories];
  return [...new Set(categories.length ? categories : matchingKeys(SPECIFIC_CATEGORY_RULES, text))].slice(
    0,
    MAX_CATEGORIES,
  );
}

/** A market can be at a theatre, but an event without another category is a play there. */
const CATEGORIES_OF_VENUES = ['nightlife', 'theatre', 'art'];
export const detectVenueCategories = (venue: string) =>
  [...CATEGORY_RULES, ...SPECIFIC_CATEGORY_RULES]
    .filter(([key, pattern]) => CATEGORIES_OF_VENUES.includes(key) && pattern.test(venue))
    .map(([key]) => key)
    .slice(0, 1);

const [[, PLAYED], [, WATCHED], [, SHOWN]] = toKeywordRules({
  played: keywords.played,
  watched: keywords.watched,
  shown: keywords.shown,
});

const firstMentionIndex = (category: string, text: string) =>
  text.search(CATEGORY_RULES.find(([key]) => key === category)![1]);

/**
 * Moves "sport" to the front if matches are the main reason to come, since only sport events have teams,
 * results and a table.
 * - A tournament stays sport even with a DJ.
 * - A braai that shows a match is a food event, unless the match is mentioned first.
 */
function putSportFirst(categories: string[], text: string) {
  const isBraaiEvent =
    categories.includes('food') && firstMentionIndex('food', text) < firstMentionIndex('sport', text);
  if (categories[0] === 'sport' && isBraaiEvent && SHOWN.test(text) && !PLAYED.test(text))
    return ['food', ...categories.filter((key) => key !== 'food')];
  const isSport =
    categories.includes('sport') || Object.values(keywords.signs.sport).some((emoji) => text.includes(emoji));
  return isSport && PLAYED.test(text) && !WATCHED.test(text)
    ? ['sport', ...categories.filter((key) => key !== 'sport')]
    : categories;
}

/**
 * Replaces a broad category by the single sport or contest that the text names, since scores depend on it. A
 * sports day with several sports keeps the broad one.
 */
export function preferSpecificCategory(detected: string[], text: string) {
  const categories = putSportFirst(detected, text);
  const matchesIn = (keywordTable: Record<string, Record<string, string[]>>) =>
    matchingKeys(toKeywordRules(getOwnValue(keywordTable, categories[0]) ?? {}), text);
  // Chat messages often name the sport only by an emoji. 🏐 and 🏀 are also used for netball.
  const emojiMatches = Object.entries(
    getOwnValue<Record<string, string>>(keywords.signs, categories[0]) ?? {},
  )
    .filter(([, emoji]) => text.includes(emoji))
    .map(([key]) => key);
  // Check `likely` words last: other sports also use e.g. "FC" and "5-a-side".
  const specificKeys = [matchesIn(keywords.exact), emojiMatches, matchesIn(keywords.likely)].find(
    ({ length }) => length,
  );
  return specificKeys?.length === 1 ? [...specificKeys, ...categories] : categories;
}

/** Returns tags for access, parking and noise. */
export const detectEventTags = (text: string) => matchingKeys(EVENT_TAG_RULES, text);

/** Returns the format that the title names, or else the text: a market with a band isn't a concert. */
export const parseEventFormat = (text: string, title = '') =>
  [title, text].flatMap((part) => matchingKeys(EVENT_FORMAT_RULES, part))[0] ?? '';
