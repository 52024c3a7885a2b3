import { genderKey } from '../../core/text/gender';
import { nonEmptyStrings } from '../../core/text/nonEmptyStrings';
import { profileAge } from '../people/age';
import type { Event, OwnProfile } from '../records';
import {
  canonicalCity,
  categoriesOfEventOption,
  gendersOfOptions,
  optionMatchesInterest,
} from './targetingOptions';

type Viewer = Partial<
  Pick<OwnProfile, 'gender' | 'birth_date' | 'birth_year' | 'age' | 'city' | 'interests'>
>;
type CategorizedEvent = Partial<Pick<Event, 'category' | 'categories'>>;

const propertyOf = (source: unknown, key: string): unknown =>
  source && typeof source === 'object' ? (source as Record<string, unknown>)[key] : undefined;

/** Returns whether a mission targets this viewer at this event. Unknown profile fields count as a match. */
export function campaignMatchesViewer(
  targeting: unknown,
  viewer?: Viewer | null,
  event?: CategorizedEvent | null,
  now = new Date(),
): boolean {
  const people = propertyOf(targeting, 'demographics');
  const genders = gendersOfOptions(nonEmptyStrings(propertyOf(people, 'gender')));
  const gender = genderKey(viewer?.gender);
  if (genders.length && gender && !genders.includes(gender)) return false;

  const age = profileAge(viewer, now);
  const [minAge, maxAge] = ['age_min', 'age_max'].map((key) => Number(propertyOf(people, key)) || 0);
  if (age !== null && (age < minAge || (maxAge > 0 && age > maxAge))) return false;

  const cities = nonEmptyStrings(propertyOf(propertyOf(targeting, 'geographic'), 'cities')).map(
    canonicalCity,
  );
  if (cities.length && viewer?.city?.trim() && !cities.includes(canonicalCity(viewer.city))) return false;

  const options = Object.values(propertyOf(targeting, 'interests') ?? {}).flatMap(nonEmptyStrings);
  const interests = nonEmptyStrings(viewer?.interests);
  if (options.length && interests.length) {
    if (!options.some((option) => interests.some((interest) => optionMatchesInterest(option, interest))))
      return false;
  }

  const targetedCategories = nonEmptyStrings(
    propertyOf(propertyOf(targeting, 'behaviour'), 'event_categories'),
  ).map(categoriesOfEventOption);
  const kinds = nonEmptyStrings([event?.category, ...(event?.categories ?? [])]).map((kind) =>
    kind.toLowerCase(),
  );
  return (
    !targetedCategories.length ||
    !kinds.length ||
    targetedCategories.some((keys) => kinds.some((kind) => keys.has(kind)))
  );
}
