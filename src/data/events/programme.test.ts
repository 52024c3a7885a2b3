import { eventKindOf, getEventMgmtConfig, programmeConfig } from './eventKinds';
import { sortByPlayTime } from './feeds/playOrder';
import { averageByParticipant } from './night/contest';

test.each([
  [
    'the first of several categories',
    { category: 'gaming', categories: ['hackathon', 'food_market'] },
    'Hackathon',
  ],
  ['a wedding in the dating category', { category: 'dating', categories: ['wedding'] }, 'Wedding'],
  ['a music festival', { category: 'music', categories: ['festival_music'] }, 'Festival'],
  ['a subcategory without its own kind', { category: 'music', categories: ['amapiano'] }, 'Music Event'],
  ['only a main category', { category: 'tech', categories: [] }, 'Tech Event'],
  [
    'a category named like an object property',
    { category: 'constructor', categories: ['toString'] },
    'General Event',
  ],
  ['a capitalized category', { category: 'Music', categories: [] }, 'General Event'],
])('returns the kind of an event: %s', (_, event, label) =>
  expect(getEventMgmtConfig(eventKindOf(event)).label).toBe(label),
);

test.each([
  ['a DJ and food', 'nightlife', ['nightlife', 'food'], 'Nightlife / Club', 'Street Food'],
  ['a braai with a band', 'music', ['music', 'braai'], 'Music Event', 'Meat Cuts'],
  ['a DJ alone', 'nightlife', ['nightlife'], 'Nightlife / Club', undefined],
])('adds vendors if a category sells something: %s', (_, category, categories, label, sold) => {
  const kind = programmeConfig({ category, categories });
  expect(kind.label).toBe(label);
  expect(kind.features.includes('lineup')).toBe(true);
  expect(kind.features.includes('vendors')).toBe(!!sold);
  expect(kind.vendor_categories ?? [undefined]).toContain(sold);
});

const evening = { event_date: '2026-03-07', event_time: '20:00', end_time: '04:00' };
test.each([
  ['past midnight', evening, '22:00 02:00 9:30 20:00', '20:00 22:00 02:00 9:30'],
  ['different time formats', evening, '1am 21h15 9 pm 00:30', '9 pm 21h15 00:30 1am'],
  [
    'event without a time',
    { event_date: '2026-03-07' },
    '14:00 02:00 09:00 22:00',
    '09:00 14:00 22:00 02:00',
  ],
  [
    'afternoon event without an end',
    { event_date: '2026-03-07', event_time: '14:00' },
    '00:30 12:30 22:00',
    '12:30 22:00 00:30',
  ],
  ['acts without a time first', evening, '21:00 later 20:00', 'later 20:00 21:00'],
  [
    'morning event until after midnight',
    { event_date: '2026-03-07', event_time: '10:00', end_time: '02:00' },
    '01:00 14:00 10:00 09:30',
    '09:30 10:00 14:00 01:00',
  ],
  [
    'several days from midnight on',
    { event_date: '2026-03-07', event_time: '00:00', end_date: '2026-03-08', end_time: '23:00' },
    '09:00 02:30 08:30',
    '02:30 08:30 09:00',
  ],
  [
    'daytime event',
    { event_date: '2026-03-07', event_time: '12:00', end_time: '18:00' },
    '15:00 9:00 12:00',
    '9:00 12:00 15:00',
  ],
])('sorts a line-up by time: %s', (_, event, typed, played) => {
  const times = typed.split(/ (?!pm)/);
  expect(sortByPlayTime(event, times, (time) => ({ time })).join(' ')).toBe(played);
});

test('sorts participants by average score', () => {
  const scoresOf = (participant_id: string, ...scores: number[]) =>
    scores.map((score) => ({ participant_id, participant_name: participant_id, score }));
  const averages = averageByParticipant([
    ...scoresOf('a', 7, 8),
    ...scoresOf('b', 9),
    ...scoresOf('c', 6, 7, 7),
    ...scoresOf('d', 7.5),
  ]);
  expect(averages.map(({ name, average, count, position }) => [name, average, count, position])).toEqual([
    ['b', 9, 1, 1],
    ['a', 7.5, 2, 2],
    ['d', 7.5, 1, 3],
    ['c', 6.67, 3, 4],
  ]);
});
