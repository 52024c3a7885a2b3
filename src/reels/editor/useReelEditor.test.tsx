import { act, renderHook } from '@testing-library/react-native';
import { Activity, type ReactNode } from 'react';
import { setToastHandler } from '../../core/toast';
import { suspendedPages } from '../../ui/overlay/suspendedPages';
import { reelOutbox } from './reelOutbox';
import { useReelEditor } from './useReelEditor';

const mockFilm = {
  uri: 'file:///ImagePicker/film.mp4',
  type: 'video',
  width: 9,
  height: 16,
  durationMs: 75_000,
};
const mockPicked = [mockFilm];
const mockDone: string[] = [];
jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'me' } }) }));
jest.mock('../../device/files/mediaSave', () => ({
  MediaSave: {
    async saveImage(uri: string) {
      mockDone.push(`saved ${uri}`);
      return { success: true };
    },
  },
}));
jest.mock('../../device/files/readFile', () => ({
  deletePickedCopy: async (uri: string) => mockDone.push(`gone ${uri}`),
}));
jest.mock('../../device/files/pickMedia', () => ({
  pickMedia: async () => mockPicked,
  recoverRecordedVideo: async () => undefined,
}));

test('saves a recording that exceeds the maximum duration', async () => {
  const say = jest.fn();
  setToastHandler(say);
  const { result } = renderHook(() => useReelEditor(() => {}));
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

test('closes the editor when a reel is posted behind the app lock', () => {
  const listeners = new Set<Parameters<typeof reelOutbox.onStored>[0]>();
  jest.spyOn(reelOutbox, 'onStored').mockImplementation((listener) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  });
  const onClose = jest.fn();
  let mode: 'visible' | 'hidden' = 'visible';
  const wrapper = ({ children }: { children: ReactNode }) => <Activity mode={mode}>{children}</Activity>;
  const { result, rerender, unmount } = renderHook(() => useReelEditor(onClose), { wrapper });
  suspendedPages.setAppSuspended(true);
  mode = 'hidden';
  rerender({});
  const arrive = (id: string) =>
    act(() => listeners.forEach((listener) => void listener(true, { id } as never)));
  arrive('another');
  expect(onClose).not.toHaveBeenCalled();
  arrive(result.current.id);
  expect(onClose).toHaveBeenCalledTimes(1);
  unmount();
  suspendedPages.setAppSuspended(false);
  suspendedPages.tidy();
  expect(listeners.size).toBe(0);
});

test('posts a sticker that is still being typed', async () => {
  const post = jest.spyOn(reelOutbox, 'post').mockReturnValue(undefined as never);
  mockPicked[0] = { ...mockFilm, durationMs: 9000 };
  const { result } = renderHook(() => useReelEditor(() => {}));
  await act(() => result.current.choose());
  act(() => {
    result.current.set({ caption: 'Friday' });
    result.current.setSticker({ text: 'Doors at 8 ', y: 0.4, style: 'glow' });
  });
  act(() => result.current.post());
  const expectedStickers = [{ text: 'Doors at 8', y: 0.4, style: 'glow' }];
  expect(post.mock.calls[0][1]).toMatchObject({ form: { caption: 'Friday', stickers: expectedStickers } });
  expect(result.current.form.stickers).toEqual(expectedStickers);
  post.mockRestore();
});
