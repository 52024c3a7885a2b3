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

/** What is good to know: access, parking, noise. */
export const detectEventTags = (text: string) => matching(EVENT_TAG_RULES, text);

export const parseEventFormat = (text: string) =>
  EVENT_FORMAT_RULES.find(([, words]) => words.test(text))?.[0] ?? '';
