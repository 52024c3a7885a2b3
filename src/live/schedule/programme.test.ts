import { programmeOf } from './programme';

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

const hackathon = {
  ...night,
  event_time: '18:00',
  end_date: '2026-12-19',
  end_time: '18:00',
  schedule: [{ time: '16:00', title: 'Demos', day: 2 }],
};

test.each([
  ['before the doors', night, '2026-12-18T19:59', ['later', 'later', 'later', 'later']],
  ['during the band', night, '2026-12-18T23:59', ['over', 'now', 'later', 'later']],
  ['after midnight', night, '2026-12-19T00:15', ['over', 'over', 'now', 'later']],
  ['after the end', night, '2026-12-19T03:00', ['over', 'over', 'over', 'later']],
  ['on the first night, until its doors close', festival, '2026-12-18T21:30', ['now', 'later']],
  ['after a day and a night', hackathon, '2026-12-19T18:00', ['over']],
  ['at breakfast between the days', festival, '2026-12-19T08:00', ['over', 'later']],
])('what is on %s', (_, event, at, states) => {
  const days = programmeOf(event, new Date(`${at}+02:00`));
  expect(days.flatMap(({ slots }) => slots.map(({ state }) => state))).toEqual(states);
});

test('days stand in their order, each with its date', () => {
  expect(programmeOf(festival, new Date()).map(({ day, date }) => [day, date])).toEqual([
    [1, 'Fri, Dec 18'],
    [2, 'Sat, Dec 19'],
  ]);
});
