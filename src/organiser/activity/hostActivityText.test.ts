/*
 * Pins the wording of host activities in both settings, on a single event's page and among all
 * events, as well as the headings that group them by day. Most rows fix an edge, such as text
 * exactly at the length limit, a missing title or the last second before midnight.
 */
import type { HostActivityItem } from '../../data/events/hostActivity';
import { activityDayTitle, hostActivityText } from './hostActivityText';

/**
 * The spread comes last so that a case can replace a default, as `title: null` does. The cast
 * allows the fields left out here.
 */
const deed = (fields: Partial<HostActivityItem>) =>
  ({ title: 'Kwela', words: null, rating: null, ...fields }) as HostActivityItem;

// Length counts code points: 61 flames are cut to 60, although each one takes two UTF-16 units.
test.each([
  [{ kind: 'vibe' }, 'vibed with your event', 'vibed with your event "Kwela"'],
  [{ kind: 'rsvp', words: 'maybe' }, `RSVP'd as "maybe"`, `RSVP'd to your event "Kwela"`],
  [{ kind: 'echo', words: 'x'.repeat(60) }, `echoed: "${'x'.repeat(60)}"`, `echoed: "${'x'.repeat(60)}"`],
  [
    { kind: 'echo', words: '🔥'.repeat(61) },
    `echoed: "${'🔥'.repeat(60)}…"`,
    `echoed: "${'🔥'.repeat(60)}…"`,
  ],
  [{ kind: 'rating', rating: 4, words: 'Good' }, 'rated 4★ — "Good"', 'rated "Kwela" ⭐⭐⭐⭐'],
  [{ kind: 'rating', rating: 5, title: null }, 'rated 5★', 'rated "your event" ⭐⭐⭐⭐⭐'],
] as [Partial<HostActivityItem>, string, string][])(
  'describes host activity %j',
  (fields, expectedAtEvent, amongAll) => {
    expect([hostActivityText(deed(fields), true), hostActivityText(deed(fields))]).toEqual([
      expectedAtEvent,
      amongAll,
    ]);
  },
);

test('shows reviews in full only when requested', () => {
  const reviewText = 'x'.repeat(300);
  const review = deed({ kind: 'rating', rating: 4, words: reviewText });
  expect(hostActivityText(review, true)).toBe(`rated 4★ — "${'x'.repeat(40)}…"`);
  expect(hostActivityText(review, true, true)).toBe(`rated 4★ — "${reviewText}"`);
});

// The fixed `now` is noon on 8 March in South Africa, so 21:59:59 UTC on 7 March is still the 7th
// there.
test.each([
  // Midnight in South Africa is 22:00 UTC.
  ['2026-03-07T22:00:00Z', 'Today'],
  ['2026-03-07T21:59:59Z', 'Yesterday'],
  ['2026-03-06T21:59:59Z', 'Older'],
])('groups an activity at %s under "%s"', (time, title) => {
  expect(activityDayTitle(time, new Date('2026-03-08T10:00:00Z'))).toBe(title);
});
