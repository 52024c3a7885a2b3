/*
 * Tests toasts with fake timers, partly through the rendered app and partly on the queue alone.
 * Times in the rendered tests are a toast's duration plus its 250 ms exit, with a small margin on
 * either side.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { URGENT_TOAST_MS } from '../../core/toast';
import { Button } from '../Button';
import { renderInApp } from '../testing';
import { useToast } from './ToastProvider';
import { createToastQueue } from './toastQueue';

/**
 * Jest lets a hoisted mock factory refer to outer variables if their names start with `mock`. It
 * is read at each call, so a test can change it.
 */
let mockIsVisible = true;
jest.mock('../../device/useIsAppVisible', () => ({ useIsAppVisible: () => mockIsVisible }));

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  // Pending timers may set state, so they run inside `act` and before the real timers return.
  act(() => jest.runOnlyPendingTimers());
  jest.useRealTimers();
});

function Asks() {
  const toast = useToast();
  return (
    <Button
      label="Show"
      onPress={() => {
        toast.show('One', 'error');
        toast.show('Two', 'nonsense');
        // Shorter than the default of 2000 ms for a success.
        toast.show('Three', 'success', 500);
      }}
    />
  );
}

const shown = () => ['One', 'Two', 'Three'].filter((text) => screen.queryByText(text));
const later = (ms: number) => act(async () => void jest.advanceTimersByTime(ms));

test('shows toasts one at a time, in order', async () => {
  await renderInApp(<Asks />);
  await act(async () => fireEvent.press(screen.getByText('Show')));
  expect(shown()).toEqual(['One']);
  expect(screen.getByRole('alert')).toBeTruthy();
  // An error stays 3000 ms and needs 250 ms to leave, so it is still there at 3200 and gone at
  // 3260.
  await later(3200);
  expect(shown()).toEqual(['One']);
  await later(60);
  expect(shown()).toEqual(['Two']);
  // The user dismisses the toast early.
  await act(async () => fireEvent.press(screen.getByLabelText('Dismiss')));
  await later(260);
  expect(shown()).toEqual(['Three']);
  // 500 ms on screen plus 250 ms to leave is 750.
  await later(760);
  expect(shown()).toEqual([]);
});

test('a toast in a background tab waits for the user', async () => {
  mockIsVisible = false;
  await renderInApp(<Asks />);
  await act(async () => fireEvent.press(screen.getByText('Show')));
  await later(60_000);
  expect(shown()).toEqual(['One']);
  // The variable is shared by the whole file, so later tests need it reset.
  mockIsVisible = true;
});

test('a long message doesn’t delay results or urgent messages', () => {
  const queue = createToastQueue();
  const now = () => queue.current()?.message;
  const leave = () => queue.done(queue.current()!.id);
  queue.show('It has moved', 'warning', 6000);
  queue.show('Another has moved', 'warning', 6000);
  jest.advanceTimersByTime(2000);
  // The first error interrupts the long warning, which goes back to the front of the queue. The
  // second can't interrupt an error of default length, but is inserted ahead of the long warnings.
  for (const result of ['Could not be sent', 'Sent']) queue.show(result, 'error');
  for (const result of ['Could not be sent', 'Sent']) {
    expect(now()).toBe(result);
    leave();
  }
  // 2000 of its 6000 ms had passed before the interruption.
  expect(queue.current()).toMatchObject({ message: 'It has moved', duration: 4000 });
  queue.show('Leave by the north gate', 'warning', URGENT_TOAST_MS);
  queue.show('Sent', 'success');
  // The newer urgent message discards the earlier one, so the north gate doesn't return. The long
  // warnings then follow in their old order.
  queue.show('No, by the south gate', 'warning', URGENT_TOAST_MS);
  expect(now()).toBe('No, by the south gate');
  leave();
  expect(now()).toBe('It has moved');
  leave();
  expect(now()).toBe('Another has moved');
  leave();
  expect(now()).toBeUndefined();
});

test('touching the screen dismisses a toast early, unless it is an error', async () => {
  await renderInApp(<Asks />);
  // Fires just the capture handler of `TouchObserver`, so the button isn't pressed and no more
  // toasts are queued.
  const touch = () =>
    act(async () => void fireEvent(screen.getByText('Show'), 'startShouldSetResponderCapture'));
  await act(async () => fireEvent.press(screen.getByText('Show')));
  await later(1000);
  await touch();
  await later(300);
  expect(shown()).toEqual(['One']);
  // 3300 ms in total, past the error's regular end at 3250, so the touch has not shortened it.
  await later(2000);
  expect(shown()).toEqual(['Two']);
  await later(1000);
  await touch();
  await later(300);
  expect(shown()).toEqual(['Three']);
});
