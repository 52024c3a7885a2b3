import { act, render } from '@testing-library/react-native';
import { AnimatedCounter } from './AnimatedCounter';

test('counts in whole numbers from the displayed value to the new one', () => {
  jest.useFakeTimers({ now: 0 });
  const displayedNumber = (view: ReturnType<typeof render>) => Number(view.getByText(/^\d+$/).props.children);
  const pass = (ms: number) => act(() => void jest.advanceTimersByTime(ms));
  const view = render(<AnimatedCounter value={10} />);
  expect(displayedNumber(view)).toBe(10);

  view.rerender(<AnimatedCounter value={110} />);
  pass(450);
  const halfway = displayedNumber(view);
  expect(halfway).toBeGreaterThan(85);
  expect(halfway).toBeLessThan(110);

  view.rerender(<AnimatedCounter value={0} />);
  pass(32);
  expect(displayedNumber(view)).toBeLessThanOrEqual(halfway);
  expect(displayedNumber(view)).toBeGreaterThan(halfway / 2);
  pass(1000);
  expect(displayedNumber(view)).toBe(0);
  jest.useRealTimers();
});
