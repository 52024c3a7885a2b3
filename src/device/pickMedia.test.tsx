import { filmLeftBehind } from './pickMedia';

const mockLeft = jest.fn();
jest.mock('expo-image-picker', () => ({ getPendingResultAsync: () => mockLeft() }));

test('a film whose camera had Android end the app is found after the next start', async () => {
  const film = {
    uri: 'file:///film.mp4',
    type: 'video',
    width: 9,
    height: 16,
    duration: 7000,
    fileName: null,
  };
  mockLeft.mockResolvedValueOnce({ canceled: false, assets: [film] });
  expect(await filmLeftBehind()).toMatchObject({ uri: film.uri, type: 'video', durationMs: 7000 });
  for (const other of [
    null,
    { canceled: true, assets: null },
    { code: 'E', message: 'broken' },
    { canceled: false, assets: [{ ...film, type: 'image' }] },
  ]) {
    mockLeft.mockResolvedValueOnce(other);
    expect(await filmLeftBehind()).toBeUndefined();
  }
});
