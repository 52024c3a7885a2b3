/*
 * Tests the month arithmetic and the wheel rounding directly, then both pickers through rendered
 * components. The clock is fixed, so today and the month shown first are known. The picker tests
 * find elements by role, label or text and check what reaches `onConfirm`.
 */
import { act, cleanup, fireEvent } from '@testing-library/react-native';
import { renderInApp } from '../testing';
import { CalendarPicker } from './CalendarPicker';
import { addMonths, monthWeeks } from './month';
import { TimePicker } from './TimePicker';
import { wheelRowAt } from './wheel';

// Today is 15 January 2026, so a calendar without a value opens on that month.
beforeEach(() => jest.useFakeTimers({ now: new Date(2026, 0, 15, 10) }));
// The components are unmounted first, and the timers still waiting run while the fake clock is in
// place.
afterEach(() => {
  cleanup();
  jest.runOnlyPendingTimers();
  jest.useRealTimers();
});

// The columns are year, month from 0, expected weeks and blanks before day 1. August 2026 has 6
// blanks and 31 days: 37 cells need 6 rows. February has 0 and 28, which fill exactly 4.
test.each([
  ['begins on a Sunday', 2026, 2, 5, 0],
  ['28 days from a Sunday', 2026, 1, 4, 0],
  ['31 days from a Saturday', 2026, 7, 6, 6],
])('weeks of a month: %s', (_, year, month, rows, empty) => {
  const weeks = monthWeeks({ year, month });
  expect(weeks).toHaveLength(rows);
  expect(weeks[0].filter((day) => !day)).toHaveLength(empty);
  // Day 0 of the next month is the last day of this one.
  expect(weeks.flat().filter(Boolean).at(-1)).toEqual(new Date(year, month + 1, 0));
});

test('adding months crosses the year boundary', () => {
  expect(addMonths({ year: 2026, month: 0 }, -1)).toEqual({ year: 2025, month: 11 });
  expect(addMonths({ year: 2026, month: 11 }, 1)).toEqual({ year: 2027, month: 0 });
});

// With rows 52 high, 25 is just under half a row and gives 0, while 27 is just over and gives 1.
// The last two cases lie beyond the ends: 59 * 52 + 40 is nearest to row 60 but is held at 59, and
// -30 is held at 0.
test.each([
  [25, 24, 0],
  [27, 24, 1],
  [59 * 52 + 40, 60, 59],
  [-30, 60, 0],
])('a wheel at offset %d with %d rows selects row %d', (offset, rows, row) =>
  expect(wheelRowAt(offset, rows)).toBe(row),
);

describe('CalendarPicker', () => {
  const picker = (props: Partial<Parameters<typeof CalendarPicker>[0]>) => (
    <CalendarPicker visible onClose={() => {}} onConfirm={() => {}} {...props} />
  );

  test('returns the tapped day at local midnight, including past days', async () => {
    const onConfirm = jest.fn();
    const screen = await renderInApp(picker({ onConfirm }));
    // Nothing is selected yet, so the confirm button carries this label and is disabled.
    fireEvent.press(screen.getByRole('button', { name: 'Pick a date' }));
    expect(onConfirm).not.toHaveBeenCalled();
    fireEvent.press(screen.getByRole('button', { name: 'Previous month' }));
    screen.getByText('December 2025');
    fireEvent.press(screen.getByRole('button', { name: '9 December' }));
    // The confirm button now shows the selected day with its year, which tells it apart from the
    // day cell named "9 December".
    fireEvent.press(screen.getByRole('button', { name: /9 Dec.* 2025/ }));
    expect(onConfirm).toHaveBeenCalledWith(new Date(2025, 11, 9));
  });

  test('disables days before the minimum, including a preselected one', async () => {
    const onConfirm = jest.fn();
    // The minimum has a time of 18:00 to check that the 10th is selectable as a whole day. The
    // preselected 9th lies before it, yet it still opens the calendar on February.
    const screen = await renderInApp(
      picker({ onConfirm, minDate: new Date(2026, 1, 10, 18), value: new Date(2026, 1, 9) }),
    );
    fireEvent.press(screen.getByRole('button', { name: 'Pick a date' }));
    fireEvent.press(screen.getByRole('button', { name: '8 February' }));
    // The press on the 8th had no effect: the confirm button still asks for a date.
    screen.getByRole('button', { name: 'Pick a date' });
    fireEvent.press(screen.getByRole('button', { name: '10 February' }));
    fireEvent.press(screen.getByRole('button', { name: /10 Feb.* 2026/ }));
    expect(onConfirm).toHaveBeenCalledWith(new Date(2026, 1, 10));
  });

  test('disables days after the maximum', async () => {
    const screen = await renderInApp(
      picker({ value: new Date(2026, 1, 9), maxDate: new Date(2026, 1, 10, 18) }),
    );
    fireEvent.press(screen.getByRole('button', { name: '11 February' }));
    // The 11th is disabled, so the preselected 9th remains.
    screen.getByRole('button', { name: /9 Feb.* 2026/ });
    fireEvent.press(screen.getByRole('button', { name: '10 February' }));
    screen.getByRole('button', { name: /10 Feb.* 2026/ });
  });

  test('opens on a new value, otherwise on the last month', async () => {
    const screen = await renderInApp(picker({ value: new Date(2026, 4, 2) }));
    screen.getByText('May 2026');
    // A new value while the picker is open moves the month at once.
    screen.rerender(picker({ value: new Date(2026, 7, 2) }));
    screen.getByText('August 2026');
    fireEvent.press(screen.getByRole('button', { name: 'Next month' }));
    // Here the value is missing as well as the picker hidden; neither clears the month or the
    // picked day.
    screen.rerender(picker({ visible: false }));
    act(() => void jest.advanceTimersByTime(1000));
    screen.rerender(picker({ value: null }));
    screen.getByText('September 2026');
    // The picked day is still 2 August although September is displayed, as paging doesn't touch
    // the selection.
    screen.getByRole('button', { name: /2 Aug.* 2026/ });
  });
});

test('TimePicker starts at 20:00 and returns the selected time', async () => {
  const onConfirm = jest.fn();
  const screen = await renderInApp(<TimePicker visible onClose={() => {}} onConfirm={onConfirm} />);
  screen.getByText('20:00');
  // The text 59 exists on the minute wheel alone, and the event travels up from it to the
  // scroller's handler. The offset is 2308, or about 44.4 rows, which settles on 44. Hidden
  // elements must be included because the rows are hidden from accessibility.
  fireEvent(screen.getByText('59', { includeHiddenElements: true }), 'momentumScrollEnd', {
    nativeEvent: { contentOffset: { y: 44 * 52 + 20 } },
  });
  screen.getByText('20:44');
  fireEvent.press(screen.getByRole('button', { name: 'Confirm Time' }));
  expect(onConfirm).toHaveBeenCalledWith(20, 44);
});

test('screen readers can change the TimePicker step by step', async () => {
  const screen = await renderInApp(<TimePicker visible onClose={() => {}} onConfirm={() => {}} />);
  const hour = screen.getByLabelText('Hour');
  // Android: a `ScrollView` doesn't receive accessibility actions.
  expect(hour.type).toBe('View');
  // The action goes to the outer view, which moves one row on from the default hour of 20.
  fireEvent(hour, 'accessibilityAction', { nativeEvent: { actionName: 'increment' } });
  // Screen readers announce the change only if the text itself is a live region.
  expect(screen.getByText('21:00')).toHaveProp('accessibilityLiveRegion', 'polite');
  expect(screen.getByLabelText('Hour')).toHaveAccessibilityValue({ text: '21' });
});
