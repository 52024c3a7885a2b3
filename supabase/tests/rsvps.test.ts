/*
 * These tests check the database rules for answering events: RSVPs, tiers and capacity, the
 * waitlist, counters, and functions that return data for the caller. Most tests post events of
 * their own, act through each person's client so that permissions apply, and then read the stored
 * rows back. `backend.sql` bypasses the clients to shift timestamps, change profiles or replace
 * time functions where a rule depends on them. The people are shared between tests, so tests that
 * change profiles, follows or database functions put them back before they finish. Many assertions
 * await several calls inside one array literal, which runs them in order from left to right.
 */
import type { Person } from '../../server/testing';
import {
  anna,
  backend,
  ben,
  event,
  ghost,
  organiser,
  postEvent,
  readStoredEvent,
  rsvpGoing,
  setUpEvent,
} from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

test('the server sets the time of an RSVP', async () => {
  const id = await postEvent();
  // Returns milliseconds, so two readings can be compared with `toBe`. It takes the first row
  // without naming a user, which works because Ben's is the only RSVP of this event.
  const since = async () =>
    (
      await backend.sql('select answered_at from event_rsvps where event_id = $1', [id])
    )[0].answered_at.getTime();
  // Every call also sends a date in 2000. The checks below would fail if that value were stored,
  // because the first reading has to be close to the present.
  const answer = (status: string) =>
    unwrap(
      ben.client
        .from('event_rsvps')
        .upsert(
          { event_id: id, user_id: ben.id, status, answered_at: '2000-01-01' },
          { onConflict: 'event_id,user_id' },
        ),
    );
  await answer('going');
  const first = await since();
  // The minute of tolerance covers the duration of the request and a difference between the clocks
  // of the test process and the database.
  expect(Math.abs(first - Date.now())).toBeLessThan(60_000);
  await answer('going');
  // Repeating the same answer must leave the time exactly as it was. Only a real change, such as
  // "going" to "maybe", moves it forward.
  expect(await since()).toBe(first);
  await answer('maybe');
  const second = await since();
  expect(second).toBeGreaterThan(first);
  // Changing the tier also updates the time.
  await unwrap(
    organiser.client
      .from('events')
      .update({ rsvp_tiers: [{ id: 'vip' }] })
      .eq('id', id),
  );
  await unwrap(ben.client.from('event_rsvps').update({ tier_id: 'vip' }).eq('event_id', id));
  expect(await since()).toBeGreaterThan(second);
});

describe('capacity', () => {
  // Created once for the whole block. The waitlist tests identify people by their position in this
  // array, so its order matters, and a profile changed in one test stays changed for the next.
  let crowd: Person[];
  beforeAll(async () => {
    crowd = await Promise.all([...Array(20)].map((_, index) => backend.person(`crowd_${index}`)));
  });

  // Each row holds a label, the columns of the event, the tier to ask for, the number of spots and
  // the expected refusal. The first row also sets `max_attendees` to 0, and three guests still get
  // in, so zero there doesn't mean that there is no room.
  test.each([
    ['an event', { capacity: 3, max_attendees: 0 }, undefined, 3, 'this event is full'],
    ['a tier', { rsvp_tiers: [{ id: 'vip', name: 'VIP', capacity: 2 }] }, 'vip', 2, 'this tier is full'],
  ])('never assigns the last spots of %s twice', async (_, limits, tier, spotCount, refusal) => {
    const small = await postEvent(limits);
    // All twenty requests are started before any is awaited, so they compete for the last spots.
    // The client reports a refusal in `error` instead of rejecting, which lets `Promise.all`
    // collect every answer.
    const answers = await Promise.all(
      crowd.map(({ client, id }) =>
        client
          .from('event_rsvps')
          .upsert(
            { event_id: small, user_id: id, status: 'going', tier_id: tier },
            { onConflict: 'event_id,user_id' },
          ),
      ),
    );
    const refused = answers.filter(({ error }) => error);
    // With 20 people, 3 spots leave 17 refusals and 2 spots leave 18. One refusal fewer would mean
    // that a spot was given away twice.
    expect(refused).toHaveLength(crowd.length - spotCount);
    for (const { error } of refused) expect(error!.message).toBe(`permission denied: ${refusal}`);
    expect(await readStoredEvent(small)).toMatchObject({ going: spotCount, rsvp_count: spotCount });

    // Repeating an RSVP keeps the spot; withdrawing it frees the spot.
    const [winner, loser] = [answers.findIndex((a) => !a.error), answers.findIndex((a) => a.error)].map(
      (at) => crowd[at]!,
    );
    // Sends the same upsert as the first round, so a repeated "going" reaches the row that already
    // exists for this user.
    const answer = (who: Person) =>
      who.client
        .from('event_rsvps')
        .upsert(
          { event_id: small, user_id: who.id, status: 'going', tier_id: tier },
          { onConflict: 'event_id,user_id' },
        );
    // The event or tier is full at this point, so this passes only if the check doesn't count the
    // winner's own spot against them.
    expect((await answer(winner!)).error).toBeNull();
    await unwrap(winner!.client.from('event_rsvps').delete().eq('event_id', small));
    expect((await answer(loser!)).error).toBeNull();
    // One guest left and one was let in, so the counters must be back at the same number. A missed
    // decrement or increment would show here.
    expect(await readStoredEvent(small)).toMatchObject({ going: spotCount, rsvp_count: spotCount });
  });

  test('accepts simultaneous RSVPs of one user through all functions', async () => {
    const party = await postEvent({ rsvp_tiers: [{ id: 'vip' }] });
    const pair = { event_id: party, user_id: anna.id };
    const rpcArgs = { p_event_id: party, p_user_id: anna.id };
    const answers = () => anna.client.from('event_rsvps');
    // The requests are functions because each call needs a new query. Together they cover insert,
    // update, the tier function and delete, all on the same row.
    const requests = [
      () => answers().upsert({ ...pair, status: 'going' }, { onConflict: 'event_id,user_id' }),
      () => answers().update({ status: 'maybe' }).match(pair),
      () => anna.client.rpc('upsert_rsvp_tier', { ...rpcArgs, p_tier_id: 'vip' }),
      () => answers().delete().match(pair),
    ];
    // Sixty calls over four kinds give fifteen of each, all for the same user and event. No call
    // may fail, whether from a deadlock, a duplicate key or a missing row.
    const calls = [...Array(60)].map((_, index) => requests[index % requests.length]!());
    expect((await Promise.all(calls)).flatMap(({ error }) => error?.message ?? [])).toEqual([]);
    // The order in which the calls finish isn't fixed, so the expected number is counted from the
    // rows. It is 0 or 1, depending on what ran last.
    const [{ total }] = await backend.sql(
      `select count(*)::int as total from event_rsvps where event_id = $1 and status = 'going'`,
      [party],
    );
    expect(await readStoredEvent(party)).toMatchObject({ going: total });

    // The three keys take turns, twenty taps each. A user has one reaction per event, so a new key
    // replaces the old one and the count stays at 1.
    const taps = [...Array(60)].map((_, index) =>
      anna.client.rpc('upsert_event_reaction', { ...rpcArgs, p_key: ['fire', 'heart', 'hype'][index % 3] }),
    );
    expect((await Promise.all(taps)).flatMap(({ error }) => error?.message ?? [])).toEqual([]);
    expect(await readStoredEvent(party)).toMatchObject({ reaction_count: 1 });
  });

  test('rejects unknown tiers, but accepts a returning guest of a deleted one', async () => {
    const dinner = await postEvent({ rsvp_tiers: [{ id: 'table', capacity: 4 }] });
    const book = (tier: string) =>
      anna.client.rpc('upsert_rsvp_tier', { p_event_id: dinner, p_user_id: anna.id, p_tier_id: tier });
    expect((await book('balcony')).error?.message).toContain('permission denied');
    await unwrap(book('table'));
    // Declining keeps the row, so Anna is a returning guest when she answers again below.
    await unwrap(anna.client.from('event_rsvps').update({ status: 'not_going' }).eq('event_id', dinner));
    await unwrap(organiser.client.from('events').update({ rsvp_tiers: null }).eq('id', dinner));
    // The event has no tiers any more. The answer is accepted without a tier instead of being
    // refused because "table" is unknown.
    expect(await rsvpGoing(anna, dinner)).toMatchObject({ status: 'going', tier_id: null });
  });

  test("lists tonight's ticket even with a hundred later ones", async () => {
    const regular = await backend.person('every_night');
    const tonight = await postEvent({ event_date: daysAhead(0) });
    // One statement creates an event for each of the next 100 days and an RSVP for each, and the
    // `union` adds the RSVP for tonight. That makes 101 tickets, so a list that keeps only the 100
    // latest dates would drop tonight's.
    await backend.sql(
      `with later as (
         insert into events (author_id, title, event_date)
         select $1, 'Later', app.today() + n from generate_series(1, 100) n returning id)
       insert into event_rsvps (event_id, user_id, status) select id, $2::uuid, 'going' from later union select $3::uuid, $2::uuid, 'going'`,
      [organiser.id, regular.id, tonight],
    );
    const tickets = await unwrap(regular.client.rpc('own_tickets'));
    expect(tickets.map(({ event_id }: { event_id: string }) => event_id)).toContain(tonight);
  });

  test('a guest who returns after declining gets the default tier', async () => {
    const dinner = await postEvent({ price: '180', rsvp_tiers: [{ id: 'table', price: 3200 }] });
    const answer = async (status: string) =>
      (
        await unwrap(
          anna.client
            .from('event_rsvps')
            .upsert({ event_id: dinner, user_id: anna.id, status }, { onConflict: 'event_id,user_id' })
            .select('tier_id')
            .single(),
        )
      ).tier_id;
    await unwrap(
      anna.client.rpc('upsert_rsvp_tier', { p_event_id: dinner, p_user_id: anna.id, p_tier_id: 'table' }),
    );
    // "Maybe" keeps the tier, so going back to "going" still finds "table".
    expect([await answer('maybe'), await answer('going')]).toEqual(['table', 'table']);
    // Declining clears the tier, and the next "going" doesn't bring it back. The guest has to
    // choose the tier at 3200 again instead of silently returning to it.
    expect([await answer('not_going'), await answer('going')]).toEqual([null, null]);
  });

  describe('the waitlist', () => {
    // Makes an upsert do nothing when the user already has an entry, so joining twice is neither
    // an error nor a change.
    const IN_LINE_ALREADY = { onConflict: 'event_id,user_id', ignoreDuplicates: true };
    // A null tier means the line for the event as a whole. `unwrap` turns an error into a
    // rejection, so a refused entry fails the test at this point.
    const wait = (who: Person, id: string, tier_id: string | null = null) =>
      unwrap(who.client.from('event_waitlist').insert({ event_id: id, user_id: who.id, tier_id }));
    const book = (who: Person, id: string, tier: string) =>
      unwrap(who.client.rpc('upsert_rsvp_tier', { p_event_id: id, p_user_id: who.id, p_tier_id: tier }));
    // Declines by updating the row instead of deleting it. The filter names no user, so the tests
    // rely on the database to limit the update to the caller's own RSVP.
    const leave = (who: Person, id: string) =>
      unwrap(who.client.from('event_rsvps').update({ status: 'not_going' }).eq('event_id', id));
    // Returns positions in `crowd`, oldest notification first, so `[2, 3]` means that `crowd[2]`
    // was notified before `crowd[3]`. The recipient breaks ties between equal times, and someone
    // outside the crowd would appear as -1. A user notified twice is listed twice.
    const notifiedUsers = async (id: string) =>
      (
        await backend.sql(
          `select recipient_id from notifications where event_id = $1 and type = 'waitlist' order by created_at, recipient_id`,
          [id],
        )
      ).map((row) => crowd.findIndex((who) => who.id === row.recipient_id));

    test.each([[true], [false]])(
      'ends with a notification when its tier is removed, with holders: %s',
      async (isHeld) => {
        const [a, b] = crowd as [Person, Person];
        const tiers = [{ id: 'vip', name: 'VIP', capacity: 1 }, { id: 'floor' }];
        const id = await postEvent({ rsvp_tiers: tiers });
        await book(a, id, 'vip');
        await wait(b, id, 'vip');
        // Deletes the holder's RSVP directly, so in this case the tier is empty when it is
        // removed. The waiting user must end up with the same single notification either way.
        if (!isHeld) await backend.sql('delete from event_rsvps where event_id = $1', [id]);
        const change = (columns: object) =>
          unwrap(organiser.client.from('events').update(columns).eq('id', id));
        await change({ rsvp_tiers: tiers.slice(1) });
        // Changes only the remaining tier. The user has already been told that the line ended, so
        // this update must not add a second message.
        await change({ rsvp_tiers: [{ id: 'floor', capacity: 9 }] });
        const titles = () => backend.sql('select title from notifications where event_id = $1', [id]);
        expect(await titles()).toEqual([{ title: 'Your waitlist has ended' }]);
        // The tier returns with two spots, at least one of them free. The user is offered it
        // without joining again, and the offer takes the place of the message that the waitlist
        // ended, so there is still just one row.
        await change({ rsvp_tiers: [{ ...tiers[0], capacity: 2 }, { id: 'floor' }] });
        expect(await titles()).toEqual([{ title: 'A spot opened up 🎟️' }]);
      },
    );

    test('sends no further notifications when a tier is closed and reopened repeatedly', async () => {
      const [a, b] = crowd as [Person, Person];
      const tiers = [{ id: 'vip', capacity: 1 }, { id: 'floor' }];
      const id = await postEvent({ rsvp_tiers: tiers });
      await book(a, id, 'vip');
      await wait(b, id, 'vip');
      // Switches the `sold_out` flag of the tier and returns how many waitlist notifications exist
      // afterwards, not how many were added.
      const close = async (sold_out: boolean) => {
        const rsvp_tiers = [{ ...tiers[0], sold_out }, tiers[1]];
        await unwrap(organiser.client.from('events').update({ rsvp_tiers }).eq('id', id));
        return (await notifiedUsers(id)).length;
      };
      // Closing the tier notifies the waiting user. Reopening takes that notification back, since
      // the only spot is still held and there is nothing to offer.
      expect([await close(true), await close(false)]).toEqual([1, 0]);
      for (let attempt = 0; attempt < 10; attempt++) {
        await close(true);
        await close(false);
      }
      // After the repeated rounds, closing the tier no longer creates a notification, so the count
      // stays at 0 where the first round gave 1.
      expect(await close(true)).toBe(0);
      await unwrap(
        organiser.client
          .from('events')
          .update({ rsvp_tiers: [{ id: 'vip', capacity: 2 }] })
          .eq('id', id),
      );
      // A spot that is really free is still announced after all the switching, but the
      // notification is silent.
      expect(
        await backend.sql('select title, is_silent from notifications where event_id = $1', [id]),
      ).toEqual([{ title: 'A spot opened up 🎟️', is_silent: true }]);
    });

    test('removes users who decline', async () => {
      const [a, b, c] = crowd as [Person, Person, Person];
      const id = await postEvent({ capacity: 1 });
      await rsvpGoing(a, id);
      await wait(b, id);
      await wait(c, id);
      // B has no RSVP yet, only a waitlist entry, so the first call inserts a "not_going" row. The
      // second call finds that row and changes nothing in it.
      const stay = () =>
        unwrap(
          b.client
            .from('event_rsvps')
            .upsert({ event_id: id, user_id: b.id, status: 'not_going' }, { onConflict: 'event_id,user_id' }),
        );
      await stay();
      await leave(a, id);
      // B joined first, but the spot goes to c, at position 2, because declining removed b from
      // the line.
      expect(await notifiedUsers(id)).toEqual([2]);
      // Repeating the request after a lost response doesn't remove a waitlist entry created in the meantime.
      await wait(b, id);
      await stay();
      // The rows are c's entry, which holds the offer, and b's new one. The query selects no
      // columns because only the number of rows matters.
      expect(await backend.sql('select from event_waitlist where event_id = $1', [id])).toHaveLength(2);
    });

    test('notifies the next user of a free spot once', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await postEvent({ capacity: 2 });
      await rsvpGoing(a, id);
      await rsvpGoing(b, id);
      await wait(c, id);
      await wait(d, id);
      expect(await notifiedUsers(id)).toEqual([]);
      await leave(a, id);
      // The second withdrawal changes nothing, so it must not count as another free spot and
      // notify d.
      await leave(a, id);
      expect(await notifiedUsers(id)).toEqual([2]);
      // The second free spot is offered to the next in line.
      await unwrap(organiser.client.from('events').update({ capacity: 3 }).eq('id', id));
      // With a capacity of 3 and only b going, two spots are free. C's offer still covers one, so
      // d gets the other and c isn't notified again.
      expect(await notifiedUsers(id)).toEqual([2, 3]);
      const titles = 'select distinct title from notifications where event_id = $1';
      expect(await backend.sql(titles, [id])).toEqual([{ title: 'A spot opened up 🎟️' }]);
      // Taking the spot removes the waitlist entry. An unsuccessful user keeps their position.
      await rsvpGoing(c, id);
      await rsvpGoing(a, id);
      const line = 'select user_id, told_at from event_waitlist where event_id = $1';
      // B, c and a now fill all three spots. A took the one offered to d, so d's `told_at` is
      // cleared, which makes d eligible for the next offer.
      expect(await backend.sql(line, [id])).toEqual([{ user_id: d.id, told_at: null }]);
      // Marks d's earlier notification as read, so the next free spot produces a new one.
      await backend.sql('update notifications set read = true where event_id = $1', [id]);
      await leave(b, id);
      expect(await notifiedUsers(id)).toEqual([2, 3, 3]);
      // A notification that was shown only on the lock screen counts as unread.
      await rsvpGoing(b, id);
      // The last notification stays unread here and is only made 11 minutes older. The next free
      // spot then adds another row for d. All rows of the event move by the same amount, so their
      // order is kept.
      await backend.sql(
        `update notifications set created_at = created_at - interval '11 minutes' where event_id = $1`,
        [id],
      );
      await leave(b, id);
      expect(await notifiedUsers(id)).toEqual([2, 3, 3, 3]);
    });

    test('keeps an offered spot from a user who repeatedly withdraws and returns', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await postEvent({ capacity: 1 });
      await rsvpGoing(a, id);
      await wait(b, id);
      // Returns the error message, or undefined when the user got back in, so refusals can be
      // compared in the loop below.
      const back = () =>
        a.client
          .rpc('upsert_rsvp', { p_event_id: id, p_user_id: a.id, p_status: 'going' })
          .then(({ error }) => error?.message);
      // Withdrawing in two steps, over "maybe", frees only one spot.
      const maybeNot = async (who: Person, p_event_id: string) => {
        await unwrap(who.client.rpc('upsert_rsvp', { p_event_id, p_user_id: who.id, p_status: 'maybe' }));
        await leave(who, p_event_id);
      };
      const gaveUpError = 'permission denied: you gave up your place, and it was offered to the waitlist';
      // The first two returns are accepted and the third is refused. If the two steps of
      // `maybeNot` counted as two withdrawals, the refusal would already come in the second round.
      for (const [giveBack, answer] of [
        [maybeNot, undefined],
        [leave, undefined],
        [leave, gaveUpError],
      ] as const) {
        await giveBack(a, id);
        // Ages the offer before a returns, so that each of the three rounds leaves a notification
        // of its own for b.
        await backend.sql(
          `update notifications set created_at = created_at - interval '11 minutes' where event_id = $1`,
          [id],
        );
        expect(await back()).toBe(answer);
      }
      expect(await notifiedUsers(id)).toEqual([1, 1, 1]);
      // Other users may take the spot first, and a spot that wasn't offered to the waitlist is open to
      // everyone.
      await rsvpGoing(c, id);
      // C holds one of three spots and b is in line for one, which leaves a third that nobody was
      // offered. That one is open to a, despite the refusal above.
      await unwrap(organiser.client.from('events').update({ capacity: 3 }).eq('id', id));
      expect(await back()).toBeUndefined();
      // The waitlist doesn't offer a spot to a user who would be refused.
      await leave(a, id);
      await wait(a, id);
      await backend.runJobs();
      await rsvpGoing(d, id);
      // C and d hold two of the three spots, and a can take the last one. A's own waitlist entry
      // must not get in the way of returning.
      expect(await back()).toBeUndefined();
    });

    test("skips users who have left the app or can't attend", async () => {
      const [a, b, c, d, young] = crowd as [Person, Person, Person, Person, Person];
      const id = await postEvent({ capacity: 1 });
      await rsvpGoing(a, id);
      // The order matters: the three people who can't be offered the spot are all ahead of d, so d
      // is reached only if each of them is skipped.
      for (const who of [b, c, young, d]) await wait(who, id);
      // 6000 days are a little over 16 years, which is below the minimum age of 18 set next. Both
      // changes come after the user joined the line, so the age has to be checked when the spot is
      // offered.
      await backend.sql('update profiles set birth_date = $2 where id = $1', [young.id, daysAhead(-6000)]);
      await backend.sql('update events set min_age = 18 where id = $1', [id]);
      await backend.insert('user_blocks', { blocker_id: organiser.id, blocked_id: b.id });
      await backend.sql('update profiles set deleted_at = now() where id = $1', [c.id]);
      await leave(a, id);
      expect(await notifiedUsers(id)).toEqual([3]);
      await backend.sql('delete from user_blocks where blocked_id = $1', [b.id]);
      await backend.sql('update profiles set deleted_at = null where id = $1', [c.id]);
      // A user who requests deletion while holding an offer doesn't block the waitlist.
      await backend.sql('update profiles set deleted_at = now() where id = $1', [d.id]);
      await backend.runJobs();
      // B and c can be offered spots again, and b is ahead of c. Once d is deleted, the job passes
      // the offer to b. D's notification remains in the list.
      expect(await notifiedUsers(id)).toEqual([3, 1]);
      // The crowd is shared with the tests that follow, so the profiles must be usable again.
      await backend.sql('update profiles set deleted_at = null where id = $1', [d.id]);
      await backend.sql('update profiles set birth_date = null where id = $1', [young.id]);
    });

    test('exists per tier and moves on after an hour without an answer', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await postEvent({
        // The event is a festival on its fourth day.
        event_date: daysAhead(-3),
        end_date: daysAhead(3),
        rsvp_tiers: [
          { id: 'table', name: 'Table', capacity: 1 },
          { id: 'vip', name: 'VIP', capacity: 1 },
        ],
      });
      await book(a, id, 'table');
      await book(b, id, 'vip');
      await wait(c, id, 'table');
      await wait(d, id, 'table');
      await leave(b, id);
      // B's spot in "vip" is free, but c and d wait for "table", so nobody is notified.
      expect(await notifiedUsers(id)).toEqual([]);
      await book(a, id, 'vip');
      // A moves from "table" to "vip", which frees the table without any withdrawal. C is first in
      // that line.
      expect(await notifiedUsers(id)).toEqual([2]);
      await backend.runJobs();
      expect(await notifiedUsers(id)).toEqual([2]);
      // Makes the offer 61 minutes old, just past the hour. Entries that haven't been told keep a
      // null time, because subtracting from null gives null.
      await backend.sql(`update event_waitlist set told_at = told_at - interval '61 minutes'`);
      await backend.runJobs();
      expect(await notifiedUsers(id)).toEqual([2, 3]);
      // C's unanswered offer doesn't remove c from the line, so two people still wait for "table".
      // D holds no tier and sees only their own line.
      expect(await unwrap(d.client.rpc('event_places', { p_event_id: id }))).toEqual({
        taken: { vip: 1 },
        waiting: { table: 2 },
        own_tier: null,
        own_line: 'table',
      });
    });

    test('wakes only one user at night about a spot for the next day', async () => {
      const [a, b, c] = crowd as [Person, Person, Person];
      const id = await postEvent({ event_date: daysAhead(1), capacity: 1 });
      await rsvpGoing(a, id);
      for (const who of [b, c]) await wait(who, id);
      await leave(a, id);
      await backend.sql(`update event_waitlist set told_at = told_at - interval '61 minutes'`);
      // Saves the source of the function so that it can be restored after the test has replaced
      // it.
      const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.local_time'::regproc) as kept`);
      const toldAt = async (hour: string) => {
        // Makes the present moment appear as the given hour today and shifts other times by their
        // distance from now, so the night can be tested at any time of day.
        await backend.sql(`create or replace function app.local_time(p_at timestamptz default now()) returns timestamp
          language sql stable return current_date + time '${hour}' + (p_at - now())`);
        await backend.sql('select app.offer_places($1)', [id]);
        return notifiedUsers(id);
      };
      try {
        // B was notified when a left. B's offer is more than an hour old, but at 02:00 and 08:59
        // it isn't passed on. At 09:01 c gets the next notification.
        expect([await toldAt('02:00'), await toldAt('08:59'), await toldAt('09:01')]).toEqual([
          [1],
          [1],
          [1, 2],
        ]);
      } finally {
        // The replaced function belongs to the database and not to this test, so it must be
        // restored even when an assertion fails.
        await backend.sql(kept);
      }
    });

    test('ignores late withdrawals from morning events', async () => {
      const [a, b] = crowd as [Person, Person];
      const [{ kept }] = await backend.sql(`select pg_get_functiondef('app.event_end'::regproc) as kept`);
      const received: number[][] = [];
      try {
        for (const event_time of ['08:00', '13:00', '20:00']) {
          // The event is dated yesterday, so all three starting times have passed whenever the
          // test runs. Only the time of day differs between the rounds.
          const id = await postEvent({ event_date: daysAhead(-1), event_time, capacity: 1 });
          // Pretends that the event hasn't ended yet.
          await backend.sql(`create or replace function app.event_end(p_event events) returns timestamptz
            language plpgsql stable as $$ begin return now() + interval '1 hour'; end $$`);
          await rsvpGoing(a, id);
          await wait(b, id);
          await leave(a, id);
          received.push(await notifiedUsers(id));
        }
      } finally {
        await backend.sql(kept);
      }
      // A spot given up after the 08:00 event started isn't offered to anyone. For the events at
      // 13:00 and 20:00, b is still notified.
      expect(received).toEqual([[], [1], [1]]);
    });

    test('offers better tiers to guests, and leaves their old spots to others', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const table = { id: 'table', name: 'Table', capacity: 1 };
      const id = await postEvent({ capacity: 3, rsvp_tiers: [table, { id: 'floor', name: 'Floor' }] });
      await book(a, id, 'table');
      await book(b, id, 'floor');
      await wait(b, id, 'table');
      await book(c, id, 'floor');
      await wait(d, id, 'table');
      // Three guests are now going to an event with room for two, so there is no spot for a
      // newcomer even when a tier has one.
      await backend.sql('update events set capacity = 2 where id = $1', [id]);
      await book(a, id, 'floor');
      // A's move to the floor frees the table. B already counts as a guest and can switch without
      // taking another spot, while d would need one.
      expect(await notifiedUsers(id)).toEqual([1]);
      await backend.sql('update events set capacity = 4 where id = $1', [id]);
      await wait(crowd[4]!, id);
      await backend.runJobs();
      // With four spots and three guests, one newcomer fits. The table is still reserved for b, so
      // d is passed over and the spot goes to `crowd[4]`, who waits for no particular tier.
      expect(await notifiedUsers(id)).toEqual([1, 4]);
      await book(b, id, 'table');
      // B's move changes the tier but not the number of guests. The one free spot is already
      // offered and the table is taken again, so nobody else is notified.
      expect(await notifiedUsers(id)).toEqual([1, 4]);
    });

    test('offers a better tier while another spot is reserved', async () => {
      const [a, b, c, d] = crowd as [Person, Person, Person, Person];
      const id = await postEvent({
        capacity: 2,
        rsvp_tiers: [{ id: 'table', capacity: 1 }, { id: 'floor' }],
      });
      await book(a, id, 'table');
      await book(b, id, 'floor');
      for (const who of [c, d]) await wait(who, id);
      await wait(b, id, 'table');
      await leave(a, id);
      // A's withdrawal frees both the table and a spot at the event. B is offered the table and c
      // the spot. The result is sorted because the order of these two notifications doesn't
      // matter.
      expect((await notifiedUsers(id)).sort()).toEqual([1, 2]);
      await backend.runJobs();
      await book(b, id, 'table');
      // B only switches tiers, so the spot offered to c is still the only free one and d must not
      // be notified.
      expect(await notifiedUsers(id)).toHaveLength(2);
    });

    test('a spot offered only to a current guest is free for everyone', async () => {
      const [a, b] = crowd as [Person, Person];
      const id = await postEvent({
        capacity: 2,
        rsvp_tiers: [{ id: 'table', capacity: 1 }, { id: 'floor' }],
      });
      await book(a, id, 'table');
      await book(b, id, 'floor');
      await wait(b, id, 'table');
      // Four rounds are more than the two returns allowed above when a spot had been offered to
      // the waitlist. Here b needs only the table and not another spot at the event, so a is let
      // back in each time, and b is notified once.
      for (let change = 0; change < 4; change++) {
        await leave(a, id);
        await book(a, id, 'floor');
      }
      expect(await notifiedUsers(id)).toEqual([1]);
    });

    test('handles simultaneous RSVPs, withdrawals and entries without deadlocks', async () => {
      const id = await postEvent({ capacity: 5, rsvp_tiers: [{ id: 'table', name: 'Table', capacity: 2 }] });
      const requests = [
        (who: Person) => who.client.rpc('upsert_rsvp_tier', { ...rpcArgs(who), p_tier_id: 'table' }),
        (who: Person) =>
          who.client.from('event_waitlist').upsert({ event_id: id, user_id: who.id }, IN_LINE_ALREADY),
        (who: Person) => who.client.rpc('upsert_rsvp', { ...rpcArgs(who), p_status: 'going' }),
        (who: Person) => who.client.from('event_waitlist').delete().eq('event_id', id),
        (who: Person) => who.client.from('event_rsvps').delete().eq('event_id', id),
      ];
      // Declared after `requests`, which is fine because the functions there read it only when
      // they are called.
      const rpcArgs = (who: Person) => ({ p_event_id: id, p_user_id: who.id });
      // Each of the 20 people sends 10 requests. The kind moves on by one in every round, for
      // example 0, 1, 2 for the first person at indexes 0, 20 and 40, so everyone sends each of
      // the five kinds twice.
      const calls = [...Array(200)].map((_, index) =>
        requests[(index * 7 + Math.floor(index / 20)) % 5]!(crowd[index % 20]!),
      );
      const refusals = (await Promise.all(calls)).flatMap(({ error }) => error?.message ?? []);
      // A full event, a full tier and a place the user already has are expected refusals. Any
      // other message, such as a deadlock, fails the test.
      expect(
        refusals.filter((why) => !/(this (event|tier) is full|have that place already)$/.test(why)),
      ).toEqual([]);
      const [{ total }] = await backend.sql(
        `select count(*)::int as total from event_rsvps where event_id = $1 and status = 'going'`,
        [id],
      );
      expect(await readStoredEvent(id)).toMatchObject({ going: total });
      // How many people end up going depends on timing, so only the limit and the match with the
      // stored counter are checked.
      expect(total).toBeLessThanOrEqual(5);
    });

    test("can't be reordered or notified by users", async () => {
      const [a, b, c] = crowd as [Person, Person, Person];
      const id = await postEvent({ capacity: 1 });
      await rsvpGoing(a, id);
      await wait(b, id);
      await wait(c, id);
      const first = '2020-01-01T00:00:00Z';
      // The result is ignored on purpose: whether the update is refused or its values are dropped,
      // the stored row read below must be unchanged.
      await c.client
        .from('event_waitlist')
        .update({ joined_at: first, told_at: first, tier_id: 'vip' })
        .eq('event_id', id);
      const [row] = await backend.sql('select * from event_waitlist where user_id = $1 and event_id = $2', [
        c.id,
        id,
      ]);
      expect(row).toMatchObject({ told_at: null, tier_id: null });
      expect(row.joined_at.getFullYear()).toBeGreaterThan(2020);
      const forged = { p_type: 'waitlist', p_subject_id: id, p_chosen: [b.id] };
      // Even the organiser can't send a waitlist notification to a chosen user. The function
      // reports 0 instead of failing.
      expect(await unwrap(organiser.client.rpc('send_notification', forged))).toBe(0);
      const foreignEntry = b.client.from('event_waitlist').insert({ event_id: id, user_id: a.id });
      // 42501 is the PostgreSQL code for insufficient privilege. B can't put someone else in line.
      expect((await foreignEntry).error?.code).toBe('42501');
      await leave(a, id);
      // B is still first, so c's attempt to set an earlier `joined_at` had no effect on the order.
      expect(await notifiedUsers(id)).toEqual([1]);
    });
  });

  test("rejects users who couldn't take the spot", async () => {
    const [guest] = crowd as [Person];
    // Posts a new event for every attempt, so an earlier entry can't affect the result. The row
    // leaves out the user, who is taken from the session.
    const join = async (who: Person, row: Record<string, unknown>) =>
      (await who.client.from('event_waitlist').insert({ event_id: await postEvent({ capacity: 1, ...row }) }))
        .error?.message;
    expect(await join(organiser, {})).toMatch(/organisers do not answer/);
    expect(await join(guest, { event_date: '2020-01-01', event_time: '20:00' })).toMatch(/is over/);
    expect(await join(guest, { status: 'cancelled' })).toMatch(/was cancelled/);
    // The same guest is accepted when nothing rules them out, which shows that the refusals above
    // come from the event and not from the guest.
    expect(await join(guest, {})).toBeUndefined();
  });

  test('rejects guests who already have the spot', async () => {
    const [guest] = crowd as [Person];
    const event_id = await postEvent({ rsvp_tiers: [{ id: 'vip' }, { id: 'floor' }] });
    const book = (p_tier_id: string) =>
      unwrap(guest.client.rpc('upsert_rsvp_tier', { p_event_id: event_id, p_user_id: guest.id, p_tier_id }));
    const join = async (tier_id: string | null) =>
      (await guest.client.from('event_waitlist').insert({ event_id, tier_id })).error?.message;
    await rsvpGoing(guest, event_id);
    // The guest is going without a tier, so they already have what the general line offers. The
    // line for "vip" is still open to them.
    expect(await join(null)).toMatch(/have that place already/);
    expect(await join('vip')).toBeUndefined();
    await book('floor');
    // With "floor" booked, both the general line and the line for "floor" would offer nothing new.
    for (const line of [null, 'floor']) expect(await join(line)).toMatch(/have that place already/);
  });

  test('moves users who leave and rejoin to the end', async () => {
    const [first, second] = crowd as [Person, Person];
    // Sends an old `joined_at` with every entry. The order checked below has to come from the
    // server's own time, since both people claim the same date.
    const join = (who: Person) =>
      unwrap(
        who.client
          .from('event_waitlist')
          .upsert(
            { event_id: event, user_id: who.id, joined_at: '2020-01-01' },
            { onConflict: 'event_id,user_id', ignoreDuplicates: true },
          ),
      );
    await join(first);
    await join(second);
    // Joining again while still in line must not cost the first user their position.
    await join(first);
    const queue = async () =>
      (
        await unwrap(
          organiser.client
            .from('event_waitlist')
            .select('user_id')
            .eq('event_id', event)
            .is('left_at', null)
            .order('joined_at'),
        )
      ).map((row: { user_id: string }) => row.user_id);
    expect(await queue()).toEqual([first.id, second.id]);
    // Leaves by setting `left_at` instead of deleting the entry, which is why the queue above is
    // filtered by it.
    await unwrap(
      first.client.from('event_waitlist').update({ left_at: new Date().toISOString() }).eq('event_id', event),
    );
    await join(first);
    // The return is a new start in the line. The first user must not get the old position back.
    expect(await queue()).toEqual([second.id, first.id]);
  });
});

describe('counters', () => {
  test('count likes, reactions, votes and joins once', async () => {
    const party = await postEvent();
    const mine = { event_id: party, user_id: anna.id };
    const like = { p_event_id: party, p_user_id: anna.id };
    await unwrap(
      anna.client
        .from('event_vibes')
        .upsert(mine, { onConflict: 'event_id,user_id', ignoreDuplicates: true }),
    );
    // The like already exists from the insert above. The function has to recognise it, or
    // `vibe_count` would be 2.
    await unwrap(anna.client.rpc('increment_vibe_count', like));
    for (const p_key of ['fire', 'heart', 'heart'])
      await unwrap(anna.client.rpc('upsert_event_reaction', { ...like, p_key }));
    const request = await unwrap(anna.client.rpc('add_pulse_request', { ...like, p_content: 'Encore' }));
    for (const who of [anna, ben, ben])
      await unwrap(who.client.rpc('cast_pulse_vote', { p_request_id: request.id, p_user_id: who.id }));
    // This is the value returned when the request was created, before the votes in the loop. The
    // author's own vote is already included, so Anna's later vote adds nothing.
    expect(request.vote_count).toBe(1);
    // Anna and Ben make 2. Ben has now voted three times, twice through one function and once
    // through the other, and still counts once.
    expect(await unwrap(ben.client.rpc('increment_pulse_votes', { p_request_id: request.id }))).toMatchObject(
      {
        vote_count: 2,
      },
    );
    // Anna's three taps leave only her last key. `mine` is false because Ben is asking.
    expect(await unwrap(ben.client.rpc('event_reaction_counts', { p_event_id: party }))).toEqual([
      { reaction_key: 'heart', total: 1, mine: false },
    ]);
    expect(await readStoredEvent(party)).toMatchObject({
      vibe_count: 1,
      reaction_count: 1,
      reactions_summary: 'heart',
    });
    // The second call finds no like to remove, so the count stays at 0 instead of becoming
    // negative.
    for (const _ of [1, 2]) await unwrap(anna.client.rpc('decrement_vibe_count', like));
    expect(await readStoredEvent(party)).toMatchObject({ vibe_count: 0 });
    // The organiser gets one activity entry per like, however often it is repeated.
    await unwrap(anna.client.rpc('increment_vibe_count', like));
    const activities = organiser.client.from('activity_feed').select('action_type').eq('target_id', party);
    expect(await unwrap(activities)).toEqual([{ action_type: 'vibe_sent' }]);

    const route = await unwrap(
      organiser.client
        .from('routes')
        .insert({ title: 'Crawl', author: 'Trevor Noah', vibe_score: 9000 })
        .select()
        .single(),
    );
    // The author and score sent by the client are dropped, and the owner is set from the session.
    expect(route).toMatchObject({ author: null, vibe_score: null, user_id: organiser.id });
    await unwrap(organiser.client.from('route_steps').insert({ route_id: route.id, event_id: party }));
    const join = { route_id: route.id, user_id: anna.id };
    const requests = [
      () => anna.client.rpc('join_route', { p_route_id: route.id, p_user_id: anna.id }),
      () => anna.client.rpc('leave_route', { p_route_id: route.id, p_user_id: anna.id }),
      () =>
        anna.client
          .from('route_joins')
          .upsert(join, { onConflict: 'route_id,user_id', ignoreDuplicates: true }),
    ];
    // Joins, leaves and joins again through the table, one after the other, which has to leave a
    // count of 1.
    for (const way of requests) await unwrap(way());
    expect(
      await unwrap(ben.client.from('routes').select('join_count, steps').eq('id', route.id).single()),
    ).toEqual({
      join_count: 1,
      steps: [{ title: 'Rooftop jazz', icon: 'map-marker' }],
    });
    // After a route is closed, users can leave it, but not join it.
    await unwrap(organiser.client.from('routes').update({ active: false }).eq('id', route.id));
    const lateJoin = await ben.client.rpc('join_route', { p_route_id: route.id, p_user_id: ben.id });
    expect(lateJoin.error?.code).toBe('42501');
    await unwrap(requests[1]());
    // Anna was a member before, but after leaving she is treated like anyone else and can't rejoin
    // a closed route.
    expect((await requests[0]()).error?.code).toBe('42501');
    expect(await backend.sql('select join_count from routes where id = $1', [route.id])).toEqual([
      { join_count: 0 },
    ]);
  });
});

test('host_week counts RSVPs and likes per day, for hosts only', async () => {
  const [host, guest] = await backend.people('weekhost', 'weekguest');
  const [ownEvent, foreign] = [await postEvent({}, host), await postEvent()];
  // The host's RSVP to someone else's event is there to show that only answers to the host's own
  // events are counted.
  await Promise.all([rsvpGoing(guest, ownEvent), rsvpGoing(ben, ownEvent), rsvpGoing(host, foreign)]);
  await backend.insert('event_vibes', { event_id: ownEvent, user_id: guest.id });
  // The week covers today and the six days before it, so an RSVP from exactly seven days ago falls
  // just outside. Only the guest's RSVP is left to count.
  await backend.sql(
    `update event_rsvps set created_at = now() - interval '7 days' where event_id = $1 and user_id = $2`,
    [ownEvent, ben.id],
  );
  const week = await unwrap(host.client.rpc('host_week'));
  expect(week).toHaveLength(7);
  expect(week.at(-1)).toEqual({ day: daysAhead(0), rsvps: 1, vibes: 1 });
  // Days without activity are returned with zeros instead of being left out, so the result has
  // seven entries for a host.
  expect(week.slice(0, -1).every((day: any) => day.rsvps + day.vibes === 0)).toBe(true);
  expect(await unwrap(guest.client.rpc('host_week'))).toEqual([]);
});

test("own_marks returns only the caller's marks and counts no hidden users", async () => {
  const [id, kept] = [await postEvent(), await postEvent()];
  await backend.sql('update events set auto_hidden = true where id = $1', [kept]);
  // Anna follows all three, but only Ben and the ghost are going. The ghost must not be counted,
  // so `crew_going` is 1 for her below.
  for (const who of [ben, ghost, organiser]) {
    if (who !== organiser) await rsvpGoing(who, id);
    await backend.sql(
      'insert into follows (follower_id, following_id) values ($1, $2) on conflict do nothing',
      [anna.id, who.id],
    );
  }
  await unwrap(ben.client.from('event_vibes').insert({ event_id: id }));
  await unwrap(ben.client.from('saved_events').insert({ event_id: id }));
  await unwrap(ben.client.from('event_reactions').insert({ event_id: id, reaction_key: 'fire' }));
  // Asks for both events each time. The hidden one is missing from the result unless the caller
  // has a reason to see it.
  const marks = (who: Person) => unwrap(who.client.rpc('own_marks', { p_event_ids: [id, kept] }));
  const nothing = {
    answer: null,
    tier_id: null,
    is_vibed: false,
    is_saved: false,
    is_here: false,
    reaction_key: null,
    performs: false,
    in_team: false,
  };
  // These two rows are what turn on `performs` and `in_team` for Ben. Anna has neither, so both
  // are false for her.
  await backend.insert('event_guests', { event_id: id, user_id: ben.id, guest_name: 'DJ Ben', role: 'dj' });
  await backend.insert('event_roles', { event_id: id, user_id: ben.id, role: 'co_host' });
  const host = { event_id: id, host_id: organiser.id, has_reminder: false };
  expect(await marks(anna)).toEqual([{ ...host, ...nothing, follows_host: true, crew_going: 1 }]);
  expect(await marks(ben)).toEqual([
    {
      ...host,
      follows_host: false,
      answer: 'going',
      tier_id: null,
      is_vibed: true,
      is_here: false,
      is_saved: true,
      reaction_key: 'fire',
      crew_going: 0,
      performs: true,
      in_team: true,
    },
  ]);
  // A suspended event still counts for users who are going.
  await backend.insert('event_rsvps', { event_id: kept, user_id: ben.id, status: 'going' });
  await backend.insert('live_checkins', { event_id: kept, user_id: ben.id });
  // Ben now gets the hidden event as well, but without its host.
  expect((await marks(ben)).find((mark: { event_id: string }) => mark.event_id === kept)).toMatchObject({
    answer: 'going',
    is_here: true,
    host_id: null,
  });
  // Ben's RSVP doesn't reveal the hidden event to Anna, although she follows him.
  expect(await marks(anna)).toHaveLength(1);
  await expect(unwrap(backend.guest().rpc('own_marks', { p_event_ids: [id] }))).rejects.toThrow(
    /permission denied/,
  );
  // Anna is shared with other tests, and these follows would change what she sees there.
  await backend.sql('delete from follows where follower_id = $1', [anna.id]);
});

test("followed_events lists the caller's followed events once, sport included", async () => {
  const [match, party, gone] = await Promise.all([postEvent(), postEvent(), postEvent()]);
  const follow = (who: Person, table: string, event_id: string) =>
    unwrap(who.client.from(table).insert({ event_id }));
  await follow(anna, 'event_followers', match);
  // The same event is followed through both tables, so simply joining the two lists would return
  // it twice.
  await follow(anna, 'sport_event_followers', match);
  await follow(anna, 'event_followers', gone);
  await follow(ben, 'event_followers', party);
  await unwrap(organiser.client.rpc('delete_event', { p_event_id: gone }));
  const followed = async (who: Person) =>
    (await unwrap(who.client.rpc('followed_events'))).map(({ id }: { id: string }) => id);
  // The deleted event is gone from the list although Anna followed it, and Ben's event doesn't
  // appear.
  expect(await followed(anna)).toEqual([match]);
  expect(await followed(ben)).toEqual([party]);
  await expect(unwrap(backend.guest().rpc('followed_events'))).rejects.toThrow(/permission denied/);
});
