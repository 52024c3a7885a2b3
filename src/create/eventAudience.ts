import type { EventAudience } from '../data/records';
import type { PostForm } from './postForm';

const parseNameList = (text: string) =>
  text
    .split(',')
    .map((name) => name.trim())
    .filter(Boolean);

/** Returns only the audience options that are set. */
export function buildAudiencePreview(form: PostForm): EventAudience {
  const audience: EventAudience = {
    age_min: form.ageMin,
    age_max: form.ageMax,
    genders: form.genders,
    community_tags: form.community_tags,
    languages: form.languages,
    clans: parseNameList(form.clansText),
    surnames: parseNameList(form.surnamesText),
    careers: parseNameList(form.careersText),
    villages: parseNameList(form.villagesText),
    radius_km: form.radius_km,
  };
  return Object.fromEntries(
    Object.entries(audience).filter(([, value]) => (Array.isArray(value) ? value.length : value > 0)),
  );
}

/** Returns the audience as stored, or null without a target group. */
export function toEventAudience(form: PostForm): EventAudience | null {
  const audience = buildAudiencePreview(form);
  if (!Object.keys(audience).length) return null;
  return { ...audience, match_mode: form.matchAll ? 'all' : 'any' };
}

/** Returns e.g. "18+" or "21–99+". */
export const ageRangeText = (min: number, max: number) =>
  `${min}${max > 0 ? `–${max === 99 ? '99+' : max}` : '+'}`;
