import { audienceMatchesProfile } from './surveys';

const year = new Date().getFullYear();
const person = {
  gender: 'Woman',
  birth_year: year - 25,
  city: 'Durban',
  languages: ['Zul'],
  community_tags: ['student'],
};

test.each<[string, unknown, boolean]>([
  ['all users', {}, true],
  ['an audience stored as text', 'all', true],
  ['empty criteria', { genders: [' '], age_min: 0, age_max: -3 }, true],
  ['users of exactly this age', { age_min: 25, age_max: 25 }, true],
  ['younger users', { age_max: 24 }, false],
  ['a matching age or another surname', { surnames: ['Dube'], age_min: 18 }, true],
  ['women', { genders: [' FEMALE '] }, true],
  ['either', { cities: ['Durban'], languages: ['afr'] }, true],
  ['both', { cities: ['Durban'], languages: ['afr'], match_mode: 'all' }, false],
  ['malformed criteria', { cities: 'Cape Town', genders: 5, surnames: [{}, 7], community_tags: {} }, true],
  ['a tag in different letter case', { community_tags: ['Student'] }, false],
])('matches a survey for %s', (_, audience, isMeant) => {
  expect(audienceMatchesProfile(audience, person)).toBe(isMeant);
});
