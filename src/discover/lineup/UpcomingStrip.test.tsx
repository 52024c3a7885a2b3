import { act, screen } from '@testing-library/react-native';
import { CalendarManager } from '../../data/events/feeds/calendarManager';
import type { Event } from '../../data/records';
import { renderInApp } from '../../ui/testing';
import { UpcomingStrip } from './UpcomingStrip';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: null, profile: null }) }));

test('drops an event once it has begun', async () => {
  jest.useFakeTimers({ now: new Date('2027-03-13T19:58:00+02:00') });
  const event = (title: string, event_time: string) =>
    ({ id: title, title, event_date: '2027-03-13', event_time }) as Event;
  jest
    .spyOn(CalendarManager, 'fetchUpcoming')
    .mockResolvedValue([event('Deep End', '20:00'), event('Jazz', '22:00')]);
  await renderInApp(<UpcomingStrip day="2027-03-20" refreshKey={0} onSelect={() => {}} />);
  screen.getByText('Deep End');
  await act(() => jest.advanceTimersByTimeAsync(3 * 60_000));
  expect(screen.queryByText('Deep End')).toBeNull();
  screen.getByText('Jazz');
  jest.useRealTimers();
});
