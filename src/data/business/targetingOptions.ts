import { GeoUtils } from '../../core/geo';
import { type Gender, genderKey } from '../../core/text/gender';
import { TOWNS, type Town } from '../../core/towns';
import { categoriesOfFilter, categoriesOfInterest } from '../events/feeds/categoryFilters';

/** Maps the stored targeting options of missions to profile interests and event categories. */

/** Maps interest options to their category where the names differ. */
const CATEGORY_BY_INTEREST_OPTION: Partial<Record<string, string>> = {
  'sa braai': 'braai',
  'hip-hop': 'hiphop',
  'r&b': 'rnb',
  pop: 'music',
  rock: 'music',
  gqom: 'music',
  kwaito: 'music',
  streetwear: 'streetstyle',
  formal: 'fashion',
  traditional: 'fashion',
  casual: 'fashion',
  luxury: 'luxury_fashion',
  sports: 'fashion',
  italian: 'food',
  asian: 'asian_food',
  american: 'food',
  indian: 'indian_food',
  'middle eastern': 'food',
  african: 'african_food',
  mexican: 'mexican_food',
  reading: 'books',
  dancing: 'dance',
  crafts: 'craft',
  diy: 'hobbies',
  'youth development': 'youth',
  education: 'edu',
  'gender equality': 'gender_rights',
  'animal welfare': 'animals',
};

/**
 * Maps event options to their feed filter where the names differ. "Tech" is handled separately, because its
 * filter includes gaming.
 */
const FILTER_BY_EVENT_OPTION: Partial<Record<string, string>> = {
  'food & drink': 'food',
  business: 'biz',
  family: 'kids',
};

const normalizeText = (text: string) => text.trim().toLowerCase();

/** Returns the categories that match an interest option. */
export function categoriesOfInterestOption(option: string): string[] {
  const word = normalizeText(option);
  return categoriesOfInterest(CATEGORY_BY_INTEREST_OPTION[word] ?? word);
}

const includesAll = (some: string[], others: string[]) => others.every((key) => some.includes(key));

/**
 * Returns whether an interest matches a targeting option: the categories of one must include those of the
 * other.
 */
export function optionMatchesInterest(option: string, interest: string) {
  const [optionCategories, interestCategories] = [
    categoriesOfInterestOption(option),
    categoriesOfInterest(interest),
  ];
  return (
    includesAll(interestCategories, optionCategories) || includesAll(optionCategories, interestCategories)
  );
}

/** Returns the event categories that match an event interest option. */
export function categoriesOfEventOption(option: string): ReadonlySet<string> {
  const word = normalizeText(option);
  if (word === 'tech') return new Set(categoriesOfInterest('tech').filter((key) => key !== 'gaming'));
  return categoriesOfFilter(FILTER_BY_EVENT_OPTION[word] ?? word) ?? new Set();
}

/** Returns the targeted genders, or an empty list if everyone is targeted. */
export const gendersOfOptions = (options: readonly string[]): Gender[] =>
  options.some((option) => normalizeText(option) === 'all')
    ? []
    : options.map(genderKey).filter((gender): gender is Gender => gender !== null);

/** Former names, municipalities and colloquial names of cities. */
export const CITY_ALIASES: Partial<Record<string, string>> = {
  'port elizabeth': 'gqeberha',
  pe: 'gqeberha',
  'nelson mandela bay': 'gqeberha',
  nelspruit: 'mbombela',
  pietersburg: 'polokwane',
  grahamstown: 'makhanda',
  witbank: 'emalahleni',
  queenstown: 'komani',
  umtata: 'mthatha',
  mafikeng: 'mahikeng',
  soweto: 'johannesburg',
  joburg: 'johannesburg',
  jozi: 'johannesburg',
  jhb: 'johannesburg',
  egoli: 'johannesburg',
  tshwane: 'pretoria',
  pta: 'pretoria',
  kaapstad: 'cape town',
  capetown: 'cape town',
  cpt: 'cape town',
  ethekwini: 'durban',
  dbn: 'durban',
  durbs: 'durban',
  mangaung: 'bloemfontein',
  'buffalo city': 'east london',
};
const CITIES = TOWNS.filter(({ size }) => size === 0);
const away = (from: Town, to: Town) => GeoUtils.getDistance(from.lat, from.lon, to.lat, to.lon);

/** Returns the canonical city name. Suburbs map to the nearest city. */
export function canonicalCity(text: string) {
  const name = normalizeText(text);
  const part = TOWNS.find((town) => town.size === 2 && normalizeText(town.name) === name);
  if (part) return normalizeText(CITIES.reduce((a, b) => (away(part, a) <= away(part, b) ? a : b)).name);
  return CITY_ALIASES[name] ?? name;
}
