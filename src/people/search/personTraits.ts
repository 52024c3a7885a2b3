import { feature } from '../../core/settings/features';
import { genderKey } from '../../core/text/gender';
import { matchesName } from '../../core/text/matchesName';
import { expandInterest } from '../../data/events/feeds/categoryFilters';
import type { ChipOption } from '../../ui/ChipRow';

/** Public traits of a person; most are optional. */
export interface PersonTraits {
  gender?: string | null;
  age_range?: string | null;
  skin_tone?: string | null;
  hair_style?: string | null;
  body_type?: string | null;
  interests?: string[] | null;
}

export type PersonTrait = keyof PersonTraits;
/** One selected option per trait. */
export type SelectedTraits = Partial<Record<PersonTrait, string | null>>;

export interface TraitGroup {
  trait: PersonTrait;
  label: string;
  options: readonly ChipOption[];
}

const APPEARANCE_TRAITS: readonly PersonTrait[] = ['skin_tone', 'hair_style', 'body_type'];

/** Removes the appearance filters until they are launched. */
export const enabledTraits = (groups: readonly TraitGroup[]) =>
  feature('looksFilters') ? groups : groups.filter(({ trait }) => !APPEARANCE_TRAITS.includes(trait));

/** Creates options whose stored value equals the label. */
export const toTextOptions = (...labels: string[]) => labels.map((label) => ({ key: label, label }));

export const GENDER_FILTERS = [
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

export const BODY_TYPES = toTextOptions(
  'Slim',
  'Athletic',
  'Average',
  'Curvy',
  'Plus Size',
  'Tall',
  'Short',
  'Muscular',
);

const toLower = (text: string) => text.toLowerCase();

function hasTrait(person: PersonTraits, trait: PersonTrait, selected: string) {
  if (trait === 'interests') {
    const matchingInterests = expandInterest(selected);
    return (
      !person.interests || person.interests.some((interest) => matchingInterests.includes(toLower(interest)))
    );
  }
  // People who haven't set the trait match any value.
  const storedValue = trait === 'gender' ? genderKey(person.gender) : person[trait];
  if (!storedValue || selected === 'any') return true;
  return trait === 'hair_style' ? toLower(storedValue).includes(toLower(selected)) : storedValue === selected;
}

/** Returns whether a person matches the selected traits. Unknown traits match. */
export const matchesTraits = (person: PersonTraits, description: SelectedTraits) =>
  Object.entries(description).every(
    ([trait, selected]) => !selected || hasTrait(person, trait as PersonTrait, selected),
  );

interface NamedPerson {
  username?: string | null;
  display_name?: string | null;
}

/** Normalizes a typed name: "@naledi" becomes "naledi". */
export const toSearchName = (text: string) => text.trim().replace(/^@/, '');

export const matchesPersonName = ({ username, display_name }: NamedPerson, text: string) =>
  matchesName([username, display_name], toSearchName(text));

/** Returns the labels of the selected traits, in display order. */
export const selectedTraitLabels = (groups: readonly TraitGroup[], description: SelectedTraits) =>
  groups.flatMap(({ trait, options }) => {
    const option = options.find(({ key }) => key === description[trait]);
    return option ? [{ trait, label: option.label }] : [];
  });
