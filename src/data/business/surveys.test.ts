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
  ['nobody in particular', {}, true],
  ['a text', 'all', true],
  ['empty lists', { genders: [' '], age_min: 0, age_max: -3 }, true],
  ['their age, to the year', { age_min: 25, age_max: 25 }, true],
  ['younger people', { age_max: 24 }, false],
  ['people of some age, which another doesn’t tell', { surnames: ['Dube'], age_min: 18 }, true],
  ['women', { genders: [' FEMALE '] }, true],
  ['either', { cities: ['Durban'], languages: ['afr'] }, true],
  ['both', { cities: ['Durban'], languages: ['afr'], match_mode: 'all' }, false],
  [
    'people described by hand in no form',
    { cities: 'Cape Town', genders: 5, surnames: [{}, 7], community_tags: {} },
    true,
  ],
  ['a tag as it is written', { community_tags: ['Student'] }, false],
])('matches a survey for %s', (_, audience, isMeant) => {
  expect(audienceMatchesProfile(audience, person)).toBe(isMeant);
});
