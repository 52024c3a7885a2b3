import { screen } from '@testing-library/react-native';
import { addDays, dateAt, localDay } from '../../core/time/time';
import { renderInApp } from '../../ui/testing';
import type { EventPage } from '../useEventPage';
import { CountdownLine } from './CountdownLine';

test.each([
  [null, /^3 days until/],
  ['23:59', /^3 days, \d+ hours? and/],
])('to an event at %s in three days reads %s', async (event_time, name) => {
  const event_date = addDays(localDay(), 3);
  const start = dateAt(event_date, event_time ?? '00:00');
  await renderInApp(
    <CountdownLine page={{ event: { event_date, event_time }, start } as unknown as EventPage} />,
  );
  expect(screen.getByRole('timer', { name })).toBeTruthy();
});
