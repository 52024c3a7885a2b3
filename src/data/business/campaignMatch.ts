import { genderKey } from '../../core/text/gender';
import { textsIn } from '../../core/text/textsIn';
import { profileAge } from '../people/age';
import type { Event, OwnProfile } from '../records';
import { cityKey, eventCategoriesOf, gendersOf, isMeant } from './missionWords';

type Viewer = Partial<
  Pick<OwnProfile, 'gender' | 'birth_date' | 'birth_year' | 'age' | 'city' | 'interests'>
>;
type Categorised = Partial<Pick<Event, 'category' | 'categories'>>;

const part = (of: unknown, key: string): unknown =>
  of && typeof of === 'object' ? (of as Record<string, unknown>)[key] : undefined;

/** Whether a mission is made for this viewer at this event. What a viewer doesn't tell keeps nothing from them. */
export function campaignMatchesViewer(
  targeting: unknown,
  viewer?: Viewer | null,
  event?: Categorised | null,
  now = new Date(),
): boolean {
  const people = part(targeting, 'demographics');
  const genders = gendersOf(textsIn(part(people, 'gender')));
  const gender = genderKey(viewer?.gender);
  if (genders.length && gender && !genders.includes(gender)) return false;

  const age = profileAge(viewer, now);
  const [least, most] = ['age_min', 'age_max'].map((key) => Number(part(people, key)) || 0);
  if (age !== null && (age < least || (most > 0 && age > most))) return false;

  const cities = textsIn(part(part(targeting, 'geographic'), 'cities')).map(cityKey);
  if (cities.length && viewer?.city?.trim() && !cities.includes(cityKey(viewer.city))) return false;

  const options = Object.values(part(targeting, 'interests') ?? {}).flatMap(textsIn);
  const interests = textsIn(viewer?.interests);
  if (options.length && interests.length) {
    if (!options.some((option) => interests.some((interest) => isMeant(option, interest)))) return false;
  }

  const wanted = textsIn(part(part(targeting, 'behaviour'), 'event_categories')).map(eventCategoriesOf);
  const kinds = textsIn([event?.category, ...(event?.categories ?? [])]).map((kind) => kind.toLowerCase());
  return !wanted.length || !kinds.length || wanted.some((keys) => kinds.some((kind) => keys.has(kind)));
}
