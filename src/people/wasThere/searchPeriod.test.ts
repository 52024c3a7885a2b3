import { earliestSearchDay, findPeriodProblem, hasVisitInPeriod, sortPeriod } from './searchPeriod';

test.each<[string, string, string, string | null]>([
  ['two days', '2027-03-12T19:00Z', '2027-03-14T19:00Z', null],
  ['a minute more than two days', '2027-03-12T19:00Z', '2027-03-14T19:01Z', '48 hours at most'],
  ['the earliest allowed start', '2027-02-28T22:00Z', '2027-03-01T10:00Z', null],
  ['a minute before the earliest start', '2027-02-28T21:59Z', '2027-03-01T10:00Z', 'the last 30 days'],
])('validates a search period of %s in either order', (_, earlier, later, problem) => {
  const [from, to] = [Date.parse(earlier), Date.parse(later)];
  for (const period of [
    { from, to },
    { from: to, to: from },
  ]) {
    expect(sortPeriod(period)).toEqual({ from, to });
    expect(findPeriodProblem(period, '2027-03-31')).toEqual(problem && expect.stringContaining(problem));
  }
  expect(earliestSearchDay('2027-03-31')).toBe('2027-03-01');
});

test.each<[string, string[], boolean, boolean]>([
  ['nowhere', [], false, false],
  ['checked in before the searched period', ['2027-03-12T18:00Z'], true, true],
  ['checked in on another night', ['2027-03-10T20:00Z'], true, false],
])('checks visits of a user who was %s', (_, nights, wentOut, wentOutInPeriod) => {
  const times = nights.map((night) => Date.parse(night));
  const span = { from: Date.parse('2027-03-12T21:00Z'), to: Date.parse('2027-03-12T23:00Z') };
  expect([hasVisitInPeriod(times), hasVisitInPeriod(times, span)]).toEqual([wentOut, wentOutInPeriod]);
});
