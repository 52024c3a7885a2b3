import { screen } from '@testing-library/react-native';
import { addDays, instantAt, localDay } from '../../core/time/time';
import { renderInApp } from '../../ui/testing';
import type { EventPage } from '../useEventPage';
import { EventCountdown } from './EventCountdown';

test.each([
  [null, /^3 days until/],
  ['23:59', /^3 days, \d+ hours? and/],
])('shows the time until an event at %s in three days as %s', async (event_time, name) => {
  const event_date = addDays(localDay(), 3);
  const start = instantAt(event_date, event_time ?? '00:00');
  await renderInApp(
    <EventCountdown page={{ event: { event_date, event_time }, start } as unknown as EventPage} />,
  );
  expect(screen.getByRole('timer', { name })).toBeTruthy();
});
