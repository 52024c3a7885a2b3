/*
 * Checks that frame extraction asks the player again after an empty answer, with the player and
 * image modules mocked.
 */
import { extractVideoFrames } from './videoFrames';

const mockLook = jest.fn();
jest.mock('expo-video', () => ({
  createVideoPlayer: () => ({ generateThumbnailsAsync: mockLook, release() {} }),
}));
jest.mock('expo-image-manipulator', () => ({
  SaveFormat: {},
  ImageManipulator: {
    // Saving returns the input, so 'first' comes out as the URI.
    manipulate: (uri: string) => ({ renderAsync: async () => ({ saveAsync: async () => ({ uri }) }) }),
  },
}));

test('iOS: retries until the video has been opened', async () => {
  mockLook.mockResolvedValueOnce([]).mockResolvedValueOnce(['first']);
  expect(await extractVideoFrames('reel.mp4', [0], 1280)).toEqual(['first']);
});
