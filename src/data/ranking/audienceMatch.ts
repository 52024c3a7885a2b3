import { GeoUtils } from '../../core/geo';
import { genderKey } from '../../core/text/gender';
import { nonEmptyStrings } from '../../core/text/nonEmptyStrings';
import type { EventAudience, OwnProfile } from '../records';

type Person = Partial<
  Pick<
    OwnProfile,
    | 'gender'
    | 'birth_year'
    | 'clan_name'
    | 'surname'
    | 'home_village'
    | 'city'
    | 'languages'
    | 'community_tags'
    | 'career_title'
    | 'lat'
    | 'lon'
  >
>;

interface OptionalSpot {
  lat?: number | null;
  lon?: number | null;
}

interface Criterion {
  /** Text that explains the match in invitations. */
  reason: string;
  matches: (person: Person) => boolean;
}

const normalizeText = (text: string | null | undefined) => (text ?? '').trim().toLowerCase();
const normalizeTexts = (texts: unknown) => nonEmptyStrings(texts).map(normalizeText);
const normalizeGender = (text: string | null | undefined) => genderKey(text) ?? normalizeText(text);

/** Returns the criteria of an audience. Empty lists add no criterion. */
export function audienceCriteria(
  audience: EventAudience,
  origin: OptionalSpot = {},
  year = new Date().getFullYear(),
): Criterion[] {
  const { age_min = 0, age_max = 0, radius_km = 0 } = audience;
  const tags = nonEmptyStrings(audience.community_tags);
  const criteria: Criterion[] = [];
  const add = (isRequired: unknown, reason: string, matches: Criterion['matches']) => {
    if (isRequired) criteria.push({ reason, matches });
  };
  const oneOf = (listed: string[] | undefined, reason: string, read: (person: Person) => string) => {
    const texts = normalizeTexts(listed);
    add(texts.length, reason, (person) => texts.includes(read(person)));
  };

  add(age_min > 0 || age_max > 0, 'your age group', ({ birth_year }) => {
    const age = birth_year ? year - birth_year : -1;
    return age >= Math.max(0, age_min) && !(age_max > 0 && age > age_max);
  });
  oneOf(nonEmptyStrings(audience.genders).map(normalizeGender), 'you', ({ gender }) =>
    normalizeGender(gender),
  );
  oneOf(audience.clans, 'your clan', ({ clan_name }) => normalizeText(clan_name));
  oneOf(audience.surnames, 'your family name', ({ surname }) => normalizeText(surname));
  oneOf(audience.villages, 'your home area', ({ home_village }) => normalizeText(home_village));
  oneOf(audience.cities, 'your city', ({ city }) => normalizeText(city));
  const languages = normalizeTexts(audience.languages);
  add(languages.length, 'your language', (person) =>
    normalizeTexts(person.languages).some((spoken) => languages.includes(spoken)),
  );
  add(tags.length, 'your community', (person) => !!person.community_tags?.some((tag) => tags.includes(tag)));
  add(
    radius_km > 0,
    'nearby you',
    ({ lat, lon }) =>
      !!(lat && lon && origin.lat && origin.lon) &&
      GeoUtils.getDistance(origin.lat, origin.lon, lat, lon) <= radius_km,
  );
  const careers = normalizeTexts(audience.careers);
  add(careers.length, 'your profession', ({ career_title }) => {
    const title = normalizeText(career_title);
    return !!title && careers.some((career) => title.includes(career) || career.includes(title));
  });
  return criteria;
}

/**
 * Returns whether the person belongs to the audience. Must match the database function `app.match_audience`,
 * which selects the recipients of event invitations.
 */
export function isInAudience(
  person: Person,
  audience: EventAudience,
  origin?: OptionalSpot,
  year?: number,
): boolean {
  const criteria = audienceCriteria(audience, origin, year);
  if (!criteria.length) return false;
  return audience.match_mode === 'all'
    ? criteria.every(({ matches }) => matches(person))
    : criteria.some(({ matches }) => matches(person));
}

export const describeTargetReason = (audience: EventAudience) =>
  audienceCriteria(audience)
    .slice(0, 2)
    .map(({ reason }) => reason)
    .join(' & ') || 'a match';
