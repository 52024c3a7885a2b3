/** Options in profile forms, as they are stored. */
export const GENDER_ANSWERS = ['Man', 'Woman', 'Non-binary', 'Prefer not to say'] as const;

export type Gender = 'male' | 'female' | 'non_binary';

const GENDER_BY_WORD: Record<string, Gender> = {
  male: 'male',
  man: 'male',
  men: 'male',
  m: 'male',
  female: 'female',
  woman: 'female',
  women: 'female',
  f: 'female',
  nonbinary: 'non_binary',
};

/** Normalizes all stored spellings of a gender. Returns null for "Other", "Prefer not to say" and none. */
export const genderKey = (storedGender: string | null | undefined): Gender | null =>
  GENDER_BY_WORD[(storedGender ?? '').toLowerCase().replace(/[^a-z]/g, '')] ?? null;

const GENDER_LABELS: Record<Gender, (typeof GENDER_ANSWERS)[number]> = {
  male: 'Man',
  female: 'Woman',
  non_binary: 'Non-binary',
};

/** Returns the form option for a stored gender; empty for none. */
export const genderLabel = (storedGender: string | null | undefined) => {
  const key = genderKey(storedGender);
  return key ? GENDER_LABELS[key] : storedGender?.trim() ? 'Prefer not to say' : '';
};
