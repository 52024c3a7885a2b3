import { getEventPhase, getEventPhaseKey } from './eventPhase';

const night = { event_date: '2026-03-14', event_time: '22:00', end_time: '02:00' };

test.each([
  ['more than 36 hours before it starts', '2026-03-13T09:59:59.999', 'days_before', 'live'],
  ['36 hours before it starts', '2026-03-13T10:00', 'getting_ready', 'live'],
  ['just before it starts', '2026-03-14T21:59:59.999', 'getting_ready', 'live'],
  ['as it starts', '2026-03-14T22:00', 'live', 'live'],
  ['past midnight, as it ends', '2026-03-15T02:00', 'live', 'live'],
  ['just after it ends', '2026-03-15T02:00:00.001', 'immediate', 'live'],
  ['six hours after its end', '2026-03-15T08:00', 'immediate', 'live'],
  ['over six hours after its end', '2026-03-15T08:00:00.001', 'next_day', 'next_day'],
])('returns the phase of a night %s', (_, at, window, forThoseThere) => {
  const now = Number(new Date(at));
  expect(getEventPhase(night, { now }).window).toBe(window);
  expect(getEventPhase(night, { now, checkedIn: true }).window).toBe(forThoseThere);
});

test.each([
  ['no event', null, 'pre_event'],
  ['event without a date', {}, 'pre_event'],
  ['event with an invalid date', { event_date: 'soon' }, 'pre_event'],
  ['a festival on its second day', { event_date: '2026-03-13', end_date: '2026-03-15' }, 'during_event'],
  ['event with an invalid end date', { event_date: '2026-03-14', end_date: 'soon' }, 'post_event'],
  [
    'exact start preferred to the date',
    { date_time: '2026-03-15T23:00', event_date: '2026-03-14' },
    'pre_event',
  ],
])('getEventPhaseKey: %s', (_, event, phase) =>
  expect(getEventPhaseKey(event, { now: Number(new Date('2026-03-14T23:00')) })).toBe(phase),
);
