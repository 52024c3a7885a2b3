/*
 * Checks the path of an event from form to stored row: filling the form from a caption, editing it
 * through the reducer, validating it, keeping it as a draft and turning it into columns. Nearly
 * all cases start from one valid form and change a few fields, so a failure points at those
 * fields. Tables of cases pair an input with the exact text, columns or step expected. Posting
 * checks use a fixed time instead of the real clock, because their messages depend on what is
 * already over.
 */
import { instantAt, localDay } from '../core/time/time';
import { eventKindOf } from '../data/events/eventKinds';
import type { Event } from '../data/records';
import { sportOf } from '../data/sport/sportRegistry';
import { getEventCategoryLabel } from '../eventkit/categories';
import { addCategoryKey, categoryKeyOf, filterCategories, toggleCategoryKey } from './categoryChoice';
import { contentRatingText } from './contentRatingText';
import { mainCategory, toEventRow } from './eventRow';
import { dateTimeRangeText, nextDayEndWarning, nightStartWarning } from './eventTimes';
import { fillFromText } from './fillFormFromText';
import { toPriceColumns } from './formPrices';
import { venueQuery } from './geocodeVenue';
import { restoreDraft, toPostDraft } from './postDraft';
import { eventSaveProblem } from './postErrors';
import { INITIAL_POST_EVENT_STATE, type PostEventAction, postEventReducer } from './postEventReducer';
import { EMPTY_FORM, type PostForm } from './postForm';
import { detailsProblem, postProblem, unfinishedInputProblem } from './postProblems';
import { recurrenceSummary, recurrenceWithDates } from './recurrence';
import { addOpenSlot } from './scheduleSlots';
import { createTourStop } from './tour/tourStops';

/**
 * A form that passes the checks for both the details and posting. Its date, 9 January 2027, is a
 * Saturday, and many expected texts below depend on that weekday. Changes are spread last, so they
 * win over these values.
 */
const form = (changes: Partial<PostForm> = {}): PostForm => ({
  ...EMPTY_FORM,
  title: 'Sunset Sessions',
  description: 'Vinyl and wine',
  address: 'Sky Deck',
  pickedDate: '2027-01-09',
  ...changes,
});
/**
 * Builds a row with fixed ids, no media and no position, so that differences between two rows come
 * from the form alone.
 */
const row = (changes: Partial<PostForm> = {}) =>
  toEventRow(form(changes), { id: 'e1', authorId: 'u1', media: [], position: null });

// 31 December 2026 is a Thursday, so 00:00 on that date is the night that began on Wednesday. The
// suggested date also has to cross into the new year.
test('explains which night an event after midnight belongs to', () => {
  expect(nightStartWarning('2026-12-31', 0, true)).toBe(
    'That is the night from Wednesday to Thursday. If you mean Thursday night, pick Friday, 1 January.',
  );
  // A sunrise hike, a party, and no time selected.
  for (const [hour, isSet] of [
    [5, true],
    [20, true],
    [0, false],
  ] as const)
    expect(nightStartWarning('2026-12-31', hour, isSet)).toBeNull();
});

const tier = (name: string, price: string) => ({ name, price });
// Expected columns are compared whole: a free event must have no price_min or price_max. Prices
// become a JSON text with normalized amounts, and the limits are taken from them. Where two tiers
// share a name after trimming, the later one wins, so "Early Bird" is 100 and not 90, and
// price_min is 100. A tier without a price is left out.
test.each<[string, Partial<PostForm>, object]>([
  ['nothing', {}, { price: 'FREE' }],
  ['a tier without a price', { extraTiers: [tier('Table', '')] }, { price: 'FREE' }],
  [
    'duplicate tier names',
    {
      entryPrice: ' 150 ',
      vipPrice: '350',
      extraTiers: [tier('Early Bird', '90'), tier('Row A', ' '), tier(' Early Bird ', '100')],
    },
    { price: '{"general":"150","vip":"350","Early Bird":"100"}', price_min: 100, price_max: 350 },
  ],
  [
    'thousands separators and cents',
    { entryPrice: '150,50', vipPrice: '1,500', vvipPrice: 'R2 500,50' },
    { price: '{"general":"150.50","vip":"1500","vvip":"2500.50"}', price_min: 150.5, price_max: 2500.5 },
  ],
  [
    'currency symbols',
    { entryPrice: 'R150', vipPrice: 'R 1 500' },
    { price: '{"general":"150","vip":"1500"}', price_min: 150, price_max: 1500 },
  ],
])('validates prices: %s', (_, changes, columns) => expect(toPriceColumns(form(changes))).toEqual(columns));

// Weekdays are listed in the order they were chosen, so [5, 1] reads "Fri, Mon". They are left out
// for a monthly series, even if some are still in the form, and a yearly one leaves out the end
// date.
test.each<[string, Partial<PostForm>]>([
  ['Every week', {}],
  ['Every week on Fri, Mon', { recurrence_days: [5, 1] }],
  [
    'Every 2 weeks on Mon until 12 Mar 2027',
    { recurrence_interval: 2, recurrence_days: [1], recurrenceEndDate: '2027-03-12' },
  ],
  ['Every month', { recurrence_type: 'monthly', recurrence_days: [1] }],
  ['Every 3 months', { recurrence_type: 'monthly', recurrence_interval: 3 }],
  ['Every year on this date', { recurrence_type: 'annually', recurrenceEndDate: '2027-03-12' }],
  ['0 dates set', { recurrence_type: 'custom' }],
  ['1 date set', { recurrence_type: 'custom', customDates: ['2027-01-16'] }],
])('summarizes a recurrence as "%s"', (summary, changes) =>
  expect(recurrenceSummary(form(changes))).toBe(summary),
);

// A monthly series repeats on the day of the month, not the weekday: Saturday 9 January leads to
// Tuesday 9 February. The next date is named only when its weekday differs. From 13 February 2027
// it is a Saturday again on 13 March, so nothing is added. Nor is it named when the series ends on
// 1 February, before that date.
test.each<[string, Partial<PostForm>]>([
  ['Every week until 12 Mar 2027', { recurrenceEndDate: '2027-03-12' }],
  ['Also on 16 Jan, 23 Jan', { recurrence_type: 'custom', customDates: ['2027-01-16', '2027-01-23'] }],
  // A Saturday party, one month later.
  ['Every month, next on Tue, 09 Feb', { recurrence_type: 'monthly' }],
  ['Every month', { recurrence_type: 'monthly', pickedDate: '2027-02-13' }],
  ['Every month until 01 Feb 2027', { recurrence_type: 'monthly', recurrenceEndDate: '2027-02-01' }],
])('summarizes a recurrence with its dates as "%s"', (text, changes) =>
  expect(recurrenceWithDates(form(changes))).toBe(text),
);

/**
 * No pickedMinute is given, so the expected 18:00 also relies on the minute in EMPTY_FORM being 0.
 */
const evening = { timeSet: true, pickedHour: 18, endTimeSet: true, endHour: 23, endMinute: 30 };
// On a single day both times follow one date. Over several days each time stands beside its own
// date, so that 23:30 clearly belongs to the Monday.
test.each<[string, Partial<PostForm>]>([
  ['Sat, 09 Jan 2027', {}],
  ['Sat, 09 Jan 2027 18:00 – 23:30', evening],
  ['Sat, 09 Jan 2027 – Mon, 11 Jan 2027', { endDate: '2027-01-11' }],
  ['Sat, 09 Jan 2027 18:00 – Mon, 11 Jan 2027 23:30', { ...evening, endDate: '2027-01-11' }],
])('shows date and time as "%s"', (text, changes) => expect(dateTimeRangeText(form(changes))).toBe(text));

/**
 * One hour before the form's date ends. The day itself is therefore still to come, while an end at
 * 22:00 on it is already over.
 */
const now = instantAt('2027-01-09', '23:00')!;
/**
 * The Durban stop is a day later than the Soweto one but comes first in the lists below, so the
 * tours are not entered in order of date.
 */
const durban = createTourStop({ venue: 'Beach', city: 'Durban', date: '2027-02-06' });
const soweto = createTourStop({ venue: 'Park', city: 'Soweto', date: '2027-02-05' });
const picture = { uri: 'file:a.jpg', type: 'image' as const, name: 'a' };
// The last two values are the expected message and field, both undefined when the step is
// complete. A description of 612 letters is 12 over the limit of 600, and that applies to a poster
// too. A ticket link of 3000 letters is also too long, but belongs to a later step and must not
// block this one.
test.each<[string, Partial<PostForm>, string | undefined, string | undefined]>([
  ['no title', { title: ' ' }, 'Event title is required — give your Yolv a name.', 'title'],
  ['no description', { description: '' }, 'Describe the vibe — what makes this Yolv special?', 'description'],
  ['no venue', { address: ' ' }, 'Venue / address is required so people know where to show up.', 'address'],
  ['a poster with only a title', { posterMode: true, description: '', address: '' }, undefined, undefined],
  ['no date', { pickedDate: null }, 'Pick a date so people can plan ahead.', 'date'],
  [
    'a tour with all its stops',
    { address: '', pickedDate: null, isTour: true, tourStops: [durban, soweto] },
    undefined,
    undefined,
  ],
  [
    'a description over 600 characters',
    { posterMode: true, description: 'x'.repeat(612) },
    'The description is 12 letters too long, at most 600.',
    'description',
  ],
  ['an invalid field of a later step', { ticketUrl: 'x'.repeat(3000) }, undefined, undefined],
])('validates the details step: %s', (_, changes, errorText, field) => {
  // With no problem, optional chaining turns null into undefined for both values, which is what
  // the passing cases list.
  const problem = detailsProblem(form(changes));
  expect([problem?.errorText, problem?.field]).toEqual([errorText, field]);
});
/**
 * Runs from Saturday 9 January to 02:00 on Monday 11 January, so its third day has only two hours.
 */
const untilTwo = { endDate: '2027-01-11', timeSet: true, endTimeSet: true, endHour: 2, endMinute: 0 };
/**
 * Has no time of its own. The cases add 14:00, which is after the end at 02:00 on day 3, or 01:00,
 * which is before it.
 */
const braai = { id: '1', title: 'Braai', performer: '', notes: '', day: 3 };
// Patterns are used because parts of the messages vary. The last value is the step to which the
// message leads, and null with undefined means the form can be posted. The long text used as a
// ticket link has 1200 letters, under the limit of 2000, so it gets past the size check and is
// refused as no link. The pattern then requires the quoted part to be cut to 60 letters or fewer.
test.each<[string, Partial<PostForm>, RegExp | null, number | undefined]>([
  ['no date', { pickedDate: null }, /^Pick a date/, 1],
  ['a past date', { pickedDate: '2027-01-08' }, /^That day is over/, 1],
  ['a running exhibition', { pickedDate: '2026-12-01', endDate: '2027-01-31' }, null, undefined],
  ['a capacity of 0', { capacity: '0' }, /^A capacity of 0/, 3],
  [
    'a past time today',
    { timeSet: true, endTimeSet: true, endHour: 22, endMinute: 0 },
    /^That time is over already today/,
    1,
  ],
  [
    'a series that ends before it begins',
    { isRecurring: true, recurrenceEndDate: '2027-01-08' },
    /^The series ends before it begins/,
    1,
  ],
  [
    'a first date outside the chosen weekdays',
    { isRecurring: true, recurrence_days: [5] },
    /^It repeats on Fri, but begins on a Sat/,
    1,
  ],
  ['a first date on a chosen weekday', { isRecurring: true, recurrence_days: [5, 6] }, null, undefined],
  [
    'a custom date before the first date',
    { isRecurring: true, recurrence_type: 'custom', customDates: ['2027-01-02', '2027-01-16'] },
    /^It takes place on 02 Jan already/,
    1,
  ],
  ['a minimum age above the maximum', { ageMin: 30, ageMax: 20 }, /^Nobody is from 30 and up to 20/, 3],
  ['a price that is not a number', { vipPrice: 'abc' }, /^“abc” is no price/, 3],
  ['a negative price', { extraTiers: [{ name: 'Table', price: '-5' }] }, /^“-5” is no price/, 3],
  ['a price without a name', { extraTiers: [{ name: ' ', price: '500' }] }, /tier for 500 has no name/, 3],
  [
    'a tour of one stop',
    { isTour: true, address: '', tourStops: [durban] },
    /^A tour needs at least 2 stops/,
    1,
  ],
  [
    'a stop without a date',
    { isTour: true, tourStops: [durban, soweto, createTourStop({ city: 'Paarl' })] },
    /^Stop 3 still needs/,
    1,
  ],
  [
    'a tour stop in the past',
    { isTour: true, tourStops: [durban, { ...soweto, date: '2027-01-02' }] },
    /^The stop Soweto .* is over/,
    1,
  ],
  [
    'a tour without its own venue and date',
    { isTour: true, address: '', pickedDate: null, tourStops: [durban, soweto] },
    null,
    undefined,
  ],
  ['an end time without a start time', { endTimeSet: true, endHour: 17 }, /^When does it begin/, 1],
  [
    'an event ending after midnight',
    { timeSet: true, endTimeSet: true, endHour: 2, endMinute: 0 },
    null,
    undefined,
  ],
  [
    'a schedule item after the end',
    { ...untilTwo, scheduleItems: [{ ...braai, time: '14:00' }] },
    /^“Braai” is after the end. Ends Monday morning at 02:00. If Monday night belongs to it, pick Tuesday.$/,
    1,
  ],
  [
    'a schedule item after midnight',
    { ...untilTwo, scheduleItems: [{ ...braai, time: '01:00' }] },
    null,
    undefined,
  ],
  ['a poster without an image', { posterMode: true, address: '' }, /^Upload your poster/, 2],
  [
    'a ticket link over 2000 characters',
    { ticketUrl: 'x'.repeat(2001) },
    /^The ticket link is 1 letter too long/,
    3,
  ],
  ['a phone number as ticket link', { ticketUrl: '082 555 0123' }, /^“082 555 0123” is no link to a page/, 3],
  ['an email address as ticket link', { ticketUrl: 'rsvp@yard.co.za' }, /is no link/, 3],
  ['a long text as ticket link', { ticketUrl: 'Come! '.repeat(200) }, /^“.{9,60}” is no link/, 3],
  ['a ticket link within shared text', { ticketUrl: 'Join me! https://qkt.io/a1 🎉' }, null, undefined],
  ['too many dates', { customDates: Array(101).fill('2027-01-16') }, /at most 100 dates/, 1],
  ['a poster with an image', { posterMode: true, address: '', mediaItems: [picture] }, null, undefined],
])('validates the form before posting: %s', (_, changes, errorText, step) => {
  // A user is given, so a missing sign-in can't be the problem found.
  const problem = postProblem(form(changes), 'u1', now);
  // Returns early, since a form that can be posted has no message or step to compare.
  if (!errorText) return expect(problem).toBeNull();
  expect(problem?.errorText).toMatch(errorText);
  expect(problem?.step).toBe(step);
});
// 26 December 2026 is a Saturday. From 20:00 to 12:00 the event would run until Sunday noon, and
// the hint about 00:00 helps those who meant midnight. From 10:00 to 10:00 counts as a full day,
// not as no time at all. From 20:00 to 04:00 is an ordinary night, and from 10:00 to 22:00 ends on
// the same day, so neither gives a warning.
test.each([
  [20, 12, 'Ends on Sunday at 12:00. Midnight is 00:00.'],
  [10, 10, 'Ends on Sunday at 10:00.'],
  [20, 4, null],
  [10, 22, null],
])('warns about an end far into the next day: %i:00 to %i:00', (pickedHour, endHour, said) => {
  const day = { ...EMPTY_FORM, pickedDate: '2026-12-26', pickedHour, pickedMinute: 0, timeSet: true };
  expect(nextDayEndWarning({ ...day, endHour, endMinute: 0, endTimeSet: true })).toBe(said);
  // Without an end time there is nothing to warn about, even though the start is set.
  expect(nextDayEndWarning(day)).toBeNull();
});
// The form is otherwise valid, so the missing user is the only thing left to report.
test('rejects posting by a guest', () =>
  expect(postProblem(form(), undefined, now)?.errorText).toBe('Sign in required to post a Yolv.'));

// A column named in the error decides the step. If it names columns of two steps, the later one
// wins: "title" with "ticket_url" leads to step 3. A missing author_id becomes a request to sign
// in, and a failed fetch a note about the connection, both without a step. The prefix "permission
// denied: " is dropped and the rest becomes a sentence. An unknown message is passed on unchanged.
test.each<[string, string, number | undefined]>([
  ['bad value for "event_date"', 'Check your title, description or address — bad value for "event_date"', 1],
  [
    '"title" and "ticket_url" clash',
    'Check your ticket link or age setting — "title" and "ticket_url" clash',
    3,
  ],
  [
    'null value in column "author_id"',
    'You must be signed in to post. Tap your Rera Vode to sign in, then try again.',
    undefined,
  ],
  [
    'TypeError: Failed to fetch',
    'No connection. Nothing is lost — try again when you are back online.',
    undefined,
  ],
  ['permission denied: too many events today', 'Too many events today.', undefined],
  ['something else', 'something else', undefined],
])('explains the error "%s"', (message, errorText, step) =>
  expect(eventSaveProblem(new Error(message))).toEqual(step ? { errorText, step } : { errorText }),
);

test('stores every column of the form, empty ones as null', () => {
  const least = row();
  // Null columns are filtered out first, so the list shows exactly which ones a plain form fills.
  // Any further column with a value makes this fail. The address is stored twice, as address and
  // as venue_name.
  expect(Object.fromEntries(Object.entries(least).filter(([, value]) => value !== null))).toEqual({
    id: 'e1',
    author_id: 'u1',
    title: 'Sunset Sessions',
    description: 'Vinyl and wine',
    address: 'Sky Deck',
    venue_name: 'Sky Deck',
    status: 'published',
    min_age: 13,
    event_date: '2027-01-09',
    price: 'FREE',
    poster_mode: false,
    categories: [],
    is_recurring: false,
    recurrence_interval: 1,
  });
  // Fills the optional parts at once, with spaces and gaps in the typed texts, to show how each is
  // cleaned before it is stored.
  const full = toEventRow(
    form({
      posterMode: true,
      description: '',
      address: '',
      secretAct: ' DJ X ',
      revealThreshold: '0',
      timeSet: true,
      pickedHour: 9,
      pickedMinute: 5,
      endDate: '2027-01-10',
      ticketUrl: ' quicket.co.za/e/1 ',
      ageMin: 18,
      clansText: ' Madiba, ,Radebe ',
      scheduleItems: [{ id: 's1', time: '22:00', title: 'Set', performer: '', notes: '', day: 1 }],
      selectedCategories: ['hackathon', 'jazz'],
      isRecurring: true,
      recurrence_days: [6],
    }),
    {
      id: 'e1',
      authorId: 'u1',
      media: [
        { url: 'a', type: 'image' },
        { url: 'b', type: 'video' },
      ],
      position: { lat: -26, lon: 28 },
    },
  );
  // Empty texts of a poster get a placeholder that points to the picture. A reveal threshold of 0
  // is stored as 25, and " Madiba, ,Radebe " becomes two names without the empty one. The ticket
  // link gains its scheme. The main category follows the first one chosen, so hackathon gives
  // "gaming" although jazz is chosen too. The cover is the image "a", and the next occurrence
  // starts as the first date.
  expect(full).toMatchObject({
    poster_mode: true,
    description: 'See poster for details.',
    address: 'See poster',
    price: 'See poster',
    lat: -26,
    lon: 28,
    secret_act: 'DJ X',
    secret_reveal_threshold: 25,
    event_time: '09:05',
    end_date: '2027-01-10',
    ticket_url: 'https://quicket.co.za/e/1',
    min_age: 18,
    age_restriction: 18,
    audience: { age_min: 18, clans: ['Madiba', 'Radebe'], match_mode: 'any' },
    schedule: [{ time: '22:00', title: 'Set', performer: '', notes: '', day: 1 }],
    category: 'gaming',
    categories: ['hackathon', 'jazz'],
    media_urls: ['a', 'b'],
    cover_url: 'a',
    is_recurring: true,
    recurrence_type: 'weekly',
    recurrence_days: [6],
    next_occurrence: '2027-01-09',
  });
  // Both rows must have the same columns. One that is left out instead of set to null would keep
  // its old value when an event is updated.
  expect(Object.keys(full).filter((column) => !(column in least))).toEqual([]);
  // The id of a slot serves the form only and must not reach the stored schedule.
  expect(full.schedule).not.toMatchObject([{ id: 's1' }]);
  // The link is taken out of the shared text without the comma that follows it.
  expect(row({ ticketUrl: 'Join me! https://qkt.io/a1, or pay more 🎉' }).ticket_url).toBe(
    'https://qkt.io/a1',
  );
});

// The act is on day 3. An event without an end date has one day, so it moves to day 1. With an end
// on 10 January there are two days, so it moves to day 2. Left on day 3, it would belong to no day
// of the event.
test('moves an act to the last day when the event becomes shorter', () => {
  const act = { id: 's1', time: '22:00', title: 'Set', performer: '', notes: '', day: 3 };
  expect(row({ scheduleItems: [act] }).schedule).toMatchObject([{ day: 1 }]);
  expect(row({ scheduleItems: [act], endDate: '2027-01-10' }).schedule).toMatchObject([{ day: 2 }]);
});

// The end date of 1 February is left over from a weekly series and lies before the custom date of
// 20 March. Storing it would end the series before that date.
test('ignores the end date of a weekly series for custom dates', () =>
  expect(
    row({
      isRecurring: true,
      recurrence_type: 'custom',
      customDates: ['2027-03-20'],
      recurrenceEndDate: '2027-02-01',
    }),
  ).toMatchObject({ recurrence_end_date: null }));

// The values after the changes are the main category, the list of categories and the label on the
// card. The main category can be broader than the choice: "party" is stored under "dating" but
// still reads "Party", since the label follows the list. A format that is no category leaves the
// list empty, and its label comes from the main category. With nothing chosen, null is stored and
// the label is empty.
test.each([
  ['a format that is a category', { eventType: 'Party' }, 'dating', ['party'], 'Party'],
  ['a format that is not a category', { eventType: 'Pop-Up' }, 'pop-up', [], 'Pop-up'],
  [
    'a chosen category and a format',
    { selectedCategories: ['memorial'], eventType: 'Party' },
    'dating',
    ['memorial'],
    'Memorial',
  ],
  ['a custom category', { selectedCategories: ['custom_tea'] }, 'custom_tea', ['custom_tea'], 'Tea'],
  ['none', {}, null, [], ''],
])('stores categories so that the feed finds the event: %s', (_, changes, category, categories, label) => {
  const event = row(changes);
  expect([event.category, event.categories]).toEqual([category, categories]);
  expect(getEventCategoryLabel(event as Event)).toBe(label);
});

// A note appears only if the word demands a higher age than the form already sets. "Whiskey" asks
// for 16, so at a minimum age of 18 it changes nothing and no note is shown.
test.each<[string, Partial<PostForm>, string | null]>([
  [
    'crackers',
    { description: 'Christmas crackers for all' },
    '🔞 Shown to adults only, because of "crackers"',
  ],
  ['whiskey', { title: 'Whiskey tasting' }, '🔞 Shown from 16 on, because of "whiskey"'],
  ['whiskey at an 18+ event', { title: 'Whiskey tasting', ageMin: 18 }, null],
  ['nothing', {}, null],
])('explains the age rating caused by %s', (_, changes, text) =>
  expect(contentRatingText(form(changes))).toBe(text),
);

// A city without a venue gives an empty query, since a pin in the middle of a city would look like
// the exact place.
test.each([
  ['a venue', { address: 'Sky Deck', city: 'Durban' }, 'Sky Deck, Durban'],
  ['a city alone', { address: '', city: 'Durban' }, ''],
])('builds the geocoding query for %s', (_, venue, text) => expect(venueQuery(venue)).toBe(text));

/**
 * Runs the actions one after another from the initial state with a valid form, so each case reads
 * as a short history of what the user did.
 */
const after = (start: Partial<PostForm>, ...actions: PostEventAction[]) =>
  actions.reduce(postEventReducer, { ...INITIAL_POST_EVENT_STATE, form: form(start) });
/**
 * A geocoding result for the address in the valid form. It carries the venue it was requested for,
 * so the reducer can tell whether the answer still fits.
 */
const found = { type: 'located', for: 'Sky Deck', fix: { lat: -26, lon: 28 } } as const;

// The order of the actions is the point. A result that arrives before a change of venue or city is
// cleared by it, and one that arrives after it is dropped, because "Sky Deck" no longer matches. A
// pin with locatedFor set to null was placed by hand: neither a result nor a new address may move
// it. Null means no position is left.
test.each<[string, PostEventAction[], number | null]>([
  ['is kept when the title changes', [found, { type: 'change', changes: { title: 'New' } }], -26],
  [
    'is cleared when the venue changes',
    [found, { type: 'change', changes: { address: 'The Cellar' } }],
    null,
  ],
  ['is cleared when the city changes', [found, { type: 'change', changes: { city: 'Durban' } }], null],
  [
    'is ignored if the venue changed meanwhile',
    [{ type: 'change', changes: { address: 'The Cellar' } }, found],
    null,
  ],
  [
    'never replaces a manually placed pin',
    [
      { type: 'change', changes: { lat: -33, lon: 18, locatedFor: null } },
      found,
      { type: 'change', changes: { address: 'The Cellar' } },
    ],
    -33,
  ],
])('a geocoded position %s', (_, actions, lat) => expect(after({}, ...actions).form.lat).toBe(lat));

// The two dates are treated differently. A new start always applies, and an end that would now lie
// before it is cleared. A new end before the start is refused, and the old one stays. Both leave a
// message. An end on the first day is allowed and leaves none.
test.each<[string, Partial<PostForm>, PostEventAction, Partial<PostForm>, string]>([
  [
    'a start after the end clears the end',
    { endDate: '2027-01-10' },
    { type: 'startDate', day: '2027-01-11' },
    { pickedDate: '2027-01-11', endDate: null },
    'Start date cannot be after end date.',
  ],
  [
    'an end before the start is refused',
    { endDate: '2027-01-10' },
    { type: 'endDate', day: '2027-01-08' },
    { endDate: '2027-01-10' },
    'End date cannot be before start date.',
  ],
  ['an end on the same day', {}, { type: 'endDate', day: '2027-01-09' }, { endDate: '2027-01-09' }, ''],
])('validates start and end date: %s', (_, start, action, changes, errorText) => {
  const state = after(start, action);
  expect(state.form).toMatchObject(changes);
  expect(state.errorText).toBe(errorText);
});

/**
 * A slot with all it needs. The cases below spoil one part of it at a time.
 */
const set = { time: '22:00', title: 'DJ Kay', performer: '', notes: '', day: 1 };
// The number is how many slots the schedule then has, and the flag tells whether something
// unfinished must be reported. Input that can't be added must be reported, or it would be lost
// without a word: a blank time, or a title of 61 letters where 60 are allowed. An untouched form
// or a closed one gives neither. A league name that was typed but not created is reported as well.
test.each<[string, Partial<PostForm>, number, boolean]>([
  ['whole', { newSlot: set }, 1, false],
  ['without a time', { newSlot: { ...set, time: ' ' } }, 0, true],
  ['with a title over 60 characters', { newSlot: { ...set, title: 'x'.repeat(61) } }, 0, true],
  ['without any input', {}, 0, false],
  ['with a closed form', { newSlot: set, slotFormOpen: false }, 0, false],
  ['with an unsaved new league', { newLeague: 'Soweto Sundays' }, 0, true],
])('adds the open slot only if complete: %s', (_, changes, slots, isHalf) => {
  // The slot form is open unless a case closes it, as the changes are spread last.
  const typing = form({ slotFormOpen: true, ...changes });
  // The result is laid over the form, so a case that adds nothing shows the form's own schedule.
  expect({ ...typing, ...addOpenSlot(typing) }.scheduleItems).toHaveLength(slots);
  expect(!!unfinishedInputProblem(typing)).toBe(isHalf);
});

// Stored drafts can be damaged, so each value is checked by itself, and one bad value must not
// cost the user the rest.
test('restores a draft, but ignores values of the wrong type', () => {
  const whole = form({
    endDate: '2027-01-10',
    careersText: 'DJ',
    lat: -33,
    lon: 18,
    mediaItems: [picture],
    extraTiers: [tier('Table', '900')],
    newSlot: { time: '22:00', title: '', performer: '', notes: '', day: 1 },
  });
  // The round trip through JSON matches what storage does, so a value that JSON can't hold would
  // show up here.
  const stored = JSON.parse(JSON.stringify(toPostDraft(whole)));
  // The draft keeps the date as the instant at which the day begins, not as the plain day used in
  // the form. Restoring has to turn it back.
  expect(stored.pickedDate).toBe(instantAt('2027-01-09')!.toISOString());
  // Restored values are laid over an empty form, so a field that the draft leaves out still has a
  // value.
  expect({ ...EMPTY_FORM, ...restoreDraft(stored) }).toEqual(whole);
  // A day that is no date, an age given as text and tags that are no list are dropped. The list of
  // media is kept, but without the entry that has no content.
  expect(
    restoreDraft({
      title: 'Kept',
      pickedDate: 'soon',
      ageMin: '18',
      eventTags: 'loud',
      mediaItems: [{}, picture],
    }),
  ).toEqual({ title: 'Kept', mediaItems: [picture] });
  // A draft of an untouched form restores as null, so there is nothing to offer the user.
  expect(restoreDraft(JSON.parse(JSON.stringify(toPostDraft(EMPTY_FORM))))).toBeNull();
});

// The link to a competition stands in for a missing category and gives "sport", with or without a
// format. A category chosen by the user goes first, so jazz gives "music" even for a league match.
// With neither, the result is an empty text.
test.each<[Partial<PostForm>, string]>([
  [{ competitionId: 'c1' }, 'sport'],
  [{ competitionId: 'c1', eventType: 'Competition' }, 'sport'],
  [{ competitionId: 'c1', selectedCategories: ['jazz'] }, 'music'],
  [{}, ''],
])('a league match without a category has teams and a table: %j', (changes, category) =>
  expect(mainCategory(form(changes))).toBe(category),
);

// Covers search, selection and custom keys together. The search ignores case, and a group without
// a match gives an empty list.
test('filters, selects and creates categories up to the limit', () => {
  const labels = (search: string, group: string) => filterCategories(search, group).map(({ label }) => label);
  expect(labels('JAZZ', 'All')).toEqual(['Jazz', 'Jazz Bar']);
  expect(labels('jazz', 'Sport')).toEqual([]);
  const full = ['a', 'b', 'c'];
  // A full selection refuses a fourth key but still lets go of one it has, so the user can swap
  // categories at the limit.
  expect(toggleCategoryKey(full, 'd', 3)).toEqual(full);
  expect(toggleCategoryKey(full, 'b', 3)).toEqual(['a', 'c']);
  // The outer spaces are trimmed and the two inner ones become a single underscore. Without a
  // maximum given, the number of keys has no limit.
  expect(addCategoryKey(['a'], categoryKeyOf(' Rooftop  Yoga '))).toEqual(['a', 'custom_rooftop_yoga']);
});

// Typed names may have stray spaces, capitals or a gap that the key lacks, and some are other
// words for the same thing, such as "shisa nyama" for "braai". Only the first match is compared,
// so further matches may follow it.
test('finds categories by typed names', () => {
  for (const [typed, key] of [
    ['amapiano ', 'amapiano'],
    ['hip hop', 'hiphop'],
    ['stand up', 'standup'],
    ['shisa nyama', 'braai'],
    ['Church', 'christianity'],
  ])
    expect([typed, filterCategories(typed, 'All')[0]?.key]).toEqual([typed, key]);
});

// "Soccer" and "Football" must lead to the same key. A custom category named soccer would have no
// teams or table.
test('finds the soccer category with teams and a table', () => {
  expect(filterCategories('Soccer', 'All').map(({ key }) => key)).toEqual(['football']);
  expect([' Soccer ', 'Football', 'ice hockey', 'Hip Hop'].map(categoryKeyOf)).toEqual([
    'football',
    'football',
    'icehockey',
    'hiphop',
  ]);
  // The key is "football", but the stored main category is the broader "sport".
  expect(row({ selectedCategories: [categoryKeyOf('Soccer')] }).category).toBe('sport');
});

/**
 * One line for each kind of detail. It has both free entry and two prices, so the prices must
 * become tiers. The line breaks are part of the text, and they separate the acts.
 */
const CAPTION = `VINYL & WINE
Sat 9 Jan 2027, 18:00 till 23:00
Free entry
18:30 Kabelo
20:00 Zee (live)
General R150, door R200`;
test('fills empty fields and reports replaced values', () => {
  // Every value here is in conflict with the caption or left over from an earlier entry, to show
  // which ones are kept, replaced or cleared.
  const start = {
    title: 'My own title',
    pickedDate: '2027-03-12',
    endDate: '2027-01-02',
    timeSet: true,
    entryPrice: '100',
    posterMode: true,
  };
  const fill = fillFromText(form(start), CAPTION);
  // The title is missing from the list, since the typed one is kept. Only fields that had a value
  // count as replaced: the end time is new, so it appears in the first list alone.
  expect(fill.fillNotice).toBe(
    'Filled 7: date, time, end time, free entry, category, 2 ticket tiers, 2-act lineup — please double-check as you go. ' +
      'Replaced what you had: date, time, free entry.',
  );
  // Passes the whole result to the reducer, as the form and the marks on filled fields both come
  // from it.
  const filled = after(start, { type: 'fill', ...fill });
  // The old end date is cleared, since the caption names a single day. Free entry sets the price
  // to 0, and poster mode is switched off because the details are now in the form. "Zee (live)" is
  // split into a performer and a note.
  expect(filled.form).toMatchObject({
    title: 'My own title',
    pickedDate: '2027-01-09',
    endDate: null,
    pickedHour: 18,
    endHour: 23,
    entryPrice: '0',
    posterMode: false,
    scheduleItems: [
      { time: '18:30', title: 'Kabelo' },
      { performer: 'Zee', notes: 'live' },
    ],
  });
  // Fields filled from the text are marked until the user edits them. Typing a new price removes
  // the mark, as the value is then the user's own.
  expect(filled.filled).toContain('entryPrice');
  expect(postEventReducer(filled, { type: 'change', changes: { entryPrice: '50' } }).filled).not.toContain(
    'entryPrice',
  );
});
// The keys general, vip and vvip come from the form's own price fields, the others from tier
// names. Where the price changes at some time, the later one is the general price: "R80 before
// 4pm, R120 after" gives 120 and a tier "Before 4pm" for 80. Of three prices without names, the
// lowest and the highest are kept. Amounts that buy no entry, such as parking, raffles, prizes or
// a sum to raise, are left out. In the last case the typed 90 stays, so the 180 from the text
// becomes a tier called "General".
test.each<[string, Partial<PostForm>, object]>([
  ['Early Bird R120 | General R180', {}, { general: '180', 'Early Bird': '120' }],
  ['Early Bird R120 | Phase 2 R150', {}, { 'Early Bird': '120', 'Phase 2': '150' }],
  ['Entry R80, early bird R50', {}, { general: '80', 'Early Bird': '50' }],
  ['R150 (early bird R100), VIP R300', {}, { general: '150', vip: '300', 'Early Bird': '100' }],
  ['Early bird R100, three-course dinner R250', {}, { 'Early Bird': '100', 'Three-course Dinner': '250' }],
  ['R100 entry\nTable R5000', {}, { general: '100', Table: '5000' }],
  ['R80 before 4pm, R120 after', {}, { general: '120', 'Before 4pm': '80' }],
  ['Before 22:00 R50 after R100 | VIP R300', {}, { general: '100', vip: '300', 'Before 22:00': '50' }],
  ['Entry R80 before 21h00 R120 thereafter', {}, { general: '120', 'Before 21h00': '80' }],
  ['R60 before midnight R100 after', {}, { general: '100', 'Before midnight': '60' }],
  [
    'R80 till 6pm, R120 till 10pm, R150 after',
    {},
    { general: '150', 'Before 6pm': '80', 'Before 10pm': '120' },
  ],
  ['R80 until 15 Dec then R120', {}, { general: '120', 'Before 15 Dec': '80' }],
  ['R80 before 4pm, R120 at the door', {}, { 'Before 4pm': '80', Door: '120' }],
  ['R100 at the door (R60 before 6pm)', {}, { 'Before 6pm': '60', Door: '100' }],
  ['Entry R100 (R60 before 9pm)', {}, { general: '100', 'Before 9pm': '60' }],
  ['Entry R100, R60 before 9pm', {}, { general: '100', 'Before 9pm': '60' }],
  ['Table R5000, entry R100 till 2am', {}, { general: '100', Table: '5000' }],
  ['Early Bird (R100 until 15 Dec), General R150', {}, { general: '150', 'Early Bird': '100' }],
  ['Free entry before 10pm, R100 after', {}, { general: '100' }],
  ['No entrance fee before 5pm, R50 after', {}, { general: '50' }],
  ['FREE ENTRY for the first 1000 people, R50 thereafter', {}, { general: '50' }],
  ['VIP R300 VVIP R500', {}, { vip: '300', vvip: '500' }],
  ['Men R100, Ladies R50', {}, { Men: '100', Ladies: '50' }],
  ['GENTS R200 | LADIES R100 B4 10PM', {}, { GENTS: '200', 'LADIES B4 10pm': '100' }],
  ['FREE ENTRY for ladies till 10pm\nGents R100', {}, { general: '100' }],
  ['Volwassenes R60, kinders R20, o/6 gratis', {}, { general: '60', Kinders: '20' }],
  ['Lunch R185 per adult R95 kids under 10', {}, { general: '185', 'Kids Under 10': '95' }],
  ['R50 | R80 after 9pm', {}, { general: '80', 'Before 9pm': '50' }],
  ['First 50 guests R80, thereafter R120', {}, { general: '120', 'First 50 Guests': '80' }],
  ['Entrance free before 21:00 then R50 at the door', {}, { general: '50', Door: '50' }],
  ['R250 / R180 / R100', {}, { From: '100', 'Up to': '250' }],
  ['R100 pp or R180 for two', {}, { general: '100', 'For Two': '180' }],
  ['GA R350 | VIP R900', {}, { general: '350', vip: '900' }],
  ['Members R50 / Non members R80', {}, { general: '80', Members: '50' }],
  ['Zone A: R495, Zone B: R395, parking R50', {}, { 'Zone A': '495', 'Zone B': '395' }],
  ['Table of ten R8 000, platinum table R15 000', {}, { 'Table Of Ten': '8000', 'Platinum Table': '15000' }],
  ['Early bird R100, normal R150', {}, { general: '150', 'Early Bird': '100' }],
  ['R350 with dinner, R150 music only', {}, { 'With Dinner': '350', 'Music Only': '150' }],
  ['Tickets R80 at the door or R60 presold', {}, { Door: '80', Presold: '60' }],
  ['Entry R100 till 2am, table R5000', {}, { general: '100', Table: '5000' }],
  ['R300 per team, spectators R20', {}, { Team: '300', Spectators: '20' }],
  ['Help us raise R50 000. Donation R50', {}, { general: '50' }],
  ['R100 till 2am\nEntry R100', {}, { general: '100' }],
  ['Contest with R5000 in prizes, entry R50', {}, { general: '50' }],
  ['R5 raffle, R50 entry', {}, { general: '50' }],
  ['Entrance fee: 150', {}, { general: '150' }],
  ['Entry 100 rand, ladies 50 rand', {}, { general: '100', Ladies: '50' }],
  ['R100 till 2am, VIP R300, students R50', {}, { general: '100', vip: '300', Students: '50' }],
  [
    'Early Bird R120 | General R180',
    { entryPrice: '90' },
    { general: '90', 'Early Bird': '120', General: '180' },
  ],
])('merges prices from %j with %j', (text, typed, prices) => {
  const start = form(typed);
  const { changes } = fillFromText(start, text);
  // Compares the prices as they would be stored, so reading the text and building the columns are
  // tested together.
  expect(JSON.parse(toPriceColumns({ ...start, ...changes }).price)).toEqual(prices);
});
// "Tonight" depends on the day of reading, so it is weaker than a date the user picked. A full
// date in a caption does replace one, as the test above shows.
test('"tonight" sets the date only if none is selected', () => {
  // Spreads the changes over the same form, so the picked date shows through if the text sets
  // none.
  const dayIn = (pickedDate: string | null) => {
    const { changes } = fillFromText(form({ pickedDate }), 'Soccer tonight 7pm');
    return { ...form({ pickedDate }), ...changes }.pickedDate;
  };
  expect([dayIn(null), dayIn('2027-01-09')]).toEqual([localDay(), '2027-01-09']);
});
// The values are the main category, the chosen keys in order, and the kind or sport that the app
// then derives. One clear sport gives its own key and "sport". Two sports in one text give only
// "sport", with "other" as the sport. An emoji helps only if no sport is named, so netball wins
// over a football. A match on a big screen next to a DJ is a night out, so nightlife leads, while
// a tournament with a DJ remains sport.
test.each<[string, string, string[], object]>([
  ['Xmas Cup, 5-a-side football tournament', 'sport', ['football', 'sport'], { sport: 'soccer' }],
  ['Sunday league: Zola FC vs Orlando FC', 'sport', ['football', 'sport'], { sport: 'soccer' }],
  ['⚽⚽ KASI CUP ⚽⚽ Comets vs Kites', 'sport', ['football', 'sport'], { sport: 'soccer' }],
  ['Netball league, ⚽ for the kids', 'sport', ['netball', 'sport'], { sport: 'netball' }],
  ['Ladies 6-a-side hockey league', 'sport', ['fieldhockey', 'sport'], { sport: 'hockey' }],
  ['Hackathon at the hub', 'gaming', ['hackathon', 'tech'], { kind: 'hackathon' }],
  ['Sports day: netball and soccer league', 'sport', ['sport'], { sport: 'other' }],
  [
    'Mayoral soccer tournament, DJ between the games',
    'sport',
    ['football', 'sport', 'nightlife'],
    { sport: 'soccer' },
  ],
  ['Kasi Cup: 16 teams, food stalls and a DJ', 'sport', ['sport', 'nightlife', 'food'], { sport: 'other' }],
  ['School sports day with a DJ', 'sport', ['sport', 'nightlife'], { sport: 'other' }],
  ['⚽ ORLANDO SIX ⚽ 6 teams, 1 trophy', 'sport', ['football', 'sport'], { sport: 'soccer' }],
  ['DJs all night, football on the big screen', 'nightlife', ['nightlife', 'sport'], { kind: 'nightlife' }],
  [
    'Soccer cup final at our watch party, DJ after',
    'nightlife',
    ['nightlife', 'sport'],
    { kind: 'nightlife' },
  ],
  ['Shisanyama Sunday, soccer on the big screen', 'food', ['food', 'sport'], { kind: 'food' }],
  ['Rugby final on the big screen, braai and beer', 'sport', ['rugby', 'sport', 'food'], { sport: 'rugby' }],
  ['DJ, braai, soccer on the big screen', 'nightlife', ['nightlife', 'sport', 'food'], { kind: 'nightlife' }],
  ['Sunday league: braai and pap for all', 'sport', ['sport', 'food'], { sport: 'other' }],
  ['Soccer cup final live from 19:00, DJ after', 'nightlife', ['nightlife', 'sport'], { kind: 'nightlife' }],
])('detects category and features of %j', (text, category, categories, run) => {
  const filled = { ...form(), ...fillFromText(form(), text).changes };
  const event = { category: mainCategory(filled), categories: filled.selectedCategories };
  // The order of the categories counts here, since the main category depends on it.
  expect(event).toEqual({ category, categories });
  // With sport_type set to null, the sport has to come from the categories alone. Each case names
  // only the kind or the sport, so a partial match is enough.
  expect({ kind: eventKindOf(event), sport: sportOf({ ...event, sport_type: null }) }).toMatchObject(run);
});
// The first text has nothing to fill, and the notice says so instead of reporting 0 fields. In the
// second, the category and the entry price are already set and stay as they are. R100 appears
// twice but counts as one tier, and "at 8" after a price is not reported as a time.
test.each([
  ['Doors at the back', "Read the text but couldn't pull clear details — please fill them in."],
  ['Jazz Night\nR100 at 8\nDoor R100', 'Filled 1: 1 ticket tier — please double-check as you go.'],
])('reports the fields filled from %j', (text, notice) =>
  expect(fillFromText(form({ selectedCategories: ['jazz'], entryPrice: '90' }), text).fillNotice).toBe(
    notice,
  ),
);
