import { pickMissedEvents } from './missedDigest';

const near = { lat: -26.2, lon: 28.05 };
const event = (id: string, values = {}) => ({ id, title: id, lat: -26.2, lon: 28.05, ...values });
/** One kilometre to the north, in degrees. */
const KM = 180 / (Math.PI * 6371);

test("lists nearby events the user didn't attend, most liked first", () => {
  const events = [
    event('at 25 km', { lat: -26.2 + 24.999 * KM }),
    event('at 25.1 km', { lat: -26.2 + 25.1 * KM }),
    event('own', { author_id: 'me' }),
    event('visited'),
    event('nowhere', { lat: null }),
    event('popular', { vibe_count: 3 }),
  ];
  const missed = pickMissedEvents(events, {
    userId: 'me',
    attended: new Set(['visited']),
    at: near,
    radiusKm: 25,
  });
  expect(missed.map(({ id }) => id)).toEqual(['popular', 'at 25 km']);
});
