import { BODY_TYPES, enabledTraits, GENDER_FILTERS, SKIN_TONES, toTextOptions } from '../search/personTraits';

export const PAST_VISITOR_TRAITS = enabledTraits([
  { trait: 'gender', label: 'Gender', options: [...GENDER_FILTERS, { key: 'any', label: 'Any' }] },
  {
    trait: 'age_range',
    label: 'Approximate Age',
    options: [
      { key: 'teens', label: '18–19' },
      { key: 'twenties', label: '20–29' },
      { key: 'thirties', label: '30–39' },
      { key: 'forties', label: '40–49' },
      { key: 'fifty_plus', label: '50+' },
    ],
  },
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
      'Relaxed',
      'Coloured',
      'Curly',
      'Wavy',
      'Straight',
      'Faded',
    ),
  },
  { trait: 'body_type', label: 'Body Type', options: BODY_TYPES },
]);
