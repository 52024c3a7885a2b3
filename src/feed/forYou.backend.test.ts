import { testBackend } from '../core/backend/testing';
import type { Event } from '../data/records';

const world = testBackend('world');

const JOHANNESBURG = { lat: -26.2, lon: 28 };
const SEEDS = [1, 2, 3, 4, 5, 6, 7, 8];

/** Reads "For You" like the feed. Each seed corresponds to another visit. */
async function openForYou(userId: string, userInterests: string[], seed: number) {
  const { readFeedPage } = await import('./list/readFeedPage');
  const { readTrendingEvents } = await import('./trendingEvents');
  const { appendNewEvents, visibleFeedCards } = await import('./feedOrder');
  const { INITIAL_FILTER } = await import('./feedFilter');
  const { lat, lon } = JOHANNESBURG;
  const request = { mode: 'all' as const, userId, userInterests, userLat: lat, userLon: lon };
  const trending = await readTrendingEvents([], JOHANNESBURG);
  const show = (events: Event[]) =>
    visibleFeedCards(
      events,
      trending ?? [],
      { ...INITIAL_FILTER, mode: 'all' },
      JOHANNESBURG,
      Date.now(),
      userInterests.length > 0,
    );
  const first = await readFeedPage({ ...request, refresh: true }, seed);
  return {
    cards: show(first.events),
    async readOn() {
      const next = await readFeedPage({ ...request, page: 1 }, seed);
      return show(appendNewEvents(first.events, next.events));
    },
  };
}

const ids = (events: Event[]) => events.map(({ id }) => id);

/** Counts the matching events of the next 14 days. */
async function countNearby(kinds: ReadonlySet<string>) {
  const [{ total }] = await world.backend.sql(
    `select count(*)::integer as total from events e
     where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
       and e.event_date <= app.today() + 14 and app.event_end(e) > now() and app.is_nearby($1, $2, e.lat, e.lon)
       and (e.categories || e.category) && $3`,
    [JOHANNESBURG.lat, JOHANNESBURG.lon, [...kinds]],
  );
  return total as number;
}

test("half of the first ten cards match the user's interests", async () => {
  const { categoriesOfInterest } = await import('../data/events/feeds/categoryFilters');
  const { matchesCategories } = await import('../data/events/feeds/matchesCategories');
  const users = { music_fan: ['Music', 'amapiano'], rugby_father: ['Sports', 'rugby'], painter: ['Art'] };
  const firstFive: Record<string, string>[] = SEEDS.map(() => ({}));
  for (const [name, interests] of Object.entries(users)) {
    const user = await world.backend.person(name);
    await world.app.signIn(user);
    const kinds = new Set(interests.flatMap(categoriesOfInterest));
    const expected = Math.min(5, await countNearby(kinds));
    expect(expected).toBeGreaterThan(1);
    for (const [index, seed] of SEEDS.entries()) {
      const { cards } = await openForYou(user.id, interests, seed);
      const titles = cards.slice(0, 10).map(({ title, category }) => `${title}, ${category}`);
      const matches = cards.slice(0, 10).map((card) => matchesCategories(card, kinds));
      expect({ name, titles, inTwo: matches.slice(0, 2).includes(true) }).toMatchObject({ inTwo: true });
      expect(matches.filter(Boolean).length).toBeGreaterThanOrEqual(expected);
      firstFive[index][name] = ids(cards.slice(0, 5)).sort().join();
    }
  }
  for (const topCards of firstFive) expect(new Set(Object.values(topCards)).size).toBe(3);
});

test.each([
  ['without interests', []],
  ['with a rare interest', ['falconry']],
  ['with many interests', ['Music', 'Food', 'Art', 'Sports']],
])('the next page neither repeats nor moves events for a user %s', async (name, interests) => {
  const user = await world.backend.person(name.replaceAll(' ', '_'));
  await world.app.signIn(user);
  const { cards, readOn } = await openForYou(user.id, interests, 1);
  const all = ids(await readOn());
  expect(cards.length).toBeGreaterThan(20);
  expect(all.slice(0, cards.length)).toEqual(ids(cards));
  expect(all.length).toBeGreaterThan(cards.length);
  expect(new Set(all).size).toBe(all.length);
});
