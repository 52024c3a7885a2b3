/*
 * Runs the picker as on Android with the native picker and the file deletion mocked, so each test
 * decides what the system returns and sees which copies are dropped. The tests cover the launch
 * options, overlong videos, double taps, failed downloads and recordings left from an earlier run.
 */
import { setToastHandler } from '../../core/toast';
import { pickMedia, recoverRecordedVideo } from './pickMedia';

const mockLaunch = jest.fn(async () => ({ assets: [] as object[] }));
const mockDrop = jest.fn(async (_uri: string) => {});
jest.mock('./readFile', () => ({ deletePickedCopy: (uri: string) => mockDrop(uri) }));
const mockLeft = jest.fn();
jest.mock('../../core/settings/platform', () => ({ PLATFORM: 'android' }));
jest.mock('expo-image-picker', () => ({
  launchImageLibraryAsync: mockLaunch,
  getPendingResultAsync: () => mockLeft(),
}));

test.each([
  ['unchanged, so that GIFs stay animated', {}, { allowsEditing: false, quality: 1 }],
  ['compressed after cropping', { crop: [1, 1] as [number, number] }, { allowsEditing: true, quality: 0.85 }],
])('Android: returns a picked picture %s', async (_, options, expectedOptions) => {
  await pickMedia(options);
  expect(mockLaunch).toHaveBeenLastCalledWith(expect.objectContaining(expectedOptions));
});

test('deletes the copy of a video that is too long, but still returns it', async () => {
  // The limit has one second of tolerance: with `maxSeconds` 60, only durations above 61,000 ms
  // lose their copy. The 61-second video sits exactly on that bound and is kept, the 600-second
  // one is deleted.
  const assets = [61, 600].map((seconds) => ({
    uri: `${seconds}.mp4`,
    type: 'video',
    duration: 1000 * seconds,
  }));
  for (const asset of assets) {
    mockLaunch.mockResolvedValueOnce({ assets: [asset] });
    expect(await pickMedia({ maxSeconds: 60 })).toMatchObject([{ durationMs: asset.duration }]);
  }
  expect(mockDrop.mock.calls).toEqual([['600.mp4']]);
});

test('a double tap opens only one picker', async () => {
  mockLaunch.mockClear();
  mockLaunch.mockResolvedValueOnce({ assets: [{ uri: 'roof.jpg' }] });
  // The second call starts while the first is still open, so it gets an empty array without
  // launching.
  expect(await Promise.all([pickMedia(), pickMedia()])).toMatchObject([[{ uri: 'roof.jpg' }], []]);
  // The guard is cleared when a pick ends, so this call launches at once, without waiting out the
  // double-tap time.
  await pickMedia();
  expect(mockLaunch).toHaveBeenCalledTimes(2);
});

test('reports a failed iCloud download as a connection problem', async () => {
  const say = jest.fn();
  setToastHandler(say);
  mockLaunch.mockRejectedValueOnce(new Error('Cannot load representation of type public.jpeg'));
  expect(await pickMedia()).toEqual([]);
  expect(say).toHaveBeenCalledWith(expect.stringContaining('need a connection'), 'error');
});

test('returns a recording after Android killed the app', async () => {
  const video = {
    uri: 'file:///film.mp4',
    type: 'video',
    width: 9,
    height: 16,
    duration: 7000,
    fileName: null,
  };
  mockLeft.mockResolvedValueOnce({ canceled: false, assets: [video] });
  expect(await recoverRecordedVideo()).toMatchObject({ uri: video.uri, type: 'video', durationMs: 7000 });
  // In turn: nothing pending, a cancelled camera, an error object without `assets`, and a photo
  // instead of a video.
  for (const result of [
    null,
    { canceled: true, assets: null },
    { code: 'E', message: 'broken' },
    { canceled: false, assets: [{ ...video, type: 'image' }] },
  ]) {
    mockLeft.mockResolvedValueOnce(result);
    expect(await recoverRecordedVideo()).toBeUndefined();
  }
});
