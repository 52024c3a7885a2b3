/*
 * Covers the CSV text, including its fallbacks for empty fields, and the file name.
 */
import { buildCSV, csvFileName } from './exportRSVPs';

// The expected day uses the same locale call as the export, so the result doesn't depend on the
// machine's settings.
test('exports the guest list as CSV', () => {
  const at = '2026-03-14T18:00:00Z';
  const day = new Date(at).toLocaleDateString();
  expect(buildCSV([])).toBe('Username,Status,RSVP Date');
  expect(
    buildCSV([
      { username: 'naledi', status: 'going', created_at: at },
      { username: '', status: 'maybe', created_at: '' },
    ]),
  ).toBe(`Username,Status,RSVP Date\nnaledi,going,${day}\nUnknown,maybe,`);
});

test.each([
  ['Piano  on the Roof', 'Piano_on_the_Roof_rsvps.csv'],
  [null, 'event_rsvps.csv'],
])('for event %p, names the CSV file %s', (title, name) => expect(csvFileName(title)).toBe(name));
