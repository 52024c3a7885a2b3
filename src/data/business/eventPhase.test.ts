import { getEventPhase, getEventPhaseKey } from './eventPhase';

const night = { event_date: '2026-03-14', event_time: '22:00', end_time: '02:00' };

test.each([
  ['over a day and a half before', '2026-03-13T09:59:59.999', 'days_before', 'live'],
  ['a day and a half before', '2026-03-13T10:00', 'getting_ready', 'live'],
  ['just before it starts', '2026-03-14T21:59:59.999', 'getting_ready', 'live'],
  ['as it starts', '2026-03-14T22:00', 'live', 'live'],
  ['past midnight, as it ends', '2026-03-15T02:00', 'live', 'live'],
  ['a moment later', '2026-03-15T02:00:00.001', 'immediate', 'live'],
  ['six hours after its end', '2026-03-15T08:00', 'immediate', 'live'],
  ['after breakfast', '2026-03-15T08:00:00.001', 'next_day', 'next_day'],
])('returns the phase of a night %s', (_, at, window, forThoseThere) => {
  const now = Number(new Date(at));
  expect(getEventPhase(night, { now }).window).toBe(window);
  expect(getEventPhase(night, { now, checkedIn: true }).window).toBe(forThoseThere);
});

test.each([
  ['no event', null, 'pre_event'],
  ['one without a day', {}, 'pre_event'],
  ['one whose day cannot be read', { event_date: 'soon' }, 'pre_event'],
  ['a festival on its second day', { event_date: '2026-03-13', end_date: '2026-03-15' }, 'during_event'],
  ['one whose last day cannot be read', { event_date: '2026-03-14', end_date: 'soon' }, 'post_event'],
  ['an exact start before the day', { date_time: '2026-03-15T23:00', event_date: '2026-03-14' }, 'pre_event'],
])('getEventPhaseKey: %s', (_, event, phase) =>
  expect(getEventPhaseKey(event, { now: Number(new Date('2026-03-14T23:00')) })).toBe(phase),
);
