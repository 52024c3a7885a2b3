import { testBackend } from '../core/backend/testing';
import type { Event } from '../data/records';

const world = testBackend('world');

const JOHANNESBURG = { lat: -26.2, lon: 28 };

/** The first cards of "For You", as they are dealt at a moment. */
async function firstCards(
  userId: string | null,
  userInterests: string[],
  seed: number,
  place = JOHANNESBURG,
) {
  const { readPage } = await import('./list/readPage');
  const { loadTrendingEvents } = await import('./trending');
  const { shownEvents } = await import('./order');
  const { OPENING_FILTER } = await import('./filter');
  const request = { mode: 'all' as const, userId, userInterests, userLat: place.lat, userLon: place.lon };
  const page = await readPage({ ...request, refresh: true }, seed);
  const leading = await loadTrendingEvents([], place);
  return shownEvents(page.events, leading ?? [], { ...OPENING_FILTER, mode: 'all' }, place, Date.now()).slice(
    0,
    10,
  );
}

const isOf = (kinds: string[]) => (event: Event) => event.categories?.some((kind) => kinds.includes(kind));

test.each<[string, string[], string[]]>([
  ['a music fan', ['Music', 'amapiano'], ['amapiano', 'house', 'concert', 'liveband']],
  ['a rugby father', ['Sports', 'rugby', 'kids'], ['rugby']],
  ['a painter', ['Art', 'painting'], ['exhibition', 'gallery', 'painting']],
])(
  '%s sees something of theirs among the first ten cards, however they are dealt',
  async (name, likes, kinds) => {
    const person = await world.backend.person(name.replaceAll(' ', '_'));
    await world.app.signIn(person);
    for (let seed = 1; seed <= 8; seed++) {
      const cards = await firstCards(person.id, likes, seed);
      expect(cards).toHaveLength(10);
      const said = cards.map(({ title, city }) => `${title}, ${city}`);
      expect([said, cards.some(isOf(kinds))]).toEqual([said, true]);
    }
  },
);
