import { GeoUtils } from '../../core/geo';
import type { IdentityModeKey } from './modes';
import {
  createStableBlur,
  fuzzLocation,
  getGhostAlias,
  type ProfilePrivacy,
  visibleProfileOf,
} from './privacy';

test.each([
  ['', 'ShadowMover'],
  ['abc', 'CosmicRaroz'],
])('getGhostAlias("%s")', (seed, alias) => expect(getGhostAlias(seed)).toBe(alias));

const metres = (a: { lat: number; lon: number }, b: typeof a) =>
  GeoUtils.getDistance(a.lat, a.lon, b.lat, b.lon) * 1000;

test.each([
  ['Soweto', -26.25, 27.85],
  ['the equator', 0, 179.999],
  ['far north', 78.2, 15.6],
])('fuzzLocation stays within 500 m: %s', (_, lat, lon) => {
  const positions = Array.from({ length: 300 }, () => fuzzLocation(lat, lon));
  const distances = positions.map((position) => metres(position, { lat, lon }));
  expect(Math.max(...distances)).toBeLessThanOrEqual(500.5);
  expect(Math.max(...distances)).toBeGreaterThan(300);
  for (const side of [1, -1]) {
    expect(positions.some((position) => (position.lat - lat) * side > 0)).toBe(true);
    expect(positions.some((position) => (position.lon - lon) * side > 0)).toBe(true);
  }
});

test('createStableBlur returns a new position only after moving away', () => {
  const blur = createStableBlur();
  const home = blur(-26.25, 27.85);
  expect(blur(-26.25, 27.85)).toEqual(home);
  const away = blur(-26.27, 27.85);
  expect(away).not.toEqual(home);
  expect(metres(away, { lat: -26.27, lon: 27.85 })).toBeLessThanOrEqual(500.5);
});

const PAST = '2020-01-01T00:00:00Z';
const FUTURE = '2999-01-01T00:00:00Z';
const hidden = { identity_mode: 'celebrity', is_beacon_active: false };
const lit = { identity_mode: 'celebrity', is_beacon_active: true };

test.each<[string, ProfilePrivacy, IdentityModeKey, boolean, 'same' | 'ghost' | null]>([
  ['user without an identity mode', {}, 'ghost', false, 'same'],
  ['public user', { identity_mode: 'public' }, 'public', false, 'same'],
  ['user in ghost mode', { identity_mode: 'ghost' }, 'public', false, 'ghost'],
  ['hidden user', hidden, 'public', false, null],
  ['hidden user with a beacon', lit, 'public', false, 'same'],
  ['hidden user with an active beacon', { ...lit, beacon_expires_at: FUTURE }, 'public', false, 'same'],
  ['hidden user with an expired beacon', { ...lit, beacon_expires_at: PAST }, 'public', false, null],
  ['own hidden profile', hidden, 'celebrity', true, 'same'],
  ['own profile with stored ghost mode', { identity_mode: 'ghost' }, 'public', true, 'ghost'],
  ['own profile with unsaved ghost mode', {}, 'ghost', true, 'ghost'],
])('visibleProfileOf: %s', (_, privacy, mode, isOwn, expectedView) => {
  const profile = { id: 'abc', username: 'lebo', avatar_url: 'face.jpg', vibe_score: 7, ...privacy };
  const viewer = { userId: isOwn ? 'abc' : 'xyz', mode };
  const expected = {
    ...profile,
    username: 'CosmicRaroz',
    display_name: 'CosmicRaroz',
    avatar_url: null,
    real_name: null,
    _isGhost: true,
  };
  expect(visibleProfileOf(viewer, profile, 'abc')).toEqual(
    expectedView === 'same' ? profile : expectedView === 'ghost' ? expected : null,
  );
});
