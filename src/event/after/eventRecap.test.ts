import { buildEventRecap } from './eventRecap';

test.each([
  [10, 8, 80, 'Delivered — the room was real', 2, 0],
  [10, 5, 50, 'Solid turnout', 5, 0],
  [10, 4, 40, 'Hype outran reality', 6, 0],
  [8, 3, 38, 'Hype outran reality', 5, 0],
  [4, 1, 25, '1 showed up', 3, 0],
  [3, 5, 167, 'Delivered — the room was real', 0, 2],
  [0, 3, null, '3 showed up', 0, 3],
  [10, 0, 0, 'No verified turnout', 10, 0],
  ['x', -2, null, 'No verified turnout', 0, 0],
])('rates %p RSVPs with %p check-ins', (rsvpd, showed, showRate, verdict, noShows, overflow) =>
  expect(buildEventRecap({ rsvpd, showed, isForTeam: true })).toMatchObject({
    showRate,
    verdict,
    noShows,
    overflow,
  }),
);

test.each([
  [10, 4, '', null],
  [10, 0, '', null],
  [10, 6, 'Solid turnout', 60],
  [10, 9, 'Delivered — the room was real', 90],
])(
  'without ticket scans and for guests, gives %p RSVPs and %p check-ins no bad verdict',
  (rsvpd, showed, verdict, showRate) => {
    const expected = { verdict, showRate, noShows: 0 };
    expect(buildEventRecap({ rsvpd, showed, door: 0, isForTeam: true })).toMatchObject(expected);
    expect(buildEventRecap({ rsvpd, showed, door: showed })).toMatchObject(expected);
  },
);
