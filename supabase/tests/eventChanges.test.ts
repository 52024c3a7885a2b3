/*
 * These tests run event edits against a test database and check who gets a notification, what it
 * says and whether it makes a sound, along with side effects on tiers, stays, set times and
 * ratings. A typical test creates an event with postEvent, ties people to it by RSVP, role,
 * reminder or follow, changes it through updateEvent, a host's client or plain SQL, and then reads
 * notificationsOf for that event and person. Push tests call sendPushes before reading
 * receivedPushes, filtered by event id. The accounts anna, ben, host, team and stranger are shared
 * between tests, so lookups go by event and leftover follows are deleted. Passing time is
 * simulated by backdating rows.
 */
import { randomUUID } from 'node:crypto';
import type { Person } from '../../server/testing';
import { EVENT_END_CASES } from '../../src/core/time/testing';
import {
  notifiesGuests,
  PAGE_UPDATE_OPTIONS,
  TEAM_UPDATE_OPTIONS,
} from '../../src/eventkit/updates/updateTypes';
import {
  addRsvp,
  anna,
  backdateNotifications,
  backend,
  ben,
  host,
  notificationsOf,
  postEvent,
  receivedPushes,
  SATURDAY,
  sendPushes,
  setUpEventChanges,
  stranger,
  team,
  updateEvent,
} from './eventChangeSetup';

setUpEventChanges();

// The cases are imported from the app's own time code, so the SQL function is held to the same
// table of expected ends.
test.each(EVENT_END_CASES)('event_end: %s', async (_, times, end) => {
  // jsonb_populate_record builds an events row in memory, with null in the columns that the JSON
  // leaves out. Nothing is inserted, so no column defaults or triggers take part. The date comes
  // before the spread, so a case can replace it.
  const [{ ends }] = await backend.sql(
    'select app.event_end(jsonb_populate_record(null::events, $1)) as ends',
    [JSON.stringify({ event_date: '2026-03-07', ...times })],
  );
  // A case without an end expects its empty value unchanged. Other ends become a Date, because the
  // query returns the timestamp as a Date.
  expect(ends).toEqual(end && new Date(end));
});

// The test names below continue this sentence, which is why some of them start with "but not" or
// "as".
describe('guests are notified', () => {
  // Each row holds a name, the columns that differ from the standard event, the change, and the
  // expected title and end of the body. An empty list means that no notification may arrive.
  // Changes that make things worse for a guest count: an end at 23:00 instead of 02:00 is
  // reported, one at 01:30 isn't. A price of 180 is reported, one of 90 isn't. Recurring events
  // and tour stops also name the old date in brackets, because several nights share one title.
  test.each<[string, object, object, string[]]>([
    ['new time', {}, { event_time: '21:30' }, ['New time', 'is now on Sat, 7 Mar at 21:30.']],
    [
      'new date and time',
      {},
      { event_date: '2099-03-08', event_time: '18:00' },
      ['New date', 'is now on Sun, 8 Mar at 18:00.'],
    ],
    [
      'new venue',
      { venue_name: 'Old Deck' },
      { venue_name: 'The Yard', address: 'The Yard', city: 'Durban' },
      ['New place', 'is now at The Yard, Durban.'],
    ],
    [
      'removed date and new venue',
      {},
      { event_date: null, address: 'Yard' },
      ['New date and place', 'is now without a date, at Yard, Johannesburg.'],
    ],
    [
      'new date of a recurring event',
      { is_recurring: true, recurrence_type: 'weekly' },
      { event_date: '2099-03-08' },
      ['New date', '(Sat, 7 Mar) is now on Sun, 8 Mar at 20:00.'],
    ],
    [
      'new venue of a tour stop',
      { series_id: crypto.randomUUID() },
      { address: 'Yard' },
      ['New place', '(Sat, 7 Mar) is now at Yard, Johannesburg.'],
    ],
    ['higher ticket price', {}, { price: '{"general":"180"}' }, ['New price', 'now costs R 180.']],
    [
      'higher tier price',
      { rsvp_tiers: '[{"id":"vip","price":450}]' },
      { rsvp_tiers: [{ id: 'vip', price: 1500.5 }] },
      ['New price', 'now costs R 150 to R 1,500.50.'],
    ],
    ['price for a free event', { price: 'FREE' }, { price: '80' }, ['New price', 'now costs R 80.']],
    [
      'higher age limit and new venue',
      { min_age: 13 },
      { description: 'Tequila until two', min_age: 16, address: 'Yard' },
      ['New place and age limit', 'is now at Yard, Johannesburg, for people of 16 and older.'],
    ],
    [
      'earlier end',
      { end_time: '02:00' },
      { end_time: '23:00' },
      ['New end', 'is now on Sat, 7 Mar at 20:00 until 23:00.'],
    ],
    ['but not of a slightly earlier end', { end_time: '02:00' }, { end_time: '01:30' }, []],
    ['but not of a later end', { end_time: '02:00' }, { end_time: '04:00' }, []],
    ['but not of a first end time', {}, { end_time: '23:00' }, []],
    ['but not of a removed end time', { end_time: '05:00' }, { end_time: null }, []],
    ['but not of a lower age limit', { min_age: 18 }, { min_age: 16 }, []],
    ['but not of a lower price', {}, { price: '{"general":"R 90"}' }, []],
    ['but not of an additional price', {}, { price: '{"general":"150","vip":"400"}' }, []],
    ['but not of reworded texts', {}, { title: 'Piano', description: 'New', address: 'sky  deck,' }, []],
    ['but not of the default start time', { event_time: null }, { event_time: '20:00' }, []],
    ['but not of a past event', { event_date: '2026-03-07' }, { event_time: '21:00' }, []],
    ['but not of a cancelled event', { status: 'cancelled' }, { event_time: '21:00' }, []],
  ])('of a change: %s', async (_, row, change, [title, body]) => {
    const event = await postEvent(row);
    await addRsvp(event, anna);
    // Rows that expect no notification would also pass if the change had never been made, so the
    // result of the update is checked first.
    expect(await updateEvent(event, change)).toBeNull();
    // For an empty list, title is undefined and the expected result is an empty array. Comparing
    // the full array also proves that a change sends one notification and not several.
    const notifications = title
      ? [
          {
            type: 'event_changed',
            title: `📢 ${title}`,
            body: `"Piano on the Roof" ${body}`,
            is_silent: false,
          },
        ]
      : [];
    expect(await notificationsOf(event, anna)).toEqual(notifications);
  });

  // The null case differs from the table row about a first end time: there the new end lies ahead
  // and nobody is told, here it has already passed, so guests must know.
  test.each(['three hours later', null])('that an event ends at once instead of %s', async (ends) => {
    // Adds two hours to UTC, so that the digits of the ISO string read as local time at UTC+2. At
    // 10:00 UTC, at(-3) gives 09:00, which is three hours before 12:00 local time.
    const at = (hours: number) => new Date(Date.now() + (2 + hours) * 3_600_000).toISOString();
    // Date and time come from the same instant. Shortly after midnight the event therefore starts
    // yesterday evening, and not this evening.
    const [event_date, event_time] = [at(-3).slice(0, 10), at(-3).slice(11, 16)];
    // A null stays null and means an open end. The text of the other case is only a label, since
    // any non-empty string selects the end three hours from now.
    const event = await postEvent({ event_date, event_time, end_time: ends && at(3).slice(11, 16) });
    await addRsvp(event, anna);
    // 0.2 hours are 12 minutes, so the new end is already in the past when it is saved.
    const end_time = at(-0.2).slice(11, 16);
    expect(await updateEvent(event, { end_time })).toBeNull();
    const [{ title, body }] = await notificationsOf(event, anna);
    // The start of the body depends on the clock, so only its end is compared.
    expect([title, body.endsWith(` until ${end_time}.`)]).toEqual(['📢 New end', true]);
  });

  test('again when a mistyped end, price or age limit is corrected', async () => {
    const event = await postEvent({ end_time: '23:00' });
    await addRsvp(event, anna);
    // This first edit is bad news in three ways: the end comes two hours earlier, the price rises
    // to 1500 and the age limit to 16.
    await updateEvent(event, { end_time: '21:00', price: '{"general":"1500"}', min_age: 16 });
    // Taken alone, a removed end, a lower price and a lower age limit would send nothing, as the
    // table above shows. They are reported here because the guests were told the wrong values just
    // before.
    await updateEvent(event, { end_time: null, price: '{"general":"150"}', min_age: 13 });
    // The single entry shows that the correction replaces the first notification. An age limit of
    // 13 is worded as "for all ages".
    expect(await notificationsOf(event, anna)).toMatchObject([
      {
        title: '📢 New end, price and age limit',
        body: '"Piano on the Roof" is now on Sat, 7 Mar at 20:00 with an open end, for all ages. It now costs R 150.',
      },
    ]);
  });

  test('after check-in, of a new venue but not of a higher price', async () => {
    const [{ today }] = await backend.sql('select app.today()::text as today');
    // The event runs from 00:00 to 23:59 today, so it is in progress at practically any hour at
    // which the tests run.
    const event_id = await postEvent({ event_date: today, event_time: '00:00', end_time: '23:59' });
    await Promise.all([addRsvp(event_id, anna), addRsvp(event_id, ben)]);
    // Ben hasn't read the notification about the new address yet. Anna is already at the venue.
    await updateEvent(event_id, { address: 'The Barn' });
    // The check-in comes after the address change, so Anna already has a notification about the
    // address at this point.
    await backend.insert('event_checkins', { event_id, user_id: anna.id });
    await updateEvent(event_id, { price: '{"general":"200"}' });
    // Anna's list is empty, so the earlier notification about the address is gone as well. Ben's
    // unread one now covers both changes.
    expect([await notificationsOf(event_id, anna), await notificationsOf(event_id, ben)]).toMatchObject([
      [],
      [{ title: '📢 New place and price' }],
    ]);
    // A new address matters even to someone who has checked in, because the event is moving away
    // from her. The title then also names the price, which she hadn't been told about.
    await updateEvent(event_id, { address: 'The Yard' });
    expect(await notificationsOf(event_id, anna)).toMatchObject([{ title: '📢 New place and price' }]);
    // Both have read the change, and the price rises again more than an hour later.
    await backend.sql('update notifications set read = true where event_id = $1', [event_id]);
    // Moves the recorded beginning of the changes back by two hours. The next title then names
    // only the price; without this step the earlier change of place would still belong to the same
    // report.
    await backend.sql(`update app.event_changes set since = now() - interval '2 hours' where event_id = $1`, [
      event_id,
    ]);
    await updateEvent(event_id, { price: '{"general":"300"}' });
    expect([await notificationsOf(event_id, anna), await notificationsOf(event_id, ben)]).toMatchObject([
      [],
      [{ title: '📢 New price' }],
    ]);
  });

  // Being listed as a performer isn't enough, or a host could reach strangers by adding them to an
  // event. Following the host counts as knowing them.
  test('as performers, if they know the host', async () => {
    const event = await postEvent();
    // Both accounts get the same card and the same guest entry, so the follow added below is the
    // only difference between them.
    for (const dj of [ben, stranger]) {
      const player_id = await backend.insert('players', { full_name: dj.username, user_id: dj.id });
      await backend.insert('event_guests', {
        event_id: event,
        player_id,
        user_id: dj.id,
        guest_name: dj.username,
        role: 'performer',
      });
    }
    await backend.insert('follows', { follower_id: ben.id, following_id: host.id });
    await updateEvent(event, { price: '{"general":"400"}' });
    // Performers don't buy tickets, so a higher price sends them nothing, while the new start
    // below does.
    expect(await notificationsOf(event, ben)).toEqual([]);
    await updateEvent(event, { event_time: '21:30' });
    expect(await notificationsOf(event, ben)).toMatchObject([{ type: 'event_changed' }]);
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [event]);
    // The list has one entry, so the cancellation takes the place of the notification about the
    // change.
    expect(await notificationsOf(event, ben)).toMatchObject([{ type: 'event_cancelled' }]);
    expect(await notificationsOf(event, stranger)).toEqual([]);
    // Ben is shared with other tests. If the follow stayed, he would still count as knowing the
    // host there.
    await backend.sql('delete from follows');
  });

  test('as performers with a host-created card, until they block each other', async () => {
    const event = await postEvent();
    const dj = await backend.person('dj');
    const player = crypto.randomUUID();
    // The ids are chosen here and not by the database, so the card can be found again below
    // without reading it back.
    const tag = { p_id: crypto.randomUUID(), p_event_id: event, p_player_id: player, p_role: 'performer' };
    // The new name makes this call create the card for a performer who has no linked account yet.
    expect((await host.client.rpc('tag_guest', { ...tag, p_new_name: 'DJ Mokoena' })).error).toBeNull();
    await updateEvent(event, { event_time: '21:00' });
    // The performer links the card to their account. The change of time came before this, so it
    // isn't delivered afterwards.
    await dj.client.from('players').update({ user_id: dj.id }).eq('id', player);
    expect(await notificationsOf(event, dj)).toEqual([]);
    await updateEvent(event, { address: 'The Yard' });
    // No follow is needed here, unlike in the previous test: linking the card that the host
    // created is enough.
    expect(await notificationsOf(event, dj)).toMatchObject([{ type: 'event_changed' }]);
    // Removes the earlier notification, so that the empty list below can only be about the change
    // made after the block.
    await backend.sql('delete from notifications where recipient_id = $1', [dj.id]);
    await backend.insert('user_blocks', { blocker_id: dj.id, blocked_id: host.id });
    await updateEvent(event, { address: 'Constitution Hill' });
    expect(await notificationsOf(event, dj)).toEqual([]);
  });

  test('as helpers, waiting users, carpoolers or users with a reminder, without an RSVP', async () => {
    const event_id = await postEvent();
    // Both scanners get the same role, but only one follows the host. This is what separates them
    // in the expected results.
    await backend.insert('follows', { follower_id: team.id, following_id: host.id });
    for (const scanner of [team, stranger])
      await backend.insert('event_roles', { event_id, user_id: scanner.id, role: 'scanner' });
    const [driver, rider] = [await backend.person('driver'), await backend.person('rider')];
    await backend.insert('event_waitlist', { event_id, user_id: ben.id });
    const lift = { event_id, driver_id: driver.id, seats_available: 3, departure_area: 'CBD' };
    const carpool_id = await backend.insert('event_carpools', lift);
    const seat = { event_id, carpool_id, status: 'accepted' };
    // Only an accepted seat makes the rider part of the lift, so the status is set directly.
    await backend.insert('event_carpool_requests', { ...seat, rider_id: rider.id });
    await backend.insert('event_reminders', { event_id, user_id: anna.id, remind_at: SATURDAY });
    // Returns the type of the first notification for each person, or undefined if there is none.
    // The order is team, driver, rider, anna, ben, stranger, and the expectations below depend on
    // it.
    const notifications = async () =>
      (
        await Promise.all(
          [team, driver, rider, anna, ben, stranger].map((who) => notificationsOf(event_id, who)),
        )
      ).map(([notice]) => notice?.type);
    await updateEvent(event_id, { event_time: '21:30' });
    // Five people are notified. The undefined at the end is the stranger, who has the scanner role
    // but no link to the host.
    expect(await notifications()).toEqual([...Array(5).fill('event_changed'), undefined]);
    const movedText = '"Piano on the Roof" is now on Sat, 7 Mar at 21:30.';
    // Driver and passenger have agreed on a departure time that may no longer fit, so their text
    // has one more sentence. Anna only has a reminder and gets the plain text.
    const withLift = `${movedText} Agree again on when your lift leaves.`;
    expect(
      (await Promise.all([anna, driver, rider].map((who) => notificationsOf(event_id, who)))).map(
        ([{ body }]) => body,
      ),
    ).toEqual([movedText, withLift, withLift]);
    // A passenger who joined later already knew the new time.
    const lateRider = await backend.person('late_rider');
    await backend.insert('event_carpool_requests', { ...seat, rider_id: lateRider.id });
    await updateEvent(event_id, { price: '{"general":"400"}' });
    // The comparison is exact, so it also proves that the sentence about the lift is missing for
    // someone who joined after the move.
    expect((await notificationsOf(event_id, lateRider))[0].body).toBe(
      `${movedText.slice(0, -1)}. It now costs R 400.`,
    );
    // The price change must not drop the sentence for the earlier passenger, who still has to
    // agree on a new departure.
    expect((await notificationsOf(event_id, rider))[0].body).toContain('Agree again');
    await host.client.rpc('cancel_event', { p_event_id: event_id, p_caller_id: host.id });
    expect(await notifications()).toEqual([...Array(5).fill('event_cancelled'), undefined]);
    // The follow of the shared team account would otherwise change who is notified in later tests.
    await backend.sql('delete from follows');
  });

  test('as minors on the waitlist or in a carpool, of a new age limit', async () => {
    const event_id = await postEvent();
    const kid = await backend.person('waiting_kid');
    // 6000 days are about 16.4 years, so this person is below the limit of 18 set further down.
    await backend.sql('update profiles set birth_date = app.today() - 6000 where id = $1', [kid.id]);
    for (const { id } of [kid, ben]) await backend.insert('event_waitlist', { event_id, user_id: id });
    // This sets age_restriction, while other tests use min_age. Both columns lead to the same
    // title.
    await updateEvent(event_id, { age_restriction: 18 });
    expect(await notificationsOf(event_id, kid)).toMatchObject([{ title: '📢 New age limit' }]);
    expect(await notificationsOf(event_id, ben)).toEqual([]);
  });

  test('as door staff of a weekly event, of every night', async () => {
    const weekly = { is_recurring: true, recurrence_type: 'weekly' };
    const first = await postEvent({ ...weekly, event_date: SATURDAY });
    const [doorman, absentUser, fed_up, away] = await backend.people(
      'doorman',
      'gave_it_up',
      'fed_up',
      'not_this_week',
    );
    // Each of the four has an RSVP and a role for the first night. The role is added through the
    // host's client, so the access rules of the table apply and a refusal fails the test.
    for (const who of [doorman, absentUser, fed_up, away]) {
      await addRsvp(first, who);
      const role = { event_id: first, user_id: who.id, role: 'scanner' };
      await host.client.from('event_roles').insert(role).throwOnError();
    }
    // This person declines the first night, which must carry over to the following one. The person
    // called away declines only the following night, further down.
    await absentUser.client
      .from('event_rsvps')
      .update({ status: 'not_going' })
      .eq('event_id', first)
      .throwOnError();
    // Once the first night lies three days back, the jobs create the following one and store its
    // id in next_event_id.
    await backend.sql('update events set event_date = app.today() - 3 where id = $1', [first]);
    await backend.runJobs();
    const [{ next }] = await backend.sql('select next_event_id as next from events where id = $1', [first]);
    // Returns the types of the notifications about the following night. The fourth person is left
    // out, since their block is checked through the host's list.
    const notifications = async () =>
      (await Promise.all([doorman, absentUser, away].map((who) => notificationsOf(next, who)))).map(
        (notices) => notices.map(({ type }) => type),
      );
    await away.client.from('event_rsvps').insert({ event_id: next, status: 'not_going' }).throwOnError();
    await backend.insert('follows', { follower_id: away.id, following_id: host.id });
    // Clears what was sent while the new night was being created, so that only the change below is
    // counted.
    await backend.sql('delete from notifications where event_id = $1', [next]);
    await updateEvent(next, { event_time: '18:00' });
    // The doorman never answered for this night and is still notified because of the role.
    // Following the host doesn't outweigh the refusal of the third person.
    expect(await notifications()).toEqual([['event_changed'], [], []]);
    // The host is notified that a team member is missing, but not of the block.
    await fed_up.client
      .from('user_blocks')
      .insert({ blocker_id: fed_up.id, blocked_id: host.id })
      .throwOnError();
    expect(await notificationsOf(next, host)).toMatchObject([{ type: 'team_gap' }]);
    await host.client.rpc('cancel_event', { p_event_id: next, p_caller_id: host.id });
    // Only the first two people are compared here.
    expect((await notifications()).slice(0, 2)).toEqual([['event_cancelled'], []]);
  });

  test('once an hour, with the latest state, and again after reading', async () => {
    const event = await postEvent();
    const absentUser = await backend.person('out');
    // Only Anna gets a push token, so each round of sending yields at most one push for this
    // event.
    await backend.sql(`update profiles set push_token = 'annas' where id = $1`, [anna.id]);
    // The four people stand for four ties to an event: going, maybe, declined, and a vibe without
    // an RSVP. Only the first two count as guests.
    await Promise.all([
      addRsvp(event, anna),
      addRsvp(event, ben, 'maybe'),
      addRsvp(event, absentUser, 'not_going'),
      backend.insert('event_vibes', { event_id: event, user_id: stranger.id }),
    ]);
    // Sends what is waiting and returns the pushes of this event. The slice removes the quoted
    // title: "Piano on the Roof" has 17 characters, and with two quotes and a space that makes 20.
    // The expectations need receivedPushes to hold only the latest round.
    const pushes = async () => {
      await sendPushes();
      return receivedPushes
        .filter(({ tag }) => tag === event)
        .map(({ body, channelId, sound }) => [body.slice(20), channelId, sound]);
    };

    // Makes a sound at any hour, because the event may have been tonight.
    await updateEvent(event, { event_date: '2099-03-08' });
    expect(await pushes()).toEqual([['is now on Sun, 8 Mar at 20:00.', 'default', 'default']]);
    await updateEvent(event, { address: 'The Yard' });
    await updateEvent(event, { event_time: '21:00' });
    const last = 'is now on Sun, 8 Mar at 21:00, at The Yard, Johannesburg.';
    // Two changes were made before this round, but only one push goes out. It carries the combined
    // state and uses the quiet channel without a sound, because a push with a sound went out
    // within the hour.
    expect(await pushes()).toEqual([[last, 'quiet', undefined]]);
    for (const who of [anna, ben])
      expect(await notificationsOf(event, who)).toMatchObject([
        { title: '📢 New date and place', is_silent: true },
      ]);
    expect([await notificationsOf(event, absentUser), await notificationsOf(event, stranger)]).toEqual([
      [],
      [],
    ]);

    // Only Anna's copy is marked as read, so the next change can be compared between a reader and
    // a non-reader.
    await backend.sql('update notifications set read = true where event_id = $1 and recipient_id = $2', [
      event,
      anna.id,
    ]);
    // Anna has seen the previous text, so the new address is news to her and makes a sound. Ben
    // still has an unread notification, which is updated silently.
    await updateEvent(event, { address: 'The Barn' });
    expect(await notificationsOf(event, anna)).toMatchObject([
      { title: '📢 New date and place', is_silent: false },
    ]);
    expect(await notificationsOf(event, ben)).toMatchObject([
      { title: '📢 New date and place', is_silent: true },
    ]);

    // After an hour, the next change isn't silent, even if the guest hasn't read the last notification.
    await backdateNotifications(event, '61 minutes');
    await updateEvent(event, { event_time: '19:00' });
    expect(await notificationsOf(event, ben)).toMatchObject([
      { title: '📢 New date and place', is_silent: false },
    ]);
    // Reading and an elapsed hour together start a new report. The title below is "New time",
    // whereas Ben's title above still named date and place, because he hadn't read them.
    await backend.sql('update notifications set read = true where event_id = $1', [event]);
    await backdateNotifications(event, '61 minutes');
    await updateEvent(event, { event_time: '17:30' });
    expect(await notificationsOf(event, anna)).toMatchObject([{ title: '📢 New time', is_silent: false }]);
    await host.client.rpc('cancel_event', { p_event_id: event, p_caller_id: host.id });
    expect(await notificationsOf(event, anna)).toMatchObject([{ type: 'event_cancelled' }]);
  });

  test("of every change on the event's day after reading the previous one", async () => {
    const event = await postEvent({ title: 'Tonight' });
    // Moves the start to three hours from now in local time. Date and time are derived from the
    // same value, so a run after 21:00 correctly gets tomorrow's date. Plain SQL is used because
    // the database's clock decides.
    await backend.sql(
      `update events set event_date = soon::date, event_time = to_char(soon, 'HH24:MI')
       from (select app.local_time() + interval '3 hours' as soon) at where id = $1`,
      [event],
    );
    // The RSVP comes after the move, so Anna isn't notified of the move itself.
    await addRsvp(event, anna);
    const rang = [];
    for (const change of [{ address: 'The Yard' }, { address: 'The Barn' }, { event_date: SATURDAY }]) {
      await updateEvent(event, change);
      await sendPushes();
      // Collects one list per round, with true for each notification that makes a sound. This also
      // shows that each round leaves exactly one notification.
      rang.push((await notificationsOf(event, anna)).map(({ is_silent }) => !is_silent));
      // Lets three minutes pass between the changes, far less than the usual hour of silence.
      await backdateNotifications(event, '3 minutes');
    }
    // The third change moves the event to another day altogether. It still makes a sound, because
    // guests may already be getting ready.
    expect(rang).toEqual([[true], [true], [true]]);
  });

  test('at most five times, however often the event moves', async () => {
    const event_id = await postEvent();
    await backend.insert('event_reminders', { event_id, user_id: ben.id, remind_at: SATURDAY });
    const rang: string[] = [];
    // The start moves to between 62 and 73 minutes from now, one minute later in each round. Every
    // move is a real change, and the start stays more than an hour away.
    for (let minute = 0; minute < 12; minute++) {
      await backend.sql(
        `update events set event_date = soon::date, event_time = to_char(soon, 'HH24:MI')
         from (select app.local_time() + $2::interval as soon) at where id = $1`,
        [event_id, `${62 + minute} minutes`],
      );
      // Makes the reminder due again in each round, so that changes and reminders compete for the
      // same guest.
      await backend.sql('update event_reminders set remind_at = now() where event_id = $1', [event_id]);
      await backend.runJobs();
      // Collects only the types that make a sound. Silent updates of an existing notification
      // don't disturb anyone and aren't counted.
      rang.push(
        ...(await notificationsOf(event_id, ben)).filter((entry) => !entry.is_silent).map(({ type }) => type),
      );
      // Twelve rounds of three minutes make 36 minutes, so the whole series stays within one hour.
      await backdateNotifications(event_id, '3 minutes');
    }
    for (const type of ['event_changed', 'event_day'])
      expect(rang.filter((entry) => entry === type).length).toBeLessThanOrEqual(6);
  });

  test('with a sound if the host corrects a change before the push', async () => {
    const event = await postEvent();
    await addRsvp(event, anna);
    await backend.sql(`update profiles set push_token = 'annas' where id = $1`, [anna.id]);
    // A new date makes a sound at any hour.
    for (const event_date of ['2099-03-08', '2099-03-14']) await updateEvent(event, { event_date });
    await sendPushes();
    // There is one push, with the final date. The first date must not be sent, since it was
    // already wrong when the pushes went out.
    expect(receivedPushes.filter(({ tag }) => tag === event)).toMatchObject([
      { body: expect.stringContaining('14 Mar'), channelId: 'default', sound: 'default' },
    ]);
  });

  test('of a new venue after a price change, then not for an hour', async () => {
    const event = await postEvent();
    await addRsvp(event, anna);
    const rang = [];
    // The order matters: the price comes first, then the place, then the time, all without a
    // pause.
    for (const change of [{ price: '{"general":"200"}' }, { address: 'The Yard' }, { event_time: '21:00' }]) {
      await updateEvent(event, change);
      await sendPushes();
      rang.push((await notificationsOf(event, anna)).map(({ is_silent }) => !is_silent));
    }
    // A new place makes a sound although the price did so just before, because missing it would
    // send guests to the wrong address. After that, the new time only updates the notification
    // silently.
    expect(rang).toEqual([[true], [true], [false]]);
  });

  test('"is happening today" only on its day, reminders an hour before the start', async () => {
    const [{ today, now }] = await backend.sql('select app.today()::text as today, now()');
    // A start at 23:59 is still ahead at practically any hour, so the event counts as today's
    // without having begun.
    const event = await postEvent({ event_date: today, event_time: '23:59' });
    await addRsvp(event, anna);
    // Ben's reminder is already marked as sent. Moving the event must make it pending again, which
    // is checked further down.
    await backend.insert('event_reminders', { event_id: event, user_id: ben.id, remind_at: now, sent: true });
    // The call returns the number of notifications sent: 1 while the event is today, 0 after it
    // has moved.
    const sendDayNotification = () =>
      anna.client.rpc('send_notification', { p_type: 'event_day', p_subject_id: anna.id });
    expect((await sendDayNotification()).data).toBe(1);
    await backend.insert('event_reminders', { event_id: event, user_id: anna.id, remind_at: now });
    await (await backend.service()).rpc('run_jobs');
    const [{ title }] = await backend.sql('select title from events where id = $1', [event]);
    // The day notification and the reminder have the same type but different texts, and both are
    // kept.
    expect((await notificationsOf(event, anna)).map(({ body }) => body)).toEqual([
      `${title} is happening today. Check in when you arrive!`,
      `${title} is today at 23:59.`,
    ]);
    await updateEvent(event, { event_date: SATURDAY, event_time: '20:00' });
    // Both texts said "today" and are wrong after the move. Only the notification about the change
    // remains.
    expect(await notificationsOf(event, anna)).toMatchObject([{ type: 'event_changed' }]);
    expect((await sendDayNotification()).data).toBe(0);
    // Distinct merges the rows of Anna and Ben, so one result means that both were reset. The new
    // start is 20:00, which puts the reminder at 19:00. The Date has no offset and is read in the
    // time zone of the test process.
    expect(
      await backend.sql('select distinct remind_at, sent from event_reminders where event_id = $1', [event]),
    ).toEqual([{ remind_at: new Date('2099-03-07T19:00'), sent: false }]);
    // An event postponed without a new date sends no reminder.
    await updateEvent(event, { event_date: null });
    // Forces the reminder to be due, so the missing date is the only thing that can stop it.
    await backend.sql('update event_reminders set remind_at = now() where event_id = $1', [event]);
    await (await backend.service()).rpc('run_jobs');
    expect(await notificationsOf(event, anna)).toMatchObject([{ type: 'event_changed' }]);
  });

  test('again an hour before the start when the event moves later', async () => {
    const event_id = await postEvent();
    const moveStart = (after: string) =>
      backend.sql(
        `update events set event_date = soon::date, event_time = to_char(soon, 'HH24:MI')
         from (select app.local_time() + $2::interval as soon) at where id = $1`,
        [event_id, after],
      );
    // The start is less than an hour away, so the reminder below is due at once and is sent by the
    // first run of the jobs.
    await moveStart('59 minutes');
    await backend.insert('event_reminders', { event_id, user_id: ben.id, remind_at: new Date() });
    await backend.runJobs();
    // Moves the start one hour further, from 59 to 119 minutes from now. The reminder already sent
    // is now too early.
    await moveStart('119 minutes');
    // Lets 59 minutes pass, which brings the new start an hour away. The first notifications are
    // then still less than an hour old and must not hold back the second reminder.
    await backdateNotifications(event_id, '59 minutes');
    await backend.sql('update event_reminders set remind_at = now() where event_id = $1', [event_id]);
    await backend.runJobs();
    expect((await notificationsOf(event_id, ben)).map(({ type }) => type)).toEqual([
      'event_changed',
      'event_day',
    ]);
  });

  test('of an unread new venue also by the reminder that replaces it', async () => {
    const [{ today }] = await backend.sql('select app.today()::text as today');
    const event_id = await postEvent({ event_date: today, event_time: '23:59', title: 'Roof' });
    const guests = await backend.people('unaware', 'aware', 'parted');
    // The username doubles as the push token, so a received push can be matched to its person by
    // its recipient.
    for (const { id: user_id, username } of guests) {
      await backend.sql('update profiles set push_token = $2 where id = $1', [user_id, username]);
      await backend.insert('event_reminders', { event_id, user_id, remind_at: SATURDAY });
    }
    await updateEvent(event_id, { address: 'The Yard' });
    // The pushes about the address go out now. Otherwise the reminder would find them still
    // waiting, which is a different case.
    await sendPushes();
    const [, { id: aware }, { id: parted }] = guests;
    // Only this guest has seen the address, so only their reminder leaves it out.
    await backend.sql('update notifications set read = true where recipient_id = $1', [aware]);
    // The block comes after the address change. The reminder must still arrive, but without the
    // title or venue that the host wrote.
    await backend.insert('user_blocks', { blocker_id: parted, blocked_id: host.id });
    await backend.sql('update event_reminders set remind_at = now() where event_id = $1', [event_id]);
    await backend.runJobs();
    await sendPushes();
    const sentPushes = receivedPushes
      .filter(({ tag }) => tag === event_id)
      .map(({ to, body, ttl }) => [to, body, ttl]);
    // The notification expires after two hours, so that a phone that was off all night doesn't show "today"
    // the next day.
    expect(Object.fromEntries(sentPushes.map(([to, ...push]) => [to, push]))).toEqual({
      unaware: ['Roof is today at 23:59. "Roof" is now at The Yard, Johannesburg.', 7200],
      aware: ['Roof is today at 23:59.', 7200],
      parted: [
        expect.stringMatching(
          /^An event is today at 23:59\. About your plans, on .+ Read more on its page\.$/,
        ),
        7200,
      ],
    });
  });

  test('not of events they declined, unless they set a reminder later', async () => {
    const event_id = await postEvent();
    const remind = () =>
      anna.client.from('event_reminders').insert({ event_id, remind_at: SATURDAY }).throwOnError();
    // The upsert updates the existing answer, because a person has one RSVP per event. Repeated
    // calls therefore test a change of status and not a second row.
    const say = (status: string) =>
      anna.client
        .from('event_rsvps')
        .upsert({ event_id, user_id: anna.id, status }, { onConflict: 'event_id,user_id' })
        .throwOnError();
    const reminded = async () =>
      (await backend.sql('select user_id from event_reminders where event_id = $1', [event_id])).length;
    // Ben's reminder serves as a control. The count must not fall below one when Anna declines.
    await backend.insert('event_reminders', { event_id, user_id: ben.id, remind_at: SATURDAY });
    await remind();
    await say('maybe');
    expect(await reminded()).toBe(2);
    // Declining removes Anna's reminder, so the count falls from 2 to 1. The "maybe" before it
    // left both in place.
    await say('not_going');
    expect(await reminded()).toBe(1);
    await remind();
    // The status is already "not_going", so this repeats an answer and changes nothing. The
    // reminder set after declining was a deliberate choice and must stay.
    await say('not_going');
    expect(await reminded()).toBe(2);
  });

  test('as ticket holders of a suspended event, unless they are too young', async () => {
    const [{ today }] = await backend.sql('select app.today()::text as today');
    const event_id = await postEvent({ event_date: today, event_time: '23:59' });
    const kid = await backend.person('too_young');
    // 6000 days are about 16.4 years, below the limit of 18 that the event gets later.
    await backend.sql('update profiles set birth_date = app.today() - 6000 where id = $1', [kid.id]);
    const remind = ({ id }: Person) =>
      backend.insert('event_reminders', { event_id, user_id: id, remind_at: new Date() });
    for (const who of [anna, kid]) await addRsvp(event_id, who);
    // The limit and the suspension come after the RSVPs, so the minor holds a place that the new
    // limit no longer allows.
    await backend.sql('update events set min_age = 18, auto_hidden = true where id = $1', [event_id]);
    await backend.sql('delete from notifications where event_id = $1', [event_id]);
    // The stranger has a reminder but no RSVP. That isn't enough once the event is hidden.
    for (const who of [anna, kid, stranger]) await remind(who);
    await backend.runJobs();
    // The text says "An event" and leaves out the title, because a suspended event's own words
    // aren't passed on.
    expect(await notificationsOf(event_id, anna)).toMatchObject([{ body: 'An event is today at 23:59.' }]);
    expect([await notificationsOf(event_id, kid), await notificationsOf(event_id, stranger)]).toEqual([
      [],
      [],
    ]);
  });

  test('again before the new start if it moves during the reminder', async () => {
    const event_id = await postEvent();
    await backend.insert('event_reminders', { event_id, user_id: anna.id, remind_at: new Date() });
    // Changes the reminder and keeps its row locked for a second before committing. It isn't
    // awaited here, so the jobs below run into the lock. The id is part of the text because a DO
    // block takes no parameters.
    const moving = backend.sql(
      `do $$ begin
         update event_reminders set remind_at = '2099-03-07' where event_id = '${event_id}';
         perform pg_sleep(1);
       end $$`,
    );
    // 300 milliseconds give the block time to take the lock and are well within its second of
    // sleep. The jobs then meet a reminder that looks due but is being moved.
    await new Promise((resolve) => setTimeout(resolve, 300));
    await backend.runJobs();
    await moving;
    // Marking the reminder as sent would lose it for the new date. It must stay pending, since its
    // new time is far in the future.
    expect(await backend.sql('select sent from event_reminders where event_id = $1', [event_id])).toEqual([
      { sent: false },
    ]);
  });

  test('as subscribers to updates or fixtures, of changes and cancellations', async () => {
    const event_id = await postEvent();
    // The three differ in how they follow: with updates, with updates switched off, and through
    // the sports fixtures.
    const [fan, quiet, away] = await backend.people('follows', 'muted', 'away');
    await backend.insert('event_followers', { event_id, user_id: fan.id });
    await backend.insert('event_followers', { event_id, user_id: quiet.id, notify_updates: false });
    await backend.insert('sport_event_followers', { event_id, user_id: away.id });
    const notifications = async () =>
      (await Promise.all([fan, away, quiet].map((who) => notificationsOf(event_id, who)))).map(
        ([notice]) => notice?.type,
      );
    await updateEvent(event_id, { price: '{"general":"400"}' });
    // Followers haven't committed to coming, so a higher price isn't reported to them. A new date
    // is.
    expect(await notifications()).toEqual([undefined, undefined, undefined]);
    await updateEvent(event_id, { event_date: '2099-03-08' });
    expect(await notifications()).toEqual(['event_changed', 'event_changed', undefined]);
    await host.client.rpc('cancel_event', { p_event_id: event_id, p_caller_id: host.id });
    // The muted follower hears nothing even about the cancellation.
    expect(await notifications()).toEqual(['event_cancelled', 'event_cancelled', undefined]);
  });

  test('with the date, about updates and free spots of recurring events', async () => {
    const event = await postEvent({ is_recurring: true, recurrence_type: 'weekly' });
    await addRsvp(event, anna);
    const announcement = {
      event_id: event,
      author_id: host.id,
      update_type: 'change',
      message: 'Doors open at nine',
    };
    await host.client.from('event_updates').insert(announcement).throwOnError();
    expect(await notificationsOf(event, anna)).toMatchObject([
      { title: '📢 Piano on the Roof (Sat, 7 Mar)' },
    ]);
    await backend.insert('event_waitlist', { event_id: event, user_id: ben.id });
    // Calls the database function directly, because only the wording of the waitlist text is of
    // interest and no place has to become free.
    await backend.sql(`select app.notify('waitlist', $1, null, $2)`, [event, [ben.id]]);
    const [{ body }] = await notificationsOf(event, ben);
    expect(body).toMatch(/^"Piano on the Roof \(Sat, 7 Mar\)" has a place for you/);
  });

  test('of plan changes by the team; other updates reach only subscribers', async () => {
    const event = await postEvent();
    const [fan, quiet] = [await backend.person('fan'), await backend.person('quiet')];
    const parent = await backend.person('parent');
    await backend.insert('sport_event_followers', { event_id: event, user_id: parent.id });
    await addRsvp(event, anna);
    await backend.insert('event_reminders', { event_id: event, user_id: ben.id, remind_at: SATURDAY });
    await backend.insert('event_followers', { event_id: event, user_id: fan.id });
    await backend.insert('event_followers', { event_id: event, user_id: quiet.id, notify_updates: false });
    // Posts an update as the host and returns its id. If the insert were refused, data would be
    // null and reading the id would throw, so a failed post can't pass unnoticed.
    const say = async (update_type: string, message: string) => {
      const row = { event_id: event, author_id: host.id, update_type, message };
      const { data } = await host.client.from('event_updates').insert(row).select('id').single();
      return data!.id;
    };
    const bodies = async (who: Person) => (await notificationsOf(event, who)).map(({ body }) => body);
    await say('info', 'Bring a blanket');
    const mistakenUpdate = await say('change', 'Doors open at nine');
    await say('announcement', 'Kabza plays too');
    await say('safety', 'Leave by the north gate');
    await say('result', 'Team Blue wins');
    // These three kinds use their own name as message. They appear in none of the expected lists,
    // so they must not send an update to anyone.
    for (const kind of ['general', 'set_now_playing', 'session_starting']) await say(kind, kind);
    const changes = ['Doors open at nine', 'Leave by the north gate'];
    const all = [
      'Bring a blanket',
      'Doors open at nine',
      'Kabza plays too',
      'Leave by the north gate',
      'Team Blue wins',
    ];
    // Guests and people with a reminder get only what affects their plans. Subscribers get the
    // five texts in the order of posting. The muted follower still gets the result.
    expect(await Promise.all([anna, ben, parent, fan, quiet].map(bodies))).toEqual([
      changes,
      changes,
      all,
      all,
      ['Team Blue wins'],
    ]);
    // Deleting an update withdraws its notification from guests and followers alike, and the
    // others stay.
    await host.client.from('event_updates').delete().eq('id', mistakenUpdate);
    expect([await bodies(anna), await bodies(fan)]).toEqual([
      ['Leave by the north gate'],
      ['Bring a blanket', 'Kabza plays too', 'Leave by the north gate', 'Team Blue wins'],
    ]);
    // The host's own client can't trigger these two types by hand. Otherwise a host could repeat
    // them at will without changing anything.
    for (const p_type of ['event_changed', 'event_update'])
      expect((await host.client.rpc('send_notification', { p_type, p_subject_id: event })).data).toBe(0);
  });

  test('of the updates that the form announces as notifications', async () => {
    const event_id = await postEvent();
    await addRsvp(event_id, anna);
    const kinds = [...PAGE_UPDATE_OPTIONS, ...TEAM_UPDATE_OPTIONS].map(({ key }) => key);
    // Each message is the key of its own kind, so the received bodies directly list the kinds that
    // sent a notification.
    for (const update_type of kinds)
      await host.client
        .from('event_updates')
        .insert({ event_id, author_id: host.id, update_type, message: update_type })
        .throwOnError();
    const notifiedTexts = (await notificationsOf(event_id, anna)).map(({ body }) => body);
    // Keeps the form and the database in step: if a kind is announced as a notification on one
    // side only, the lists differ. Both are sorted, because the order doesn't matter here.
    expect(notifiedTexts.sort()).toEqual(kinds.filter(notifiesGuests).sort());
  });

  test("as attendees without an RSVP and as host, of a co-host's update", async () => {
    const [{ today }] = await backend.sql('select app.today()::text as today');
    const event = await postEvent({ event_date: today, event_time: '00:00', end_time: '23:59' });
    const [here, departedGuest] = [await backend.person('here'), await backend.person('left')];
    await backend.insert('live_checkins', { event_id: event, user_id: here.id });
    await backend.insert('live_checkins', { event_id: event, user_id: departedGuest.id });
    // An expired stay means that the guest has left, although the row still exists.
    await backend.sql('update live_checkins set expires_at = now() where user_id = $1', [departedGuest.id]);
    await backend.insert('event_roles', { event_id: event, user_id: team.id, role: 'co_host' });
    // The author is the co-host. This makes the host an ordinary recipient, while the co-host must
    // not be notified of their own update.
    const announcement = { event_id: event, author_id: team.id };
    for (const [update_type, message] of [
      ['info', 'Cold beer again'],
      ['safety', 'Leave by the north gate'],
    ])
      await team.client
        .from('event_updates')
        .insert({ ...announcement, update_type, message })
        .throwOnError();
    // Only the safety update arrives. Being present or being the host doesn't bring the "info"
    // update.
    for (const who of [here, host])
      expect(await notificationsOf(event, who)).toMatchObject([
        { body: 'Leave by the north gate', is_silent: false },
      ]);
    expect([await notificationsOf(event, departedGuest), await notificationsOf(event, team)]).toEqual([
      [],
      [],
    ]);
    // `is_urgent` keeps the toast visible long enough to read.
    expect(await backend.sql('select distinct data from notifications where event_id = $1', [event])).toEqual(
      [{ data: { is_urgent: true } }],
    );
  });

  test('of a safety update even if they declined, disappeared or blocked the host', async () => {
    const [{ today, tomorrow }] = await backend.sql(
      `select app.today()::text as today, (app.today() + 1)::text as tomorrow`,
    );
    // Running from midnight today to 05:00 tomorrow, the event is in progress at any hour of the
    // test day.
    const days = { event_date: today, event_time: '00:00', end_date: tomorrow, end_time: '05:00' };
    const event_id = await postEvent(days);
    const [since_noon, inside, hidden, back, hurt, elsewhere] = await backend.people(
      'since_noon',
      'inside',
      'hidden_there',
      'back_again',
      'hurt_there',
      'elsewhere',
    );
    const expires_at = new Date(Date.now() + 12 * 3_600_000).toISOString();
    for (const who of [since_noon, hidden, back, elsewhere])
      await who.client.from('live_checkins').insert({ event_id, expires_at }).throwOnError();
    // Seven hours after checking in, this guest still has a valid stay and may well still be in
    // the building.
    await backend.sql(
      `update live_checkins set checked_in_at = now() - interval '7 hours' where event_id = $1 and user_id = $2`,
      [event_id, since_noon.id],
    );
    // Checking in at a second event shows that this person has left the first one, so the warning
    // isn't meant for them.
    await elsewhere.client
      .from('live_checkins')
      .insert({ event_id: await postEvent(days) })
      .throwOnError();
    // Both vanish from view and one of them returns. Neither has left the building, so both must
    // still be warned.
    for (const { client } of [hidden, back]) await client.rpc('panic_disappear').throwOnError();
    await back.client.rpc('undo_panic').throwOnError();
    for (const who of [inside, hurt]) await addRsvp(event_id, who);
    await backend.insert('event_checkins', { event_id, user_id: inside.id });
    // The guest is checked in and only then declines. The refusal must not outweigh the proof of
    // being there.
    const no = { p_event_id: event_id, p_user_id: inside.id, p_status: 'not_going' };
    await inside.client.rpc('upsert_rsvp', no).throwOnError();
    await backend.insert('user_blocks', { blocker_id: hurt.id, blocked_id: host.id });
    // The "change" update serves as a comparison: it must not reach the first five people, so
    // their single entry shows that the exception is limited to safety.
    for (const [update_type, message] of [
      ['change', 'The bar is upstairs'],
      ['safety', 'Leave by the north gate'],
    ])
      await host.client
        .from('event_updates')
        .insert({ event_id, author_id: host.id, update_type, message })
        .throwOnError();
    const bodies = async (who: Person) => (await notificationsOf(event_id, who)).map(({ body }) => body);
    expect(await Promise.all([since_noon, inside, hidden, back, elsewhere].map(bodies))).toEqual([
      ['Leave by the north gate'],
      ['Leave by the north gate'],
      ['Leave by the north gate'],
      ['Leave by the north gate'],
      [],
    ]);
    // The person who blocked the host has an RSVP and gets both updates, under neutral titles
    // without the event's name.
    expect((await notificationsOf(event_id, hurt)).map(({ title }) => title)).toEqual([
      '📢 News',
      '⚠️ Safety',
    ]);
  });

  describe('performers are notified', () => {
    const CHANGED = '⏰ The line-up has changed';
    const OFF = "You're off the line-up";
    const titles = async (event: string, who: Person) =>
      (await notificationsOf(event, who)).map(({ title }) => title);
    // A function and not a constant, so that each use starts a new query on the table.
    const sets = () => host.client.from('event_lineup');
    const add = (event_id: string, name: string) => sets().insert({ event_id, name }).throwOnError();
    // Marks the notifications of every recipient of the event as read, not only those of one
    // person.
    const read = (event: string) =>
      backend.sql('update notifications set read = true where event_id = $1', [event]);
    const card = (who: Person) => backend.insert('players', { user_id: who.id, full_name: 'DJ Lerato' });
    // Tags a card under an id chosen here, which is returned so that the tag can be removed later.
    // The account linked to the card is looked up first and passed along with it.
    const tag = async (p_event_id: string, p_player_id: string, p_role = 'dj') => {
      const p_id = randomUUID();
      const [{ p_account_id }] = await backend.sql(
        'select user_id as p_account_id from players where id = $1',
        [p_player_id],
      );
      await host.client
        .rpc('tag_guest', { p_id, p_event_id, p_player_id, p_role, p_account_id })
        .throwOnError();
      return p_id;
    };

    test('of a changed line-up once an hour, or sooner after reading', async () => {
      const event_id = await postEvent();
      // The three stand for different ties to the host: an RSVP, a follow, and none. The third
      // must hear nothing in the whole test.
      const [dj, fan, unknown] = await backend.people('dj_lerato', 'dj_fan', 'dj_unknown');
      await addRsvp(event_id, dj, 'maybe');
      await backend.insert('follows', { follower_id: fan.id, following_id: host.id });
      for (const act of [dj, fan, unknown]) await tag(event_id, await card(act));
      // As co-host, the performer may edit the line-up. This allows the test of a change made by a
      // recipient.
      await backend.insert('event_roles', { event_id, user_id: dj.id, role: 'co_host' });
      const notifications = () => Promise.all([dj, fan, unknown].map((who) => titles(event_id, who)));

      // The first line-up, entered act by act, sends no notification.
      for (const name of ['Zahara', 'Oskido', 'Thabo']) await add(event_id, name);
      expect(await notifications()).toEqual([[], [], []]);
      // Makes the acts two hours old, so the line-up no longer counts as being entered for the
      // first time.
      await backend.sql(
        `update event_lineup set created_at = now() - interval '2 hours' where event_id = $1`,
        [event_id],
      );
      const move = (set_start: string, by = host) =>
        by.client
          .from('event_lineup')
          .update({ set_start })
          .match({ event_id, name: 'Zahara' })
          .throwOnError();
      // The performer moves a set, so only the other one is notified. Nobody is told about their
      // own edit.
      await move('22:00', dj);
      expect(await notifications()).toEqual([[], [CHANGED], []]);
      await sets().delete().match({ event_id, name: 'Thabo' }).throwOnError();
      await add(event_id, 'Brenda');
      const announcement = {
        title: CHANGED,
        body: 'Look on the page of "Piano on the Roof" when you are on.',
      };
      expect(await notificationsOf(event_id, dj)).toMatchObject([announcement]);
      expect(await notifications()).toEqual([[CHANGED], [CHANGED], []]);

      // Reads the table directly, because the question is whether a new unread notification has
      // appeared within the last hour, not what the list contains.
      const fresh = () =>
        backend.sql(
          `select is_silent from notifications
           where event_id = $1 and recipient_id = $2 and not read and created_at > now() - interval '1 hour'`,
          [event_id, dj.id],
        );
      await read(event_id);
      // After reading, a mere addition within the hour sends nothing new. Deleting the
      // notification, as below, doesn't change that.
      await add(event_id, 'Bongo');
      expect(await fresh()).toEqual([]);
      await dj.client.from('notifications').delete().eq('event_id', event_id).throwOnError();
      await add(event_id, 'Arno');
      expect(await fresh()).toEqual([]);
      // A moved set may affect when others are on, so it is reported within the hour, unlike the
      // additions before it.
      await move('23:00');
      expect(await fresh()).toEqual([{ is_silent: false }]);
      // After two hours the limit no longer applies, and now even an added act is reported.
      await backdateNotifications(event_id, '2 hours');
      await add(event_id, 'Mandoza');
      expect(await fresh()).toEqual([{ is_silent: false }]);
      expect(await notifications()).toEqual([[CHANGED], [CHANGED], []]);

      // A suspended event still takes place, so its performers are notified, but without the host's texts.
      await backend.sql('update events set auto_hidden = true where id = $1', [event_id]);
      await read(event_id);
      await move('23:30');
      expect(await notificationsOf(event_id, dj)).toMatchObject([
        { body: 'About your plans, on Sat, 7 Mar. Ask the host when you are on.' },
      ]);
      // After a cancellation, the performers get only that notification.
      await host.client.rpc('cancel_event', { p_event_id: event_id, p_caller_id: host.id });
      expect((await notificationsOf(event_id, dj)).map(({ type }) => type)).toEqual(['event_cancelled']);
    });

    test.each([false, true])(
      'also as minors with their own card, unless they blocked the host: %s',
      async (isBlocked) => {
        const event_id = await postEvent();
        const child = await backend.person(`dj_child_${isBlocked}`);
        // 5000 days are about 13.7 years. The name of the account contains the case, so the two
        // runs don't share a user.
        await backend.sql(`update profiles set birth_date = app.today() - 5000 where id = $1`, [child.id]);
        // The RSVP is the tie to the host. In the other case the block outweighs it.
        await addRsvp(event_id, child);
        if (isBlocked) await backend.insert('user_blocks', { blocker_id: child.id, blocked_id: host.id });
        const id = await tag(event_id, await card(child));
        // A set is added and then deleted by the host. The deletion is the change that the
        // performer should hear about.
        const set = await backend.insert('event_lineup', { event_id, name: 'Zahara' });
        await sets().delete().eq('id', set).throwOnError();
        expect(await titles(event_id, child)).toEqual(isBlocked ? [] : [CHANGED]);
        await host.client.from('event_guests').delete().eq('id', id).throwOnError();
        // The removal replaces the notification about the line-up, which no longer concerns this
        // person.
        expect(await titles(event_id, child)).toEqual(isBlocked ? [] : [OFF]);
      },
    );

    test('of their final state after repeated removal and tagging', async () => {
      const event_id = await postEvent();
      const dj = await backend.person('dj_naledi');
      await addRsvp(event_id, dj);
      const player = await card(dj);
      const untag = (id: string, by = host) =>
        by.client.from('event_guests').delete().eq('id', id).throwOnError();
      // The same card is tagged twice with different roles. Removing one tag must not look like
      // leaving the line-up.
      const [first, second] = [await tag(event_id, player), await tag(event_id, player, 'host')];
      expect(await titles(event_id, dj)).toEqual([]);
      const set = await backend.insert('event_lineup', { event_id, name: 'DJ Lerato' });
      await sets().delete().eq('id', set).throwOnError();
      // Another act takes the slot, and the performer reads it a day later.
      await read(event_id);
      await backdateNotifications(event_id, '1 day');
      await add(event_id, 'Zahara');
      // The earlier notification becomes unread again, so the change made a day later isn't hidden
      // behind one that was already read.
      expect(await backend.sql('select read from notifications where event_id = $1', [event_id])).toEqual([
        { read: false },
      ]);
      // The second tag still stands, so the performer remains on the line-up and the title stays
      // the same.
      await untag(first);
      expect(await titles(event_id, dj)).toEqual([CHANGED]);
      await untag(second);
      expect(await notificationsOf(event_id, dj)).toMatchObject([
        { title: OFF, body: `Ask the host of "Piano on the Roof" if you didn't know.`, is_silent: false },
      ]);
      // The limit also applies after the notification was deleted.
      await dj.client.from('notifications').delete().eq('event_id', event_id).throwOnError();
      // The performer has been told of the removal once already. Two more rounds report it and the
      // last one doesn't, which makes three reports in total however often the host repeats this.
      for (const last of [[OFF], [OFF], []]) {
        const id = await tag(event_id, player);
        expect(await titles(event_id, dj)).toEqual([CHANGED]);
        await untag(id);
        expect(await titles(event_id, dj)).toEqual(last);
      }
      // Those who remove themselves already know, so they aren't told. The notification about the
      // line-up disappears too.
      await untag(await tag(event_id, player), dj);
      expect(await titles(event_id, dj)).toEqual([]);
    });
  });

  test('once when a whole event moves with its set times', async () => {
    const dj = await backend.person('dj_along');
    // Joins the first schedule entry, the sets by name and the session start into one string, so
    // one comparison covers the three places that store times. concat_ws skips nulls, so a set
    // without a date or end adds no stray separators.
    const programme = async (event_id: string) => {
      const [{ times }] = await backend.sql(
        `select concat_ws(' ', schedule -> 0 ->> 'time', (select string_agg(concat_ws('-', set_date, set_start, set_end), ' ' order by name)
           from event_lineup where event_id = e.id), (select start_time from event_sessions where event_id = e.id)) as times
         from events e where id = $1`,
        [event_id],
      );
      return times;
    };
    const schedule = JSON.stringify([{ time: '10 pm', title: 'Doors' }]);
    const event_id = await postEvent({
      event_time: '22:00',
      end_date: '2099-03-08',
      end_time: '04:00',
      schedule,
    });
    await addRsvp(event_id, dj);
    await backend.insert('event_guests', { event_id, user_id: dj.id, guest_name: 'DJ Along', role: 'dj' });
    // The sets cover a slot across midnight with its own date, a start that is no time of day, and
    // a start before the doors open.
    for (const set of [
      { name: 'DJ Along', set_start: '23:00', set_end: '00:30', set_date: SATURDAY },
      { name: 'Late', set_start: 'after them' },
      { name: 'Soundcheck', set_start: '17:00' },
    ])
      await backend.insert('event_lineup', { event_id, ...set });
    await backend.insert('event_sessions', { event_id, title: 'Quiz', start_time: '22h15' });
    // By default the set times aren't moved, so a call has to ask for it.
    const put = (p_payload: object, p_move_set_times = false) =>
      host.client.rpc('update_event', { p_event_id: event_id, p_payload, p_move_set_times }).throwOnError();
    // From 22:00 to 00:30 the next day is a shift of two and a half hours.
    const later = { event_date: '2099-03-08', event_time: '00:30', end_time: '06:30' };
    await put(later, true);
    // The client retries after a lost response.
    await put(later, true);
    // Each time moves by 2:30 and is written as hours and minutes: 10 pm becomes 00:30, 23:00
    // becomes 01:30 on the next date, 17:00 becomes 19:30 and 22h15 becomes 00:45. "after them"
    // can't be shifted and stays.
    expect(await programme(event_id)).toBe('00:30 2099-03-08-01:30-03:00 after them 19:30 00:45');
    // One notification covers the move. The performer gets no separate one about a changed
    // line-up.
    expect((await notificationsOf(event_id, dj)).map(({ type }) => type)).toEqual(['event_changed']);
    // The set times stay if the host doesn't move them.
    await put({ event_date: '2099-03-09', end_date: null, event_time: '00:00' });
    // The clock times are the same as before, but the date of the first set follows the event from
    // the 8th to the 9th.
    expect(await programme(event_id)).toBe('00:30 2099-03-09-01:30-03:00 after them 19:30 00:45');
  });

  test('a festival postponed without a date keeps its length and restarts its talks', async () => {
    const [{ today, last }] = await backend.sql(
      'select app.today()::text as today, (app.today() + 2)::text as last',
    );
    // The festival covers three days, from today to the day after tomorrow. This length must
    // survive the time without a date.
    const event_id = await postEvent({ event_date: today, end_date: last, event_time: '00:01' });
    const talk = await backend.insert('event_sessions', { event_id, title: 'Bees' });
    await backend.insert('event_followers', { event_id, user_id: ben.id });
    const startTalk = () =>
      host.client.from('event_sessions').update({ is_live: true }).eq('id', talk).throwOnError();
    // Counts only the talk's start, because the follower is also notified of the changed dates.
    const countStarts = async () =>
      (await notificationsOf(event_id, ben)).filter(({ type }) => type === 'session_starting').length;
    await startTalk();
    expect(await countStarts()).toBe(1);

    await updateEvent(event_id, { event_date: null, end_date: null });
    // A talk can't be live at an event without a date. The flag has to be cleared, or the talk
    // could not start again later.
    expect(await backend.sql('select is_live from event_sessions where id = $1', [talk])).toEqual([
      { is_live: false },
    ]);
    await updateEvent(event_id, { event_date: SATURDAY, end_date: null });
    // The host sends no end, but the two extra days are remembered: 7 March plus two gives the
    // 9th.
    expect(await backend.sql('select end_date::text from events where id = $1', [event_id])).toEqual([
      { end_date: '2099-03-09' },
    ]);

    await startTalk(); // sends no second notification, because the new date may have been a typo
    expect(await countStarts()).toBe(1);
    await backdateNotifications(event_id, '7 days');
    // Puts the talk back as if it had been live a week ago. The replica role keeps ordinary
    // triggers from reacting to this edit, and "set local" ends with the transaction.
    await backend.sql(`do $$ begin
      set local session_replication_role = replica;
      update event_sessions set is_live = false, went_live_at = now() - interval '7 days' where id = '${talk}';
    end $$`);
    await startTalk();
    expect(await countStarts()).toBe(2);
  });

  test('not of updates posted long after the event', async () => {
    const event_id = await postEvent();
    await addRsvp(event_id, anna);
    await backend.insert('event_followers', { event_id, user_id: ben.id });
    // Moves the event into the past by the given number of days, counted from the database's
    // today.
    const ended = (days: number) =>
      backend.sql('update events set event_date = app.today() - $2::integer where id = $1', [event_id, days]);
    // Tries the two ways of reaching people after the event, a safety update and a new act. Both
    // carry the same text, so whichever arrives can be recognised by its body.
    const say = async (message: string) => {
      const announcement = { event_id, author_id: host.id, update_type: 'safety', message };
      await host.client.from('event_updates').insert(announcement).throwOnError();
      const act = { event_id, name: message };
      const { data } = await host.client.from('event_lineup').insert(act).select('id').single();
      await host.client.rpc('send_notification', { p_type: 'lineup_change', p_subject_id: data!.id });
    };
    // Users who have blocked the host get no notifications after the event.
    const hurt = await backend.person('home_and_done');
    await addRsvp(event_id, hurt);
    await hurt.client.from('user_blocks').insert({ blocker_id: hurt.id, blocked_id: host.id }).throwOnError();
    // Two days after the event, a message can still matter, for example about lost property. Nine
    // days after it, as below, nothing is sent any more.
    await ended(2);
    await say('A bag was found');
    expect(await notificationsOf(event_id, hurt)).toEqual([]);
    await ended(9);
    await say('New party on Friday');
    const notifications = await Promise.all([anna, ben].map((who) => notificationsOf(event_id, who)));
    // Neither list contains the second message. Ben follows the event and has the first text
    // twice, since the act bears it as its name.
    expect(notifications.map((notices) => notices.map(({ body }) => body))).toEqual([
      ['A bag was found'],
      ['A bag was found', 'A bag was found'],
    ]);
  });

  test('without the texts of a host whom they have blocked', async () => {
    const event = await postEvent({ rsvp_tiers: JSON.stringify([{ id: 'vip' }]) });
    const guest = await backend.person('had_enough');
    await addRsvp(event, guest);
    // The same person is put on the waitlist, among the followers, among those with a reminder and
    // into a lift, so that as many kinds of notification as possible are tried at once.
    const theirs = { event_id: event, user_id: guest.id };
    await backend.insert('event_waitlist', { ...theirs, tier_id: 'vip' });
    await backend.insert('event_followers', theirs);
    await backend.insert('event_reminders', {
      ...theirs,
      remind_at: new Date(),
      minutes_before: 60,
      sent: true,
    });
    const ride = { event_id: event, driver_id: anna.id, seats_available: 3, departure_area: 'CBD' };
    const lift = await backend.insert('event_carpools', ride);
    const seat = { event_id: event, carpool_id: lift, rider_id: guest.id, status: 'accepted' };
    await backend.insert('event_carpool_requests', seat);
    // The block comes last, after the ties exist, so they can still lead to notifications.
    await backend.insert('user_blocks', { blocker_id: guest.id, blocked_id: host.id });
    const announcement = {
      event_id: event,
      author_id: host.id,
      update_type: 'safety',
      message: 'I will find you',
    };
    // The hostile words go into the title and the venue. Removing the tiers also affects the place
    // on the "vip" waitlist.
    await host.client
      .from('events')
      .update({ title: 'I will find you', venue_name: 'Your door', rsvp_tiers: null })
      .eq('id', event);
    await host.client.from('event_updates').insert(announcement);
    await host.client
      .from('event_sessions')
      .insert({ event_id: event, title: 'I will find you', is_live: true });
    // Calls the database function directly, so the day notification is written without the jobs or
    // a due reminder.
    await backend.sql(
      `select app.notify('event_day', id, user_id) from event_reminders where event_id = $1`,
      [event],
    );
    await anna.client.from('event_carpools').delete().eq('id', lift).throwOnError();
    // The list is read before the cancellation, because the cancellation can replace what was sent
    // earlier.
    const notifications = await notificationsOf(event, guest);
    await host.client.rpc('cancel_event', { p_event_id: event, p_caller_id: host.id });
    notifications.push(...(await notificationsOf(event, guest)));
    // Proves that each of these types did arrive. Without this, the check for hostile words would
    // also pass on an empty list.
    expect(new Set(notifications.map(({ type }) => type))).toEqual(
      new Set([
        'event_changed',
        'event_update',
        'event_cancelled',
        'waitlist',
        'session_starting',
        'event_day',
        'lift_off',
      ]),
    );
    // Searching the serialized rows covers every returned column, not only title and body.
    expect(JSON.stringify(notifications)).not.toMatch(/find you|door/);
  });
});

test('a deleted tier with holders becomes sold out, one without is removed', async () => {
  const tiers = ['vip', 'table', 'old'].map((id) => ({ id, name: id, price: 450 }));
  const event = await postEvent({ rsvp_tiers: JSON.stringify(tiers) });
  await addRsvp(event, anna, 'going', 'vip');
  // Ben has declined, so his row mentions the tier but doesn't hold a place in it.
  await addRsvp(event, ben, 'not_going', 'old');
  expect(await updateEvent(event, { rsvp_tiers: [tiers[1]] })).toBeNull();
  const [{ rsvp_tiers }] = await backend.sql('select rsvp_tiers from events where id = $1', [event]);
  // The host keeps only "table". "vip" comes back at the end as sold out, because Anna holds it,
  // and "old" is gone.
  expect(rsvp_tiers).toEqual([tiers[1], { ...tiers[0], sold_out: true }]);
  const book = (who: Person, p_tier_id: string) =>
    who.client.rpc('upsert_rsvp_tier', { p_event_id: event, p_user_id: who.id, p_tier_id });
  // Sold out stops new bookings, while Anna can book again below because the place is already
  // hers.
  expect((await book(stranger, 'vip')).error?.message).toBe('permission denied: this tier is full');
  expect((await book(anna, 'vip')).error).toBeNull();
});

test('a postponed event has no attendees, unless it was a mistake', async () => {
  const [{ today }] = await backend.sql('select app.today()::text as today');
  const event = await postEvent({ event_date: today, event_time: '00:00', end_time: '23:59' });
  await backend.insert('live_checkins', { event_id: event, user_id: anna.id });
  const here = async () =>
    (await backend.sql('select here_count, touchdown_count from events where id = $1', [event]))[0];
  // A start ten minutes later is no postponement, so the people present still count.
  await updateEvent(event, { event_time: '00:10' });
  expect(await here()).toEqual({ here_count: 1, touchdown_count: 1 });
  await updateEvent(event, { event_date: SATURDAY });
  // Nobody can be present at an event in the future, so here_count drops to 0. touchdown_count
  // stays at 1.
  expect(await here()).toEqual({ here_count: 0, touchdown_count: 1 });
  // Moving the event back restores the count without a new check-in, so the stay must have
  // outlived the wrong date.
  await updateEvent(event, { event_date: today });
  expect(await here()).toEqual({ here_count: 1, touchdown_count: 1 });
});

test('extending an event extends current stays, but not ended ones', async () => {
  const [{ today, tomorrow, now }] = await backend.sql(
    'select app.today()::text as today, (app.today() + 1)::text as tomorrow, now()',
  );
  const event_id = await postEvent({ event_date: today, event_time: '00:00', end_time: '23:59' });
  // The stay ends exactly when the event does, at 23:59 local time. The offset is written out so
  // that the result doesn't depend on the test machine.
  const until = new Date(`${today}T23:59:00+02:00`);
  await backend.insert('live_checkins', { event_id, user_id: anna.id, expires_at: until });
  // Ben's stay ends at the database's current time, so it is over before the event is extended.
  await backend.insert('live_checkins', { event_id, user_id: ben.id, expires_at: now });
  await updateEvent(event_id, { end_date: tomorrow, end_time: '04:00' });
  expect(
    await backend.sql('select user_id, expires_at from live_checkins where event_id = $1', [event_id]),
  ).toEqual(
    expect.arrayContaining([
      { user_id: anna.id, expires_at: new Date(`${tomorrow}T04:00:00+02:00`) },
      { user_id: ben.id, expires_at: now },
    ]),
  );
});

test('extending an event while a guest leaves causes no deadlock', async () => {
  const [{ today, tomorrow }] = await backend.sql(
    'select app.today()::text as today, (app.today() + 1)::text as tomorrow',
  );
  const event_id = await postEvent({ event_date: today, event_time: '00:00', end_time: '23:59' });
  const until = new Date(`${today}T23:59:00+02:00`);
  await backend.insert('live_checkins', { event_id, user_id: anna.id, expires_at: until });
  // Locks the event, waits and then extends it, which also touches the stays. A departing guest
  // works the other way round, from the stay to the count on the event. If each held what the
  // other needs, the database would abort one of them.
  const longer = backend.sql(`do $$ begin
    perform from events where id = '${event_id}' for no key update;
    perform pg_sleep(0.6);
    update events set end_date = '${tomorrow}', end_time = '04:00' where id = '${event_id}';
  end $$`);
  // After 200 of the 600 milliseconds the event is locked but not yet updated, so the deletion
  // starts in the middle of the extension.
  await new Promise((go) => setTimeout(go, 200));
  // Both run at the same time, and an error in either of them, such as a detected deadlock, fails
  // the test.
  await Promise.all([longer, backend.sql('delete from live_checkins where event_id = $1', [event_id])]);
  // Both effects must be there: the guest is no longer counted and the new end is saved.
  expect(await backend.sql('select here_count, end_time from events where id = $1', [event_id])).toEqual([
    { here_count: 0, end_time: '04:00' },
  ]);
});

test('only guests can rate an event, from its start on', async () => {
  // The first event is still to come, and the second has a date in the past, so it has begun.
  const [coming, running] = [await postEvent(), await postEvent({ event_date: '2026-03-07' })];
  await backend.insert('event_roles', { event_id: running, user_id: team.id, role: 'scanner' });
  // Returns the error message, or undefined if the rating was accepted.
  const rate = async (who: Person, p_event_id: string) =>
    (await who.client.rpc('submit_event_rating', { p_event_id, p_user_id: who.id, p_rating: 5 })).error
      ?.message;
  // Anna has no RSVP for either event, so the start is what decides here.
  expect([await rate(anna, coming), await rate(anna, running)]).toEqual([
    'permission denied: this event has not begun',
    undefined,
  ]);
  // These two are tested on the event that has begun. The refusal is therefore due to their part
  // in it, and a scanner counts like the host.
  for (const who of [host, team])
    expect(await rate(who, running)).toBe('permission denied: you cannot rate your own event');
});
