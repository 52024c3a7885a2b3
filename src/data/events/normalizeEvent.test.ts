import { GeoUtils } from '../../core/geo';
import { isOnline } from '../people/isOnline';
import { normalizeEvent, normalizeEvents } from './normalizeEvent';

test.each<[string, object, object]>([
  ['lists stored as text', { media: '[{"url":"u"}]', tags: '["a"]' }, { media: [{ url: 'u' }], tags: ['a'] }],
  ['invalid JSON', { media: '{[', schedule: 'x' }, { media: null, schedule: null }],
  [
    'invalid lists and entries',
    { tags: {}, media: [null, { url: 7 }, { url: 'u' }], schedule: [{ title: { en: 'x' } }, { title: 'x' }] },
    { tags: null, media: [{ url: 'u' }], schedule: [{ title: 'x' }] },
  ],
  ['media URLs of old rows', { media: ['u', ''] }, { media: ['u'] }],
  ['valid lists', { media: [], rsvp_tiers: null }, { media: [], rsvp_tiers: null }],
  ['a price text', { price: 'FREE' }, { price: 'FREE' }],
  ['an amount', { price: '250' }, { price: '250' }],
  ['named prices', { price: ' {"vip":"500"}' }, { price: { vip: '500' } }],
  ['invalid price JSON', { price: '{"vip":' }, { price: '{"vip":' }],
  ['an age limit', { age_min: 18, age_restriction: null }, { age_min: 18, age_restriction: 18 }],
  ['no age limit', { age_min: null, age_restriction: 16 }, { age_min: null, age_restriction: null }],
  ['a row without the age_min column', { age_restriction: 16 }, { age_restriction: 16 }],
])('normalizeEvent: %s', (_, row, event) => {
  const before = JSON.stringify(row);
  expect(normalizeEvent(row)).toEqual(event);
  expect(JSON.stringify(row)).toBe(before);
});

test('normalizeEvents accepts a list, one row or null', () => {
  expect(normalizeEvents([{ price: '{}' }])).toEqual([{ price: {} }]);
  expect(normalizeEvents({ price: '{}' })).toEqual({ price: {} });
  expect(normalizeEvents(null)).toEqual([]);
  expect(normalizeEvent(null)).toBeNull();
});

const now = new Date('2026-03-07T20:00:00Z');
const ago = (minutes: number) => new Date(now.getTime() - minutes * 60_000).toISOString();

test.each([
  [{ is_online: true, last_seen: ago(11) }, false],
  [{ is_online: true, last_seen: ago(10) }, true],
  [{ is_online: true }, true],
  [{ is_online: false, last_seen: ago(4) }, true],
  [{ is_online: false, last_seen: ago(5.1) }, false],
  [{ last_seen: null }, false],
  [null, false],
])('isOnline %j: %s', (profile, online) => expect(isOnline(profile, now)).toBe(online));

test('getDistance returns the distance between two cities', () => {
  expect(GeoUtils.getDistance(-26.2041, 28.0473, -33.9249, 18.4241)).toBeCloseTo(1262, -1);
  expect(GeoUtils.getDistance(-26, 28, -26, 28)).toBe(0);
});
