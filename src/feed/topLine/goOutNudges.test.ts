import { fillNudge, pickNudge } from './goOutNudges';
import { GO_OUT_NUDGES, type Nudge } from './nudges';

const ids = (nudges: readonly Nudge[]) => nudges.map(({ id }) => id);
const needing = (name: string) => GO_OUT_NUDGES.filter(({ needs }) => needs.includes(name));
const TEXTS: Record<string, string> = {
  host: 'Create event|Host now|Host an event|Create|Host',
  explore:
    "Explore|Find events|See events|Find a Yolv|Explore now|See what's on|See it|Find it|See all|See where|View",
  event: 'View|View event|RSVP|RSVP now',
  map: 'Open map',
  beacon: 'Go live',
};

test('there are a hundred short nudges with matching buttons', () => {
  expect(ids(GO_OUT_NUDGES)).toEqual(Array.from({ length: 100 }, (_, index) => index + 1));
  const invalidNudges = GO_OUT_NUDGES.filter(
    ({ body, cta, route }) => body.length < 24 || body.length > 61 || !TEXTS[route].split('|').includes(cta),
  );
  expect(invalidNudges).toEqual([]);
  expect(ids(needing('event'))).toEqual([36, 41, 44, 48, 52, 54]);
  expect(ids(needing('city'))).toEqual([6, 12, 36, 40, 48, 51, 96]);
});

test('shows a nudge only if all its values are known, including 0', () => {
  const nudge = GO_OUT_NUDGES[47];
  expect(fillNudge(nudge, { city: 'Durban', event: 0 })?.body).toBe('Rising fast in Durban: 0.');
  for (const event of ['', null, undefined]) expect(fillNudge(nudge, { city: 'Durban', event })).toBeNull();
});

/** Returns how often each category is picked over all possible random values. */
function shares(situation: Parameters<typeof pickNudge>[0]) {
  const random = jest.spyOn(Math, 'random');
  const counts: Record<string, number> = {};
  const steps = 5000;
  for (let step = 0; step < steps; step++) {
    random.mockReturnValue(step / steps);
    const { cat } = pickNudge(situation) as Nudge;
    counts[cat] = (counts[cat] ?? 0) + 1;
  }
  random.mockRestore();
  return (cat: string, otherCategory: string) => {
    const nudgesOf = (name: string) =>
      GO_OUT_NUDGES.filter((nudge) => nudge.cat === name && !nudge.needs.length).length;
    return Math.round(
      (counts[cat] ?? 0) / nudgesOf(cat) / ((counts[otherCategory] ?? 0) / nudgesOf(otherCategory)),
    );
  };
}

test.each([
  ['a user who hosted this month', {}, 'host', 1],
  ['a user who has not hosted', { hostedThisMonth: false, dayOfMonth: 19 }, 'host', 3],
  ['a non-host late in the month', { hostedThisMonth: false, dayOfMonth: 20 }, 'host', 6],
  ['a weekday', {}, 'special', 1],
  ['a weekend', { isWeekend: true }, 'special', 4],
  ['no events nearby', {}, 'discover', 0],
  ['events nearby', { nearbyCount: 3 }, 'discover', 5],
])('weights the nudge categories for %s', (_, situation, cat, weight) =>
  expect(shares(situation)(cat, 'identity')).toBe(weight),
);

test("doesn't repeat recent nudges unless no other is left", () => {
  const plain = GO_OUT_NUDGES.filter(({ needs, cat }) => !needs.length && cat !== 'discover');
  const [last, ...otherIds] = ids(plain);
  expect(pickNudge({ recentIds: new Set(otherIds) })?.id).toBe(last);
  expect(pickNudge({ recentIds: new Set(ids(GO_OUT_NUDGES)) })).toMatchObject({ needs: [] });
});
