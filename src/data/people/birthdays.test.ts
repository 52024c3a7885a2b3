import { daysUntilBirthday, isBirthdayToday, isBirthdayWithin } from './birthdays';

const BORN = '2000-06-15';
const LEAP = '2000-02-29';

test.each<[string | null, string, boolean, number | null, boolean]>([
  [BORN, '2026-06-15', true, 0, false],
  ['2000-06-15T00:00:00Z', '2026-06-15', true, 0, false],
  [BORN, '2025-06-16', false, 364, false],
  [BORN, '2026-06-08', false, 7, true],
  [BORN, '2026-06-07', false, 8, false],
  [LEAP, '2027-02-28', false, 1, true],
  [LEAP, '2027-03-01', false, 0, false],
  [LEAP, '2028-02-29', true, 0, false],
  ['2000-6-15', '2026-06-15', false, null, false],
  [null, '2026-06-15', false, null, false],
])('returns the birthday status for %s on %s', (born, day, isToday, days, isSoon) => {
  // Early morning here is still yesterday in UTC.
  const now = new Date(`${day}T00:30:00+02:00`);
  expect([isBirthdayToday(born, now), daysUntilBirthday(born, now), isBirthdayWithin(born, 7, now)]).toEqual([
    isToday,
    days,
    isSoon,
  ]);
});
