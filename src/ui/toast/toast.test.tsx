import { act, fireEvent, screen } from '@testing-library/react-native';
import { tell, URGENT_MS } from '../../core/tell';
import { Button } from '../Button';
import { renderInApp } from '../testing';
import { useToast } from './ToastProvider';

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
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
        toast.show('Three', 'success', 500);
      }}
    />
  );
}

const shown = () => ['One', 'Two', 'Three'].filter((text) => screen.queryByText(text));
const later = (ms: number) => act(async () => void jest.advanceTimersByTime(ms));

test('toasts come one at a time, in order, each after the one before has left', async () => {
  await renderInApp(<Asks />);
  await act(async () => fireEvent.press(screen.getByText('Show')));
  expect(shown()).toEqual(['One']);
  expect(screen.getByRole('alert')).toBeTruthy();
  await later(3200);
  expect(shown()).toEqual(['One']);
  await later(60);
  expect(shown()).toEqual(['Two']);
  // Tapped away before its time.
  await act(async () => fireEvent.press(screen.getByLabelText('Dismiss')));
  await later(260);
  expect(shown()).toEqual(['Three']);
  await later(760);
  expect(shown()).toEqual([]);
});

test('a touch elsewhere does what it is for, and only what went wrong stays', async () => {
  await renderInApp(<Asks />);
  const touch = () =>
    act(async () => void fireEvent(screen.getByText('Show'), 'startShouldSetResponderCapture'));
  await act(async () => fireEvent.press(screen.getByText('Show')));
  await later(1000);
  await touch();
  await later(300);
  expect(shown()).toEqual(['One']);
  await later(2000);
  expect(shown()).toEqual(['Two']);
  await later(1000);
  await touch();
  await later(300);
  expect(shown()).toEqual(['Three']);
});

test('the way out stands long, but not in the way of a later word about it', async () => {
  await renderInApp(<Asks />);
  const say = (...said: Parameters<typeof tell>) => act(async () => tell(...said));
  await say('One', 'warning', URGENT_MS);
  await say('Two', 'info');
  await later(15_000);
  expect(shown()).toEqual(['One']);
  await say('Three', 'warning', URGENT_MS);
  await later(300);
  expect(shown()).toEqual(['Three']);
  await say('One', 'error');
  await later(5000);
  expect(shown()).toEqual(['Three']);
  await later(1300);
  expect(shown()).toEqual(['One']);
});
