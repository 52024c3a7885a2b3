import type { Event } from '../../data/records';
import { acceptsCarpools, hasCarpoolEnded } from '../sectionAvailability';
import { parseSeatCount, timeLabel } from './carpoolText';

test.each([
  ['', ''],
  ['2026-12-24T22:05:00Z', '12:05 AM'],
  ['2026-12-24T10:30:00Z', '12:30 PM'],
  ['2026-12-24T18:05:00Z', '8:05 PM'],
])('timeLabel: %s', (timestamp, label) => expect(timeLabel(timestamp)).toBe(label));

test('accepts one to ten seats', () => {
  expect(['0', '1', '10', '11', '', 'x', '4 '].map(parseSeatCount)).toEqual([
    null,
    1,
    10,
    null,
    null,
    null,
    4,
  ]);
});

test.each([
  ['a night', '2026-12-24', [true, false, false]],
  ['a festival, until the next morning', '2026-12-22', [true, true, false]],
])('shows carpools until guests are home: from %s', (_, event_date, shown) => {
  const event = { event_date, event_time: '20:00', end_date: '2026-12-25', end_time: '01:00' } as Event;
  const times = ['2026-12-25T01:30+02:00', '2026-12-25T10:00+02:00', '2026-12-26T01:30+02:00'];
  expect(times.map((time) => acceptsCarpools(event, new Date(time)))).toEqual(shown);
});

test.each([
  ['before its departure time', { departure_time: '19:00' }, '18:59', false],
  ['after its departure time', { departure_time: '19:00' }, '19:01', true],
  [
    'offered for after midnight',
    { departure_time: '01:00', created_at: '2026-12-24T23:00+02:00' },
    '23:30',
    false,
  ],
  ['without a departure time', {}, '23:30', false],
  ['return trip without a time', { departure_time: '19:00', return_trip: true }, '23:30', false],
  [
    'before its return time',
    { departure_time: '19:00', return_trip: true, return_time: '23:40' },
    '23:30',
    false,
  ],
  [
    'after its return time',
    { departure_time: '19:00', return_trip: true, return_time: '23:20' },
    '23:30',
    true,
  ],
  [
    'ride home after the event',
    { departure_time: '22:45', event_time: '10:00', end_time: '22:30' },
    '21:00',
    false,
  ],
  [
    'ride home after midnight',
    { departure_time: '00:30', event_time: '14:00', end_time: '18:00' },
    '21:00',
    false,
  ],
  [
    'ride to an early morning event',
    { departure_time: '05:30', event_time: '07:00', end_time: null },
    '08:00',
    true,
  ],
  ['ride to a multi-day event', { departure_time: '19:00', end_date: '2026-12-26' }, '23:30', false],
])(
  'detects whether a carpool has left: %s',
  (_, { departure_time, return_time, ...given }: Record<string, any>, time, isGone) => {
    const event = { event_date: '2026-12-24', event_time: '20:00', end_time: '02:00', ...given } as Event;
    // Times are stored with the date of the offer.
    const stored = (clock?: string) => (clock ? `2026-12-20T${clock}:00+02:00` : null);
    const lift = {
      created_at: '2026-12-20T10:00+02:00',
      return_trip: false,
      ...given,
      departure_time: stored(departure_time),
      return_time: stored(return_time),
    };
    expect(hasCarpoolEnded(lift, event, new Date(`2026-12-24T${time}+02:00`))).toBe(isGone);
  },
);
