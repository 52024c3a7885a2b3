/*
 * Checks the top line's reads and its stored nudge state against a test backend. One person hosts
 * the events and the other, who is signed in to the app, saves, answers and checks in. The tests
 * cover which events are offered for a Touch Down, the pause and exclusions between nudges, and
 * the date range and order of the birthday events.
 */
import { testBackend } from '../../core/backend/testing';
import { storage } from '../../core/store/storage';
import { addDays, localDay } from '../../core/time/time';
import type { Event } from '../../data/records';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let host: Person;
const today = localDay();

/**
 * By default an event lasts all of today at one fixed spot, so it is running at any hour a test
 * picks. Each test overrides only the field that should rule its event out.
 */
const post = (title: string, rest: object = {}) =>
  world.backend.insert('events', {
    author_id: host.id,
    title,
    event_date: today,
    event_time: '00:00',
    end_time: '23:59',
    lat: -26.2,
    lon: 28.04,
    ...rest,
  });
const answer = (eventId: string, status: string) =>
  me.client.from('event_rsvps').insert({ event_id: eventId, user_id: me.id, status });

beforeAll(async () => {
  me = await world.backend.person('thandi');
  host = await world.backend.person('sipho');
  await world.app.signIn(me);
});

test('offers Touch Down at events that the user planned to attend today', async () => {
  const { nearestCheckInTarget, readCheckInTargets } = await import('./checkInTargets');
  const ids = {
    saved: await post('Saved'),
    maybe: await post('Maybe'),
    no: await post('No'),
    been: await post('Been'),
    tomorrow: await post('Tomorrow', { event_date: addDays(today, 1) }),
    nowhere: await post('Nowhere', { lat: null, lon: null }),
    other: await post('Other'),
  };
  await me.client.from('saved_events').insert({ event_id: ids.saved, user_id: me.id });
  await answer(ids.maybe, 'maybe');
  await answer(ids.no, 'not_going');
  for (const id of [ids.been, ids.tomorrow, ids.nowhere]) await answer(id, 'going');
  const { error } = await me.client.from('live_checkins').insert({ event_id: ids.been, user_id: me.id });
  expect(error).toBeNull();
  const now = new Date(`${today}T12:00:00+02:00`);
  const targets = (await readCheckInTargets(me.id, now))!;
  // The event with the check-in is also among the targets, marked isHere, so it is taken out
  // before the planned ones are compared.
  const titles = targets.filter(({ isHere }) => !isHere).map(({ title }) => title);
  expect(titles.sort()).toEqual(['Maybe', 'Saved']);
  // After a Touch Down, the nearest target is the user's current event, so no other one in the building is
  // suggested.
  const streets = targets.map((event) => (event.isHere ? event : { ...event, lat: -26.202 }));
  // In `streets` the other events lie 0.002 degrees south, about 222 m away and still in reach; in
  // `targets` all share one spot, so distance alone can't decide.
  for (const candidates of [streets, targets])
    expect(nearestCheckInTarget(candidates, { lat: -26.2, lon: 28.04 }, now)?.title).toBe('Been');
  // Hosting doesn't count as planning to attend: the author of all these events gets an empty
  // list.
  expect(await readCheckInTargets(host.id, now)).toEqual([]);
});

test('shows no other nudge for four hours', async () => {
  const { chooseNudge, saveShownNudge } = await import('./goOutNudges');
  const topEvent = { title: 'Deep End', city: 'Durban' } as Event;
  // The only event is in another city than the user, and a single event gives no count.
  const about = { hostedThisMonth: true, city: 'Soweto', country: null, events: [topEvent], topEvent };
  const first = await chooseNudge(about);
  expect(first?.body).toBeTruthy();
  // Choosing a nudge stores nothing. The pause starts only with saveShownNudge.
  expect(await storage.get('zuzez_nudge_state')).toBeNull();

  const clock = jest.spyOn(Date, 'now');
  const start = Date.parse('2027-01-08T08:00:00Z');
  clock.mockReturnValue(start);
  // Twenty saves leave the ids 20 down to 6, so 1 to 5 may be drawn again.
  for (let id = 1; id <= 20; id++) await saveShownNudge(id);
  expect(await storage.getJson('zuzez_nudge_state')).toEqual({
    lastShown: start,
    recent: Array.from({ length: 15 }, (_, index) => 20 - index),
  });
  // One millisecond short of four hours is still within the pause; exactly four hours is not.
  clock.mockReturnValue(start + 4 * 3_600_000 - 1);
  expect(await chooseNudge(about)).toBeNull();
  clock.mockReturnValue(start + 4 * 3_600_000);
  const random = jest.spyOn(Math, 'random');
  const shownIds = [];
  // The weighted draw has fewer than 200 entries here, so steps of 0.002 land on each of them at
  // least once.
  for (let step = 0; step < 1; step += 0.002) {
    random.mockReturnValue(step);
    shownIds.push((await chooseNudge(about))?.id);
  }
  random.mockRestore();
  clock.mockRestore();
  // Excludes recent nudges, beacons, texts with the wrong city and counts of 1.
  for (const id of [20, 15, 86, 36, 48, 40, 51, 96, 37, undefined]) expect(shownIds).not.toContain(id);
  // This text names the event but no city, so it stays valid although the event is elsewhere.
  expect(shownIds).toContain(44);
});

test('reads events until three days after the birthday', async () => {
  const { readBirthdayEvents } = await import('./birthdayEvents');
  // With 10 days to go, day 13 is the last one included and day 14 is out.
  await post('In time', { event_date: addDays(today, 13), category: 'party' });
  await post('Too late', { event_date: addDays(today, 14) });
  await me.client.from('profiles').update({ lat: -26.2, lon: 28.04 }).eq('id', me.id);
  // These 200 distant rows are dated before 'In time', so a read that took the first 200 by date
  // without looking at the place would miss it.
  await world.backend.sql(
    `insert into events (author_id, title, event_date, lat, lon)
     select author_id, 'Elsewhere', app.today(), -33.9, 18.4 from events, generate_series(1, 200) where title = 'In time'`,
  );
  await world.backend.sql(`update events set stands_last = false where title = 'Elsewhere'`);
  const titles = (await readBirthdayEvents(me.id, 10))?.map(({ title }) => title);
  expect(titles?.[0]).toBe('In time');
  expect(titles).not.toContain('Too late');
  await world.backend.sql(`delete from events where title = 'Elsewhere'`);
});
