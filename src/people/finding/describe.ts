import { feature } from '../../core/settings/features';
import { genderKey } from '../../core/text/gender';
import { isNamed } from '../../core/text/isNamed';
import { interestsWithin } from '../../data/events/feeds/categoryFilters';
import type { ChipOption } from '../../ui/ChipRow';

/** What others may know of somebody; much of it was never said. */
export interface Described {
  gender?: string | null;
  age_range?: string | null;
  skin_tone?: string | null;
  hair_style?: string | null;
  body_type?: string | null;
  outfit_vibe?: string | null;
  interests?: string[] | null;
}

export type Trait = keyof Described;
/** One choice a trait. */
export type Description = Partial<Record<Trait, string | null>>;

export interface TraitGroup {
  trait: Trait;
  label: string;
  options: readonly ChipOption[];
}

const LOOKS: readonly Trait[] = ['skin_tone', 'hair_style', 'body_type'];

/** Leaves out the filters that wait for their launch. */
export const launchedTraits = (groups: readonly TraitGroup[]) =>
  feature('looksFilters') ? groups : groups.filter(({ trait }) => !LOOKS.includes(trait));

/** Options whose words are stored as they are shown. */
export const asShown = (...words: string[]) => words.map((word) => ({ key: word, label: word }));

export const GENDERS = [
  { key: 'male', label: '♂ Male' },
  { key: 'female', label: '♀ Female' },
  { key: 'non_binary', label: '⚧ Non-binary' },
];

export const SKIN_TONES = [
  { key: 'very_light', label: 'Very Light', swatch: '#fddbc4' },
  { key: 'light', label: 'Light', swatch: '#f1c89b' },
  { key: 'medium', label: 'Medium', swatch: '#c8926b' },
  { key: 'tan', label: 'Tan/Olive', swatch: '#9c6b42' },
  { key: 'brown', label: 'Brown', swatch: '#7c4a28' },
  { key: 'dark', label: 'Dark Brown', swatch: '#4a2712' },
  { key: 'deep', label: 'Deep/Ebony', swatch: '#2d1408' },
];

export const BODY_TYPES = asShown(
  'Slim',
  'Athletic',
  'Average',
  'Curvy',
  'Plus Size',
  'Tall',
  'Short',
  'Muscular',
);

const lower = (text: string) => text.toLowerCase();

function hasTrait(person: Described, trait: Trait, wanted: string) {
  if (trait === 'interests') {
    const meant = interestsWithin(wanted);
    return !person.interests || person.interests.some((one) => meant.includes(lower(one)));
  }
  // Whoever keeps it to themselves may be the one.
  const stored = trait === 'gender' ? genderKey(person.gender) : person[trait];
  if (!stored || wanted === 'any') return true;
  return trait === 'hair_style' ? lower(stored).includes(lower(wanted)) : stored === wanted;
}

/** Whether it can be the person who is described: what isn't known of them speaks for them. */
export const fits = (person: Described, description: Description) =>
  Object.entries(description).every(([trait, wanted]) => !wanted || hasTrait(person, trait as Trait, wanted));

interface Named {
  username?: string | null;
  display_name?: string | null;
}

/** A name as somebody types it: "@naledi" is hers too. */
export const nameIn = (text: string) => text.trim().replace(/^@/, '');

export const hasName = ({ username, display_name }: Named, text: string) =>
  isNamed([username, display_name], nameIn(text));

/** What is chosen, in the order of the groups. */
export const chosenOf = (groups: readonly TraitGroup[], description: Description) =>
  groups.flatMap(({ trait, options }) => {
    const option = options.find(({ key }) => key === description[trait]);
    return option ? [{ trait, label: option.label }] : [];
  });
