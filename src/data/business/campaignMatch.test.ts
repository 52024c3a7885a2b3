import { campaignMatchesViewer } from './campaignMatch';
import { estimateReach, TARGETING_TAXONOMY } from './targeting';
import { categoriesOfInterestOption } from './targetingOptions';

const fits = (targeting: object, viewer: object = {}, event: object = {}) =>
  campaignMatchesViewer(targeting, viewer, event);
const year = new Date().getFullYear();

test.each<[string, object, object, boolean]>([
  ['same gender under another name', { demographics: { gender: ['Female'] } }, { gender: 'Woman' }, true],
  ['another gender', { demographics: { gender: ['Female'] } }, { gender: 'Man' }, false],
  ['all genders targeted', { demographics: { gender: ['Male', 'All'] } }, { gender: 'Woman' }, true],
  ['untold', { demographics: { gender: ['Male'] } }, { gender: 'Prefer not to say' }, true],
  ['too young', { demographics: { age_min: '18' } }, { age: 17 }, false],
  ['old enough by year', { demographics: { age_min: '18' } }, { birth_year: year - 20 }, true],
  ['too old', { demographics: { age_max: 30 } }, { age: 31 }, false],
  ['unknown age', { demographics: { age_min: '18' } }, {}, true],
  ['new name of the city', { geographic: { cities: ['Port Elizabeth'] } }, { city: ' gqeberha' }, true],
  ['municipality of the city', { geographic: { cities: ['Durban'] } }, { city: 'eThekwini' }, true],
  ['suburb of the city', { geographic: { cities: ['Johannesburg'] } }, { city: 'Soweto' }, true],
  ['another city', { geographic: { cities: ['Durban'] } }, { city: 'Cape Town' }, false],
  ['a broader interest', { interests: { food_types: ['SA Braai'] } }, { interests: ['Food'] }, true],
  ['the same interest', { interests: { food_types: ['SA Braai'] } }, { interests: ['braai'] }, true],
  ['another food interest', { interests: { food_types: ['SA Braai'] } }, { interests: ['sushi'] }, false],
  ['a genre without its own key', { interests: { music_genres: ['Kwaito'] } }, { interests: ['jazz'] }, true],
  [
    'a match in one of several lists',
    { interests: { a: ['Jazz'], b: ['Yoga'] } },
    { interests: ['yoga'] },
    true,
  ],
  ['unknown interests', { interests: { food_types: ['SA Braai'] } }, { interests: [] }, true],
  ['nonsense', { interests: 'x', demographics: [1], geographic: { cities: 3 } }, { city: 'Durban' }, true],
])('matches the viewer against the targeting: %s', (_, targeting, viewer, expected) =>
  expect(fits(targeting, viewer)).toBe(expected),
);

test.each([
  ['Food & Drink', { category: 'food' }, true],
  ['Business', { category: 'biz' }, true],
  ['Family', { categories: ['toddlers'] }, true],
  ['Tech', { category: 'gaming', categories: ['hackathon'] }, true],
  ['Tech', { category: 'gaming', categories: ['poker'] }, false],
  ['Comedy', { category: 'music' }, false],
  ['Comedy', {}, true],
])('option "%s" for the event %j matches: %s', (option, event, expected) =>
  expect(fits({ behaviour: { event_categories: [option] } }, {}, event)).toBe(expected),
);

test('maps every interest option to an existing category', async () => {
  const { ALL_CATEGORIES_MAP } = await import('../events/feeds/categoryVocabulary');
  const interests = TARGETING_TAXONOMY.find(({ key }) => key === 'interests')!;
  const missingOption = interests.fields
    .flatMap(({ options = [] }) => options)
    .filter((option) => !categoriesOfInterestOption(option).some((key) => ALL_CATEGORIES_MAP[key]));
  expect(missingOption).toEqual([]);
});

test.each([
  [{}, 301, 301],
  [{ event_phases: ['pre_event'] }, 301, 301],
  [{ demographics: { age_min: '18', age_max: '' } }, 50_000, 42_500],
  [{ interests: { food_types: ['Italian', 'Indian'], hobbies: [] } }, 50_000, 37_500],
  [{ demographics: { gender: ['All'] }, lifestyle: { diet: ['Halaal'] } }, 50_000, 50_000],
  [
    {
      interests: { music_genres: ['x'], fashion_styles: ['x'], hobbies: ['x'], social_causes: ['x'] },
      geographic: { cities: ['x'] },
    },
    301,
    100,
  ],
  [{ interests: { hobbies: ['x'] } }, 40, 40],
])('estimateReach: %j with %i members is %i', (targeting, members, reach) =>
  expect(estimateReach(targeting, members)).toBe(reach),
);
