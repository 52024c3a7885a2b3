import { AppState } from 'react-native';
import { onResume } from './onResume';

test('whoever looks away for a moment has missed nothing; whoever was away for long has', () => {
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
  // The clock ran a day ahead, and was set right.
  expect(away(-86_400_000)).toBe(2);

  // An iPhone has started the app for an answer under a notice; somebody opens it hours later.
  Object.assign(AppState, { currentState: 'background' });
  onResume(run);
  jest.setSystemTime(Date.now() + 600_000);
  change('active');
  expect(run).toHaveBeenCalledTimes(3);
});
