import { ADULT_TERMS, HARMLESS_PHRASES, TEEN_TERMS } from './ratedTerms';

export const AGE_TIERS = { GENERAL: 13, TEEN: 16, ADULT: 18 } as const;

export { ADULT_TERMS, TEEN_TERMS };

/** Characters used in place of letters. */
export const LEET_MAP: Record<string, string> = {
  '@': 'a',
  '4': 'a',
  '3': 'e',
  '1': 'i',
  '0': 'o',
  $: 's',
  '5': 's',
  '7': 't',
};

/** Normalizes text for matching: "C0CAINE!!!" becomes "cocaine", "soooo" becomes "so". */
export const normalizeForMatch = (text: unknown) =>
  String(text ?? '')
    .toLowerCase()
    .replace(/[@431057$]/g, (character) => LEET_MAP[character])
    .replace(/(.)\1{2,}/g, '$1')
    .replace(/[^a-z0-9\s]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

/** Matches whole words with common endings: "weeding" matches, "TikTok" doesn't. */
const toPatterns = (tier: Record<string, string[]>) =>
  Object.entries(tier).map(
    ([category, terms]) =>
      [category, new RegExp(`\\b(?:${terms.join('|')})(?:s|es|in|ing|ed|er|ers)?\\b`)] as const,
  );
const ADULT_PATTERNS = toPatterns(ADULT_TERMS);
const TEEN_PATTERNS = toPatterns(TEEN_TERMS);

const HARMLESS_PATTERN = new RegExp(`\\b(?:${HARMLESS_PHRASES.join('|')})`, 'g');

const RATED_TERMS = [...Object.values(ADULT_TERMS), ...Object.values(TEEN_TERMS)]
  .flat()
  .map((term) => ` ${term}`);

/**
 * Returns whether a text contains no rated term. Most texts don't, and this check is cheaper than running all
 * patterns.
 */
function hasNoRatedTerm(plain: string) {
  const text = ` ${plain}`;
  return !RATED_TERMS.some((start) => text.includes(start));
}

const scanTier = (tier: typeof ADULT_PATTERNS, text: string) =>
  tier.filter(([, pattern]) => pattern.test(text)).map(([category]) => category);

/** Returns the first word that raises the minimum age, together with that age; null if there is none. */
export function findRatedWord(text: unknown) {
  const plain = normalizeForMatch(text).replace(HARMLESS_PATTERN, '-');
  for (const [patternsOfTier, minAge] of [
    [ADULT_PATTERNS, AGE_TIERS.ADULT] as const,
    [TEEN_PATTERNS, AGE_TIERS.TEEN] as const,
  ])
    for (const [, pattern] of patternsOfTier) {
      const word = pattern.exec(plain)?.[0];
      if (word) return { word, minAge };
    }
  return null;
}

export interface ContentRating {
  minAge: number;
  mature: boolean;
  /** From 0 to 1. */
  severity: number;
  categories: string[];
  /** Needs a review by moderators. */
  escalate: boolean;
}

type NumberLike = number | string | null | undefined;

/** Returns the minimum age and the matched categories of a user's text. */
export function rateContent(
  text: unknown,
  options: { declaredAgeRestriction?: NumberLike } = {},
): ContentRating {
  // Replace harmless phrases with a dash, so that the words around them don't form a new term.
  const plain = normalizeForMatch(text).replace(HARMLESS_PATTERN, '-');
  const isPlain = hasNoRatedTerm(plain);
  const adult = isPlain ? [] : scanTier(ADULT_PATTERNS, plain);
  const teen = isPlain ? [] : scanTier(TEEN_PATTERNS, plain);
  const tier = adult.length ? AGE_TIERS.ADULT : teen.length ? AGE_TIERS.TEEN : AGE_TIERS.GENERAL;
  const minAge = Math.max(Number(options.declaredAgeRestriction) || 0, tier);
  return {
    minAge,
    mature: minAge >= AGE_TIERS.TEEN,
    severity: Math.min(100, adult.length * 50 + teen.length * 15) / 100,
    categories: [...adult, ...teen],
    escalate: adult.length > 0,
  };
}

/** Returns whether a viewer may see content. Viewers of unknown age only see content for all ages. */
export function canView(viewerAge: NumberLike, requiredAge: NumberLike): boolean {
  const required = Number(requiredAge) || AGE_TIERS.GENERAL;
  if (required <= AGE_TIERS.GENERAL) return true;
  return viewerAge !== null && Number(viewerAge) >= required;
}

interface RatedItem {
  min_age?: NumberLike;
  caption?: string | null;
  body?: string | null;
  title?: string | null;
}

const itemText = ({ caption, body, title }: RatedItem) => caption || body || title || '';

/** Returns the items that the viewer may see. Items without a stored rating are rated by their text. */
export function filterByViewerAge<T extends object>(
  items: T[],
  viewerAge: NumberLike,
  textOf: (item: T) => unknown = itemText,
): T[] {
  if (!Array.isArray(items)) return items;
  const isStored = (item: T) => ((item as RatedItem).min_age ?? null) !== null;
  const texts = items.map((item) => (isStored(item) ? '' : textOf(item)));
  const isPlain = hasNoRatedTerm(normalizeForMatch(texts.join(' | ')));
  return items.filter((item) => {
    if (isStored(item)) return canView(viewerAge, (item as RatedItem).min_age);
    return isPlain || canView(viewerAge, rateContent(textOf(item)).minAge);
  });
}
