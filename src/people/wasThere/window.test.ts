/*
 * Checks the rules for a searched period, namely its length, its earliest day and the order of its
 * ends, and then whether a user's own nights fall close enough to it.
 */
import { faultOf, firstDay, spanOf, wasOut } from './window';

// The midnight rows need a local time zone of UTC+2, where 22:00Z on 28 February is already 1
// March.
test.each<[string, string, string, string | null]>([
  ['two days', '2027-03-12T19:00Z', '2027-03-14T19:00Z', null],
  ['a minute more than two days', '2027-03-12T19:00Z', '2027-03-14T19:01Z', '48 hours at most'],
  ['the first midnight', '2027-02-28T22:00Z', '2027-03-01T10:00Z', null],
  ['the minute before the first midnight', '2027-02-28T21:59Z', '2027-03-01T10:00Z', 'the last 30 days'],
])('%s, in either field', (_, early, late, fault) => {
  const [from, to] = [Date.parse(early), Date.parse(late)];
  for (const ends of [
    { from, to },
    { from: to, to: from },
  ]) {
    // Swapped ends must give the same span and the same fault.
    expect(spanOf(ends)).toEqual({ from, to });
    expect(faultOf(ends, '2027-03-31')).toEqual(fault && expect.stringContaining(fault));
  }
  expect(firstDay('2027-03-31')).toBe('2027-03-01');
});

test.each<[string, string[], boolean, boolean]>([
  ['nowhere', [], false, false],
  ['at a party that began before the searched hours', ['2027-03-12T18:00Z'], true, true],
  ['out another night', ['2027-03-10T20:00Z'], true, false],
])('somebody who was %s', (_, nights, isOutAtAll, isOutThen) => {
  const times = nights.map((night) => Date.parse(night));
  const span = { from: Date.parse('2027-03-12T21:00Z'), to: Date.parse('2027-03-12T23:00Z') };
  // The party began 3 hours before the span, within the 12 hours allowed; the other night lies 49
  // hours before it.
  expect([wasOut(times), wasOut(times, span)]).toEqual([isOutAtAll, isOutThen]);
});
