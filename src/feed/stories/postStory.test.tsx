import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { setToastHandler } from '../../core/toast';
import { storeMedia } from '../../data/kit/storeMedia';
import { pickMedia } from '../../device/files/pickMedia';
import { deletePickedCopy } from '../../device/files/readFile';
import { postStory } from './postStory';

jest.mock('../../device/files/pickMedia', () => ({ pickMedia: jest.fn() }));
jest.mock('../../device/files/readFile', () => ({ deletePickedCopy: jest.fn() }));
jest.mock('../../data/kit/storeMedia', () => ({
  ...jest.requireActual('../../data/kit/storeMedia'),
  storeMedia: jest.fn(),
}));

const told = jest.fn();
beforeEach(() => {
  jest.clearAllMocks();
  setToastHandler((message) => told(message));
  (storeMedia as jest.Mock).mockRejectedValue(new Error('Upload failed: no line'));
});

const video = { uri: 'blob:a', type: 'video', mimeType: 'video/mp4', width: 9, height: 16 };

test.each([
  ['at the length limit', { durationMs: 15_040 }, 1, 'Upload failed — check your connection'],
  ['longer', { durationMs: 31_000 }, 0, /^Stories last up to 15 seconds/],
  ['too large', { size: 104_857_601 }, 0, 'File too large — max 100 MB for stories.'],
  ['at the size limit', { size: 104_857_600 }, 1, 'Upload failed — check your connection'],
])('handles a video that is %s, and deletes its local copy', async (_, fields, uploadCount, message) => {
  (pickMedia as jest.Mock).mockResolvedValue([{ ...video, ...fields }]);
  await postStory('me', false);
  expect(storeMedia).toHaveBeenCalledTimes(uploadCount);
  expect(deletePickedCopy).toHaveBeenCalledWith(video.uri);
  expect(told.mock.calls).toEqual([[expect.stringMatching(message)]]);
});

test("doesn't post a story during a switch to ghost mode", async () => {
  (pickMedia as jest.Mock).mockResolvedValue([video]);
  (storeMedia as jest.Mock).mockImplementation(async () => {
    await pendingPrivacyChange.begin('me');
    return 'https://a.example/story.mp4';
  });
  const fetched = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('no line'));
  await postStory('me', false);
  expect(fetched).not.toHaveBeenCalled();
  expect(told.mock.calls).toEqual([['Could not post story']]);
  fetched.mockRestore();
  await pendingPrivacyChange.end('me');
});
