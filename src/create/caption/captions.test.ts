/*
 * Runs parsePosterText on whole announcements and compares the resulting form with what a reader
 * would fill in. Each entry of captions.txt is split into an announcement and its expected
 * summary, and the parsed form is flattened to the same layout, so a plain string comparison is
 * enough. Another announcement is compared field by field, odd inputs must still give a usable
 * form, and long repetitive ones must stay within a time limit. Dates without a year depend on the
 * instant passed in, so the tests pass fixed instants.
 */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { instantAt } from '../../core/time/time';
import { type ParsedPoster, parsePosterText } from './parsePosterText';
import type { ClockTime } from './times';

/** Real-world announcements, each followed by the expected form fields. */
const CAPTIONS = readFileSync(join(__dirname, 'captions.txt'), 'utf8')
  .trim()
  .split(/\n=+\n/)
  .map((entry) => entry.split('\n--- understood\n'));
/**
 * Yearless dates are resolved from here: "14 November" becomes 2026-11-14, but "14 March" becomes
 * 2027-03-14. Moving this instant can change the expected dates.
 */
const now = instantAt('2026-10-20', '15:00')!;

/**
 * Null passes through, so that summary can drop it. Only minutes are padded: { h: 9, m: 5 } gives
 * "9:05".
 */
const clock = (time: ClockTime | null) => time && `${time.h}:${String(time.m).padStart(2, '0')}`;
const rand = (amount: number | null) => amount && `R${amount}`;

/**
 * Lists the form as "name: value · value" rows. Null, empty and zero values are dropped, then rows
 * without text, so an expected summary names only what was found. A dropped value leaves no gap: a
 * start at 14:00 and an end at 22:00 without an end date read "2025-11-15 · 14:00 · 22:00".
 */
function summary(found: ParsedPoster) {
  const lines: [string, unknown[]][] = [
    ['title', [found.title]],
    ['when', [found.date, clock(found.time), found.endDate, clock(found.endTime)]],
    ['venue', [found.venue]],
    ['city', [found.city]],
    ['price', [found.isFree ? 'free' : rand(found.price)]],
    ['VIP', [rand(found.vipPrice), rand(found.vvipPrice)]],
    ['tiers', found.extraTiers.map(({ name, price }) => `${name} R${price}`)],
    ['ages', [found.ageMin || '', found.ageMax || '']],
    ['line-up', found.lineup.map(({ time, title, notes }) => `${time} ${title}${notes && ` (${notes})`}`)],
    ['contact', [found.phone, found.email]],
    ['tickets', [found.ticketUrl]],
    ['kind', [found.eventType, ...found.categories]],
    ['good to know', [found.powerBackup, ...found.eventTags]],
    ['secret', [found.secretAct]],
    ['description', [found.description]],
  ];
  return lines
    .map(([name, values]) => [name, values.filter(Boolean).join(' · ')])
    .filter(([, text]) => text)
    .map(([name, text]) => `${name}: ${text}`)
    .join('\n');
}

test.each(CAPTIONS.map(([text, understood]) => [text.split('\n')[0], text, understood]))(
  'parses the caption "%s"',
  (_, text, understood) => expect(summary(parsePosterText(text, now))).toBe(understood),
);

const WORKED = `SUNSET GROOVE SESSIONS
Saturday 15th November
Venue: Riverside Hall, Durban
Doors 14:00 - 22:00
Early Bird R120 | General R180 | VIP R350
Solar powered, wheelchair friendly
Line up:
14:00 DJ Alpha
16:00 Beta Band (live)
18:00 Gamma Crew
Ages 18-35
Join us for the best sunset vibes with amazing music and good people`;

// Needs its own instant in 2025, when 15 November is a Saturday; from October 2026 the date would
// resolve to 2026. The "Venue:" line stays in the description because parseDescription drops such
// lines only if no other text is left beside them.
test('parses every field of a complete announcement', () =>
  expect(parsePosterText(WORKED, instantAt('2025-10-01', '15:30')!)).toEqual({
    title: 'SUNSET GROOVE SESSIONS',
    description:
      'Venue: Riverside Hall, Durban\nJoin us for the best sunset vibes with amazing music and good people',
    venue: 'Riverside Hall, Durban',
    address: 'Riverside Hall, Durban',
    city: 'Durban',
    date: '2025-11-15',
    time: { h: 14, m: 0 },
    endDate: null,
    endTime: { h: 22, m: 0 },
    price: 120,
    isFree: false,
    fromPrice: true,
    vipPrice: 350,
    vvipPrice: null,
    phone: '',
    email: '',
    ticketUrl: '',
    ageMin: 18,
    ageMax: 35,
    capacity: null,
    categories: ['nightlife', 'music'],
    eventType: 'Concert',
    eventTags: ['wheelchair'],
    extraTiers: [
      { name: 'Early Bird', price: '120' },
      { name: 'General', price: '180' },
    ],
    lineup: [
      { time: '14:00', title: 'DJ Alpha', performer: 'DJ Alpha', notes: '' },
      { time: '16:00', title: 'Beta Band', performer: 'Beta Band', notes: 'live' },
      { time: '18:00', title: 'Gamma Crew', performer: 'Gamma Crew', notes: '' },
    ],
    powerBackup: 'solar',
    secretAct: '',
    fields: Object.fromEntries(
      'title date time price venue city categories powerBackup eventTags eventType extraTiers lineup age'
        .split(' ')
        .map((field) => [field, true]),
    ),
  }));

test.each([
  ['nothing', undefined, ''],
  ['blanks', ' \n\u200b\n ', ''],
  ['markup', '<b>Jazz Night</b><br><script>x()</script>Sat 5 Dec', 'Jazz Night'],
  ['right-to-left text', '\u202bحفلة\u202c\nSAT 5 DEC', ''],
  ['a thousand lines', 'Long Story\n'.repeat(1000), 'Long Story'],
  ['an emoji at the length limit', `${'x'.repeat(89)}🔥🔥 party`, 'x'.repeat(89)],
])('returns a valid form for %s', (_, text, title) => {
  const found = parsePosterText(text, now);
  expect(found.title).toBe(title);
  expect(JSON.stringify(found)).not.toMatch(/\\ud[89ab]|<|\\u202/i);
});

test('parses 50,000 characters quickly', () => {
  // Each unit begins something that a pattern looks for, such as a price, range, date, address or
  // time. Repeated thousands of times, it exposes patterns whose backtracking grows with the
  // square of the length.
  const units = ['a', ' ', 'R111,', '1-', '1 jan ', 'a@', '📍\n', '12:00 a\n', 'at '];
  // In a process of its own: after the patterns of many other tests, Node interprets new ones, a hundred times slower.
  const output = execFileSync(
    process.execPath,
    [
      'node_modules/tsx/dist/cli.mjs',
      '-e',
      `import { parsePosterText } from './src/create/caption/parsePosterText';
       const times = ${JSON.stringify(units)}.map((unit) => {
         const text = unit.repeat(50_000 / unit.length) + 'z';
         const before = process.cpuUsage().user;
         parsePosterText(text, new Date('2026-10-20T15:00+02:00'));
         return [unit, (process.cpuUsage().user - before) / 1000];
       });
       console.log(JSON.stringify(times));`,
    ],
    { encoding: 'utf8' },
  );
  // Keeps the slow units with their milliseconds of CPU time, so a failure shows which input to
  // look at. The child must print nothing else, since its whole output is parsed as JSON.
  expect(JSON.parse(output).filter(([, ms]: [string, number]) => ms > 1500)).toEqual([]);
});
