import { AppState } from 'react-native';
import { onResume } from './onResume';

test('runs only after a long break in the background', () => {
  jest.useFakeTimers();
  let change = (_state: string) => {};
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    change = listener as typeof change;
    return { remove() {} } as never;
  });
  const run = jest.fn();
  onResume(run);
  const away = (ms: number) => {
    change('inactive');
    change('background');
    jest.setSystemTime(Date.now() + ms);
    change('active');
    return run.mock.calls.length;
  };
  expect([away(5000), away(600_000), away(5000)]).toEqual([0, 1, 1]);
  // The clock was a day ahead and has been corrected.
  expect(away(-86_400_000)).toBe(2);

  // iOS started the app in the background to send a notification reply; the user opens it hours later.
  Object.assign(AppState, { currentState: 'background' });
  onResume(run);
  jest.setSystemTime(Date.now() + 600_000);
  change('active');
  expect(run).toHaveBeenCalledTimes(3);
});
