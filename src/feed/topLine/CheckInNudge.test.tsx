import { act, screen } from '@testing-library/react-native';
import { backendReconnected } from '../../core/backend/connectionSignals';
import { LocationService } from '../../device/place/locationService';
import type { FeedSlotProps } from '../../shell/slots';
import { renderInApp } from '../../ui/testing';
import CheckInNudge from './CheckInNudge';
import { readCheckInTargets } from './checkInTargets';

jest.mock('./checkInTargets', () => ({
  ...jest.requireActual('./checkInTargets'),
  readCheckInTargets: jest.fn(),
}));

test('offers Touch Down at a venue once the device is online', async () => {
  jest.useFakeTimers({ now: new Date('2027-01-01T00:40:00+02:00') });
  const spot = { lat: -26.2, lon: 28 };
  jest.spyOn(LocationService, 'isAllowed').mockResolvedValue(true);
  jest.spyOn(LocationService, 'requestAndGet').mockResolvedValue(spot as never);
  const party = {
    id: 'e1',
    title: 'Countdown',
    event_date: '2026-12-31',
    event_time: '20:00',
    end_time: '06:00',
  };
  const read = jest.mocked(readCheckInTargets).mockResolvedValue(undefined);
  await renderInApp(<CheckInNudge section={{ userId: 'me' } as FeedSlotProps} people={null} />);
  const button = () => screen.queryByRole('button', { name: 'Touch Down at Countdown' });
  expect(button()).toBeNull();

  read.mockResolvedValue([{ ...party, ...spot, isHere: false } as never]);
  await act(async () => backendReconnected.emit());
  await act(() => jest.advanceTimersByTimeAsync(5000));
  expect(button()).not.toBeNull();
});
