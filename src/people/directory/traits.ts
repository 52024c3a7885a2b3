import { asShown, BODY_TYPES, GENDERS, launchedTraits, SKIN_TONES } from '../finding/describe';

export const DIRECTORY_TRAITS = launchedTraits([
  { trait: 'gender', label: 'Gender', options: GENDERS },
  { trait: 'skin_tone', label: 'Skin Tone', options: SKIN_TONES },
  {
    trait: 'hair_style',
    label: 'Hair Style',
    options: asShown(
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
    options: asShown(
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

export type Ages = readonly [min: number, max: number];
export const ANY_AGE: Ages = [18, 45];
export const isAnyAge = ([min, max]: Ages) => min === ANY_AGE[0] && max === ANY_AGE[1];

/** Years of birth are told in steps of five. */
const ROUNDED_BY = 2;

/** Whoever keeps the year of birth to themselves has any age. */
export function isOfAge(birthYear: number | null | undefined, ages: Ages, thisYear: number) {
  if (!birthYear || isAnyAge(ages)) return true;
  const age = thisYear - birthYear;
  return age >= ages[0] - ROUNDED_BY && age <= ages[1] + ROUNDED_BY;
}
