import { withKmUnit } from '../../core/text/numbers';
import type { EventAudience } from '../records';

interface Option {
  key: string;
  label: string;
}

/** Profile tags that events can target. */
export const COMMUNITY_TAGS = [
  { key: 'wheelchair_user', label: 'Wheelchair user', emoji: '♿', group: 'Access & needs' },
  { key: 'blind', label: 'Blind / low vision', emoji: '🦯', group: 'Access & needs' },
  { key: 'deaf', label: 'Deaf / hard of hearing', emoji: '🤟', group: 'Access & needs' },
  { key: 'mobility', label: 'Mobility needs', emoji: '🦽', group: 'Access & needs' },
  { key: 'neurodivergent', label: 'Neurodivergent', emoji: '🧩', group: 'Access & needs' },
  { key: 'chronic_illness', label: 'Chronic illness', emoji: '💊', group: 'Access & needs' },
  { key: 'caregiver', label: 'Caregiver', emoji: '🤲', group: 'Access & needs' },
  { key: 'student', label: 'Student', emoji: '🎓', group: 'Life stage' },
  { key: 'parent', label: 'Parent', emoji: '👶', group: 'Life stage' },
  { key: 'newlywed', label: 'Getting married', emoji: '💍', group: 'Life stage' },
  { key: 'entrepreneur', label: 'Entrepreneur', emoji: '💼', group: 'Life stage' },
  { key: 'job_seeker', label: 'Job seeker', emoji: '🔍', group: 'Life stage' },
  { key: 'retired', label: 'Retired', emoji: '🌅', group: 'Life stage' },
  { key: 'christian', label: 'Christian', emoji: '✝️', group: 'Faith' },
  { key: 'muslim', label: 'Muslim', emoji: '☪️', group: 'Faith' },
  { key: 'traditional', label: 'Traditional / ancestral', emoji: '🪶', group: 'Faith' },
  { key: 'lgbtq', label: 'LGBTQ+', emoji: '🏳️‍🌈', group: 'Community' },
  { key: 'creatives', label: 'Creatives', emoji: '🎨', group: 'Community' },
  { key: 'athletes', label: 'Athletes', emoji: '🏃', group: 'Community' },
  { key: 'gamers', label: 'Gamers', emoji: '🎮', group: 'Community' },
];

export type CommunityTag = (typeof COMMUNITY_TAGS)[number];

const byKey = <T extends Option>(options: readonly T[]): Record<string, T | undefined> =>
  Object.fromEntries(options.map((option) => [option.key, option]));

export const COMMUNITY_TAG_MAP = byKey(COMMUNITY_TAGS);

export const COMMUNITY_TAG_GROUPS = COMMUNITY_TAGS.reduce<Record<string, CommunityTag[]>>((groups, tag) => {
  groups[tag.group] = [...(groups[tag.group] ?? []), tag];
  return groups;
}, {});

export const GENDER_OPTIONS = [
  { key: 'female', label: 'Women', emoji: '👩' },
  { key: 'male', label: 'Men', emoji: '👨' },
  { key: 'nonbinary', label: 'Non-binary', emoji: '🧑' },
];

export const LANGUAGE_OPTIONS = [
  { key: 'zul', label: 'isiZulu' },
  { key: 'xho', label: 'isiXhosa' },
  { key: 'afr', label: 'Afrikaans' },
  { key: 'eng', label: 'English' },
  { key: 'nso', label: 'Sepedi' },
  { key: 'tsn', label: 'Setswana' },
  { key: 'sot', label: 'Sesotho' },
  { key: 'tso', label: 'Xitsonga' },
  { key: 'ssw', label: 'siSwati' },
  { key: 'ven', label: 'Tshivenda' },
  { key: 'nbl', label: 'isiNdebele' },
];

export const LANGUAGE_MAP = byKey(LANGUAGE_OPTIONS);

const GENDER_MAP = byKey(GENDER_OPTIONS);
const AUDIENCE_LIST_FIELDS = [
  'genders',
  'clans',
  'surnames',
  'villages',
  'cities',
  'careers',
  'languages',
  'community_tags',
] as const;

type Audience = EventAudience | null | undefined;

/** Returns whether the event targets a specific audience. */
export function hasAudienceTargeting(audience: Audience): audience is EventAudience {
  if (!audience || typeof audience !== 'object') return false;
  const { age_min, age_max, radius_km } = audience;
  return (
    [age_min, age_max, radius_km].some((bound) => Number(bound) > 0) ||
    AUDIENCE_LIST_FIELDS.some((list) => Array.isArray(audience[list]) && audience[list].length > 0)
  );
}

/** Summarizes the audience in one line: "Women/Men · 18–∞". */
export function describeAudience(audience: Audience): string {
  if (!hasAudienceTargeting(audience)) return 'Everyone';
  const { age_min, age_max, radius_km } = audience;
  const list = (
    name: (typeof AUDIENCE_LIST_FIELDS)[number],
    separator = ', ',
    options: Record<string, Option | undefined> = {},
  ) =>
    (Array.isArray(audience[name]) ? audience[name] : [])
      .map((key) => options[key]?.label ?? key)
      .join(separator);
  const followed = (text: string, by: string) => text && `${text} ${by}`;
  return [
    list('genders', '/', GENDER_MAP),
    Number(age_min) > 0 || Number(age_max) > 0 ? `${age_min || 'any'}–${age_max || '∞'}` : '',
    followed(list('clans'), 'clan'),
    followed(list('surnames'), 'surname'),
    list('villages'),
    list('cities'),
    list('careers'),
    list('community_tags', ', ', COMMUNITY_TAG_MAP),
    list('languages', ', ', LANGUAGE_MAP),
    Number(radius_km) > 0 ? `within ${withKmUnit(Number(radius_km))}` : '',
  ]
    .filter(Boolean)
    .join(' · ');
}
