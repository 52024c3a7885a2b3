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
