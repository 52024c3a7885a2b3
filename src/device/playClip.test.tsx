import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';
import { audibleVideos, playClip } from './playClip';

const mockPlayer = { play: jest.fn(), remove: jest.fn(), release: jest.fn() };
jest.mock('expo-audio', () => ({
  createAudioPlayer: jest.fn(() => {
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
  get PLATFORM() {
    return mockPlatform;
  },
}));

test('a clip sounds beside music and reels, not at all on a silent phone, and leaves no player behind', async () => {
  jest.useFakeTimers();
  await playClip('ping', 'data:audio/wav;base64,AAAA', 0.3);
  await playClip('ping', 'data:audio/wav;base64,AAAA', 0.3);
  expect(jest.mocked(setAudioModeAsync).mock.calls).toEqual([
    [{ interruptionMode: 'mixWithOthers', playsInSilentMode: false }],
  ]);
  // Its end would end the sound of a reel on an iPhone.
  expect(createAudioPlayer).toHaveBeenCalledWith(expect.anything(), { keepAudioSessionActive: true });
  expect(mockPlayer.play).toHaveBeenCalledTimes(2);
  jest.runAllTimers();
  expect(mockPlayer.remove).toHaveBeenCalledTimes(2);
  expect(mockPlayer.release).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});

test('a silent iPhone stays silent also after a video, and a video that sounds is heard on', async () => {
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
  expect([during, await isSet(), await isSet()]).toEqual([false, true, true]);
});
