import { campaignMatchesViewer } from './campaignMatch';
import { estimateReach, TARGETING_TAXONOMY } from './targeting';
import { categoriesOfInterestOption } from './targetingOptions';

const fits = (targeting: object, viewer: object = {}, event: object = {}) =>
  campaignMatchesViewer(targeting, viewer, event);
const year = new Date().getFullYear();

test.each<[string, object, object, boolean]>([
  ['stored by sign-up', { demographics: { gender: ['Female'] } }, { gender: 'Woman' }, true],
  ['the others', { demographics: { gender: ['Female'] } }, { gender: 'Man' }, false],
  ['all are asked for', { demographics: { gender: ['Male', 'All'] } }, { gender: 'Woman' }, true],
  ['untold', { demographics: { gender: ['Male'] } }, { gender: 'Prefer not to say' }, true],
  ['too young', { demographics: { age_min: '18' } }, { age: 17 }, false],
  ['old enough by year', { demographics: { age_min: '18' } }, { birth_year: year - 20 }, true],
  ['too old', { demographics: { age_max: 30 } }, { age: 31 }, false],
  ['no age', { demographics: { age_min: '18' } }, {}, true],
  ['its new name', { geographic: { cities: ['Port Elizabeth'] } }, { city: ' gqeberha' }, true],
  ['its municipality', { geographic: { cities: ['Durban'] } }, { city: 'eThekwini' }, true],
  ['a part of it', { geographic: { cities: ['Johannesburg'] } }, { city: 'Soweto' }, true],
  ['another city', { geographic: { cities: ['Durban'] } }, { city: 'Cape Town' }, false],
  ['a broad interest', { interests: { food_types: ['SA Braai'] } }, { interests: ['Food'] }, true],
  ['the very same', { interests: { food_types: ['SA Braai'] } }, { interests: ['braai'] }, true],
  ['beside it', { interests: { food_types: ['SA Braai'] } }, { interests: ['sushi'] }, false],
  ['a style without a key', { interests: { music_genres: ['Kwaito'] } }, { interests: ['jazz'] }, true],
  ['one of several lists', { interests: { a: ['Jazz'], b: ['Yoga'] } }, { interests: ['yoga'] }, true],
  ['no interests told', { interests: { food_types: ['SA Braai'] } }, { interests: [] }, true],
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
  [{ interests: { a: ['x'], b: ['x'], c: ['x'], d: ['x'], e: ['x'] } }, 301, 100],
  [{ interests: { a: ['x'] } }, 40, 40],
])('estimateReach: %j with %i members is %i', (targeting, members, reach) =>
  expect(estimateReach(targeting, members)).toBe(reach),
);
