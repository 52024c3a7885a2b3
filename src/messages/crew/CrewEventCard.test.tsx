import type { Event } from '../../data/records';
import { renderInApp } from '../../ui/testing';
import { CrewEventCard } from './CrewEventCard';

const now = new Date('2026-03-15T10:00:00+02:00');
const begun = { id: 'weekend', title: 'Whole weekend', event_date: '2026-03-14', event_time: '18:00' };

test.each<[string, Partial<Event>, boolean]>([
  ['trending event without an end', {}, false],
  ['event that ends tonight', { end_date: '2026-03-15', end_time: '18:00' }, false],
  ['event of last night', { end_date: null, end_time: null }, true],
])('marks only ended events as past: %s', async (_, end, isPassed) => {
  const card = await renderInApp(<CrewEventCard event={{ ...begun, ...end }} now={now} onPress={() => {}} />);
  expect(!!card.queryByText(/PASSED/)).toBe(isPassed);
});
