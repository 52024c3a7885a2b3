import { GeoUtils } from '../../core/geo';
import { type Gender, genderKey } from '../../core/text/gender';
import { TOWNS, type Town } from '../../core/towns';
import { categoriesOfFilter, categoriesOfInterest } from '../events/feeds/categoryFilters';

/**
 * What the options of a mission's targeting mean in profiles and events. The options are stored as they were offered;
 * whoever compares them asks here.
 */

/** By option; every other one stands for the category of its own name. */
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

/** Event interests that are called otherwise as a feed filter. "Tech" is a whole group whose filter finds games too. */
const FILTER_BY_EVENT_OPTION: Partial<Record<string, string>> = {
  'food & drink': 'food',
  business: 'biz',
  family: 'kids',
};

const normalizeText = (text: string) => text.trim().toLowerCase();

/** The categories that an option of the interests means. */
export function categoriesOfInterestOption(option: string): string[] {
  const word = normalizeText(option);
  return categoriesOfInterest(CATEGORY_BY_INTEREST_OPTION[word] ?? word);
}

const includesAll = (some: string[], others: string[]) => others.every((key) => some.includes(key));

/** Whether somebody with this interest is meant by the option: one of both contains the other. */
export function optionMatchesInterest(option: string, interest: string) {
  const [optionCategories, interestCategories] = [
    categoriesOfInterestOption(option),
    categoriesOfInterest(interest),
  ];
  return (
    includesAll(interestCategories, optionCategories) || includesAll(optionCategories, interestCategories)
  );
}

/** The categories of the events that an event interest means. */
export function categoriesOfEventOption(option: string): ReadonlySet<string> {
  const word = normalizeText(option);
  if (word === 'tech') return new Set(categoriesOfInterest('tech').filter((key) => key !== 'gaming'));
  return categoriesOfFilter(FILTER_BY_EVENT_OPTION[word] ?? word) ?? new Set();
}

/** The genders that are asked for; none when all are. */
export const gendersOfOptions = (options: readonly string[]): Gender[] =>
  options.some((option) => normalizeText(option) === 'all')
    ? []
    : options.map(genderKey).filter((gender): gender is Gender => gender !== null);

/** By former names, by those of the municipality, and as one says it. */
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

/** A city by the one name of its many: that of the city in which a part of one lies. */
export function canonicalCity(text: string) {
  const name = normalizeText(text);
  const part = TOWNS.find((town) => town.size === 2 && normalizeText(town.name) === name);
  if (part) return normalizeText(CITIES.reduce((a, b) => (away(part, a) <= away(part, b) ? a : b)).name);
  return CITY_ALIASES[name] ?? name;
}
