import { COMMUNITY_TAG_GROUPS, describeAudience, hasAudienceTargeting } from './audience';
import { EVENT_TAG_MAP } from './eventTags';

test.each([
  [undefined, 'Everyone'],
  [{}, 'Everyone'],
  [{ age_min: 0, cities: [] }, 'Everyone'],
  [{ genders: ['female', 'male'], age_min: 18 }, 'Women/Men · 18–∞'],
  [{ age_max: 35 }, 'any–35'],
  [
    { age_min: 18, age_max: 35, villages: ['Qunu'], cities: ['Soweto', 'Durban'] },
    '18–35 · Qunu · Soweto, Durban',
  ],
  [{ languages: ['zul', 'eng'], radius_km: 25 }, 'isiZulu, English · within 25\u00a0km'],
  [{ clans: ['Madiba'], surnames: ['Dlamini', 'Zulu'] }, 'Madiba clan · Dlamini, Zulu surname'],
  [{ community_tags: ['lgbtq', 'unheard'], languages: ['fra'] }, 'LGBTQ+, unheard · fra'],
  [{ careers: ['Nurse', 'Teacher'] }, 'Nurse, Teacher'],
])('describeAudience: %j is "%s"', (audience, text) => {
  expect(describeAudience(audience)).toBe(text);
  expect(hasAudienceTargeting(audience)).toBe(text !== 'Everyone');
});

test('groups the tags and keeps their emoji', () => {
  expect(Object.entries(COMMUNITY_TAG_GROUPS).map(([group, tags]) => [group, tags.length])).toEqual([
    ['Access & needs', 7],
    ['Life stage', 6],
    ['Faith', 3],
    ['Community', 4],
  ]);
  expect(COMMUNITY_TAG_GROUPS.Community[0].emoji).toBe('\u{1F3F3}\u{FE0F}\u{200D}\u{1F308}');
  expect(EVENT_TAG_MAP.strobe).toEqual({
    key: 'strobe',
    label: 'Strobe lights',
    emoji: '\u{26A0}\u{FE0F}',
    color: '#f59e0b',
    group: 'Sensory',
  });
  expect(EVENT_TAG_MAP.unknown).toBeUndefined();
});
