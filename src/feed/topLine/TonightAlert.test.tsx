import { act, fireEvent, screen } from '@testing-library/react-native';
import type { Event } from '../../data/records';
import { lastPosition } from '../../device/place/lastPosition';
import type { FeedSlotProps } from '../../shell/slots';
import { renderInApp } from '../../ui/testing';
import TonightAlert from './TonightAlert';

const event = (id: string, event_date = '2027-03-13') =>
  ({ id, title: id, event_date, event_time: '20:00', venue_name: 'Sky Deck', lat: -26.2, lon: 28 }) as Event;
const onShowInList = jest.fn();
const alertFor = (events: Event[], laterIds: string[] = [], hasMore = false) => (
  <TonightAlert
    section={{ events, laterIds: new Set(laterIds), hasMore, onShowInList } as unknown as FeedSlotProps}
    people={null}
  />
);
const show = (events: Event[]) => renderInApp(alertFor(events));
const press = (name: string | RegExp) =>
  act(async () => fireEvent.press(screen.getByRole('button', { name })));
const title = () => screen.queryByText('🌙 HAPPENING TONIGHT');

beforeEach(() => jest.useFakeTimers({ now: new Date('2027-03-13T17:00:00+02:00') }));
afterEach(() => jest.useRealTimers());

test("expands to today's events, and stays dismissed until tomorrow", async () => {
  const events = [event('Deep End'), event('Jazz'), event('Later', '2027-03-14')];
  const first = await show(events);
  screen.getByText('2 events');
  act(() => lastPosition.set({ lat: -26.1, lon: 28.1 }));
  screen.getByText('2 events near you');
  await press(/HAPPENING TONIGHT/);
  expect(screen.queryByText('Later')).toBeNull();
  await press('Jazz, Sky Deck');
  expect(onShowInList).toHaveBeenCalledWith('Jazz', 0.1);
  await press("Close tonight's events");
  expect(title()).toBeNull();
  first.unmount();

  const remounted = await show(events);
  expect(title()).toBeNull();
  remounted.unmount();
  jest.setSystemTime(new Date('2027-03-14T17:00:00+02:00'));
  await show(events);
  screen.getByText('1 event near you');
});

test('keeps its number while further pages load', async () => {
  // The other test has dismissed the alert until tomorrow.
  jest.setSystemTime(new Date('2027-03-16T17:00:00+02:00'));
  act(() => lastPosition.set({ lat: -26.1, lon: 28.1 }));
  const [first, second, third] = ['Deep End', 'Jazz', 'Kwaito'].map((id) => event(id, '2027-03-16'));
  const tomorrow = event('Later', '2027-03-17');
  const { rerender } = await renderInApp(alertFor([first, tomorrow], [], true));
  screen.getByText('1 event near you');
  rerender(alertFor([first, tomorrow, second], ['Jazz']));
  screen.getByText('1 event near you');
  // The first page ends with an event of today, so there may be more.
  rerender(alertFor([first, second], [], true));
  screen.getByText('2+ events near you');
  rerender(alertFor([first, second, third], ['Kwaito']));
  screen.getByText('2+ events near you');
});
