import { entryOf } from '../../core/text/records';
import keywords from './keywords.json';

type Rule = [key: string, words: RegExp];

const rules = (table: Record<string, string[]>): Rule[] =>
  Object.entries(table).map(([key, words]) => [key, new RegExp(`\\b(?:${words.join('|')})\\b`, 'i')]);

const CATEGORY_RULES = rules(keywords.categories);
const EVENT_TAG_RULES = rules(keywords.tags);
const EVENT_FORMAT_RULES = rules(keywords.formats);
const MOST_CATEGORIES = 3;

const matching = (table: Rule[], text: string) =>
  table.filter(([, words]) => words.test(text)).map(([key]) => key);

export const detectCategories = (text: string) => matching(CATEGORY_RULES, text).slice(0, MOST_CATEGORIES);

const [[, PLAYED], [, WATCHED], [, SHOWN]] = rules({
  played: keywords.played,
  watched: keywords.watched,
  shown: keywords.shown,
});

/** Where a text first names something of a category. */
const placeOf = (category: string, text: string) =>
  text.search(CATEGORY_RULES.find(([key]) => key === category)![1]);

/**
 * A tournament is one also with a DJ between the matches: only there are teams, results and a table. A braai where a match is
 * shown has a menu instead; a match that is named before the braai is what people come for, and look for under sport.
 */
function playedFirst(found: string[], text: string) {
  const isBraai = found.includes('food') && placeOf('food', text) < placeOf('sport', text);
  if (found[0] === 'sport' && isBraai && SHOWN.test(text) && !PLAYED.test(text))
    return ['food', ...found.filter((key) => key !== 'food')];
  const isSport =
    found.includes('sport') || Object.values(keywords.signs.sport).some((sign) => text.includes(sign));
  return isSport && PLAYED.test(text) && !WATCHED.test(text)
    ? ['sport', ...found.filter((key) => key !== 'sport')]
    : found;
}

/**
 * The one sport or contest that a text names goes before its broad category: by it goals are told and counted, and
 * judges have their scores. A sports day of several stays one.
 */
export function withExactCategory(found: string[], text: string) {
  const categories = playedFirst(found, text);
  const namedBy = (words: Record<string, Record<string, string[]>>) =>
    matching(rules(entryOf(words, categories[0]) ?? {}), text);
  // In chats a ball often says it alone; 🏐 and 🏀 stand for netball too.
  const shown = Object.entries(entryOf<Record<string, string>>(keywords.signs, categories[0]) ?? {})
    .filter(([, sign]) => text.includes(sign))
    .map(([key]) => key);
  // Other sports have clubs and small sides too.
  const named = [namedBy(keywords.exact), shown, namedBy(keywords.likely)].find(({ length }) => length);
  return named?.length === 1 ? [...named, ...categories] : categories;
}

/** What is good to know: access, parking, noise. */
export const detectEventTags = (text: string) => matching(EVENT_TAG_RULES, text);

export const parseEventFormat = (text: string) =>
  EVENT_FORMAT_RULES.find(([, words]) => words.test(text))?.[0] ?? '';
