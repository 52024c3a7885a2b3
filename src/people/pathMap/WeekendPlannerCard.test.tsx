import { act, fireEvent, screen } from '@testing-library/react-native';
import { RealtimeManager } from '../../data/kit/realtimeManager';
import type { Event } from '../../data/records';
import { readEvent } from '../../eventkit/eventReads';
import { eventStore } from '../../eventkit/eventStore';
import { saveRsvp } from '../../eventkit/rsvp/rsvpActions';
import { rsvpOutbox } from '../../eventkit/rsvp/rsvpOutbox';
import { renderInApp } from '../../ui/testing';
import { WeekendPlannerCard } from './WeekendPlannerCard';
import { suggestWeekendPlans } from './weekendPlans';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'thandi' } }) }));
jest.mock('../../device/place/viewerLocation', () => ({ viewerLocation: { whenLoaded: async () => null } }));
jest.mock('../../device/place/locationService', () => ({
  LocationService: { getUnasked: async () => null },
}));
jest.mock('../../eventkit/eventReads', () => ({
  refreshViewerStatuses: async () => [],
  readEvent: jest.fn(),
}));
jest.mock('../../eventkit/rsvp/rsvpActions', () => ({ saveRsvp: jest.fn(async () => true) }));
jest.mock('../../eventkit/rsvp/rsvpOutbox', () => ({ rsvpOutbox: { all: jest.fn() } }));
jest.mock('./weekendPlans', () => ({
  suggestWeekendPlans: jest.fn(async () => [
    {
      date: '2027-03-06',
      label: 'Sat',
      event: { id: 'jazz', title: 'Rooftop jazz', event_date: '2027-03-06' },
    },
  ]),
}));

test.each([
  ['has no RSVP yet', null, [], 1],
  ['has an RSVP from the event page', 'going', [], 0],
  ['has a queued offline RSVP', null, [{ id: 'jazz', status: 'going' }], 0],
] as const)(
  'plans an event without replacing an RSVP: a user who %s',
  async (_, rsvp, unsentRsvps, rsvpCount) => {
    jest.mocked(saveRsvp).mockClear();
    jest.mocked(rsvpOutbox.all).mockReturnValue(unsentRsvps as never);
    await renderInApp(<WeekendPlannerCard />);
    const plan = await screen.findByText('Plan it');
    eventStore.updateViewerStatus('jazz', { rsvp: rsvp }, Date.now());
    await fireEvent.press(plan);
    await act(() => new Promise((settled) => setTimeout(settled, 50)));
    expect(screen.queryByText('Rooftop jazz')).toBeNull();
    expect(saveRsvp).toHaveBeenCalledTimes(rsvpCount);
  },
);

test('plans a rescheduled event on its new day', async () => {
  const onFeed = jest.spyOn(RealtimeManager, 'subscribeToFeed').mockReturnValue(() => {});
  const movedEvent = { id: 'jazz', title: 'Rooftop jazz', event_date: '2027-03-20' } as Event;
  jest.mocked(rsvpOutbox.all).mockReturnValue([]);
  jest.mocked(readEvent).mockImplementation(async () => {
    eventStore.learn([movedEvent]);
    return true;
  });
  await renderInApp(<WeekendPlannerCard />);
  await fireEvent.press(await screen.findByText('Plan it'));
  await screen.findByText(/^Planned for Sat, 20 Mar/);

  jest.mocked(suggestWeekendPlans).mockClear();
  await act(async () => onFeed.mock.lastCall![1]!(movedEvent));
  expect(suggestWeekendPlans).toHaveBeenCalledTimes(1);
});
