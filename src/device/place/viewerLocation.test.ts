import { LOCATION_KEY } from '../../core/geo';
import { storage } from '../../core/store/storage';
import { runSignOutHandlers } from '../../core/store/userSession';
import { viewerLocation } from './viewerLocation';

afterEach(() => jest.restoreAllMocks());

test('uses the device’s position for a week, then the profile’s city; signing out clears it', async () => {
  await viewerLocation.setProfileLocation({ city: ' durban ', lat: -26.2, lon: 28 });
  expect(viewerLocation.now()).toEqual({ lat: -29.9, lon: 31 });

  viewerLocation.setDevicePosition({ lat: -26.2041, lon: 28.0473 });
  const johannesburg = viewerLocation.now();
  expect(johannesburg).toEqual({ lat: -26.2, lon: 28 });
  await viewerLocation.setProfileLocation({ city: 'durban' });
  // Moving within the same city doesn't reload any list.
  viewerLocation.setDevicePosition({ lat: -26.11, lon: 28.06 });
  expect(viewerLocation.now()).toBe(johannesburg);
  expect(await storage.getJson(LOCATION_KEY)).toMatchObject({ lat: -26.2, lon: 28 });

  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 8 * 86_400_000);
  await viewerLocation.setProfileLocation({ city: 'durban' });
  expect(viewerLocation.now()).toEqual({ lat: -29.9, lon: 31 });

  runSignOutHandlers();
  expect([viewerLocation.now(), await storage.getJson(LOCATION_KEY)]).toEqual([null, null]);
  await viewerLocation.setProfileLocation({ lat: -25.7479, lon: 28.2293 });
  expect(viewerLocation.now()).toEqual({ lat: -25.7, lon: 28.2 });
});

test('a new city in the profile replaces the device’s position immediately', async () => {
  viewerLocation.setDevicePosition({ lat: -33.9249, lon: 18.4241 });
  await viewerLocation.setProfileLocation({ city: 'Cape Town' });
  await viewerLocation.setProfileLocation({ city: 'Johannesburg' });
  expect(viewerLocation.now()).toEqual({ lat: -26.2, lon: 28 });
});

test('an unknown city keeps the device’s position', async () => {
  await viewerLocation.setProfileLocation({ city: 'Cape Town' });
  viewerLocation.setDevicePosition({ lat: -33.9249, lon: 18.4241 });
  await viewerLocation.setProfileLocation({ city: 'Nowhere at all' });
  expect(viewerLocation.now()).toEqual({ lat: -33.9, lon: 18.4 });
});
