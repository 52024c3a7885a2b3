/*
 * Plays clips against a fake player, file system and platform, and checks when the audio mode is
 * set and when players are freed. The module remembers written files and the audio mode across
 * tests, so the iOS test runs with a mode that was already set.
 */
import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';
import { audibleVideos, playClip } from './playClip';

const mockPlayer = { play: jest.fn(), remove: jest.fn(), release: jest.fn() };
jest.mock('expo-audio', () => ({
  createAudioPlayer: jest.fn(() => {
    // Fails the test if `playClip` creates the player before the file's asynchronous write has
    // finished.
    if (!mockWritten) throw new Error('The clip is not written yet');
    return mockPlayer;
  }),
  setAudioModeAsync: jest.fn(async () => {}),
}));
let mockWritten = false;
jest.mock('expo-file-system', () => ({
  Paths: {},
  File: class {
    uri = 'file:///ping.wav';
    create() {}
    async write() {
      await Promise.resolve();
      mockWritten = true;
    }
  },
}));

let mockPlatform = 'android';
jest.mock('../core/settings/platform', () => ({
  // A getter, so that a test can switch platforms after the module was imported.
  get PLATFORM() {
    return mockPlatform;
  },
}));

test('mixes with other audio, respects silent mode and releases its player', async () => {
  jest.useFakeTimers();
  await playClip('ping', 'data:audio/wav;base64,AAAA', 0.3);
  await playClip('ping', 'data:audio/wav;base64,AAAA', 0.3);
  // Two clips but one call: off iOS, the mode is set once and then kept.
  expect(jest.mocked(setAudioModeAsync).mock.calls).toEqual([
    [{ interruptionMode: 'mixWithOthers', playsInSilentMode: false }],
  ]);
  // Ending the iOS audio session would mute the reel that is playing.
  expect(createAudioPlayer).toHaveBeenCalledWith(expect.anything(), { keepAudioSessionActive: true });
  expect(mockPlayer.play).toHaveBeenCalledTimes(2);
  jest.runAllTimers();
  expect(mockPlayer.remove).toHaveBeenCalledTimes(2);
  expect(mockPlayer.release).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});

test('iOS: restores the audio mode after a video, but not during one', async () => {
  mockPlatform = 'ios';
  const isSet = async () => {
    jest.mocked(setAudioModeAsync).mockClear();
    await playClip('ping', 'data:audio/wav;base64,AAAA', 0.3);
    return jest.mocked(setAudioModeAsync).mock.calls.length > 0;
  };
  const video = {};
  audibleVideos.add(video);
  const during = await isSet();
  audibleVideos.delete(video);
  // Without an audible video, iOS sets the mode before each clip, hence true twice in a row.
  expect([during, await isSet(), await isSet()]).toEqual([false, true, true]);
});
