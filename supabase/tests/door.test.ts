/*
 * Tests how a guest is checked in at the door of an event and how that check-in is undone.
 * createRunningEvent prepares an event with its team and a guest who is going, and returns
 * functions bound to it. The tests call checkIn, pass the time it returned to undo, and compare
 * the rows that stored counts. The people and the backend are shared, while each test creates an
 * event of its own.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addDays, dayOfNight, localDay } from '../../src/core/time/time';

let backend: TestBackend;
let host: Person;
let moderator: Person;
let vipManager: Person;
let guest: Person;

beforeAll(async () => {
  backend = await startBackend();
  [host, moderator, vipManager, guest] = await backend.people('host', 'moderator', 'vip_manager', 'guest');
});
// If the backend fails to start, the variable stays undefined, and the optional call keeps a
// second error from covering the first.
afterAll(() => backend?.stop());

/** Creates an event that is running now, with its team and a guest who is going. */
async function createRunningEvent(
  dates: { event_date: string; end_date?: string } = { event_date: localDay() },
) {
  // A start at 00:00 means that an event dated today has begun at whatever hour the test runs.
  // Dates passed in are spread last and so take effect.
  const p_event_id = await backend.insert('events', {
    author_id: host.id,
    title: 'Marabi Night',
    event_time: '00:00',
    ...dates,
  });
  for (const [{ id }, role] of [
    [moderator, 'moderator'],
    [vipManager, 'vip_manager'],
  ] as const)
    await backend.insert('event_roles', { event_id: p_event_id, user_id: id, role });
  const p_rsvp_id = await backend.insert('event_rsvps', {
    event_id: p_event_id,
    user_id: guest.id,
    status: 'going',
  });
  // Each call sends a new id, so it counts as a new request and not as a retry. Errors are thrown
  // here, so a test never goes on with a failed check-in.
  const checkIn = async (by = moderator) => {
    const { data } = await by.client
      .rpc('check_in_attendee', { p_id: randomUUID(), p_event_id, p_text: 'guest' })
      .throwOnError();
    return data as { admitted_at: string; admission_id: string; door: number };
  };
  // Returns the response without throwing, because several tests expect an error. The time names
  // the exact check-in that is to be undone.
  const undo = (p_checked_in_at: string, by = moderator) =>
    by.client.rpc('undo_check_in', { p_event_id, p_rsvp_id, p_checked_in_at });
  const stored = async () => {
    const [row] = await backend.sql(
      `select (select count(*)::int from event_checkins where event_id = $1) as checkins,
        (select count(*)::int from event_stamps where event_id = $1) as stamps`,
      [p_event_id],
    );
    return row;
  };
  return { p_event_id, p_rsvp_id, checkIn, undo, stored };
}

test('moderators check guests in and undo it; VIP managers, guests and other hosts can’t', async () => {
  const { p_event_id, p_rsvp_id, checkIn, undo, stored } = await createRunningEvent();
  const first = await checkIn();
  expect(first.door).toBe(1);

  for (const attacker of [vipManager, guest])
    expect((await undo(first.admitted_at, attacker)).error?.message).toContain('not your door');
  const stranger = await backend.person('other_host');
  const ownEvent = await backend.insert('events', {
    author_id: stranger.id,
    title: 'Elsewhere',
    event_date: localDay(),
  });
  // The caller is host of ownEvent, but the RSVP belongs to another event. The answer isn't read;
  // what counts is that both rows are still stored afterwards.
  await stranger.client.rpc('undo_check_in', {
    p_event_id: ownEvent,
    p_rsvp_id,
    p_checked_in_at: first.admitted_at,
  });
  expect(await stored()).toEqual({ checkins: 1, stamps: 1 });

  // Sets the counter to 1 by hand, so that its change to 0 shows the undo has updated it.
  await backend.sql('update events set here_count = 1 where id = $1', [p_event_id]);
  const broadcasts = await backend.newsOf(`event:${p_event_id}`, async () => {
    expect((await undo(first.admitted_at)).data).toBe(0);
  });
  expect(broadcasts).toContain('door');
  expect(await backend.sql('select here_count from events where id = $1', [p_event_id])).toEqual([
    { here_count: 0 },
  ]);
  expect(await stored()).toEqual({ checkins: 0, stamps: 0 });

  // A device with an outdated list can't undo the next check-in.
  const second = await checkIn(host);
  // The time belongs to the check-in that was already undone, so nothing is removed and the answer
  // is the unchanged number at the door, 1.
  expect((await undo(first.admitted_at)).data).toBe(1);
  expect(await stored()).toEqual({ checkins: 1, stamps: 1 });
  expect(second.admission_id).not.toBe(first.admission_id);
});

test('undoing a check-in keeps the stamp of a Touch Down', async () => {
  const { p_event_id, checkIn, undo, stored } = await createRunningEvent();
  await guest.client
    .rpc('check_in_live', { p_event_id, p_user_id: guest.id, p_lat: null, p_lon: null })
    .throwOnError();
  // The check-in and the Touch Down share a single stamp. It goes with the check-in in the test
  // above, but here the Touch Down still justifies it.
  expect((await undo((await checkIn()).admitted_at)).data).toBe(0);
  expect(await stored()).toEqual({ checkins: 0, stamps: 1 });
});

test('undoing a festival’s second day restores the first; both days read "IN" afterwards', async () => {
  const festival = { event_date: addDays(dayOfNight(), -1), end_date: addDays(localDay(), 2) };
  const { p_event_id, checkIn, undo, stored } = await createRunningEvent(festival);
  await checkIn();
  // Makes the check-in a day old. The time is returned as text because a JavaScript Date would cut
  // off the microseconds, and it's sent back to undo below.
  const [{ yesterday }] = await backend.sql(
    `update event_checkins set checked_in_at = now() - interval '1 day', created_at = now() - interval '1 day'
     where event_id = $1 returning checked_in_at::text as yesterday`,
    [p_event_id],
  );
  const today = await checkIn();
  // The door number is 0 although a row remains: yesterday's check-in is restored but doesn't
  // count for today.
  expect((await undo(today.admitted_at)).data).toBe(0);
  expect(await stored()).toEqual({ checkins: 1, stamps: 1 });
  expect((await undo(yesterday)).error?.message).toContain('only check-ins of today');

  const list = async () => (await host.client.rpc('guest_list', { p_event_id }).throwOnError()).data;
  // While the festival runs, yesterday's check-in reads as not checked in, so the guest can be
  // admitted again today.
  expect(await list()).toMatchObject([{ checked_in_at: null }]);
  await backend.sql('update events set event_date = event_date - 5, end_date = end_date - 5 where id = $1', [
    p_event_id,
  ]);
  // The end was two days ahead and is now three days ago. With the event over, the list shows the
  // old check-in again.
  expect(await list()).toMatchObject([{ checked_in_at: expect.any(String) }]);
  expect((await undo(yesterday)).error?.message).toContain('only check-ins of today');
});
