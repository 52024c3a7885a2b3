/*
 * Renders small shared interface parts and checks what a user sees or hears from them, next to a
 * few pure helpers for names and time. Parts that need a parent with state are driven by little
 * host components, which print or list their state so that a test can read the result from the
 * screen. Errors are provoked through one module variable that a test sets before it renders.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { Dimensions } from 'react-native';
import { timeLeft } from '../core/time/timeLeft';
import { ChipRow } from './ChipRow';
import { ErrorBoundary } from './ErrorBoundary';
import { ListStates, type LoadState } from './ListStates';
import { avatarColorOf, initialOf } from './letterAvatar';
import { MessageInput } from './MessageInput';
import { PressableScale } from './PressableScale';
import { SafeSection } from './SafeSection';
import { Text } from './Text';
import { TextField } from './TextField';
import { useMisTapGuard } from './useMisTapGuard';

// Jest lifts these mocks above the imports, so the components under test receive the stubs.
// `requireMock` then hands the same stubs to the assertions.
jest.mock('../core/backend/security', () => ({ SecurityService: { logSecurityEvent: jest.fn() } }));
jest.mock('../core/backend/report', () => ({ report: jest.fn() }));
const { SecurityService } = jest.requireMock('../core/backend/security');
const { report } = jest.requireMock('../core/backend/report');

/**
 * Read each time `Breaks` renders, so a test can heal the component without changing its props.
 * The value outlives a test, so a test that renders `Breaks` sets it first.
 */
let failure: string | null = null;

function Breaks() {
  if (failure) throw new Error(failure);
  return <Text>27°</Text>;
}

const options = ['a', 'b'].map((key) => ({ key, label: key }));

/**
 * Holds one state per selection mode and prints all three as JSON, so that one text shows the
 * whole selection.
 */
function Choices() {
  const [single, setSingle] = useState('a');
  const [day, setDay] = useState<string | null>('a');
  const [multiple, setMultiple] = useState<string[]>(['a']);
  return (
    <>
      <ChipRow label="One" options={options} value={single} onChange={setSingle} />
      <ChipRow label="Day" mode="toggle" options={options} value={day} onChange={setDay} />
      <ChipRow label="Many" mode="many" options={options} value={multiple} onChange={setMultiple} />
      <Text testID="chosen">{JSON.stringify([single, day, multiple])}</Text>
    </>
  );
}

/**
 * The guard is asked at the moment of the press; when it answers false, the tap is dropped and the
 * row stays.
 */
function LeavingRow({ name, onLeave }: { name: string; onLeave: () => void }) {
  const isMeant = useMisTapGuard(name);
  return <Text onPress={() => isMeant() && onLeave()}>{name}</Text>;
}

/**
 * Rows are keyed by name, so the remaining ones keep their component and its guard state when a
 * row above them goes.
 */
function Leaving() {
  const [names, setNames] = useState(['one', 'two', 'three']);
  return names.map((name) => (
    <LeavingRow
      key={name}
      name={name}
      onLeave={() => setNames(names.filter((otherName) => otherName !== name))}
    />
  ));
}

// React logs errors that a boundary catches, which would flood the output of the tests that fail
// on purpose.
beforeEach(() => jest.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => jest.restoreAllMocks());

// The name is split by code point, so the crown stays whole although it takes two UTF-16 units.
// Two spaces are trimmed to nothing and fall back to the question mark, as null does.
test.each([
  ['naledi', 'N'],
  ['@naledi', 'N'],
  ['👑 queen', '👑'],
  ['  ', '?'],
  [null, '?'],
])('initial of %s', (name, expected) => expect(initialOf(name)).toBe(expected));

// The code of "a" is 97, and 97 % 3 is 1, the second colour. A missing name counts as 0 and takes
// the first.
test('derives a colour from the name, in any palette', () => {
  expect(avatarColorOf('a', ['x', 'y', 'z'])).toBe('y');
  expect(avatarColorOf(null, ['x', 'y', 'z'])).toBe('x');
});

test('splits the remaining time into units and never returns less than zero', () => {
  const now = Date.UTC(2026, 11, 14, 9);
  // 93,784,999 ms are 86,400,000 for the day, 7,200,000 for two hours, 180,000 for three minutes
  // and 4,999 left over, which is cut to 4 seconds and not rounded to 5.
  expect(timeLeft(now + 93_784_999, now)).toMatchObject({
    days: 1,
    hours: 2,
    minutes: 3,
    seconds: 4,
    isOver: false,
  });
  expect(timeLeft(now - 5, now)).toMatchObject({ left: 0, seconds: 0, isOver: true });
});

test('shows an error only in the failing section, reports it and can retry', async () => {
  failure = 'No forecast';
  render(
    <>
      <Text>Still here</Text>
      <SafeSection label="Weather">
        <Breaks />
      </SafeSection>
    </>,
  );
  expect(screen.getByText('Still here')).toBeTruthy();
  expect(screen.getByText('Weather unavailable')).toBeTruthy();
  expect(report).toHaveBeenCalledWith('UI:Weather', expect.any(Error));
  const crash = { label: 'Weather', message: 'No forecast' };
  // Awaited, because the security log may be called only after `render` has returned.
  await waitFor(() => expect(SecurityService.logSecurityEvent).toHaveBeenCalledWith(null, 'UI_CRASH', crash));
  // Must come before the press: retrying renders `Breaks` again, and it would throw once more.
  failure = null;
  fireEvent.press(screen.getByLabelText('Retry'));
  expect(screen.getByText('27°')).toBeTruthy();
});

test('shows the error without personal data if there is no label', () => {
  // The address in the message must be masked on the screen, and without a label the report falls
  // back to "unknown".
  failure = 'No row for lebo@mail.example';
  render(
    <ErrorBoundary>
      <Breaks />
    </ErrorBoundary>,
  );
  expect(screen.getByText('This section hit a snag')).toBeTruthy();
  expect(screen.getByText('No row for [EMAIL]')).toBeTruthy();
  expect(report).toHaveBeenLastCalledWith('UI:unknown', expect.any(Error));
});

test('a recycled row renders the next entry after an error', () => {
  failure = 'No picture';
  const row = (of: string) => (
    <ErrorBoundary label="Event" resetKey={of} inline>
      <Breaks />
    </ErrorBoundary>
  );
  const { rerender } = render(row('one'));
  expect(screen.getByText('Event unavailable')).toBeTruthy();
  // The new `resetKey` makes the boundary try its children again, so the failure has to be gone
  // before the rerender.
  failure = null;
  rerender(row('two'));
  expect(screen.getByText('27°')).toBeTruthy();
});

test('keeps text that is too long and shows an error', () => {
  // "Jazz &" has six characters against a limit of five. The field must keep all six and mark
  // itself invalid instead of cutting the text.
  const { rerender } = render(<TextField label="About" characterLimit={5} value="Jazz &" />);
  expect(screen.getByDisplayValue('Jazz &')).toHaveProp('aria-invalid', true);
  expect(screen.getByText('1 letter too long, at most 5')).toBeTruthy();
  rerender(<TextField label="About" characterLimit={5} value="Jazz" />);
  expect(screen.queryByRole('alert')).toBeNull();
});

test('supports single, optional and multiple selection', () => {
  render(<Choices />);
  // The first round presses "a", which is selected everywhere at the start. The last row must drop
  // it, or its result would be both keys instead of just "b".
  for (const key of ['a', 'b'])
    for (const at of [0, 1, 2]) fireEvent.press(screen.getAllByLabelText(key)[at]);
  expect(screen.getByTestId('chosen')).toHaveTextContent('["b","b",["b"]]');
});

// An empty list shows its empty text when ready but not while loading, and rows that are already
// there stay visible while loading and after an error.
test.each([
  ['loading', [], 'Loading', 'No echoes'],
  ['ready', [], 'No echoes', 'Loading'],
  ['loading', ['One'], 'One', 'Loading'],
  ['error', ['One'], 'Echoes unavailable', 'No echoes'],
] as const)('a list that is %s with %j shows "%s"', (state, rows, expectedText, absentText) => {
  render(
    <ListStates state={state} empty="No echoes" label="Echoes">
      {rows.map((row) => (
        <Text key={row}>{row}</Text>
      ))}
    </ListStates>,
  );
  // A placeholder may carry its words as an accessibility label instead of visible text, so both
  // are searched.
  const find = (text: string) => screen.queryByText(text) ?? screen.queryByLabelText(text);
  expect(find(expectedText)).toBeTruthy();
  expect(find(absentText)).toBeNull();
  for (const row of rows) expect(find(row)).toBeTruthy();
});

test('a list keeps its selection while reloading fails and succeeds', () => {
  const list = (state: LoadState) => (
    <ListStates state={state} empty="No echoes">
      <Choices />
    </ListStates>
  );
  const { rerender } = render(list('ready'));
  fireEvent.press(screen.getAllByRole(/radio|tab/, { name: 'b' })[0]);
  // The starting selection contains no "b", so the next check proves that the press worked. If
  // `ListStates` remounted its children in some state, `Choices` would start again with "a" and
  // the comparison in the loop would fail.
  const selection = screen.getByTestId('chosen').props.children;
  expect(selection).toContain('"b"');
  for (const state of ['loading', 'error', 'loading', 'ready'] as const) {
    rerender(list(state));
    expect(screen.getByTestId('chosen').props.children).toBe(selection);
  }
});

test('ignores a second tap on the row that moved under the finger', () => {
  jest.useFakeTimers();
  render(<Leaving />);
  const tap = (name: string) => fireEvent.press(screen.getByText(name));
  tap('one');
  expect(screen.queryByText('one')).toBeNull();
  // This tap comes at once after the first row left and must be ignored. Had it counted, "two"
  // would be gone and the later `tap('two')` would throw. After 700 ms the same tap is accepted.
  tap('two');
  jest.advanceTimersByTime(700);
  tap('two');
  expect(screen.queryByText('two')).toBeNull();
  screen.getByText('three');
  jest.useRealTimers();
});

test('Enter sends only with a hardware keyboard', () => {
  jest.spyOn(Dimensions, 'get').mockReturnValue({ width: 1280, height: 800, scale: 2, fontScale: 1 });
  const send = jest.fn();
  render(<MessageInput label="Message" value="On my way" onChangeText={() => {}} onSend={send} />);
  const press = (nativeEvent: object) =>
    fireEvent(screen.getByLabelText('Message'), 'keyPress', { nativeEvent, preventDefault() {} });
  // An event without `shiftKey` stands for an on-screen keyboard and must not send. With a
  // hardware keyboard, Shift+Enter must not send either; only an explicit false does.
  press({ key: 'Enter' });
  press({ key: 'Enter', shiftKey: true });
  expect(send).not.toHaveBeenCalled();
  press({ key: 'Enter', shiftKey: false });
  expect(send).toHaveBeenCalledTimes(1);
});

test('exposes the pressed state of toggle buttons to native screen readers', () => {
  // Only `aria-pressed` is given, so the component itself has to turn it into the selected state
  // that is checked here.
  const heart = (isLiked: boolean) => <PressableScale accessibilityLabel="Like, 3" aria-pressed={isLiked} />;
  const { rerender } = render(heart(true));
  expect(screen.getByLabelText('Like, 3')).toBeSelected();
  rerender(heart(false));
  expect(screen.getByLabelText('Like, 3')).not.toBeSelected();
});
