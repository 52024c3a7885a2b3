import { testBackend } from '../core/backend/testing';
import { isWithinKm } from '../core/geo';
import { localDay } from '../core/time/time';

const world = testBackend('world');

test.each(['Johannesburg', 'Durban'])(
  '"Upcoming" begins with nearby events for a new user in %s',
  async (city) => {
    const { viewerLocation } = await import('../device/place/viewerLocation');
    const { readFeedPage } = await import('./list/readFeedPage');
    const { feedCardsOf } = await import('./feedOrder');
    const user = await world.backend.person(`new_in_${city.toLowerCase()}`, { city });
    await world.app.signIn(user);
    await viewerLocation.setProfileLocation({ city });
    const here = viewerLocation.now()!;
    const readCards = async () => {
      const request = { mode: 'upcoming' as const, userId: user.id, userLat: here.lat, userLon: here.lon };
      const { events } = await readFeedPage({ ...request, refresh: true }, 1);
      return feedCardsOf(events, 'upcoming', here, Date.now()).map((event) => ({
        title: event.title,
        day: [event.event_date!, localDay()].sort()[1],
        isNear: isWithinKm(here, event),
      }));
    };
    const first = (await readCards()).slice(0, 10);
    expect(first).toHaveLength(10);
    expect(first.filter(({ isNear }) => !isNear)).toEqual([]);

    // Distant events that followed users go to appear behind the nearby ones of their day.
    await world.backend.sql(
      `insert into follows (follower_id, following_id)
     select $1, p.id from profiles p where p.id <> $1 order by p.followers_count desc, p.id limit 5`,
      [user.id],
    );
    const cards = await readCards();
    expect(cards.slice(0, 10).some(({ isNear }) => !isNear)).toBe(true);
    const isMisplaced = (card: (typeof cards)[number], index: number) =>
      card.isNear && cards.slice(0, index).some(({ day, isNear }) => day === card.day && !isNear);
    expect(cards.filter(isMisplaced)).toEqual([]);
  },
);
