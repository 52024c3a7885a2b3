/*
 * Drives `sendFile` with a fake native file whose `upload` is a mock, so no request leaves the
 * test. The tests check what is passed to the native upload, how its results and failures are
 * translated, which session type is chosen, and when a silent upload is given up.
 */
import { AppState } from 'react-native';
import type { FileData } from './readFile';
import { sendFile } from './sendFile';

const upload = jest.fn();
/**
 * Having an `upload` property is what makes `sendFile` take the native path instead of `postFile`.
 */
const film = { body: { upload }, size: 9_000_000, type: 'video/mp4' } as unknown as FileData;

test('uploads a local file, reporting progress and errors', async () => {
  upload.mockImplementationOnce(async (_, { onProgress }) => {
    onProgress({ bytesSent: 0, totalBytes: 0 });
    onProgress({ bytesSent: 3, totalBytes: 4 });
    return { status: 413, body: 'too large' };
  });
  const onProgress = jest.fn();
  expect(await sendFile('https://a.example/1', film, { apikey: 'k' }, { onProgress })).toEqual({
    ok: false,
    text: 'too large',
  });
  // The first event has a total of 0 and is not passed on; the second gives 3 / 4 = 0.75.
  expect(onProgress.mock.calls).toEqual([[0.75]]);
  expect(upload.mock.calls[0]).toMatchObject([
    'https://a.example/1',
    { headers: { apikey: 'k', 'content-type': 'video/mp4', 'cache-control': 'max-age=31536000' } },
  ]);

  const abortController = new AbortController();
  upload.mockRejectedValue(new Error('native words'));
  await expect(sendFile('x', film, {}, {})).rejects.toThrow('The network is in trouble');
  // The mock still rejects with the same native error, so the different message comes from the
  // caller's signal alone.
  abortController.abort();
  await expect(sendFile('x', film, {}, { signal: abortController.signal })).rejects.toThrow(
    'Upload stopped.',
  );
});

test('iOS: uploads photos in a foreground session while the app is in the background', async () => {
  upload.mockResolvedValue({ status: 200, body: '' });
  const kindOf = async (type: string, state: typeof AppState.currentState) => {
    AppState.currentState = state;
    await sendFile('x', { ...film, type }, {}, {});
    return upload.mock.lastCall[1].sessionType;
  };
  // Only a picture sent from the background gets a foreground session; changing either the type or
  // the app state gives a background one.
  expect(await kindOf('image/jpeg', 'background')).toBe('foreground');
  expect(await kindOf('video/mp4', 'background')).toBe('background');
  expect(await kindOf('image/jpeg', 'active')).toBe('background');
});

test('aborts a stalled upload, not counting the time the phone slept', async () => {
  jest.useFakeTimers();
  let move = () => {};
  upload.mockImplementation(
    (_, { signal, onProgress }) =>
      new Promise((_resolve, reject) => {
        move = () => onProgress({ bytesSent: 1, totalBytes: 4 });
        signal.addEventListener('abort', () => reject(new Error('native words')));
      }),
  );
  const ended = jest.fn();
  const sending = sendFile('x', film, {}, {}).catch(({ message }) => ended(message));
  await jest.advanceTimersByTimeAsync(50_000);
  move();
  // Moves the clock by an hour without firing any interval, as when a phone sleeps.
  jest.setSystemTime(Date.now() + 3_600_000);
  await jest.advanceTimersByTimeAsync(50_000);
  expect(ended).not.toHaveBeenCalled();
  // Progress reset the count after the first 50 seconds. The next 50 seconds make five checks, or
  // 50,000 ms, and this sixth check reaches the limit of 60,000 ms.
  await jest.advanceTimersByTimeAsync(10_000);
  await sending;
  expect(ended).toHaveBeenCalledWith('The network is in trouble');
  jest.useRealTimers();
});
