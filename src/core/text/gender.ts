/** What people answer about themselves, as it is stored. */
export const GENDERS = ['Man', 'Woman', 'Non-binary', 'Prefer not to say'] as const;

export type Gender = 'male' | 'female' | 'non_binary';

const WORDS: Record<string, Gender> = {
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

/** One key for every way in which a gender was stored; null for "Other", "Prefer not to say" and none. */
export const genderKey = (stored: string | null | undefined): Gender | null =>
  WORDS[(stored ?? '').toLowerCase().replace(/[^a-z]/g, '')] ?? null;

const ANSWERS: Record<Gender, (typeof GENDERS)[number]> = {
  male: 'Man',
  female: 'Woman',
  non_binary: 'Non-binary',
};

/** The answer that a stored gender stands for, in whatever words it was stored; empty for none. */
export const genderAnswer = (stored: string | null | undefined) => {
  const key = genderKey(stored);
  return key ? ANSWERS[key] : stored?.trim() ? 'Prefer not to say' : '';
};
