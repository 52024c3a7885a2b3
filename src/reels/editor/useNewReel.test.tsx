import { act, renderHook } from '@testing-library/react-native';
import { setTeller } from '../../core/tell';
import { useNewReel } from './useNewReel';

const mockFilm = {
  uri: 'file:///ImagePicker/film.mp4',
  type: 'video',
  width: 9,
  height: 16,
  durationMs: 75_000,
};
const mockDone: string[] = [];
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: null }) }));
jest.mock('../../device/mediaSave', () => ({
  MediaSave: {
    async saveImage(uri: string) {
      mockDone.push(`saved ${uri}`);
      return { success: true };
    },
  },
}));
jest.mock('../../device/readFile', () => ({
  dropPicked: async (uri: string) => mockDone.push(`gone ${uri}`),
}));
jest.mock('../../device/pickMedia', () => ({
  pickMedia: async () => [mockFilm],
  filmLeftBehind: async () => undefined,
}));

test('what was filmed for longer than a reel lasts stays with whoever filmed it', async () => {
  const say = jest.fn();
  setTeller(say);
  const { result } = renderHook(() => useNewReel(() => {}));
  await act(() => result.current.record());
  expect(mockDone).toEqual([`saved ${mockFilm.uri}`, `gone ${mockFilm.uri}`]);
  expect(say).toHaveBeenLastCalledWith(
    expect.stringMatching(/up to 60 seconds.*saved on this device/),
    'error',
  );
  await act(() => result.current.choose());
  expect(mockDone).toHaveLength(3);
  expect(result.current.isEditing).toBe(false);
});
