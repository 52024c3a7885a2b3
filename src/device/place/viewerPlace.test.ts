/*
 * Feeds device fixes and profile cities into the module's single saved place and checks which of
 * them decides it. That state outlives a test, so each test starts from what the one before left.
 */
import { PLACE_KEY } from '../../core/geo';
import { forgetPerson } from '../../core/store/personal';
import { storage } from '../../core/store/storage';
import { viewerPlace } from './viewerPlace';

afterEach(() => jest.restoreAllMocks());

test('somebody is where their device was this week, else in the city of their profile, and nowhere once they left', async () => {
  await viewerPlace.livesIn({ city: ' durban ', lat: -26.2, lon: 28 });
  expect(viewerPlace.now()).toEqual({ lat: -29.9, lon: 31 });

  viewerPlace.isAt({ lat: -26.2041, lon: 28.0473 });
  const johannesburg = viewerPlace.now();
  expect(johannesburg).toEqual({ lat: -26.2, lon: 28 });
  await viewerPlace.livesIn({ city: 'durban' });
  // Across town the same lies around, and no list is read anew.
  viewerPlace.isAt({ lat: -26.11, lon: 28.06 });
  // The second fix rounds to -26.1, 28.1, about 15 km from -26.2, 28 and so under the 20 km limit:
  // `place` stays the same object and subscribers aren't told.
  expect(viewerPlace.now()).toBe(johannesburg);
  expect(await storage.getJson(PLACE_KEY)).toMatchObject({ lat: -26.2, lon: 28 });

  // Eight days exceed the seven a fix counts for, so the known city is looked up again instead of
  // skipped.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 8 * 86_400_000);
  await viewerPlace.livesIn({ city: 'durban' });
  expect(viewerPlace.now()).toEqual({ lat: -29.9, lon: 31 });

  forgetPerson();
  expect([viewerPlace.now(), await storage.getJson(PLACE_KEY)]).toEqual([null, null]);
  await viewerPlace.livesIn({ lat: -25.7479, lon: 28.2293 });
  expect(viewerPlace.now()).toEqual({ lat: -25.7, lon: 28.2 });
});

test('whoever moves, and says so in their profile, is there at once, wherever their device was this week', async () => {
  viewerPlace.isAt({ lat: -33.9249, lon: 18.4241 });
  // No city is saved with the fix yet, so this only adds the name. The next call names another
  // city, which overrides the fix.
  await viewerPlace.livesIn({ city: 'Cape Town' });
  await viewerPlace.livesIn({ city: 'Johannesburg' });
  expect(viewerPlace.now()).toEqual({ lat: -26.2, lon: 28 });
});

test('a city that nobody finds moves nobody', async () => {
  await viewerPlace.livesIn({ city: 'Cape Town' });
  viewerPlace.isAt({ lat: -33.9249, lon: 18.4241 });
  await viewerPlace.livesIn({ city: 'Nowhere at all' });
  expect(viewerPlace.now()).toEqual({ lat: -33.9, lon: 18.4 });
});
