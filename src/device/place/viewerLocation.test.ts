import { LOCATION_KEY } from '../../core/geo';
import { storage } from '../../core/store/storage';
import { runSignOutHandlers } from '../../core/store/userSession';
import { viewerLocation } from './viewerLocation';

afterEach(() => jest.restoreAllMocks());

test('somebody is where their device was this week, else in the city of their profile, and nowhere once they left', async () => {
  await viewerLocation.livesIn({ city: ' durban ', lat: -26.2, lon: 28 });
  expect(viewerLocation.now()).toEqual({ lat: -29.9, lon: 31 });

  viewerLocation.isAt({ lat: -26.2041, lon: 28.0473 });
  const johannesburg = viewerLocation.now();
  expect(johannesburg).toEqual({ lat: -26.2, lon: 28 });
  await viewerLocation.livesIn({ city: 'durban' });
  // Across town the same lies around, and no list is read anew.
  viewerLocation.isAt({ lat: -26.11, lon: 28.06 });
  expect(viewerLocation.now()).toBe(johannesburg);
  expect(await storage.getJson(LOCATION_KEY)).toMatchObject({ lat: -26.2, lon: 28 });

  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 8 * 86_400_000);
  await viewerLocation.livesIn({ city: 'durban' });
  expect(viewerLocation.now()).toEqual({ lat: -29.9, lon: 31 });

  runSignOutHandlers();
  expect([viewerLocation.now(), await storage.getJson(LOCATION_KEY)]).toEqual([null, null]);
  await viewerLocation.livesIn({ lat: -25.7479, lon: 28.2293 });
  expect(viewerLocation.now()).toEqual({ lat: -25.7, lon: 28.2 });
});

test('whoever moves, and says so in their profile, is there at once, wherever their device was this week', async () => {
  viewerLocation.isAt({ lat: -33.9249, lon: 18.4241 });
  await viewerLocation.livesIn({ city: 'Cape Town' });
  await viewerLocation.livesIn({ city: 'Johannesburg' });
  expect(viewerLocation.now()).toEqual({ lat: -26.2, lon: 28 });
});

test('a city that nobody finds moves nobody', async () => {
  await viewerLocation.livesIn({ city: 'Cape Town' });
  viewerLocation.isAt({ lat: -33.9249, lon: 18.4241 });
  await viewerLocation.livesIn({ city: 'Nowhere at all' });
  expect(viewerLocation.now()).toEqual({ lat: -33.9, lon: 18.4 });
});
