import { markResponse } from '../core/backend/backendClient';
import { setToastHandler } from '../core/toast';
import { withSlowNotice } from './withSlowNotice';

test('shows one toast when the backend stays silent', async () => {
  jest.useFakeTimers();
  const onSettled = jest.fn();
  setToastHandler(onSettled);
  let end = () => {};
  const work = withSlowNotice(
    new Promise<void>((resolve) => {
      end = resolve;
    }),
  );
  for (let second = 1; second <= 60; second++) {
    jest.advanceTimersByTime(1000);
    if (second % 15 === 0) markResponse();
  }
  expect(onSettled).not.toHaveBeenCalled();
  jest.advanceTimersByTime(60_000);
  expect(onSettled).toHaveBeenCalledTimes(1);
  end();
  await work;
  expect(jest.getTimerCount()).toBe(0);
  setToastHandler(null);
  jest.useRealTimers();
});
