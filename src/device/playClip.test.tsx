import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';
import { playClip } from './playClip';

const mockPlayer = { play: jest.fn(), remove: jest.fn() };
jest.mock('expo-audio', () => ({
  createAudioPlayer: jest.fn(() => mockPlayer),
  setAudioModeAsync: jest.fn(async () => {}),
}));
jest.mock('expo-file-system', () => ({
  Paths: {},
  File: class {
    uri = 'file:///ping.wav';
    create() {}
    write() {}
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
  jest.useRealTimers();
});
