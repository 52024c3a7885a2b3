import { noteAnswer } from '../core/backend/backendClient';
import { setTeller } from '../core/tell';
import { stillTrying } from './stillTrying';

test('whoever waits on a silent line hears so once, and nobody on one that answers now and then', async () => {
  jest.useFakeTimers();
  const told = jest.fn();
  setTeller(told);
  let end = () => {};
  const work = stillTrying(
    new Promise<void>((resolve) => {
      end = resolve;
    }),
  );
  for (let second = 1; second <= 60; second++) {
    jest.advanceTimersByTime(1000);
    if (second % 15 === 0) noteAnswer();
  }
  expect(told).not.toHaveBeenCalled();
  jest.advanceTimersByTime(60_000);
  expect(told).toHaveBeenCalledTimes(1);
  end();
  await work;
  expect(jest.getTimerCount()).toBe(0);
  setTeller(null);
  jest.useRealTimers();
});
