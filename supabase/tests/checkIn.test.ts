/*
 * Runs the door rules of an event against the real database functions: who may check guests in,
 * which tickets count, when the door is open and when an earlier check-in stops counting. Most
 * tests create a party, let guests RSVP through their own client, check them in by ticket or by
 * text, and then read the outcome from the response, the guest list or the number of stored
 * check-ins. Responses take three forms that the assertions keep apart: an error, a successful
 * response with a null `admission_id` or a `refusal`, and null when no guest is found. Times are
 * South African, and events are moved with direct SQL because the tests can't wait.
 */
import { randomUUID } from 'node:crypto';
import type { Person } from '../../server/testing';
import {
  anna,
  backend,
  ben,
  checkIn,
  cohost,
  countRows,
  event,
  followEachOther,
  organiser,
  postEvent,
  rsvpGoing,
  scanner,
  setUpEvent,
} from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

describe('check-in', () => {
  // `who` holds the scanner and `guest` is the person on the ticket. The raw response is returned,
  // so a caller can inspect the error or unwrap the result. Each call is a new attempt with its
  // own id unless `p_id` is passed to repeat an earlier one.
  const scan = (
    who: Person,
    guest: Person,
    p_ticket: string,
    p_event_id = event,
    p_id: string = randomUUID(),
  ) => who.client.rpc('secure_check_in', { p_id, p_event_id, p_user_id: guest.id, p_ticket });
  const guests = (who: Person, more = {}, p_event_id = event) =>
    who.client.rpc('guest_list', { p_event_id, ...more });
  /** Returns the South African date and time, the given number of hours ago. */
  const hoursAgo = (hours: number) =>
    backend.sql(
      `select to_char(at, 'YYYY-MM-DD') as day, to_char(at, 'HH24:MI') as time
       from (select now() at time zone 'Africa/Johannesburg' - $1 * interval '1 hour' as at) it`,
      [hours],
    );

  test('accepts a valid ticket once and tells each scanner who was first', async () => {
    // A start at midnight today means the event has already begun, whatever hour the test runs.
    const party = await postEvent({ event_date: daysAhead(0), event_time: '00:00' });
    // Ben gets a role on the team that doesn't include the door, so his refusals below show that
    // having some role isn't enough.
    for (const { id, role } of [
      { ...scanner, role: 'scanner' },
      { ...ben, role: 'vip_manager' },
    ])
      await backend.insert('event_roles', { event_id: party, user_id: id, role });
    const rsvp = await rsvpGoing(anna, party);
    const ticket = await unwrap(anna.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp.id }));
    // Everything before the last slash can be put together from known ids. Only the 32 hex digits
    // at the end have to come from the server, which is why `plain` without them is refused below.
    const plain = `rararudezuz://${party}/${anna.id}/${rsvp.id}`;
    expect(ticket).toMatch(new RegExp(`^${plain}/[0-9a-f]{32}$`));
    expect((await ben.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp.id })).error?.code).toBe('42501');

    // A genuine ticket of the same guest, but for another event.
    const elsewhere = await postEvent({ event_date: daysAhead(0), event_time: '00:00' });
    const otherRsvp = await rsvpGoing(anna, elsewhere);
    const foreign = await unwrap(anna.client.rpc('generate_ticket_token', { p_rsvp_id: otherRsvp.id }));
    // The first five rows vary the ticket while the caller is allowed to scan. The last three use
    // the valid ticket with callers who aren't, including the guest herself. The cast is needed
    // because one ticket is null.
    for (const [who, ticketText] of [
      [scanner, `${plain}/${'0'.repeat(32)}`],
      [scanner, foreign],
      [scanner, plain],
      [scanner, `${plain}/`],
      [scanner, null],
      [ben, ticket],
      [anna, ticket],
      [cohost, ticket],
    ] as [Person, string][])
      expect((await scan(who, anna, ticketText, party)).error?.message).toContain('permission denied');
    expect((await checkIn(cohost, anna.username, party)).error?.message).toContain('permission denied');
    expect((await guests(ben, {}, party)).error?.message).toContain('permission denied');
    // The refused attempts must not leave a row behind, or the first real scan below would look
    // like a repetition.
    expect(await countRows('event_checkins', party)).toBe(0);

    // Two scanners check in the same ticket at once, and the first response is lost.
    const [firstScanId, secondScanId] = [randomUUID(), randomUUID()];
    // Either scan can win, so the test only requires that both responses carry the same id and
    // that it is one of the two sent. A scanner whose own id comes back knows that it admitted the
    // guest.
    const results = await Promise.all([
      unwrap(scan(scanner, anna, ticket, party, firstScanId)),
      unwrap(scan(organiser, anna, ticket, party, secondScanId)),
    ]);
    const first = results[0].admission_id;
    expect([firstScanId, secondScanId]).toContain(first);
    expect(results[1].admission_id).toBe(first);
    expect(results[0]).toMatchObject({ username: anna.username, status: 'going', refusal: null });
    // `admitted_at` shows the other scanner that the guest was checked in just now.
    expect(Date.now() - Date.parse(results[1].admitted_at)).toBeLessThan(60_000);
    // Repeating the winning id, as a scanner does after losing the response, returns the same
    // admission. So does a check-in by username, which brings its own id, and there is still one
    // row.
    expect((await unwrap(scan(scanner, anna, ticket, party, first))).admission_id).toBe(first);
    expect((await unwrap(checkIn(scanner, anna.username, party))).admission_id).toBe(first);
    expect(await countRows('event_checkins', party)).toBe(1);

    // Reusing another admission's id doesn't check anyone in.
    const bens = await rsvpGoing(ben, party);
    const his = await unwrap(ben.client.rpc('generate_ticket_token', { p_rsvp_id: bens.id }));
    // The id already belongs to Anna's admission. Ben gets no admission, and `door` still counts
    // only her.
    expect(await unwrap(scan(scanner, ben, his, party, first))).toMatchObject({
      admission_id: null,
      door: 1,
    });

    // Withdrawing the RSVP removes the guest from the list, and a new RSVP has a new ticket.
    await unwrap(ben.client.from('event_rsvps').delete().eq('id', bens.id));
    // Without an RSVP the ticket leads to no guest, which gives null and not an error. Once Ben
    // has RSVP'd again, the old ticket still names the deleted RSVP and is rejected as invalid.
    expect(await unwrap(scan(scanner, ben, his, party))).toBeNull();
    await rsvpGoing(ben, party);
    expect((await scan(scanner, ben, his, party)).error?.message).toContain('not valid');
  });

  test('keeps the spot of a checked-in guest occupied', async () => {
    // The event and the VIP tier each have room for one guest, while `floor` has no limit of its
    // own. Moving there must still be refused after check-in.
    const tiers = [
      { id: 'vip', name: 'VIP', capacity: 1 },
      { id: 'floor', name: 'Floor', price: 50 },
      { id: 'table', name: 'Table', price: 900, capacity: 1 },
    ];
    const party = await postEvent({
      event_date: daysAhead(0),
      event_time: '00:00',
      capacity: 1,
      rsvp_tiers: tiers,
    });
    const [first, friend] = await backend.people('first_in', 'friend_outside');
    const row = { event_id: party, user_id: first.id };
    const ownRsvps = () => first.client.from('event_rsvps');
    // The conflict target makes repeated calls change the guest's one RSVP instead of adding
    // another.
    const upsert = (more: object) =>
      ownRsvps().upsert({ ...row, ...more }, { onConflict: 'event_id,user_id' });
    // Before check-in the guest can leave and come back freely. The restriction starts with the
    // admission.
    await unwrap(upsert({ status: 'going', tier_id: 'vip' }));
    await unwrap(upsert({ status: 'not_going' }));
    await unwrap(upsert({ status: 'going', tier_id: 'vip' }));
    expect((await unwrap(checkIn(organiser, first.username, party))).refusal).toBeNull();
    // These are the ways a guest could give up or change the spot: upsert, waitlist, update,
    // delete and both functions. The query builders send nothing until awaited, so the requests
    // run one at a time in the loop.
    for (const way of [
      upsert({ status: 'maybe' }),
      upsert({ status: 'going', tier_id: null }),
      upsert({ status: 'going', tier_id: 'floor' }),
      first.client.from('event_waitlist').insert({ ...row, tier_id: 'table' }),
      ownRsvps().update({ status: 'cancelled' }).match(row),
      ownRsvps().delete().match(row),
      first.client.rpc('remove_rsvp', { p_event_id: party, p_user_id: first.id }),
      first.client.rpc('upsert_rsvp', { p_event_id: party, p_user_id: first.id, p_status: 'not_going' }),
    ])
      expect((await way).error?.message).toMatch(/you were let in/);
    expect(
      (await friend.client.from('event_rsvps').insert({ event_id: party, status: 'going' })).error?.message,
    ).toMatch(/full/);

    // A guest who withdraws the RSVP during the check-in isn't admitted.
    const busy = await postEvent({ event_date: daysAhead(0), event_time: '00:00', capacity: 1 });
    await rsvpGoing(first, busy);
    // Deliberately not awaited: the transaction keeps the RSVP row locked for half a second while
    // the check-in below runs. The event id is written into the text because a query with several
    // statements can't take parameters.
    const leaving = backend.sql(
      `begin; update event_rsvps set status = 'not_going' where event_id = '${busy}'; select pg_sleep(0.5); commit`,
    );
    // Gives the transaction time to take its lock. The check-in then starts about 0.2 seconds into
    // the 0.5, before the withdrawal is committed, and must still respect it.
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect((await unwrap(checkIn(organiser, first.username, busy))).admission_id).toBeNull();
    await leaving;

    // The RSVP can be changed when the event is over, postponed or cancelled, and at any time if there is no
    // capacity limit.
    const move = (days: number) =>
      backend.sql('update events set event_date = event_date + $2::integer where id = $1', [party, days]);
    // Two days ahead stands for a postponed event. The later move of -4 puts it two days in the
    // past, when even deleting the RSVP is allowed.
    await move(2);
    await unwrap(upsert({ status: 'maybe' }));
    await unwrap(upsert({ status: 'going' }));
    await move(-4);
    await unwrap(ownRsvps().delete().match(row));
    // The first event is published without a limit. The second has a limit but is cancelled after
    // the check-in. Either condition alone must let the guest change the RSVP.
    for (const [capacity, status] of [
      [null, 'published'],
      [5, 'cancelled'],
    ]) {
      const open = await postEvent({ event_date: daysAhead(0), event_time: '00:00', capacity });
      await rsvpGoing(first, open);
      await unwrap(checkIn(organiser, first.username, open));
      await backend.sql('update events set status = $2 where id = $1', [open, status]);
      await unwrap(first.client.from('event_rsvps').update({ status: 'not_going' }).eq('event_id', open));
    }

    // Deleting the account while inside doesn't free the spot. The account is hidden at once and erased after
    // the event.
    const full = await postEvent({ event_date: daysAhead(0), event_time: '00:00', capacity: 1 });
    await rsvpGoing(first, full);
    await unwrap(checkIn(organiser, first.username, full));
    const erase = () => backend.sql('select erase_account($1) as done', [first.id]);
    expect(await erase()).toEqual([{ done: false }]);
    expect(
      (await friend.client.from('event_rsvps').insert({ event_id: full, status: 'going' })).error?.message,
    ).toMatch(/full/);
    // Three days back the event is over, so the same call that returned false can now finish the
    // erasure.
    await backend.sql('update events set event_date = event_date - 3 where id = $1', [full]);
    expect(await erase()).toEqual([{ done: true }]);
  });

  test("shows the guest's booked tier", async () => {
    const tiers = [
      { id: 'general', name: 'General', price: 100 },
      { id: 'vip', name: 'VIP', price: 250 },
    ];
    const party = await postEvent({
      event_date: daysAhead(0),
      event_time: '00:00',
      rsvp_tiers: tiers,
    });
    const guest = await backend.person('in_the_lounge');
    await backend.insert('event_rsvps', {
      event_id: party,
      user_id: guest.id,
      status: 'going',
      tier_id: 'vip',
    });
    expect(await unwrap(checkIn(organiser, guest.username, party))).toMatchObject({ tier: tiers[1] });
    // Performers don't pay. A guest who claims a performer's card pays until the team tags their account.
    const act = randomUUID();
    // Creates a performer's card under the id `act`, not yet linked to an account.
    await unwrap(
      organiser.client.rpc('tag_guest', {
        p_id: randomUUID(),
        p_event_id: party,
        p_player_id: act,
        p_role: 'dj',
        p_new_name: 'DJ Kwela',
        p_category: 'entertainer',
      }),
    );
    // The guest links the card to their own account and renames it, yet the next check-in still
    // shows the full VIP price. Checking in again is harmless here, as it reports the current tier
    // of a guest who is already inside.
    await unwrap(
      guest.client.from('players').update({ user_id: guest.id, full_name: 'Pay here' }).eq('id', act),
    );
    expect(await unwrap(checkIn(organiser, guest.username, party))).toMatchObject({ tier: tiers[1] });
    // Claiming the card before the team tags it doesn't avoid the fee, neither through the function nor
    // directly.
    const tag = { p_id: randomUUID(), p_event_id: party, p_player_id: act };
    await unwrap(organiser.client.rpc('tag_guest', { ...tag, p_role: 'judge' }));
    await unwrap(
      organiser.client.from('event_guests').insert({ event_id: party, player_id: act, role: 'guest' }),
    );
    expect(await unwrap(checkIn(organiser, guest.username, party))).toMatchObject({ tier: tiers[1] });
    // `p_account_id` makes the difference: the team itself names the guest's account. The new
    // `p_id` replaces the one spread from `tag`, so this isn't sent under the id of the earlier
    // call.
    await unwrap(
      organiser.client.rpc('tag_guest', {
        ...tag,
        p_id: randomUUID(),
        p_role: 'host',
        p_account_id: guest.id,
      }),
    );
    // The booked tier stays visible next to the name on the card, but the price drops from 250 to
    // 0.
    expect(await unwrap(checkIn(organiser, guest.username, party))).toMatchObject({
      tier: { name: 'VIP · here as Pay here', price: 0 },
    });
  });

  test('finds a guest by full name, reference or unique match', async () => {
    const party = await postEvent({ event_date: daysAhead(0), event_time: '00:00' });
    // `thandi` is also the beginning of `thandi.m`, and `si_pho` contains an underscore, which is
    // a wildcard in SQL patterns. The searches below depend on both.
    const [thandi, thandiM, sipho] = await backend.people('thandi', 'thandi.m', 'si_pho');
    const results = await Promise.all([thandi, thandiM, sipho].map((who) => rsvpGoing(who, party)));
    const reference = results[1].id.slice(0, 8).toUpperCase();
    // Gives the username of the admitted guest, or null if nobody was found. An ambiguous text
    // makes `unwrap` throw instead.
    const checkInByText = async (text: string) =>
      (await unwrap(checkIn(organiser, text, party)))?.username ?? null;
    // The error says that several guests match. With "not found", the door would turn them away.
    await expect(checkInByText('thand')).rejects.toThrow('several guests match');
    // As a wildcard, the percent sign would match all three guests and raise the ambiguity error.
    // It is taken literally, and so is the underscore further down, which finds only `si_pho`.
    expect(await checkInByText('%')).toBeNull();
    expect(await checkInByText('  ')).toBeNull();
    expect(await checkInByText('d_m')).toBeNull();
    expect(await countRows('event_checkins', party)).toBe(0);
    // A full username wins over partial matches, so `thandi.m` doesn't make this ambiguous. The
    // guest list below searches differently and returns both for the same text.
    expect(await checkInByText('@THANDI')).toBe(thandi.username);
    expect(await checkInByText('Si Pho')).toBe(sipho.username);
    expect(await checkInByText(`Ref: ${reference}`)).toBe(thandiM.username);
    expect(await checkInByText('_')).toBe(sipho.username);

    const page = async (more = {}) => (await unwrap(guests(organiser, more, party))) as any[];
    const all = await page();
    expect(all.map(({ checked_in_at }) => !!checked_in_at)).toEqual([true, true, true]);
    // The time and id of the last row seen form the cursor for the next page. Continuing after the
    // first row with a limit of one must give exactly the second.
    const rest = await page({ p_before: all[0].created_at, p_after: all[0].id, p_limit: 1 });
    expect(rest).toEqual([all[1]]);
    expect((await page({ p_text: 'THANDI' })).length).toBe(2);
    expect((await page({ p_text: reference })).map(({ id }) => id)).toEqual([results[1].id]);
    expect(await page({ p_status: 'maybe' })).toEqual([]);
  });

  test('is open from the first day until six hours after the end', async () => {
    const guest = await backend.person('latecomer');
    // Returns whether the guest could get a ticket and whether the door admitted them, for an
    // event that ended the given number of hours ago. The RSVP is made while the event is still
    // today's, and only then is the event moved.
    const admitted = async (hours: number) => {
      const [end] = await hoursAgo(hours);
      const party = await postEvent({ event_date: daysAhead(0), event_time: '00:00' });
      const rsvp = await rsvpGoing(guest, party);
      await backend.sql(
        'update events set event_date = $2, event_time = $3, end_date = $2, end_time = $3 where id = $1',
        [party, end.day, end.time],
      );
      // Equal start and end times would mean a 24-hour event.
      await backend.sql(`update events set event_date = event_date - 1 where id = $1`, [party]);
      const ticket = await guest.client.rpc('generate_ticket_token', { p_rsvp_id: rsvp.id });
      return [!ticket.error, !!(await unwrap(checkIn(organiser, guest.username, party))).admission_id];
    };
    // The two values lie six minutes on either side of the limit. `hoursAgo` drops the seconds,
    // which shifts the end by less than a minute and so can't change the outcome.
    expect([await admitted(5.9), await admitted(6.1)]).toEqual([
      [true, true],
      [false, false],
    ]);
    const tomorrow = await postEvent({ event_date: daysAhead(1) });
    await rsvpGoing(guest, tomorrow);
    // Being too early is a successful response with a `refusal`, not an error, although the text
    // begins with "permission denied".
    expect(await unwrap(checkIn(organiser, guest.username, tomorrow))).toMatchObject({
      admission_id: null,
      refusal: 'permission denied: the door opens on the day of the event',
    });
  });

  test.each([
    ['20:00', 0],
    ['00:00', -2],
    ['01:30', -0.5],
  ])('opens for a %s event %d hours from midnight', async (event_time, hours) => {
    // Measures the opening time in hours from midnight at the start of the event's date. The door
    // opens at that midnight or two hours before the start, whichever is earlier: 20:00 gives 0,
    // 00:00 gives -2 (22:00 the evening before) and 01:30 gives -0.5.
    const [row] = await backend.sql(
      `select extract(epoch from app.local_time(app.door_opening_time(e)) - e.event_date)::float / 3600 as hours
       from events e where id = $1`,
      [await postEvent({ event_time })],
    );
    expect(row.hours).toBe(hours);
  });

  // Each row gives the event, the time of the earlier check-in, the present time and whether a new
  // day has begun. Both times count from midnight of the first day, so 29:30 is 05:30 the next
  // morning. The festival that ends at 06:00 on its third day shows the rule: from 13:00 to 36:00
  // is a new day, but from 37:00 to 53:30 is still the same night.
  test.each([
    ['until the morning', { event_time: '23:00', end_time: '06:00' }, '23:30', '29:30', false],
    ['with an end date', { event_time: '23:00', end_time: '06:00', days: 1 }, '23:30', '29:30', false],
    ['that starts after midnight', { event_time: '00:30', end_time: '08:00' }, '00:45', '05:30', false],
    [
      'from the afternoon until the next morning',
      { event_time: '14:00', end_time: '10:00', days: 1 },
      '15:00',
      '30:00',
      false,
    ],
    [
      'of a festival, the next noon',
      { event_time: '12:00', end_time: '06:00', days: 2 },
      '13:00',
      '36:00',
      true,
    ],
    [
      'of a festival, the last one',
      { event_time: '12:00', end_time: '06:00', days: 2 },
      '37:00',
      '53:30',
      false,
    ],
    ['of a past festival', { event_time: '12:00', end_time: '06:00', days: 2 }, '13:00', '72:00', false],
    [
      'of a fair, the next morning',
      { event_time: '18:00', end_time: '17:00', days: 1 },
      '19:00',
      '34:00',
      true,
    ],
    [
      'of a congress, on its last morning',
      { event_time: '09:00', end_time: '11:00', days: 1 },
      '10:00',
      '33:00',
      true,
    ],
    [
      'of a weekend until Sunday evening',
      { event_time: '18:00', end_time: '17:00', days: 2 },
      '37:00',
      '60:00',
      true,
    ],
  ])(
    'starts a new check-in day or not: a night %s',
    async (_, { days, ...times }: Record<string, any>, cameAt, now, isNew) => {
      // Without `days` no `end_date` is passed, which leaves an end such as 06:00 to be understood
      // as the next morning.
      const party = await postEvent({
        ...times,
        event_date: daysAhead(0),
        ...(days && { end_date: daysAhead(days) }),
      });
      // An SQL expression, not a value, so it is written into the query below, where `e` is the
      // event. An interval may exceed 24 hours.
      const at = (hours: string) => `(e.event_date + interval '${hours}') at time zone 'Africa/Johannesburg'`;
      const [row] = await backend.sql(
        `select app.was_earlier_event_day(e.id, ${at(cameAt)}, ${at(now)}) as is_new from events e where id = $1`,
        [party],
      );
      expect(row.is_new).toBe(isNew);
    },
  );

  // Each row holds the SQL that changes the event, the time to which the check-ins are moved back,
  // and whether they stop counting. An update reads the old values on the right-hand side, so in
  // the first row `end_date` becomes today although `event_date` moves two days back.
  test.each([
    [
      'a later day of a festival',
      'event_date = event_date - 2, end_date = event_date',
      `now() - '1 day'::interval`,
      true,
    ],
    ['an event postponed to today', `event_time = '23:00'`, `now() - '1 day'::interval`, true],
    [
      'one long night',
      `event_date = event_date - 1, event_time = '23:00', end_time = '22:59'`,
      'app.event_start(e)',
      false,
    ],
  ])('resets or keeps earlier check-ins: %s', async (_, change, cameAt, isNew) => {
    const party = await postEvent({ event_date: daysAhead(0), event_time: '00:00' });
    await rsvpGoing(anna, party);
    // True only if this call admitted Anna. If an earlier admission still counts, its id comes
    // back instead of the one sent.
    const enter = async (p_id = randomUUID()) =>
      (
        await unwrap(
          organiser.client.rpc('check_in_attendee', { p_id, p_event_id: party, p_text: anna.username }),
        )
      ).admission_id === p_id;
    expect(await enter()).toBe(true);
    // Ben was checked in on the first day only.
    await rsvpGoing(ben, party);
    await backend.insert('event_checkins', { event_id: party, user_id: ben.id });
    await backend.sql(`update events set ${change} where id = $1`, [party]);
    // Must follow the change to the event, because the last case takes the check-in time from the
    // event's new start.
    await backend.sql(
      `update event_checkins c set (checked_in_at, created_at) = (${cameAt}, ${cameAt}) from events e
       where e.id = c.event_id and e.id = $1`,
      [party],
    );
    const listed = (await unwrap(guests(organiser, {}, party))) as any[];
    // A check-in from an earlier day is listed as if the guest hadn't arrived, although its row
    // still exists.
    expect(listed.map(({ checked_in_at }) => !checked_in_at)).toEqual([isNew, isNew]);
    const inside = async () =>
      (await unwrap(organiser.client.rpc('event_counts', { p_event_id: party }))).door;
    expect(await inside()).toBe(isNew ? 0 : 2);
    expect(await unwrap(organiser.client.rpc('recent_arrivals', { p_event_id: party }))).toHaveLength(
      isNew ? 0 : 2,
    );
    // The calls run in order. On a new day the first admits Anna again and the second only finds
    // that admission. On the same night neither is new.
    expect([await enter(), await enter()]).toEqual([isNew, false]);
    expect(await inside()).toBe(isNew ? 1 : 2);
    // Anna's return on a new day doesn't add a row: there is still one for her and one for Ben,
    // whose old check-in no longer counts as inside.
    expect(await countRows('event_checkins', party)).toBe(2);
    // Friends see the check-in in their feed only if it is new, not a repetition of an earlier one.
    const friend = await backend.person(`friend${randomUUID().slice(0, 8)}`);
    await followEachOther(friend, anna);
    const lately = { p_since: new Date(Date.now() - 60_000).toISOString(), p_kinds: ['door'] };
    const crewActivity: any[] = await unwrap(friend.client.rpc('crew_activity', lately));
    expect(crewActivity.some((activity) => JSON.stringify(activity).includes(party))).toBe(isNew);
  });

  test('a reserved ticket has a server-generated secret and works once', async () => {
    const rsvp = await rsvpGoing(ben);
    // The client proposes its own token, and the assertion below shows that the stored one is
    // different.
    const row = { rsvp_id: rsvp.id, user_id: ben.id, event_id: event, token_str: 'guess me' };
    const { token_str } = await unwrap(ben.client.from('ticket_tokens').insert(row).select().single());
    expect(token_str).toMatch(/^[0-9a-f]{32}$/);
    // The `used` filter lets only an unused ticket match, and `select` returns the changed rows.
    // Their number therefore tells whether the ticket was used up by this call.
    const use = (who: Person) =>
      unwrap(
        who.client
          .from('ticket_tokens')
          .update({ used: true })
          .eq('token_str', token_str)
          .eq('used', false)
          .select('id'),
      );
    // The holder can't mark the ticket as used, and that shows as zero rows, not as an error. The
    // scanner succeeds once, and the second attempt finds no unused ticket.
    expect([(await use(ben)).length, (await use(scanner)).length, (await use(scanner)).length]).toEqual([
      0, 1, 0,
    ]);
  });
});
