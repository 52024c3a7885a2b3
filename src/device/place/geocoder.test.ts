import { storage } from '../../core/store/storage';
import * as fresh from './geocoder';

jest.mock('../../core/settings/settings', () => ({
  GEOCODER_URL: 'https://places.example',
}));

const KEY = '@zuzez_geocode_cache_v1';
const answers: Record<string, unknown> = {
  'The Yard, Durban': [{ lat: '-29.85', lon: '31.02' }],
  Nowhere: [],
  'The sea': [{ lat: '0', lon: '0' }],
  'The Yard, London': [{ lat: '51.5', lon: '-0.1' }],
};
const asked = jest.fn((address: string) => new URL(address).searchParams.get('q') as string);

/** Loads a fresh module instance, like after a restart of the app. */
const nextRun = () => {
  let module = fresh;
  jest.isolateModules(() => {
    jest.doMock('../../core/store/storage', () => ({ storage }));
    module = require('./geocoder');
  });
  return module;
};

beforeEach(async () => {
  jest.useFakeTimers();
  asked.mockClear();
  await storage.remove(KEY);
  global.fetch = jest.fn(async (address: string) => Response.json(answers[asked(address)])) as never;
});
afterEach(() => jest.useRealTimers());

const later = async <T>(promise: Promise<T>) => {
  await jest.advanceTimersByTimeAsync(10_000);
  return promise;
};

test('caches found addresses, and searches again for unknown ones', async () => {
  const run = nextRun();
  const find = (address: string) => later(run.geocodeAddress(address));
  const yard = { lat: -29.85, lon: 31.02 };
  expect([await find(''), await find('The Yard, Durban'), await find('The Yard, Durban')]).toEqual([
    null,
    yard,
    yard,
  ]);
  expect([await find('Nowhere'), await find('Nowhere'), await find('The sea')]).toEqual([null, null, null]);
  expect(await find('The Yard, London')).toBeNull();
  expect(asked.mock.results.map(({ value }) => value)).toEqual([
    'The Yard, Durban',
    'Nowhere',
    'Nowhere',
    'The sea',
    'The Yard, London',
  ]);
  expect(await later(nextRun().geocodeAddress('The Yard, Durban'))).toEqual(yard);
  expect(asked).toHaveBeenCalledTimes(5);
});

test('sends one request per second and skips aborted ones', async () => {
  const run = nextRun();
  const end = new AbortController();
  const both = [run.geocodeAddress('Nowhere'), run.geocodeAddress('The Yard, Durban', end.signal)];
  await jest.advanceTimersByTimeAsync(1000);
  expect(asked).toHaveBeenCalledTimes(1);
  end.abort();
  expect(await later(Promise.all(both))).toEqual([null, null]);
  expect(asked).toHaveBeenCalledTimes(1);
});

test('ignores a corrupt cache or a corrupt entry', async () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  await storage.set(KEY, '{"The Yard');
  const run = nextRun();
  expect(await later(run.geocodeAddress('The Yard, Durban'))).toBeTruthy();
  expect(warn).toHaveBeenCalledWith('Failed to load geocode cache');
  expect(await storage.getJson(KEY)).toEqual({ 'The Yard, Durban': { lat: -29.85, lon: 31.02 } });
  await storage.setJson(KEY, { 'The Yard, Durban': { lat: 400, lon: 'x' }, Nowhere: { lat: -26, lon: 28 } });
  const next = nextRun();
  expect(await later(next.geocodeAddress('Nowhere'))).toEqual({ lat: -26, lon: 28 });
  expect(await later(next.geocodeAddress('The Yard, Durban'))).toEqual({ lat: -29.85, lon: 31.02 });
});

test('a degree on the equator is 111.19 km', () => {
  expect(fresh.haversineDist(0, 0, '0', '1').toFixed(2)).toBe('111.19');
});
