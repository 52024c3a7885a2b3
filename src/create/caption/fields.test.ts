/*
 * Checks the caption parsers with tables of input text and expected result, mostly one parser at a
 * time. A few tables go through `parsePosterText` instead, because an end date, an age limit or a
 * venue can depend on several lines or on other fields. The tables for dates and relative days
 * pass in a fixed moment, so their results don't change with the day on which the tests run. Many
 * rows come in near-identical pairs, where one small difference in wording decides whether a
 * number is a date, a time, a price or nothing.
 */
import { instantAt } from '../../core/time/time';
import { parseEmail, parsePhone, parseUrl } from './contacts';
import { parseDate, parseLastDay } from './dates';
import { parseAge, parseAgeRange, parsePower, parseSecretAct } from './details';
import { detectCategories, detectEventTags, parseEventFormat } from './keywords';
import { parseLineup } from './lineup';
import { normalizeOcr } from './ocr';
import { parsePosterText } from './parsePosterText';
import { parsePrice } from './prices';
import { parseRelativeDay } from './relativeDay';
import { parseTiers } from './tiers';
import { parseTime } from './times';
import { parseTitle } from './title';
import { parseCity } from './towns';
import { parseVenue } from './venue';

// Letters become digits only where the characters around them make a number: in "R1SO" the S turns
// into 5 and the O into 0, which gives R150. The last three rows guard the other direction. The R
// of "RSVP ROBOT" has only letters after it, the s before the colon in "is: 50" stays a letter,
// and "3d" stays an ordinal.
test.each([
  ['Entry R1SO', 'Entry R150'],
  ['R 2OO', 'R200'],
  ['Doors 2O:OO', 'Doors 20:00'],
  ['9h3O', '9h30'],
  ['l2 DECEMBER', '12 DECEMBER'],
  ['RSVP ROBOT', 'RSVP ROBOT'],
  ['The price is: 50', 'The price is: 50'],
  ['Intro to 3d March 2027', 'Intro to 3d March 2027'],
])('fixes misread digits: %s', (text, repaired) => expect(normalizeOcr(text)).toBe(repaired));

/**
 * A date without a year is resolved against this moment: "1 Oct" is today, "30 Sep" has passed and
 * so falls in 2026, and "5 Jan" is the next January. Moving it changes the expected days in most
 * of the date tables below.
 */
const now = instantAt('2025-10-01', '15:30')!;
// A weekday can overrule the rule that dates lie ahead. 6 September 2025 was a Saturday, so
// "Saturday, 6 September" stays in the past, while "Sunday 6 September" fits 2026. Numeric dates
// are read day first, but "12/25" can only be 25 December, and "25/13" fits neither order. Among
// several dates, days for sales, deadlines and RSVPs give way to the event's own day, and in "24
// September, 1 & 8 October" the first day that hasn't passed is taken. A text that only says "Runs
// until" starts today. Number ranges for teams, ages and opening hours must give null.
test.each([
  ['Saturday 15th November', '2025-11-15'],
  ['5 Jan', '2026-01-05'],
  ['1 Oct', '2025-10-01'],
  ['30 Sep', '2026-09-30'],
  ['Last month it was Saturday, 6 September', '2025-09-06'],
  ['Sunday 6 September', '2026-09-06'],
  ['Thanks for Saturday 6 September! Next market: 4 October', '2025-10-04'],
  ['What a 6 September! Next market: 4 October', '2025-10-04'],
  ['Mon 29 September – Fri 3 October', '2025-09-29'],
  ['29 September – 3 October', '2025-09-29'],
  ['24 September, 1 & 8 October', '2025-10-01'],
  ['Matric dance 14 August. Deposit due 1 November', '2026-08-14'],
  ['Heritage Day 24 September, tickets from 5 January', '2026-09-24'],
  ['15 November 2024', '2024-11-15'],
  ['12 September 2026', '2026-09-12'],
  ['September 12, 2026', '2026-09-12'],
  ['12/25', '2025-12-25'],
  ['25/13', null],
  ['Sat 12.03.26', '2026-03-12'],
  ['Saturday 10-12', null],
  ['Teams of 4-6, a 5.5 km run', null],
  ['2025-13-01 and 12 March', null],
  ['Ages 18-35 on 12/03/2026', '2026-03-12'],
  ['Doors 20.00 on 12/03', '2026-03-12'],
  ['31 Feb', null],
  ['29 Feb 2028', '2028-02-29'],
  ['21 Marathon runners', null],
  ['All of March 2026', null],
  ['13 - 15 November', '2025-11-13'],
  ['Tickets on sale from 12 October! 30 November, 3pm', '2025-11-30'],
  ['Was 26 Oct, now 2 November', '2025-11-02'],
  ['Was on 26 October', '2025-10-26'],
  ['Fri 13, Sat 14 & Sun 15 Nov 2026', '2026-11-13'],
  ['18:30 - 31 October', '2025-10-31'],
  ['November 13-15, 2026', '2026-11-13'],
  ['Dec 31 - Jan 1', '2025-12-31'],
  ['Presale 1 – 20 December, party 27 December', '2025-12-27'],
  ['On sale from 1 Dec, 27 Dec', '2025-12-27'],
  ['With DJ May  14 November 18:00', '2025-11-14'],
  ['Saterdag 6de Desember', '2025-12-06'],
  ['NgoMgqibelo, 6 Disemba', '2025-12-06'],
  ['Doors 10.30, open 24/7', null],
  ['Market 08:30-12:30, 6-9pm', null],
  ['RSVP 5 Dec, due by Dec 6. Party 12 Dec', '2025-12-12'],
  ['Moved from 5 Dec to 12 Dec', '2025-12-12'],
  ['RSVP by 5 Dec  Hosted by DJ Sbu  12 Dec', '2025-12-12'],
  ['Sat 12 / 12 / 2026', '2026-12-12'],
  ['Cabaret 10, 11, 12 December', '2025-12-10'],
  ['Farewell drinks (he leaves on 1 Nov), Thurs 30 Oct', '2025-10-30'],
  ['Grade 11, 12 December', '2025-12-12'],
  ['Hall 3, 6-8 December', '2025-12-06'],
  ['Fri 5, Sat 6 December', '2025-12-05'],
  ['Clay & Bone. Runs until 27 November', '2025-10-01'],
  ['Opening night 6 November. Runs until 27 November', '2025-11-06'],
])('parses the date: %s', (text, day) => expect(parseDate(text, now)).toBe(day));

// The second argument is the first day, so each row needs a date that `parseDate` can read. The
// third is true here when the text contains "until". It moves the end of "26–27 December" to the
// 28th, and it turns "Dec 31 – Jan 1" into null, as the second date is then just the morning on
// which the night ends. Separate days such as "5, 12 & 19 December" are no range, but the
// consecutive "12 13 14 March" is one. A range that runs backwards, a time such as "15:00" and the
// end of an early bird offer give no last day.
test.each([
  ['26–27 December', '2025-12-27'],
  ['26–27 December, until 4am', '2025-12-28'],
  ['Fri 13, Sat 14 & Sun 15th Nov 2026', '2026-11-15'],
  ['November 13-15, 2026', '2026-11-15'],
  ['November 13-15:00', null],
  ['Fri 30 Jan to Sun 1 Feb', '2026-02-01'],
  ['31 Dec 2025 – 1 Jan 2026', '2026-01-01'],
  ['Dec 31 – Jan 1, until 4am', null],
  ['5, 12 & 19 December', null],
  ['30 – 2 December', null],
  ['Tattoo expo 12 13 14 March', '2026-03-14'],
  ['Vr 23 - So 25 April', '2026-04-25'],
  ['Sat 27 December, doors 20:00', null],
  ['28 December at 14:00 – Tuesday 30 December at 11:00, until', '2025-12-30'],
  ['Sun, Dec 28, 2025, 2 PM – Tue, Dec 30, 2025, 11 AM', '2025-12-30'],
  ['Clay & Bone. Runs until 27 November', '2025-11-27'],
  ['Opening night 6 November, 18:00. The exhibition runs till Sunday, 30 November', '2025-11-30'],
  ['Opens 6 December, on show daily until 31/01/2026', '2026-01-31'],
  ['Party 6 December. Early bird runs until 10 December', null],
])('parses the last day: %s', (text, day) =>
  expect(parseLastDay(text, parseDate(text, now)!, text.includes('until'))).toBe(day),
);

// The same two dates mean different things depending on the hours. With doors at 21h00, or with
// 20:00 – 04:00, the event is one night that runs past midnight, so there is no end date. With a
// start at 10:00 it lasts two days and 1 January is kept.
test.each([
  ['31 Dec – 1 Jan, doors 21h00', null],
  ['31 Dec 2025 – 1 Jan 2026 · 20:00 – 04:00', null],
  ['31 Dec – 1 Jan, from 10:00', '2026-01-01'],
])('parses the last day from the end time: %s', (text, day) =>
  expect(parsePosterText(text, now).endDate).toBe(day),
);

// Shortly after midnight, yesterday's date still means the night that has just passed: at 00:30
// "31 Dec" is a day ago, but at 09:00 it is almost a year ahead. The other date tables can't show
// this, since their moment is in the afternoon.
test.each([
  ['00:30', '31 Dec', '2026-12-31'],
  ['00:30', '1 January', '2027-01-01'],
  ['09:00', '31 Dec', '2027-12-31'],
])('on 1 January 2027 at %s, "%s" means %s', (time, text, day) =>
  expect(parseDate(text, instantAt('2027-01-01', time)!)).toBe(day),
);

// 1 October 2025 is a Wednesday.
test.each([
  ['TONIGHT at the Deck', '2025-10-01'],
  ['TONIGHT: Saturday Sessions', '2025-10-04'],
  ['Sunday Soul on a Wednesday, tonight!', '2025-10-01'],
  ['Kusasa ngo 9', '2025-10-02'],
  ['Every Wednesday, RSVP by Monday', '2025-10-01'],
  ['Sien julle Sondag!', '2025-10-05'],
  ['ngoMgqibelo', '2025-10-04'],
  ['Saturday the 11th', '2025-10-11'],
  ['Sat 11.10, 20:00', '2025-10-11'],
  ['Sat 10.30', '2025-10-04'],
  ['SAT 18\nPOOL PARTY', '2025-10-18'],
  ['11.10\nALL WHITE\nSATURDAY', '2025-10-11'],
  ['Sat 18 at the lake, 10am', '2025-10-18'],
  ['Sat 4, at the lake', '2025-10-04'],
  ['Sat 11, at the lake', null],
  ['Saturday the 12th', null],
  ['Boxing Day braai, Saturday 11am', null],
  ['Fri 7pm', '2025-10-03'],
  ['Soak up the sun, we sat at Sun City on Black Friday', null],
])('parses a relative day: %s', (text, day) => expect(parseRelativeDay(text, now)).toBe(day));

// An empty string means that no time was found. In "6-9pm" the pm also counts for the 6, while
// "8-12am" runs from 20:00 to midnight. The door time wins over later acts wherever it stands, and
// "Doors 18:00, show 19:00 - 22:00" takes its start from the doors and its end from the show.
// Happy hours, RSVP deadlines and price limits are passed over when the event has a time of its
// own, but a happy hour that stands alone is used. A bare "7.30pm" isn't enough, whereas "Doors
// 7.30pm" is.
test.each([
  ['8pm - 2am', '20:00-2:00'],
  ['20h00-02h00', '20:00-2:00'],
  ['2pm to 6pm', '14:00-18:00'],
  ['Doors: 19h00', '19:00'],
  ['Doors open 8pm', '20:00'],
  ['20:00 till late', '20:00'],
  ['20:00 till late at the Deck, ends 02:00', '20:00-2:00'],
  ['Starts: 20:00  Ends: 02:00', '20:00-2:00'],
  ['Doors 7pm, early bird ends 9pm', '19:00'],
  ['Happy hour 17:00, ends 19:00. DJ from 20:00', '20:00'],
  ['2pm - late. DJ Sbu live from 18h00', '14:00'],
  ['14:00 – till midnight. Band from 19:00', '14:00-0:00'],
  ['12 noon onwards, fire show from 9pm', '12:00'],
  ['Doors 8pm, main act 10pm till late', '20:00'],
  ['Show 8pm. Party 11pm - late', '20:00'],
  ['Afterparty 10pm till late. Doors: 18:00', '18:00'],
  ['12am', '0:00'],
  ['12pm', '12:00'],
  ['12-03-2025 time: 20:00 - 02:00', '20:00-2:00'],
  ['Doors 7.30pm', '19:30'],
  ['7.30pm', ''],
  ['20:00hrs', ''],
  ['Doors 20:00hrs', '20:00'],
  ['6-9pm', '18:00-21:00'],
  ['10:30 - 2pm', '10:30-14:00'],
  ['8-12am', '20:00-0:00'],
  ['13 - 15 November, 18:00 - 23:00', '18:00-23:00'],
  ['31 Dec 21:00 – 1 Jan 05:00', '21:00-5:00'],
  ['Thursday, Dec 31 · 9:00 PM – Friday, Jan 1 · 5:00 AM', '21:00-5:00'],
  ['18:30 - 31 October', '18:30'],
  ['31 Dec 2026 – 1 Jan 2027 · 20:00 – 04:00', '20:00-4:00'],
  ['Ages 18-35, R100-R150, 082 555-1234, 18:00 to 22:00', '18:00-22:00'],
  ['Date & time: 12.03.2026 18h00', '18:00'],
  ['Ladies free till 11pm, R100 b4 10pm', ''],
  ['van 18:00 tot 22:00', '18:00-22:00'],
  ['8pm, happy hour 5-7pm', '20:00'],
  ['11h00, lunch 13h00 - 14h00', '11:00'],
  ['Doors 18:00, show 19:00 - 22:00', '18:00-22:00'],
  ['R100 after 9pm, from 6pm', '18:00'],
  ['RSVP by 5pm. Party 7pm - 11pm', '19:00-23:00'],
  ['Happy hour 5pm to 7pm', '17:00-19:00'],
  ['On sale 1 December 9am. Party 12 December 8pm', '20:00'],
  ['6 Dec 2-6 pm', '14:00-18:00'],
  ['noon - 10pm', '12:00-22:00'],
  ['5.30 for 6pm', '17:30'],
  ['from 9 in the morning till about 3pm', '9:00-15:00'],
  ['7.30 in the evening till 12 at night', '19:30'],
  ['half past 7 in the evening', '19:30'],
  ['half past 6 for 7pm', '18:30'],
  ['Kick-off half past 3', ''],
  ['quarter past 6 in the morning', '6:15'],
  ['kwart voor 7 die aand', '18:45'],
  ['half 8 die aand', ''],
  ['5/11 in the evening, 19:00', '19:00'],
  ['Friday 15 in the evening', ''],
  ['van 8 uur die oggend tot 1 uur die middag', '8:00-13:00'],
  ['Service 08:00, after tears from 13:00', '8:00'],
  ['Grades 4-7: 17:00-18:30, parents 19:00-21:00', '17:00'],
])('parses the time: %s', (text, expected) => {
  // The hour isn't padded but the minute is, so 9 o'clock shows as "9:00" and midnight as "0:00".
  // A missing time is passed through as null or undefined.
  const show = (time?: { h: number; m: number } | null) =>
    time && `${time.h}:${String(time.m).padStart(2, '0')}`;
  const time = parseTime(text);
  // Missing parts are dropped before joining, so a lone start has no hyphen and no time at all
  // becomes an empty string. Midnight survives the filter because "0:00" is a string that isn't
  // empty.
  expect([show(time?.start), show(time?.end)].filter(Boolean).join('-')).toBe(expected);
});

/**
 * Builds the whole result, since `toEqual` compares every field and a stray `vip` price must fail
 * the row. An amount of 0 means free and null means that no price was found, which is why `isFree`
 * is false for null. The fields in `more` come last, so they replace the defaults.
 */
const price = (amount: number | null, more: object = {}) => ({
  amount,
  isFree: amount === 0,
  fromPrice: false,
  vip: null,
  vvip: null,
  ...more,
});
// With several admission prices the lowest becomes the amount and `fromPrice` is set: R120, R180
// and VIP R350 give 120 with a `vip` of 350. Spaces and commas are ambiguous. "R 1 000" is 1000
// and "R1,500" is 1500, but "R150,00" ends in cents, and the phone number after "R150" must not
// extend the price. Cooler boxes, parking, prizes and discounts aren't admission. A sold-out early
// bird yields to the next price, yet a sold-out entrance price is kept rather than replaced by
// that of the cooler box.
test.each([
  ['Free entry before 10pm, R100 after', price(0)],
  ['Free before 10, R100 after', price(100)],
  ['Early Bird R120 | General R180 | VIP R350', price(120, { fromPrice: true, vip: 350 })],
  ['Tickets from R80', price(80, { fromPrice: true })],
  ['VIP R300 VVIP R500', price(300, { fromPrice: true, vip: 300, vvip: 500 })],
  ['VVIP R500 VIP R300', price(300, { fromPrice: true, vvip: 500 })],
  ['VIP Ticket R300', price(300, { vip: 300 })],
  ['VIP Entry R300', price(300)],
  ['R 1 000', price(1000)],
  ['R1,500', price(1500)],
  ['December 16, tickets R150', price(150)],
  ['R150, 18+ only', price(150)],
  ['R150\n18 December', price(150)],
  ['R150 082 555 0123', price(150)],
  ['R150,00 pp', price(150)],
  ['Tables R5k', price(5000)],
  ['Entry R150, cooler box R50', price(150)],
  ['R100 entry R50 cooler box', price(100)],
  ['Entrance R100 Cooler box R50', price(100)],
  ['Entry free, cooler boxes allowed at R50', price(0)],
  ['Free parking, R120 at the door', price(120)],
  ['Free parking', price(null)],
  ['First 50 guests get a free coffee', price(null)],
  ['Win R10 000 in prizes', price(null)],
  ['Kungenwa mahhala', price(0)],
  ['VIP area, over 40 artists', price(null)],
  ['R1 000,50 per person', price(1000)],
  ['R150 VIP R300', price(150, { fromPrice: true, vip: 300 })],
  ['R500 general / R1000 VIP / R10 000 table of 10', price(500, { fromPrice: true, vip: 1000 })],
  ['Early bird R80 (sold out)\nEntrance R150', price(150)],
  ['Entrance R150 SOLD OUT, cooler box R50', price(150)],
  ['R80/R50 students', price(80, { fromPrice: true })],
  ['R50 per child, adults free\nBoerie rolls R25', price(50)],
  ['Bring R15 for printing. Jugs R99. No gifts over R200. R20 off lessons', price(null)],
  ['Free to enter, best trick R1000', price(0)],
])('parses the price: %s', (text, expected) => expect(parsePrice(text)).toEqual(expected));

// Tiers are compared as "name price" pairs in the order of the text. A repeated tier counts once
// even if its capitals differ, and a sold-out one is left out. "R80 b4 11, R100 after" has no tier
// names, so they are made from the hour, and the second price borrows the 11 from the first. The
// last row has tier words next to a time, a phone number, a table size and a parking fee, none of
// which is a ticket.
test.each([
  [
    'EARLY BIRD R100\nGeneral Admission R150\nGolden Circle R350\nTable booking R2 000',
    'EARLY BIRD 100, General Admission 150, Golden Circle 350, Table Booking 2000',
  ],
  ['Door 150', 'Door 150'],
  ['Phase 2 R120, phase 2 R120', 'Phase 2 120'],
  ['Phase 1 R100 Phase 2 R120', 'Phase 1 100, Phase 2 120'],
  ['Phase 1 R250 SOLD OUT, Phase 2 R350', 'Phase 2 350'],
  ['DJs from 9 till 3. R80 b4 11, R100 after', 'Before 11 80, After 11 100'],
  ['Season pass R120500', ''],
  ['General R1,500, group of 4 R400', 'General 1500, Group Of 4 400'],
  ['Door opens 18:00, table bookings 082 555 0123, table for 10, parking at the gate R50', ''],
])('parses the tiers: %s', (text, expected) =>
  expect(
    parseTiers(text)
      .map((tier) => `${tier.name} ${tier.price}`)
      .join(', '),
  ).toBe(expected),
);

// Each parser reports a miss in its own way: null, an empty string, or 0 for both ends of an age
// range. For ages, "No under-21" sets a minimum, but in "Kids under 16 no entrance fee" the "no"
// belongs to the fee. City names must be whole words and not part of a street name, so "Madjozi"
// doesn't count as "Jozi". A link to an event wins over a map, and a ticket site's bare home page
// is ignored. Categories follow the order of the keyword table, not of the text, and stop at
// three.
test.each([
  [parseSecretAct, 'Special guest: the house band, and more', 'the house band'],
  [parseSecretAct, 'Surprise guest on the night', 'TBA'],
  [parseSecretAct, 'Great music', ''],
  [parseAgeRange, 'Ages 18-35', { min: 18, max: 35 }],
  [parseAgeRange, '21 to 30 yrs', { min: 21, max: 30 }],
  [parseAgeRange, '18-25 year olds', { min: 18, max: 25 }],
  [parseAgeRange, 'Ages 10-16', { min: 0, max: 0 }],
  [parseAgeRange, 'ages 35-18', { min: 0, max: 0 }],
  [parseAge, '18+', 18],
  [parseAge, 'Till 18 + 27 82 555 0123', null],
  [parseAge, 'No under-21', 21],
  [parseAge, 'No under 23s', 23],
  [parseAge, 'No under 12s', null],
  [parseAge, 'over 18 only', 18],
  [parseAge, '20+ DJs', null],
  [parseAge, 'Under 18 no entry', 18],
  [parseAge, 'Kids under 16 no entrance fee', null],
  [parseAge, 'Persons under the age of 18 will not be admitted', 18],
  [parseAge, 'Strictly no one under 21, no u18', 21],
  [parseAge, '18 years and older', 18],
  [parseAge, 'Under 18s are not charged', null],
  [parseAge, 'U/18s not allowed', 18],
  [parseAge, 'Strictly 25+', 25],
  [parseAge, 'Over 40+ stalls', null],
  [parseAge, '🔞', 18],
  [parseAge, 'Adults only!', 18],
  [parseAge, 'Adults only R50, kids free', null],
  [parseAge, 'Kids welcome until 17:00, adults only after', null],
  [parseAge, 'Adults only pool party', 18],
  [parseAge, '18+ 20:00 till late', 18],
  [parsePower, 'Loadshedding proof!', 'generator'],
  [parsePower, 'We have an inverter', 'ups'],
  [parsePower, 'Solar-powered stage', 'solar'],
  [parsePower, 'Backups of the startups', null],
  [parseCity, 'Jozi nights', 'Johannesburg'],
  [parseCity, 'Sandton, Johannesburg', 'Johannesburg'],
  [parseCity, 'Durbanville', 'Cape Town'],
  [parseCity, 'Sho Madjozi at the umhlangano', null],
  [parseCity, 'Siya eSoweto', 'Soweto'],
  [parseCity, '53 Rustenburg Road, Melville', null],
  [parseCity, 'Almal is welkom! Music by George', null],
  [parseCity, 'Toyota Stadium in Welkom', 'Welkom'],
  [parsePhone, 'Call 082 555-0123 or 011 555 0199', '0825550123'],
  [parsePhone, 'WhatsApp +27 82 555 0123', '+27825550123'],
  [parsePhone, 'Bookings (011) 555 0123', '0115550123'],
  [parsePhone, '01-12-2026 18:00', null],
  [parseEmail, 'RSVP: dj_zee.x@the-deck.co.za.', 'dj_zee.x@the-deck.co.za'],
  [parseUrl, 'Tickets (https://qkt.io/abc).', 'https://qkt.io/abc'],
  [parseUrl, 'Map: https://maps.app.goo.gl/x Tickets: https://qkt.io/abc', 'https://qkt.io/abc'],
  [parseUrl, 'Tickets at quicket.co.za/events/123.', 'https://quicket.co.za/events/123'],
  [
    parseUrl,
    'Clip: https://youtu.be/x Watch: https://www.youtube.com/live/y',
    'https://www.youtube.com/live/y',
  ],
  [parseUrl, 'Tickets on Quicket or help@quicket.co.za', null],
  [parseUrl, 'Book now: https://www.quicket.co.za/ or howler.co.za', null],
  [parseUrl, 'https://daisies.howler.co.za', 'https://daisies.howler.co.za'],
  [parseEventFormat, 'Pop-up market', 'Market'],
  [detectCategories, 'Tech food jazz party with art', ['nightlife', 'music', 'art']],
  [detectCategories, 'Boxing Day picnic', ['picnic']],
  [detectCategories, 'Boxing on Boxing Day', ['sport']],
  [detectCategories, 'Amapiano all night: Kabza Tau b2b Lebo', ['nightlife']],
  [detectCategories, 'B2B trade evening', ['biz']],
  [detectCategories, 'Amapiano at Nasrec Expo Centre. Business enquiries: 082 555 0123', ['nightlife']],
  [detectEventTags, 'Uber drop-off, wheel chair access', ['wheelchair', 'uber_dropoff']],
])('%p parses "%s"', (parse: (text: string) => unknown, text, expected) =>
  expect(parse(text)).toEqual(expected),
);

// The line break matters: "20+ DJs" on one line is a number of artists, as the table above shows,
// but "18+" with "DJs" on the next line is still an age limit. The other rows put a time directly
// below the limit.
test.each(['Strictly 18+\n20:00 DJ Mpho', '18+\nDJs: Mpho, Late Train', 'Adults only\n20:00 DJ Mpho'])(
  'finds an age limit on its own line: %p',
  (text) => expect(parsePosterText(`Vinyl Night\n${text}`, new Date()).ageMin).toBe(18),
);

// The parser takes separate lines because a label such as "VENUE:" can have its value on the next
// one. The repeated name is about 90 characters long, which is too much for a venue. Rows that
// begin with "Marula Fest" have no label and no "at", so the second or third line must look like a
// place by itself: "Irene Art & Craft Market" does, but "Live music & food market" only describes
// the event. Prices and times after the name are cut off.
test.each([
  ['Live at Riverside Hall, 12 Main Road', 'Riverside Hall, 12 Main Road'],
  ['Venue: Riverside Hall!', 'Riverside Hall'],
  [`Venue: ${'Riverside Hall '.repeat(6)}`, null],
  ['📍 14 Kramer Road, Kramerville', '14 Kramer Road, Kramerville'],
  ['VENUE:\nZone 6', 'Zone 6'],
  ['R150 at the door', null],
  ['Doors open at 18:00 at Konka on Saturday from 8pm', 'Konka'],
  ['See you at Konka, 71 Juta St. Free before 10', 'Konka, 71 Juta St'],
  ['Marula Fest\nLive DJs, cash bar, braai\nMarula Farm, Polokwane', 'Marula Farm, Polokwane'],
  ['Marula Fest\nLive bands, food market, camping', null],
  ['Marula Fest\nCocktail bar, shisa nyama\nMarula Park, Soweto', 'Marula Park, Soweto'],
  ['Marula Fest\nV&A Food Market', 'V&A Food Market'],
  ['Marula Fest\nIrene Art & Craft Market', 'Irene Art & Craft Market'],
  ['Marula Fest\nLive music & food market', null],
  ['Marula Fest\nThe VIP Lounge, Sandton', 'The VIP Lounge, Sandton'],
  ['Marula Fest\nCraft Beer Garden, 12 Fox Street', 'Craft Beer Garden, 12 Fox Street'],
  ['See you at Konka, free before 10', 'Konka'],
  ['Attend in style', null],
  ['At 17h30 for 18h00', null],
  ['Follow @konka_soweto', null],
])('parses the venue: %s', (text, expected) => expect(parseVenue(text.split('\n'))).toBe(expected));

// The first line doesn't win automatically. "Amapiano Club" gives way to the line below it, though
// adding "Night" is enough to keep it, and a line in capitals beats an earlier one in lower case.
// Long titles are cut to 90 characters. If only facts are left there is no title, hence the `?.`.
test.each([
  ['Amapiano Club\nRiverside Sessions', 'Riverside Sessions'],
  ['Amapiano Club Night\nRiverside Sessions', 'Amapiano Club Night'],
  ['big night\nGROOVE', 'GROOVE'],
  ['KRAMERVILLE NIGHT MARKET\nFresh food all day', 'KRAMERVILLE NIGHT MARKET'],
  ['🔥 SUNSET SESSIONS 🔥 | SAT 15 NOV\nThe best view', 'SUNSET SESSIONS'],
  ['Free coding bootcamp for girls\n📍 Ikamva Centre', 'Free coding bootcamp for girls'],
  ['x'.repeat(95), 'x'.repeat(90)],
  ['R100\n18:00', undefined],
  ['Date: 4 Dec\nTime: 8pm\nTechno night', 'Techno night'],
])('parses the title: %s', (text, expected) => expect(parseTitle(text.split('\n'))?.title).toBe(expected));

test('parses a line-up of two to twelve acts with times', () => {
  // The hours start at 10, so 14 acts end at 23:00, the last hour that `readAct` accepts. All 14
  // lines are therefore valid, and only the upper limit reduces them to 12.
  const acts = (count: number) =>
    Array.from({ length: count }, (_, index) => `${index + 10}:00 Act no ${index}`).join('\n');
  expect(parseLineup(acts(1))).toEqual([]);
  expect(parseLineup(acts(14))).toHaveLength(12);
  // "Sunday Service" is dropped because its title contains a weekday. The two acts that remain are
  // just enough for a line-up.
  expect(parseLineup('🕗 20h00 – 21h00 | Marcus (live)\n22:00 Sunday Service\n23:00 Zee')).toEqual([
    { time: '20:00', title: 'Marcus', performer: 'Marcus', notes: 'live' },
    { time: '23:00', title: 'Zee', performer: 'Zee', notes: '' },
  ]);
});

// `toMatchObject` ignores the other fields of the poster. Venue and city are checked together
// because a city's name can also be part of an artist's name, and a tour lists several cities.
// Without venues no stop is chosen, so both stay empty.
test.each([
  [
    'first stop of a tour',
    'TOUR\n4 Dec - Durban, Rumours Bar\n11 Dec - Cape Town, Mercury Bar',
    'Durban, Rumours Bar',
    'Durban',
  ],
  ['tour with cities but no venues', 'HEAVY TOUR\nDURBAN\nSAT 13 DEC\nCAPE TOWN\nSAT 20 DEC', '', ''],
  [
    'city name within an artist name',
    'SOWETO GOSPEL CHOIR\nArtscape Theatre\nCape Town\n12 Dec',
    'Artscape Theatre',
    'Cape Town',
  ],
  [
    'street number with a slash',
    'GIN BAR\n5 Dec\n12/14 Kloof Street, Cape Town',
    'Kloof Street, Cape Town',
    'Cape Town',
  ],
  ['city name within a church name', "CAROLS\nSt George's Cathedral\n12 Dec", "St George's Cathedral", ''],
])('parses venue and city: %s', (_, text, venue, city) =>
  expect(parsePosterText(text, now)).toMatchObject({ venue, city }),
);
