/*
 * Tests the logic behind editing a posted event without rendering any screen. Most tests build a
 * stored event, turn it into a form with `toEditForm`, spread some edits over it, and check which
 * columns would be written or which field is reported as invalid. Tests about a second device add
 * a newer copy of the event and expect the edits made here to be combined with it. The tier
 * helpers and the question about past events are tested directly. The prompt store is the one
 * piece of state shared between cases, so questions must be answered before a case ends.
 */
import { normalizeEvent } from '../../data/events/normalizeEvent';
import type { Event, RsvpTier } from '../../data/records';
import { hasLaterOccurrences } from '../../eventkit/deleteEvent';
import { promptStore } from '../../ui/overlay/prompts';
import { changeStartTime } from '../eventTimes';
import { EMPTY_SLOT } from '../postForm';
import { confirmReschedule } from './affectedDates';
import {
  changedColumns,
  changeVenue,
  type EditForm,
  mergeLatestEvent,
  positionForVenue,
  toEditForm,
} from './editForm';
import { findEditProblem } from './editProblem';
import { eventEndText } from './shiftEventDates';
import { syncTierPrices } from './syncTierPrices';
import { applyTierForm, createTier, removeTier, reopenTier, tierProblem, toTierForm } from './tierForm';

/**
 * Builds an event from defaults that a row can override. 5 March 2027 is a Friday, and the
 * expected dates and weekdays below count from it. Passing through `normalizeEvent` lets rows use
 * stored forms, such as prices as JSON text.
 */
const event = (row: object = {}) =>
  normalizeEvent({
    title: 'Piano on the Roof',
    description: 'Four decks, one sunset.',
    address: 'Sky Deck, Braamfontein',
    city: 'Johannesburg',
    lat: -26.1,
    lon: 28.1,
    event_date: '2027-03-05',
    event_time: '18:30',
    price: 'FREE',
    ...row,
  }) as Event;
const photo = (url: string) => ({ url, type: 'image' as const });

// Only the listed fields are compared. Placeholders such as "See poster" and a capacity of 0 must
// come out as empty inputs, while unreadable price JSON is kept as text so that it isn't lost.
// Without a time the picker rests on 20:00, and `timeSet` tells that nobody chose it.
test.each<[string, object, Partial<EditForm>]>([
  ['prices as an object', { price: '{"general":200,"vip":"500"}' }, { entryPrice: '200', vipPrice: '500' }],
  ['free', { price: 'FREE' }, { entryPrice: '', vipPrice: '', otherPackages: '' }],
  [
    'details on the poster',
    { price: 'See poster', address: 'See poster', description: 'See poster for details.' },
    { entryPrice: '', address: '', description: '' },
  ],
  ['a single price', { price: '150' }, { entryPrice: '150' }],
  ['invalid price JSON', { price: '{oops' }, { entryPrice: '{oops' }],
  ['no time', { event_time: null }, { timeSet: false, pickedHour: 20, pickedMinute: 0 }],
  ['a time', {}, { timeSet: true, pickedHour: 18, pickedMinute: 30 }],
  ['a capacity of 0', { capacity: 0 }, { capacity: '' }],
  ['an address but no venue name', {}, { address: 'Sky Deck, Braamfontein' }],
  ['a venue name', { venue_name: 'Sky Deck' }, { address: 'Sky Deck' }],
])('fills the edit form from an event with %s', (_, row, expected) =>
  expect(toEditForm(event(row))).toMatchObject(expected),
);

// The end date is inclusive. A weekly event on Friday 5 March comes next on the 12th, so ending on
// the 12th leaves one date and ending on the 11th leaves none. With days 0 and 5, Sunday and
// Friday, the next date is already the 7th.
test.each([
  ['every week', {}, true],
  ['until the following week', { recurrence_end_date: '2027-03-12' }, true],
  ['for the last time', { recurrence_end_date: '2027-03-11' }, false],
  [
    'on Fridays and Sundays, with one left',
    { recurrence_end_date: '2027-03-07', recurrence_days: [0, 5] },
    true,
  ],
  [
    'on Fridays and Sundays, with none left',
    { recurrence_end_date: '2027-03-06', recurrence_days: [0, 5] },
    false,
  ],
])('detects whether an event repeating %s has future dates', (_, schedule, expected) =>
  expect(hasLaterOccurrences(event({ is_recurring: true, recurrence_type: 'weekly', ...schedule }))).toBe(
    expected,
  ),
);

/**
 * Runs from Friday to Sunday, three days counting both ends, so a changed start has an end date to
 * carry along.
 */
const many = { end_date: '2027-03-07', is_recurring: true };
const phases = { price: '{"general":"150","Phase 2":"90"}' };

// The expected pair is the list price as text, then the tier price as a number. Both start at 80
// and are matched by name regardless of case, so changing one to 100 changes the other. If both
// are edited, each keeps its own value. Prices that differed beforehand, 80 and 95, are not
// linked, and removing the list price leaves the tier at 80.
test.each<[string, object, Partial<EditForm>, (string | number)[]]>([
  ['the tier price', { tier: 100 }, {}, ['100', 100]],
  ['the list price', {}, { extraTiers: [{ name: 'early bird', price: '90' }] }, ['90', 90]],
  ['both', { tier: 100 }, { extraTiers: [{ name: 'early bird', price: '90' }] }, ['90', 100]],
  ['the list by removing the price', {}, { extraTiers: [] }, ['', 80]],
  ['nothing', {}, {}, ['80', 80]],
  ['a tier with a different price', { was: 95, tier: 100 }, {}, ['80', 100]],
])('syncs equal prices of list and tier after changing %s', (_, prices, changes, expected) => {
  // A row without `tier` leaves the tier price as it was, and `was` is 80 unless the row needs
  // prices that start out different.
  const { was = 80, tier = was } = prices as { was?: number; tier?: number };
  const early = { id: 'e', name: 'Early Bird' };
  const before = toEditForm(event({ price: '{"early bird":"80"}', rsvp_tiers: [{ ...early, price: was }] }));
  const now = syncTierPrices(before, { ...before, tiers: [{ ...early, price: tier }], ...changes });
  // An empty string here means that the list price was removed.
  expect([now.extraTiers[0]?.price ?? '', now.tiers[0].price]).toEqual(expected);
});

// Both tiers share their name and price with the list entry. Matching by name alone would carry
// the 100 for Saturday over to Sunday, which nobody edited.
test('keeps the price of an unchanged tier with the same name', () => {
  const days = ['sat', 'sun'].map((id) => ({ id, name: 'Day ticket', price: 80 }));
  const before = toEditForm(event({ price: '{"day ticket":"80"}', rsvp_tiers: days }));
  const now = syncTierPrices(before, { ...before, tiers: [{ ...days[0], price: 100 }, days[1]] });
  expect(now.tiers.map(({ price }) => price)).toEqual([100, 80]);
});

// The city follows the address only if the address names another city as such. A suburb or "George
// Street" is not enough. A city that differs from the stored one was typed by hand and must
// survive.
test.each([
  ['in another city', 'Johannesburg', 'The Yard, Hatfield, Pretoria', 'Pretoria'],
  ['in a suburb of the same city', 'Johannesburg', 'The Yard, Sandton', 'Johannesburg'],
  ['in a street named like a city', 'Johannesburg', 'The Yard, 4 George Street', 'Johannesburg'],
  ['with the city in its address', 'Johannesburg', 'The Yard, Soweto, Johannesburg', 'Johannesburg'],
  ['with a manually entered city', 'Tshwane', 'The Yard, Hatfield, Pretoria', 'Tshwane'],
])('updates the city for a venue %s', (_, before, address, city) => {
  // The stored event is in Johannesburg in each row, so "Tshwane" in the form counts as a manual
  // entry.
  const form = { ...toEditForm(event()), city: before };
  const moved = changeVenue(event(), form, address);
  expect(moved).toEqual({ address, city });
  // Restoring the old address must restore the city.
  expect(changeVenue(event(), moved, form.address).city).toBe(before);
});

// Each row holds a name, the stored columns, the edits and the columns expected to be written. A
// moved start keeps the length: from 5–7 March to 31 March gives an end on 2 April. Moving 18:30
// to 21:00 shifts a 23:00 end to 01:30, but not for an event of several days. An end time that
// crosses midnight moves the end date instead, so 23:00 on the 7th becomes 02:00 on the 8th, while
// 17:00 to 21:00 leaves it alone.
test.each<[string, object, Partial<EditForm>, object]>([
  ['nothing', { price: 'R150', venue_name: null }, {}, {}],
  ['a title', {}, { title: ' Piano ' }, { title: 'Piano' }],
  [
    'removed venue and description with a poster',
    { poster_mode: true, venue_name: 'Sky Deck', description: 'Jazz' },
    { address: '', description: '' },
    {
      venue_name: null,
      address: 'See poster',
      description: 'See poster for details.',
      lat: expect.anything(),
      lon: expect.anything(),
    },
  ],
  [
    'description with adult content',
    {},
    { description: 'cocaine' },
    { description: 'cocaine', min_age: 18, auto_flagged: true },
  ],
  ['new age limit', { age_restriction: null }, { ageMin: 18 }, { age_restriction: 18, min_age: 18 }],
  ['removed age limit', { age_min: 18 }, { ageMin: 0 }, { age_restriction: null }],
  [
    'new venue without coordinates',
    {},
    positionForVenue(event(), { address: 'The Glasshouse', city: 'Johannesburg' }),
    { venue_name: 'The Glasshouse', address: 'The Glasshouse', lat: null, lon: null },
  ],
  [
    'same venue entered again',
    {},
    positionForVenue(event(), { address: 'Sky Deck, Braamfontein', city: 'Johannesburg' }),
    {},
  ],
  [
    'start date of a three-day event',
    many,
    { pickedDate: '2027-03-31' },
    { event_date: '2027-03-31', end_date: '2027-04-02', next_occurrence: '2027-03-31' },
  ],
  ['removed date', {}, { pickedDate: null }, { event_date: null, end_date: null }],
  [
    'new date for an undated festival',
    { event_date: null, more_days: 2 },
    { pickedDate: '2027-03-31' },
    { event_date: '2027-03-31', end_date: '2027-04-02' },
  ],
  ['removed time', {}, { timeSet: false }, { event_time: null }],
  [
    'only the city',
    { venue_name: 'Sky Deck' },
    positionForVenue(event({ venue_name: 'Sky Deck' }), { address: 'Sky Deck', city: 'Durban' }),
    { city: 'Durban', lat: null, lon: null },
  ],
  [
    'start time that also moves the end',
    { end_time: '23:00:00' },
    changeStartTime(toEditForm(event({ end_time: '23:00:00' })), 21, 0, 1),
    { event_time: '21:00', end_time: '01:30' },
  ],
  [
    'start time of a multi-day event',
    { end_time: '23:00:00' },
    changeStartTime(toEditForm(event({ end_time: '23:00:00' })), 21, 0, 3),
    { event_time: '21:00' },
  ],
  [
    'multi-day event now ending after midnight',
    { ...many, end_time: '23:00' },
    { endHour: 2, endMinute: 0 },
    { end_time: '02:00', end_date: '2027-03-08' },
  ],
  [
    'multi-day event now ending before midnight',
    { ...many, end_time: '02:00' },
    { endHour: 22, endMinute: 0, pickedDate: '2027-03-06' },
    { event_date: '2027-03-06', next_occurrence: '2027-03-06', end_time: '22:00', end_date: '2027-03-07' },
  ],
  [
    'start moved past midnight, with end date',
    { event_time: '21:00', end_date: '2027-03-06', end_time: '04:00' },
    { pickedDate: '2027-03-06', pickedHour: 0, pickedMinute: 30 },
    { event_date: '2027-03-06', event_time: '00:30', end_time: '04:00', end_date: '2027-03-06' },
  ],
  [
    '24-hour event starting an hour earlier',
    { event_time: '12:00', end_date: '2027-03-06', end_time: '11:30' },
    { pickedHour: 11 },
    { event_time: '11:00' },
  ],
  [
    'later end time of a multi-day event',
    { ...many, end_time: '17:00' },
    { endHour: 21, endMinute: 0 },
    { end_time: '21:00' },
  ],
  [
    'added VVIP price',
    phases,
    { vvipPrice: '1,600' },
    { price: '{"general":"150","vvip":"1600","Phase 2":"90"}', price_min: 90, price_max: 1600 },
  ],
  [
    'changed, removed and added named prices',
    { price: '{"general":"150","Phase 2":"90","Early Bird":"50"}' },
    {
      extraTiers: [
        { name: 'Phase 2', price: '100' },
        { name: 'Table', price: 'R 2 000' },
      ],
    },
    { price: '{"general":"150","Phase 2":"100","Table":"2000"}', price_min: 100, price_max: 2000 },
  ],
  [
    'packages without a price',
    {},
    { otherPackages: '2 tables' },
    { price: '{"other":"2 tables"}', price_min: null, price_max: null },
  ],
  [
    'removed price',
    { price: '150' },
    { entryPrice: '' },
    { price: 'FREE', price_min: null, price_max: null },
  ],
  [
    'new venue, also in the description',
    { address: 'Sky Deck', description: 'Sky Deck nights. Venue: Sky Deck' },
    positionForVenue(event({ address: 'Sky Deck' }), { address: 'The $& Yard', city: 'Johannesburg' }),
    {
      venue_name: 'The $& Yard',
      address: 'The $& Yard',
      lat: null,
      lon: null,
      description: 'Sky Deck nights. Venue: The $& Yard',
    },
  ],
  [
    'removed and rescheduled acts',
    {
      schedule: [
        { time: '19:00', title: 'Zoe' },
        { time: '20:00', title: 'Ayanda' },
        { time: '21:00', title: 'Kabza' },
        { time: '00:30', title: 'Thabo' },
        { time: '10:00', title: 'Yoga', day: 2 },
      ],
    },
    {
      scheduleItems: [
        { ...EMPTY_SLOT, id: '3', time: '00:30', title: 'Thabo' },
        { ...EMPTY_SLOT, id: '4', time: '10:00', title: 'Yoga', day: 2 },
        { ...EMPTY_SLOT, id: '0', time: '19:00', title: 'Zoe' },
        { ...EMPTY_SLOT, id: '2', time: '21:00', title: 'Kabza' },
        { ...EMPTY_SLOT, id: 'new', time: '20:30', title: 'Sbu' },
      ],
    },
    {
      schedule: [
        { ...EMPTY_SLOT, time: '19:00', title: 'Zoe' },
        { ...EMPTY_SLOT, time: '20:30', title: 'Sbu' },
        { ...EMPTY_SLOT, time: '21:00', title: 'Kabza' },
        { ...EMPTY_SLOT, time: '00:30', title: 'Thabo' },
        { ...EMPTY_SLOT, time: '10:00', title: 'Yoga', day: 2 },
      ],
    },
  ],
  ['removed tiers', { rsvp_tiers: [{ id: 'vip', name: 'VIP' }] }, { tiers: [] }, { rsvp_tiers: null }],
])('saves only changed columns and the age: %s', (_, row, changes, written) => {
  // The edits must be compared with the same event that filled the form, or untouched fields would
  // count as changes. In the schedule row, ids are positions in the stored list. Acts are sorted
  // by the night and not by the clock, so 00:30 follows 21:00, and day 2 comes last.
  const stands = event(row);
  // The comparison is exact, so an unexpected extra column fails the row. `min_age` is part of
  // each result, and rows that expect 18 override the 13. The venue "The $& Yard" checks that the
  // name is inserted literally, as `$&` in a replacement string would otherwise repeat the matched
  // text.
  expect(changedColumns(stands, { ...toEditForm(stands), ...changes }, null)).toEqual({
    min_age: 13,
    ...written,
  });
});

// An end at 02:00 on Sunday belongs to Saturday's night. Changing it to 23:00 therefore moves the
// end back to Saturday the 6th. Moving the start by seven days, to the 12th, moves the end from
// the 7th to the 14th.
test.each<[Partial<EditForm>, string]>([
  [{}, 'Ends Sunday, 7 March at 02:00.'],
  [{ endHour: 23 }, 'Ends Saturday, 6 March at 23:00.'],
  [{ pickedDate: '2027-03-12' }, 'Ends Sunday, 14 March at 02:00.'],
])('shows the end date of a multi-day event after %j', (changes, text) => {
  const stands = event({ end_date: '2027-03-07', end_time: '02:00' });
  expect(eventEndText(stands, { ...toEditForm(stands), ...changes })).toBe(text);
});

// All prices share one column, so writing it replaces every price. Editing only VIP must therefore
// save 500 together with the 200 and 950 from the other device, not the 180 and 900 this form was
// filled with.
test('keeps a price changed on another device unless edited here', () => {
  const before = event({ price: '{"general":"180","vip":"450","Table":"900"}' });
  const now = event({ price: '{"general":"200","vip":"470","Table":"950"}' });
  const priced = (changes: Partial<EditForm>) =>
    changedColumns(before, mergeLatestEvent(now, before, { ...toEditForm(before), ...changes }), null).price;
  expect(priced({ vipPrice: '500' })).toBe('{"general":"200","vip":"500","Table":"950"}');
  // Undefined means that the column is not written, which leaves the other device's prices in
  // place.
  expect(priced({ title: 'New' })).toBeUndefined();
});

// The fourth argument is the latest stored event. A new venue is replaced within its newer
// description, so "Bring a coat!" survives. A title change doesn't write the description, and text
// typed here wins over both.
test('updates the venue in a description rewritten on another device', () => {
  const before = event({ address: 'Sky Deck', description: 'Venue: Sky Deck' });
  const now = event({ address: 'Sky Deck', description: 'Bring a coat! Venue: Sky Deck' });
  const saved = (changes: Partial<EditForm>) =>
    changedColumns(before, { ...toEditForm(before), ...changes }, null, now).description;
  expect([saved({ address: 'The Yard' }), saved({ title: 'New' }), saved({ description: 'Mine' })]).toEqual([
    'Bring a coat! Venue: The Yard',
    undefined,
    'Mine',
  ]);
});

// The age is written with every save, so it has to be worked out from the description that will be
// stored. Editing a price keeps the other device's text and its 18, while replacing that text
// brings the age back to 13.
test('keeps an adults-only rating set on another device', () => {
  const before = event({ description: 'A night out' });
  const now = event({ description: 'cocaine' });
  const age = (changes: Partial<EditForm>) =>
    changedColumns(before, { ...toEditForm(before), ...changes }, null, now).min_age;
  expect([age({ entryPrice: '200' }), age({ description: 'Tea and cake' })]).toEqual([18, 13]);
});

test('keeps tier changes from another device unless edited here', () => {
  const [vip, table, booth, lounge, den]: RsvpTier[] = ['vip', 'table', 'booth', 'lounge', 'den'].map(
    (id) => ({
      id,
      name: id,
      price: 100,
      capacity: 4,
    }),
  );
  // Starting point of both devices. The other one then closes table, removes den and adds booth.
  const before = event({ rsvp_tiers: [vip, table, den] });
  const closed = { ...table, sold_out: true };
  const now = event({ rsvp_tiers: [vip, closed, booth] });
  const saved = (tiers: RsvpTier[]) =>
    changedColumns(before, mergeLatestEvent(now, before, { ...toEditForm(before), tiers }), null).rsvp_tiers;
  const dearer = { ...vip, price: 200 };
  // Here vip got dearer and lounge was added. Both edits are kept, table comes back closed, den
  // stays removed because it wasn't edited here, and booth goes to the end.
  expect(saved([dearer, table, den, lounge])).toEqual([dearer, closed, lounge, booth]);
  // Removing vip here holds although the other device still has it.
  expect(saved([table, den])).toEqual([closed, booth]);
  // Without a tier edit here the column is not written, so the other device's list stands.
  expect(saved([vip, table, den])).toBeUndefined();
});

// The other device moved each act by an hour, which puts Zoe at the old time of Kabza. Acts can't
// be told apart by time alone, or removing Zoe here could drop or reset the wrong one.
test('removing an act keeps set times moved on another device', () => {
  const at = (time: string, title: string) => ({ ...EMPTY_SLOT, time, title });
  const before = event({ schedule: [at('19:00', 'Zoe'), at('20:00', 'Kabza')] });
  const now = event({ schedule: [at('20:00', 'Zoe'), at('21:00', 'Kabza')] });
  const form = toEditForm(before);
  const saved = (changes: Partial<EditForm>) =>
    changedColumns(before, mergeLatestEvent(now, before, { ...form, ...changes }), null).schedule;
  // The form still shows Kabza at 20:00, yet 21:00 must be saved because that time was not edited
  // here.
  const scheduleItems = [form.scheduleItems[1], { ...at('23:00', 'Sbu'), id: 'new' }];
  expect(saved({ scheduleItems })).toEqual([at('21:00', 'Kabza'), at('23:00', 'Sbu')]);
  expect(saved({ title: 'New' })).toBeUndefined();
});

// The cover is also the first photo in the media list. The new one takes its position there, the
// video and the other photo keep theirs, and `media_urls` has to list the same files in the same
// order.
test('a new cover replaces the old one and keeps other media', () => {
  const video = { url: 'b.mp4', type: 'video' };
  const stands = event({ media: [photo('a'), video, photo('c')], cover_url: 'a' });
  expect(changedColumns(stands, toEditForm(stands), 'new')).toEqual({
    min_age: 13,
    cover_url: 'new',
    media: [photo('new'), video, photo('c')],
    media_urls: ['new', 'b.mp4', 'c'],
  });
});

// Undefined means that nothing is reported. Old values that would fail today, such as "at the
// door" as a price, must not block a save that leaves them alone. An empty capacity removes the
// limit, but a typed 0 is an error.
test.each<[string, object, Partial<EditForm>, string | undefined]>([
  ['a blank title', {}, { title: '  ' }, 'title'],
  ['a price that is not a number', {}, { entryPrice: 'abc' }, 'price'],
  ['a negative price', {}, { vipPrice: '-5' }, 'price'],
  ['a price with currency symbol', {}, { entryPrice: 'R150', vipPrice: 'R 1 500' }, undefined],
  ['an unchanged price text', { price: 'at the door' }, { title: 'New' }, undefined],
  ['a price without a name', {}, { extraTiers: [{ name: '', price: '500' }] }, 'price'],
  ['a named price that is not a number', {}, { extraTiers: [{ name: 'Table', price: 'soon' }] }, 'price'],
  [
    'an end time without a start time',
    { event_time: '10:00', end_time: '17:00' },
    { timeSet: false },
    'date',
  ],
  ['a ticket link without a URL', {}, { ticketUrl: 'WhatsApp Thabo' }, 'ticketUrl'],
  ['an unchanged invalid ticket link', { ticket_url: 'https://WhatsApp Thabo' }, { title: 'New' }, undefined],
  ['a capacity of 0', { capacity: 40 }, { capacity: '0' }, 'capacity'],
  ['a removed capacity', { capacity: 40 }, { capacity: '' }, undefined],
])('reports the invalid field: %s', (_, row, changes, field) => {
  const stands = event(row);
  expect(findEditProblem(stands, { ...toEditForm(stands), ...changes }, new Date())?.field).toBe(field);
});

/**
 * Stores the end day explicitly, to check that the result is the same as when it follows from the
 * times.
 */
const hasEndDay = { end_date: '2027-03-06' };
// The event runs from 20:00 to 03:00 and it is 21:50. Picking hour 0 on the same date means last
// midnight, so the event would already be over. The midnight of 6 March or 23:00 tonight is still
// ahead and passes. Setting the end to 21:00 passes as well, although it ends the event at once.
test.each<[string, object, Partial<EditForm>, string | undefined]>([
  ['start moved back to midnight', {}, { pickedHour: 0 }, 'date'],
  ['start moved back, with an end date', hasEndDay, { pickedHour: 0 }, 'date'],
  ['start moved back, without an end time', { end_time: null }, { pickedHour: 0 }, 'date'],
  ['start moved to the next midnight', {}, { pickedHour: 0, pickedDate: '2027-03-06' }, undefined],
  ['start moved to later tonight', hasEndDay, { pickedHour: 23 }, undefined],
  ['date moved to yesterday', {}, { pickedDate: '2027-03-04' }, 'date'],
  ['end time moved to the past', {}, { endHour: 21, endMinute: 0 }, undefined],
])('prevents ending an event while guests are queuing: %s', (_, row, changes, field) => {
  const stands = event({ event_time: '20:00', end_time: '03:00', ...row });
  const form = { ...toEditForm(stands), ...changes };
  // The explicit offset fixes this moment, whatever time zone the tests run in.
  expect(findEditProblem(stands, form, new Date('2027-03-05T21:50+02:00'))?.field).toBe(field);
});

test('editing a tier keeps its id, colour and position', () => {
  const [vip, table]: RsvpTier[] = [
    { id: 'vip', name: 'VIP', price: 450, capacity: 16, color: '#fff' },
    { id: 'table', name: 'Table', price: 0, capacity: 0 },
  ];
  // Zeros become empty inputs, so the placeholders that explain 0 can show.
  expect(toTierForm(table)).toMatchObject({ price: '', capacity: '', description: '' });
  // The name is trimmed, an unreadable price and an empty capacity become 0, and an empty
  // description becomes null. Id, colour and position come from the stored tier, as the form
  // doesn't edit them.
  const changed = applyTierForm([vip, table], {
    ...toTierForm(vip),
    name: ' Gold ',
    price: 'abc',
    capacity: '',
  });
  expect(changed).toEqual([
    { id: 'vip', name: 'Gold', description: null, price: 0, capacity: 0, color: '#fff' },
    table,
  ]);
  // A blank name adds nothing, an unedited tier comes back exactly as it was, and a tier with an
  // unknown id is appended.
  expect(applyTierForm([vip], { ...toTierForm(table), name: ' ' })).toEqual([vip]);
  expect(applyTierForm([vip], toTierForm(vip))).toEqual([vip]);
  expect(applyTierForm([vip], toTierForm(table)).map(({ id }) => id)).toEqual(['vip', 'table']);
  // Three holders keep the tier in the list as sold out. Reopening must restore the original, and
  // with no holders it is deleted.
  const closed = removeTier([vip, table], vip, 3);
  expect(closed).toEqual([{ ...vip, sold_out: true }, table]);
  expect(reopenTier(closed, closed[0])).toEqual([vip, table]);
  expect(removeTier([vip, table], vip, 0)).toEqual([table]);
});

// Null means no problem. An empty form passes so that it can be left without a message, while a
// price without a name is reported because applying it would lose the input.
test.each([
  ['no input', {}, null],
  ['a name alone', { name: 'VIP' }, null],
  ['a price alone', { price: '450' }, 'Give the VIP tier a name, or cancel it.'],
  ['a price that is not a number', { name: 'VIP', price: 'abc' }, expect.stringMatching(/“abc” is no price/)],
])('validates a tier with %s', (_, typed, fault) =>
  expect(tierProblem({ ...createTier(), ...typed })).toEqual(fault),
);

// Only a move from the past into the future is asked about, as the guests would move along. The
// years 2020 and 2099 keep the rows clear of the real clock, which `confirmReschedule` reads.
test.each<[string, object, object, boolean]>([
  ['new date in the future', {}, { event_date: '2099-05-01' }, true],
  ['corrected date in the past', {}, { event_date: '2020-03-06' }, false],
  ['only the title changes', {}, { title: 'Piano' }, false],
  ['event was cancelled', { status: 'cancelled' }, { event_date: '2099-05-01' }, false],
  ['upcoming event postponed', { event_date: '2099-04-01' }, { event_date: '2099-05-01' }, false],
])('confirms before moving the guests of a past event: %s', async (_, row, changes, isAsked) => {
  // Not awaited yet, because the promise stays open until the question is answered. The prompt is
  // already in the store, as the function runs up to it without waiting.
  const answer = confirmReschedule(event({ event_date: '2020-03-05', ...row }), changes);
  expect(promptStore.get()).toHaveLength(isAsked ? 1 : 0);
  // Answers "no" to the open question. Without this the await below would hang, and later rows
  // expect an empty store.
  for (const question of promptStore.get()) question.respond(false as never);
  // A refused question gives false, and a save that needed no question gives true.
  expect(await answer).toBe(!isAsked);
});
