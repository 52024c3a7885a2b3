import { distanceText } from './lastPosition';

const home = { lat: -26.2, lon: 28.05 };

test.each([
  ['next door', { lat: -26.2, lon: 28.0501 }, '50 m'],
  ['down the road', { lat: -26.2041, lon: 28.05 }, '450 m'],
  ['across town', { lat: -26.23, lon: 28.05 }, '3.3\u00a0km'],
  ['in the next city', { lat: -25.75, lon: 28.23 }, '53\u00a0km'],
  ['unknown position', { lat: null, lon: null }, ''],
])('distance to a place: %s', (_, target, text) => expect(distanceText(home, target)).toBe(text));
