/*
 * Exercises the iOS background task with fake timers and a mocked compressor module. Each step
 * sends app state changes to the listener that the module registers when it loads, advances the
 * clock, then compares the running totals of activations and deactivations.
 */
import { AppState, type AppStateStatus, TurboModuleRegistry } from 'react-native';
import { abortAfter } from '../core/backend/requestTimeout';

const mockVideo = {
  activateBackgroundTask: jest.fn(async () => {}),
  deactivateBackgroundTask: jest.fn(async () => {}),
};
jest.mock('react-native-compressor', () => ({ Video: mockVideo }));

test('iOS: keeps running in the background until pending requests have finished', async () => {
  jest.useFakeTimers();
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  const listening = jest.spyOn(AppState, 'addEventListener');
  // Loaded here and not imported at the top, because the module adds its listener on load and the
  // spies must exist by then.
  const { finishInBackground } = require('./appVisibility');
  const [, change] = listening.mock.calls[0];
  const calls = () => Object.values(mockVideo).map(({ mock }) => mock.calls.length);

  change('background');
  await jest.advanceTimersByTimeAsync(5000);
  expect(calls()).toEqual([0, 0]);

  let arrive = () => {};
  void abortAfter(
    15_000,
    () =>
      new Promise<void>((resolve) => {
        arrive = resolve;
      }),
  );
  // Two state changes in a row must still start only one task.
  change('inactive');
  change('background');
  await jest.advanceTimersByTimeAsync(5000);
  expect(calls()).toEqual([1, 0]);
  arrive();
  // Two idle polls, one second apart, end the task.
  await jest.advanceTimersByTimeAsync(2000);
  expect(calls()).toEqual([1, 1]);

  Object.assign(AppState, { currentState: 'background' });
  finishInBackground(new Promise((resolve) => setTimeout(resolve, 4000)));
  await jest.advanceTimersByTimeAsync(3000);
  expect(calls()).toEqual([2, 1]);
  await jest.advanceTimersByTimeAsync(4000);
  expect(calls()).toEqual([2, 2]);

  // A long upload is still running when the user returns, writes a message and leaves again.
  void abortAfter(15_000, () => new Promise(() => {}));
  const go = async (state: AppStateStatus) => {
    AppState.currentState = state;
    change(state);
    await jest.advanceTimersByTimeAsync(5000);
  };
  await go('background');
  // The failed deactivation must still clear the running flag, or leaving again would start no
  // fourth task.
  mockVideo.deactivateBackgroundTask.mockRejectedValueOnce(new Error('There is no active background task'));
  await go('active');
  await go('background');
  expect(calls()).toEqual([4, 3]);
});
