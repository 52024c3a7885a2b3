import type { PublicProgramme } from '../../data/events/publicProgramme';
import { normalizePoll } from '../polls/normalizePoll';
import { programmeDaysOf } from './programme';
import type { ProgrammeEvent } from './programmeParts';

const night = {
  event_date: '2026-12-18',
  event_time: '20:00',
  end_date: null,
  end_time: '03:00',
  schedule: [
    { time: '20:00', title: 'Doors' },
    { time: '22:30', title: 'Band' },
    { time: '00:15', title: 'Last lap' },
    { time: 'late', title: 'Lights' },
  ],
};
const festival = {
  ...night,
  event_time: '10:00',
  end_date: '2026-12-19',
  end_time: '22:00',
  schedule: [
    { time: '11:00', title: 'Second day', day: 2 },
    { time: '21:00', title: 'First night' },
  ],
};

const weekend = {
  ...night,
  event_time: '18:00',
  end_date: '2026-12-20',
  end_time: '20:00',
  schedule: [
    { time: '21:00', title: 'Band' },
    { time: '10:00', title: 'Yoga', day: 2 },
    { time: '20:00', title: 'Choir', day: 2 },
  ],
};

const hike = {
  ...weekend,
  event_time: '05:30',
  schedule: [
    { time: '05:30', title: 'Start' },
    { time: '13:00', title: 'Lunch' },
  ],
};

const hackathon = {
  ...night,
  event_time: '18:00',
  end_date: '2026-12-19',
  end_time: '18:00',
  schedule: [{ time: '16:00', title: 'Demos', day: 2 }],
};

const untilMorning = {
  ...night,
  event_time: '23:00',
  end_date: '2026-12-19',
  end_time: '06:00',
  schedule: [
    { time: '23:00', title: 'Warm-up' },
    { time: '01:00', title: 'Headliner', day: 2 },
  ],
};

test.each([
  ['before the doors open', night, '2026-12-18T19:59', ['later', 'later', 'later', 'later']],
  ['during the band', night, '2026-12-18T23:59', ['over', 'now', 'later', 'later']],
  ['after midnight', night, '2026-12-19T00:15', ['over', 'over', 'now', 'later']],
  ['after the end', night, '2026-12-19T03:00', ['over', 'over', 'over', 'later']],
  ['on the first night of a festival', festival, '2026-12-18T21:30', ['now', 'later']],
  ['on the second morning of a weekend event', weekend, '2026-12-19T10:30', ['over', 'now', 'later']],
  ['of a multi-day event starting at 5:30', hike, '2026-12-18T06:00', ['now', 'later']],
  ['after a 24-hour event', hackathon, '2026-12-19T18:00', ['over']],
  ['after midnight, with second-day slots', untilMorning, '2026-12-19T01:30', ['over', 'now']],
  ['in the morning between two days', festival, '2026-12-19T08:00', ['over', 'later']],
])('marks the running slots %s', (_, event, at, states) => {
  const days = programmeDaysOf(event, new Date(`${at}+02:00`));
  expect(days.flatMap(({ slots }) => slots.map(({ state }) => state))).toEqual(states);
});

test('lists the days in order with their dates', () => {
  expect(programmeDaysOf(festival, new Date()).map(({ day, date }) => [day, date])).toEqual([
    [1, 'Fri, Dec 18'],
    [2, 'Sat, Dec 19'],
  ]);
});

const act = (
  name: string,
  set_start: string | null,
  set_end: string | null = null,
  stage: string | null = null,
) => ({
  ...{ id: name, name, set_start, set_end, stage, role: 'DJ', set_date: null, bio: null },
});
const bill = (acts: PublicProgramme['acts'], more: Partial<PublicProgramme> = {}): PublicProgramme => ({
  acts,
  sessions: [],
  playing: [],
  ...more,
});
const session = (title: string, start_time: string, went_live_at: string | null = null) => ({
  ...{ id: title, title, speaker: 'Zee', room: null, session_date: null, description: null },
  ...{ start_time, end_time: null, is_live: !!went_live_at, went_live_at },
});
const stages = bill([
  act('Zee', '02:00'),
  act('Oskido', '22:00', '23:30', 'Main'),
  act('Nomfusi', '22:00', '23:30', 'Deck'),
]);

test.each<[string, Partial<ProgrammeEvent>, PublicProgramme, string, string[]]>([
  [
    'parallel acts on two stages',
    { schedule: [] },
    stages,
    '22:30',
    ['22:00 Oskido now', '22:00 Nomfusi now', '02:00 Zee later'],
  ],
  [
    'a rescheduled act that is listed twice',
    {
      schedule: [
        { time: '20:00', title: 'Doors' },
        { time: '21:00', title: 'oskido ' },
      ],
    },
    bill([act('Oskido', '22:00')]),
    '21:30',
    ['20:00 Doors now', '22:00 oskido  later'],
  ],
  [
    'two sets of the same act',
    { schedule: [{ time: '21:00', title: 'Oskido' }] },
    bill([act('Oskido', '23:00'), act('Oskido', '21:00')]),
    '20:30',
    ['21:00 Oskido later', '23:00 Oskido later'],
  ],
  [
    'an act that started early',
    { schedule: [] },
    bill([act('Zee', '21:00'), act('Oskido', '23:00')], {
      playing: [{ lineup_id: null, artist_name: 'oskido', started_at: '2026-12-18T20:30Z' }],
    }),
    '22:40',
    ['21:00 Zee over', '23:00 Oskido now'],
  ],
  [
    'a session that started late',
    { schedule: [] },
    bill([], { sessions: [session('Talk', '20:30', '2026-12-18T19:10Z'), session('Panel', '21:15')] }),
    '21:20',
    ['20:30 Talk now', '21:15 Panel later'],
  ],
  [
    'one act at a multi-day event',
    { schedule: [], event_time: '10:00', end_date: '2026-12-20' },
    bill([act('Oskido', '22:00')]),
    '22:30',
    ['22:00 Oskido later'],
  ],
])('merges the programme: %s', (_, event, entered, at, parts) => {
  const days = programmeDaysOf({ ...night, ...event }, new Date(`2026-12-18T${at}+02:00`), entered);
  expect(
    days.flatMap(({ slots }) => slots.map(({ time, title, state }) => `${time} ${title} ${state}`)),
  ).toEqual(parts);
});

// Votes for a programme poll are counted by the option's text.
test('removes duplicate options from a poll', () =>
  expect(normalizePoll(' Louder? ', ['Yes', ' Yes', '', 'No '])).toEqual({
    question: 'Louder?',
    options: ['Yes', 'No'],
  }));
