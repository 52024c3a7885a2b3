import { genderKey } from '../../core/text/gender';
import { profileAge } from '../people/age';
import type { Event, OwnProfile } from '../records';
import { cityKey, eventCategoriesOf, gendersOf, isMeant } from './missionWords';

type Viewer = Partial<
  Pick<OwnProfile, 'gender' | 'birth_date' | 'birth_year' | 'age' | 'city' | 'interests'>
>;
type Categorised = Partial<Pick<Event, 'category' | 'categories'>>;

/** Stored by any version of the app: what is no list of texts asks nothing. */
const texts = (list: unknown): string[] =>
  Array.isArray(list)
    ? list.filter((entry): entry is string => typeof entry === 'string' && entry.trim() !== '')
    : [];
const part = (of: unknown, key: string): unknown =>
  of && typeof of === 'object' ? (of as Record<string, unknown>)[key] : undefined;

/** Whether a mission is made for this viewer at this event. What a viewer doesn't tell keeps nothing from them. */
export function campaignMatchesViewer(
  targeting: unknown,
  viewer?: Viewer | null,
  event?: Categorised | null,
): boolean {
  const people = part(targeting, 'demographics');
  const genders = gendersOf(texts(part(people, 'gender')));
  const gender = genderKey(viewer?.gender);
  if (genders.length && gender && !genders.includes(gender)) return false;

  const age = profileAge(viewer);
  const [least, most] = ['age_min', 'age_max'].map((key) => Number(part(people, key)) || 0);
  if (age !== null && (age < least || (most > 0 && age > most))) return false;

  const cities = texts(part(part(targeting, 'geographic'), 'cities')).map(cityKey);
  if (cities.length && viewer?.city?.trim() && !cities.includes(cityKey(viewer.city))) return false;

  const options = Object.values(part(targeting, 'interests') ?? {}).flatMap(texts);
  const interests = texts(viewer?.interests);
  if (options.length && interests.length) {
    if (!options.some((option) => interests.some((interest) => isMeant(option, interest)))) return false;
  }

  const wanted = texts(part(part(targeting, 'behaviour'), 'event_categories')).map(eventCategoriesOf);
  const kinds = texts([event?.category, ...(event?.categories ?? [])]).map((kind) => kind.toLowerCase());
  return !wanted.length || !kinds.length || wanted.some((keys) => kinds.some((kind) => keys.has(kind)));
}
