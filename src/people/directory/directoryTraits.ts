import { BODY_TYPES, enabledTraits, GENDER_FILTERS, SKIN_TONES, toTextOptions } from '../search/personTraits';

export const DIRECTORY_TRAITS = enabledTraits([
  { trait: 'gender', label: 'Gender', options: GENDER_FILTERS },
  { trait: 'skin_tone', label: 'Skin Tone', options: SKIN_TONES },
  {
    trait: 'hair_style',
    label: 'Hair Style',
    options: toTextOptions(
      'Short',
      'Long',
      'Medium',
      'Bald',
      'Locs/Dreads',
      'Braids',
      'Natural/Afro',
      'Weave',
      'Coloured',
      'Curly',
      'Faded',
    ),
  },
  { trait: 'body_type', label: 'Body Type', options: BODY_TYPES },
  {
    trait: 'interests',
    label: 'Interests',
    options: toTextOptions(
      'Music',
      'Art',
      'Food',
      'Sports',
      'Tech',
      'Fashion',
      'Film',
      'Dance',
      'Gaming',
      'Travel',
      'Fitness',
      'Comedy',
      'Nightlife',
      'Wellness',
      'Business',
    ),
  },
]);

export type AgeRange = readonly [min: number, max: number];
/** Where the sliders stand until the user moves one of them. */
export const INITIAL_AGE_RANGE: AgeRange = [18, 45];

/** Birth years are rounded to five years, so allow a difference of two. */
const BIRTH_YEAR_TOLERANCE = 2;

/** Returns whether a person is in the age range; true without a range, or if their birth year isn't public. */
export function isInAgeRange(birthYear: number | null | undefined, ages: AgeRange | null, thisYear: number) {
  if (!birthYear || !ages) return true;
  const age = thisYear - birthYear;
  return age >= ages[0] - BIRTH_YEAR_TOLERANCE && age <= ages[1] + BIRTH_YEAR_TOLERANCE;
}
