/*
 * Checks against one running backend how far accounts in their first days can reach other people
 * through posts, lists, places, messages, reports and notifications. Setup often goes straight to
 * the database through backend.insert or backend.sql, while actions that may be refused go through
 * a person's own client. The tests share `regular`, an established account, and `mob`, twelve
 * accounts that stay new until the first test ages them. What one test leaves behind is still
 * there for the next, so some tests backdate earlier events to empty the hourly window or use a
 * date of their own.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { unwrap } from './helpers';

/** Tests an attack by fifty new accounts on an app with established users. */

let backend: TestBackend;
/**
 * Twelve accounts created just before the tests. The first test ages them by four days, so later
 * tests that need a new account create their own.
 */
let mob: Person[];
let regular: Person;

/**
 * The 26 hours are one day plus the two hours by which Johannesburg is ahead of UTC, so the UTC
 * date of the result is tomorrow's date there. At 23:00 UTC on the 1st, it is already the 2nd in
 * Johannesburg, and the sum gives the 3rd.
 */
const tomorrow = new Date(Date.now() + 26 * 3_600_000).toISOString().slice(0, 10);
/**
 * Inserts as the person rather than as the database owner, and reads back the two flags that the
 * database set on the row. `row` is spread last, so a test can override the defaults.
 */
const post = ({ client, id }: Person, row: object = {}) =>
  unwrap(
    client
      .from('events')
      .insert({ author_id: id, title: 'Party', event_date: tomorrow, ...row })
      .select('id, by_newcomer, auto_hidden')
      .single(),
  );
/**
 * Ages accounts by rewriting their creation time. Four days is past the three days after which,
 * according to the refusal text further down, the limit on places ends.
 */
const settle = (who: Person[]) =>
  backend.sql(`update profiles set created_at = now() - interval '4 days' where id = any ($1)`, [
    who.map(({ id }) => id),
  ]);

beforeAll(async () => {
  backend = await startBackend();
  // Provides 201 older accounts as the established population. The update has no condition, so it
  // must run before the mob is created, or those accounts would be a year old as well.
  await backend.sql(`
    insert into auth.users (id, email) select gen_random_uuid(), 'regular' || n || '@example.com' from generate_series(1, 201) n;
    update profiles set created_at = now() - interval '1 year'`);
  regular = await backend.person('regular');
  await settle([regular]);
  mob = await Promise.all(Array.from({ length: 12 }, (_, index) => backend.person(`mob_${index}`)));
}, 60_000);
afterAll(() => backend?.stop());

test('shows ten events of new accounts an hour and holds back the others', async () => {
  // Sends 24 posts at once, two from each of the twelve accounts, so the limit must also hold when
  // inserts race. Ten are shown and 14 are held back.
  const newEvents = await Promise.all(mob.flatMap((who) => [post(who), post(who)]));
  expect(newEvents.filter((event) => !event.auto_hidden)).toHaveLength(10);
  // The hourly room for new accounts is used up here, yet an established host's event is neither
  // flagged nor hidden.
  const regularsEvent = await post(regular);
  expect(regularsEvent).toMatchObject({ by_newcomer: false, auto_hidden: false });
  // The limit grows with the number of active hosts.
  const [late, later] = [await post(mob[0]), await post(mob[1])];
  // The post of the regular host raised the limit from ten to eleven. The first of these two
  // events takes that place and the second is held back, which is why they are posted one after
  // the other.
  expect([late.auto_hidden, later.auto_hidden]).toEqual([false, true]);
  // Removes the two extra events so that the likes and lists below deal with the first 24 and the
  // regular host's event.
  await backend.sql('delete from events where id = any ($1)', [[late.id, later.id]]);
  // Gives each shown event eleven likes, one from each mob member except its author. The insert
  // doesn't throw when it is refused, so the author's own attempt is simply skipped.
  for (const { client } of mob)
    for (const { id, auto_hidden } of newEvents)
      if (!auto_hidden) await client.from('event_vibes').insert({ event_id: id }); // users can't like their own events
  await backend.insert('event_vibes', { event_id: regularsEvent.id, user_id: mob[0].id });
  const readLeaders = async () =>
    Promise.all([
      unwrap(backend.guest().rpc('find_popular_spots')).then((rows) => rows.map(({ id }: any) => id)),
      unwrap(backend.guest().rpc('get_rising_events')).then((rows) => rows.map((row: any) => row.event_id)),
      unwrap(backend.guest().rpc('happening_now')).then(([first]) => [first.id]),
    ]);
  // One like on the regular host's event outranks eleven on each event of the new accounts. The
  // first two lists must contain nothing else, while for the third only the leading row is
  // compared.
  expect(await readLeaders()).toEqual([[regularsEvent.id], [regularsEvent.id], [regularsEvent.id]]);

  // The ages change before the jobs run, so the jobs see established hosts. Afterwards no event
  // may carry either flag, and the popular list grows from one entry to eight.
  await settle(mob);
  await backend.runJobs();
  // Selects no columns, because only the number of rows is used.
  const restrictedEvents = await backend.sql('select from events where by_newcomer or auto_hidden');
  expect([restrictedEvents.length, (await readLeaders())[0].length]).toEqual([0, 8]);
});

test("one new club's programme leaves room for other new hosts", async () => {
  // Moves the events of the previous test out of the hourly window, so that this test starts with
  // the full room for new accounts.
  await backend.sql(`update events set created_at = created_at - interval '2 hours'`);
  const [club, host] = [await backend.person('twelve_nights'), await backend.person('one_night')];
  const programme: boolean[] = [];
  // Posts one after the other, so that the first ten are shown and the last two held back. The
  // other host's event must still be shown afterwards, so one club can't use up the room that new
  // hosts share.
  for (let night = 0; night < 12; night++) programme.push((await post(club)).auto_hidden);
  expect(programme.filter((isHidden) => !isHidden)).toHaveLength(10);
  expect(await post(host)).toMatchObject({ auto_hidden: false });
  // Empties the hourly window again for the tests that follow.
  await backend.sql(`update events set created_at = created_at - interval '2 hours'`);
});

test('lists events of new accounts last until an established user responds', async () => {
  // Nine days ahead is clear of the events that other tests put on `tomorrow`, so both lists hold
  // just the two events created here.
  const event_date = new Date(Date.now() + 9 * 86_400_000).toISOString().slice(0, 10);
  const [host, fan, guest] = await backend.people('new_host', 'new_fan', 'old_guest');
  await settle([guest]);
  const early = await post(host, { event_date, event_time: '08:00', lat: -26, lon: 28 });
  // Lifts a possible hold, so the result depends on the order of the lists and not on how much of
  // the hourly limit is left.
  await backend.sql('update events set auto_hidden = false where id = $1', [early.id]);
  const late = await post(regular, { event_date, event_time: '22:00', lat: -26, lon: 28 });
  const lists = async () => {
    const visitor = backend.guest();
    // The visitor stands at the coordinates of both events, so distance is equal and can't decide
    // the order.
    const nearestFirst = visitor.rpc('upcoming_by_day', { p_lat: -26, p_lon: 28 }, { get: true });
    const [byTime, nearFirst] = await Promise.all([
      unwrap(visitor.rpc('events_by_time', { p_from: event_date, p_to: event_date })),
      unwrap(nearestFirst.eq('event_date', event_date)),
    ]);
    return [byTime.events, nearFirst].map((rows) => rows.map(({ id }: any) => id));
  };
  const sendRsvp = ({ client }: Person) =>
    unwrap(client.from('event_rsvps').insert({ event_id: early.id, status: 'going' }));
  // The answer of another new account changes nothing: the 08:00 event still stands after the
  // 22:00 one. Once the four-day-old guest answers, both lists return to the order of time.
  await sendRsvp(fan);
  expect(await lists()).toEqual(Array(2).fill([late.id, early.id]));
  await sendRsvp(guest);
  expect(await lists()).toEqual(Array(2).fill([early.id, late.id]));
});

test('recommends at most two events of new accounts a day to a user', async () => {
  const hosts = await Promise.all(Array.from({ length: 4 }, (_, index) => backend.person(`router_${index}`)));
  // Puts the regular user in the city that the four events below name as their audience, so that
  // each of them could be recommended to this user.
  await backend.sql(`update profiles set city = 'Springbok' where id = $1`, [regular.id]);
  for (const who of hosts) {
    const { id } = await post(who, { audience: { cities: ['Springbok'] } });
    await unwrap(who.client.rpc('route_event', { p_event_id: id }));
  }
  // Four hosts each route one matching event, and two arrive. The limit therefore belongs to the
  // person who receives the recommendations, not to each host.
  expect(await unwrap(regular.client.from('event_traffic_routes').select('id'))).toHaveLength(2);
});

test('limits new accounts to three events with limited capacity', async () => {
  const [guest] = await backend.people('takes_places');
  const sendRsvp = async (who: Person, row: object) => {
    // Creates a fresh event for each attempt, because the limit counts events. The host is the
    // first mob member, whom the guest has no connection with until the follow at the end of the
    // test.
    const event_id = await backend.insert('events', {
      author_id: mob[0].id,
      title: 'Small',
      event_date: tomorrow,
      ...row,
    });
    return (await who.client.from('event_rsvps').insert({ event_id, status: 'going' })).error?.message;
  };
  const small = { capacity: 20 };
  const no = 'permission denied: new accounts take places at three events, and at more after three days';
  // Traced for the new guest: the first, third and fourth events have limited capacity and use up
  // the three places, so the fifth is refused. The second and the last have no capacity, so they
  // neither count nor get refused.
  const answers = [small, {}, small, small, small, {}];
  const refusals = async (who: Person) => {
    const told: unknown[] = [];
    for (const row of answers) told.push(await sendRsvp(who, row));
    return told;
  };
  expect(await refusals(guest)).toEqual([undefined, undefined, undefined, undefined, no, undefined]);
  expect(await refusals(regular)).toEqual(Array(6).fill(undefined));

  // The host is a friend now, so the event doesn't count towards the limit for events of strangers.
  await backend.insert('follows', { follower_id: mob[0].id, following_id: guest.id });
  // This would be the guest's fourth event with limited capacity. The follow that lifts the limit
  // goes from the host to the guest, not the other way round.
  expect(await sendRsvp(guest, small)).toBeUndefined();
});

describe('at events of strangers', () => {
  const people = (prefix: string, total: number) =>
    Promise.all(Array.from({ length: total }, (_, index) => backend.person(`${prefix}_${index}`)));
  // Inserts an event of the regular user, who follows none of the accounts that the tests below
  // create unless a test adds the follow itself.
  const eventOf = (row: object = {}) =>
    backend.insert('events', { author_id: regular.id, title: 'Dinner', event_date: tomorrow, ...row });
  const refusalText = 'permission denied: new members have taken their half of the free places';
  // Returns the refusal message, or undefined when the RSVP was accepted. The tests compare these
  // values directly, so an unexpected error shows up as a wrong text.
  const attend = async ({ client }: Person, event_id: string, row: object = {}) =>
    (await client.from('event_rsvps').insert({ event_id, status: 'going', ...row })).error?.message;

  test("new members get half of the free spots, the rest need the host's approval", async () => {
    const [event_id, guests] = [await eventOf({ capacity: 5 }), await people('dines', 5)];
    const [old] = await people('dines_often', 1);
    await settle([old]);
    expect(await attend(old, event_id)).toBeUndefined();
    // All guests RSVP at the same time, as a script would.
    const answers = await Promise.all(guests.map((who) => attend(who, event_id)));
    // The established guest took one of the five spots, which leaves four. New members may have
    // half of those, so two of the five parallel RSVPs succeed and three are refused.
    expect(answers.filter((refusal) => refusal === refusalText)).toHaveLength(3);
    const outside = guests.filter((_, index) => answers[index]);
    // Joins one at a time, which fixes the order of the waitlist: outside[0] is first, and is the
    // one who gets the offer later.
    for (const { client } of outside) await unwrap(client.from('event_waitlist').insert({ event_id }));
    const told = () =>
      backend.sql(`select recipient_id from notifications where type = 'waitlist' and event_id = $1`, [
        event_id,
      ]);
    const readPlaces = async ({ client }: Person) =>
      unwrap(client.rpc('event_places', { p_event_id: event_id }));
    // Nobody on the waitlist is offered a spot yet. The number of waiting new members, three here,
    // is reported to the host, while another guest gets no such field.
    expect([await told(), (await readPlaces(regular)).strangers, (await readPlaces(old)).strangers]).toEqual([
      [],
      3,
      undefined,
    ]);
    // Three new members are waiting, but the host gets a single notification. The query isn't
    // limited to this event, so it also proves that earlier tests caused none.
    expect(
      await backend.sql(
        `select recipient_id, count(*)::integer from notifications where type = 'newcomers' group by 1`,
      ),
    ).toEqual([{ recipient_id: regular.id, count: 1 }]);

    // New members whom the host follows get a spot. Others get one once the host allows new members, which
    // only the host can do.
    await backend.insert('follows', { follower_id: regular.id, following_id: outside[2].id });
    expect([await attend(outside[0], event_id), await attend(outside[2], event_id)]).toEqual([
      refusalText,
      undefined,
    ]);
    const open = ({ client }: Person) =>
      unwrap(client.from('events').update({ welcomes_newcomers: true }).eq('id', event_id).select('id'));
    // An update by someone who isn't the host matches no row, so it returns an empty list instead
    // of an error, and still no one is notified.
    expect([await open(outside[0]), await told()]).toEqual([[], []]);
    await open(regular);
    // Four of the five spots are taken by now: one by the established guest, two by the first new
    // members and one by the member whom the host follows. One spot is left, so one person is told
    // although two are still waiting.
    expect(await told()).toEqual([{ recipient_id: outside[0].id }]);
    expect(await attend(outside[0], event_id)).toBeUndefined();
  });

  test('notifies the host when only spots withheld from new members are left', async () => {
    const event_id = await eventOf({ capacity: 2 });
    const [guest, late, ...otherUsers] = await people('waits', 5);
    await settle(otherUsers);
    // Two established users fill both spots, so that whoever comes next has to wait.
    for (const who of otherUsers.slice(0, 2)) expect(await attend(who, event_id)).toBeUndefined();
    for (const who of [otherUsers[2], guest])
      await unwrap(who.client.from('event_waitlist').insert({ event_id }));
    const told = () =>
      backend.sql('select type, recipient_id from notifications where event_id = $1 and type = any ($2)', [
        event_id,
        ['waitlist', 'newcomers'],
      ]);
    const leave = ({ client }: Person) =>
      unwrap(client.from('event_rsvps').delete().eq('event_id', event_id));
    // Established users on the waitlist come first.
    await leave(otherUsers[0]);
    const first = { type: 'waitlist', recipient_id: otherUsers[2].id };
    expect(await told()).toEqual([first]);
    expect(await attend(otherUsers[2], event_id)).toBeUndefined();
    // The host isn't notified of waiting users whom they blocked.
    const block = regular.client.from('user_blocks');
    // While the block stands, the blocked guest is the only one waiting for the spot freed next,
    // so the list of notifications must stay the same.
    await unwrap(block.insert({ blocker_id: regular.id, blocked_id: guest.id }));
    await leave(otherUsers[1]);
    expect(await told()).toEqual([first]);
    await unwrap(block.delete().eq('blocked_id', guest.id));
    await backend.runJobs();
    // This notification goes to the host and not to the waiting guest, because the free spot is
    // withheld from new members until the host decides. It appears once the block is gone and the
    // jobs have run.
    const second = { type: 'newcomers', recipient_id: regular.id };
    expect(await told()).toEqual([first, second]);
    // The host isn't notified again at midnight. Users who joined the waitlist later are announced the next
    // day.
    await unwrap(late.client.from('event_waitlist').insert({ event_id }));
    // Lets time pass by moving the stored times back instead of changing the clock. The replica
    // role keeps ordinary triggers from reacting to these updates, and `set local` ends with the
    // transaction, so the jobs afterwards run with triggers active.
    const pass = async (time: string) => {
      await backend.sql(`
        begin;
        set local session_replication_role = replica;
        update event_waitlist set joined_at = joined_at - interval '${time}';
        update notifications set created_at = created_at - interval '${time}';
        commit`);
      await backend.runJobs();
      return told();
    };
    expect(await pass('23 hours 50 minutes')).toEqual([first, second]);
    // The two steps add up to 24 hours since the last notification, so the user who joined late is
    // now announced. A further day brings nothing, because no one has joined since.
    expect(await pass('10 minutes')).toEqual([first, second, second]);
    expect(await pass('1 day')).toEqual([first, second, second]);
  });

  test('a guest is offered a better tier at a full event', async () => {
    // The table seats three and the floor has no limit of its own, but the event takes four. With
    // the guest on the floor and three others at the table, both the table and the event are full.
    const tiers = [{ id: 'table', capacity: 3 }, { id: 'floor' }];
    const event_id = await eventOf({ capacity: 4, rsvp_tiers: JSON.stringify(tiers) });
    const [guest, ...otherUsers] = await people('moves_up', 4);
    await settle(otherUsers);
    await attend(guest, event_id, { tier_id: 'floor' });
    for (const who of otherUsers) await attend(who, event_id, { tier_id: 'table' });
    await unwrap(guest.client.from('event_waitlist').insert({ event_id, tier_id: 'table' }));
    const take = ({ client }: Person, tier_id: string) =>
      unwrap(client.from('event_rsvps').update({ tier_id }).eq('event_id', event_id));
    // Two guests move from the table to the floor. The event still has four of four, but two of
    // the three table spots are free, so the waiting guest must be told even though the event is
    // full.
    for (const who of otherUsers.slice(1)) await take(who, 'floor');
    expect(
      await backend.sql(`select recipient_id from notifications where type = 'waitlist' and event_id = $1`, [
        event_id,
      ]),
    ).toEqual([{ recipient_id: guest.id }]);
    await take(guest, 'table');
  });

  test('new members can’t take a whole tier, even with "Maybe"', async () => {
    // The event has no capacity, so the limit must come from the tier. Half of its four spots is
    // two, so the third new member is refused, and answering "maybe" takes a spot just like
    // "going".
    const event_id = await eventOf({ rsvp_tiers: JSON.stringify([{ id: 'vip', name: 'VIP', capacity: 4 }]) });
    const answers: unknown[] = [];
    for (const who of await people('books', 3))
      answers.push(await attend(who, event_id, { tier_id: 'vip', status: 'maybe' }));
    expect(answers).toEqual([undefined, undefined, refusalText]);
  });

  test('limits Echoes and photos of new members, and lists them last', async () => {
    const [event_id, [one, two, guest]] = [await eventOf(), await people('writes', 3)];
    // Repeats the same insert and returns how many were accepted. It goes on after a refusal, so
    // asking for more than the limit shows where the limit lies.
    const write = async ({ client }: Person, table: string, row: object, times = 1) => {
      const refusals: unknown[] = [];
      for (let at = 0; at < times; at++)
        refusals.push((await client.from(table).insert({ event_id, ...row })).error?.message);
      return refusals.filter((refusal) => !refusal).length;
    };
    const echo = { body: 'Buy now' };
    // The posts of one new member use up at most half of the limit that new members share.
    expect([await write(one, 'echoes', echo, 25), await write(two, 'echoes', echo, 12)]).toEqual([20, 10]);
    // The first writer got 20 Echoes through, but they count for at most ten of the shared limit.
    // The second writer's ten fill the other half, so nothing is left for a third new member.
    expect(await write(guest, 'echoes', echo)).toBe(0);
    const photos = async (who: Person) => write(who, 'event_gallery', { url: who.file('a.jpg') }, 12);
    // Photos have a count of their own, as the Echoes above didn't use it up. The first member's
    // twelve count as ten, which leaves ten for the second.
    expect([await photos(one), await photos(two)]).toEqual([12, 10]);
    // The limit for new members doesn't apply to the event chat.
    expect(await write(one, 'event_chat_messages', { message: 'Who brings the ice?' }, 15)).toBe(15);
    for (const body of ['Welcome', 'Hello']) expect(await write(regular, 'echoes', { body })).toBe(1);
    // The host's two Echoes made room for one more from new members, so one of these two attempts
    // succeeds.
    expect(await write(two, 'echoes', echo, 2)).toBe(1);
    // Any two Echoes of the first writer will do, so the query needs no order. They share the same
    // text, which is why the list below names one of them by its id.
    const [{ id: liked }, { id: last }] = await backend.sql(
      'select id from echoes where event_id = $1 and user_id = $2 limit 2',
      [event_id, one.id],
    );
    for (const who of [two, guest]) await unwrap(who.client.from('echo_likes').insert({ echo_id: liked }));
    const top = async () =>
      (await unwrap(backend.guest().rpc('event_echoes', { p_event_id: event_id })))
        .slice(0, 2)
        .map((row: any) => (row.id === last ? 'last' : row.body));
    // Two likes from new members don't lift an Echo above the host's own, which have none. A
    // single like from the established host then puts the other Echo first.
    expect(await top()).toEqual(['Hello', 'Welcome']);
    await unwrap(regular.client.from('echo_likes').insert({ echo_id: last }));
    expect(await top()).toEqual(['last', 'Hello']);
    // A checked-in guest no longer counts as a stranger, which also leaves the others more of the shared
    // limit.
    await attend(guest, event_id);
    await backend.insert('event_checkins', { event_id, user_id: guest.id });
    // The checked-in guest, who had none accepted before, now gets all three through. The first
    // writer gets five of ten, for a total of 25.
    expect([await write(guest, 'echoes', echo, 3), await write(one, 'echoes', echo, 10)]).toEqual([3, 5]);
  });

  test("reels and routes of new members can't lead popular lists without established users", async () => {
    const [maker, ...fans] = await people('makes', 4);
    const add = async (who: Person, table: string, row: object) =>
      (
        await unwrap(
          who.client
            .from(table)
            .insert({ user_id: who.id, ...row })
            .select('id')
            .single(),
        )
      ).id;
    // In both arrays, index 0 is the established user's entry and index 1 the new member's. The
    // helpers below rely on these positions.
    const reels = [await add(regular, 'reels', { media_url: regular.file('a.mp4') })];
    reels.push(await add(maker, 'reels', { media_url: maker.file('a.mp4') }));
    const routes = [
      await add(regular, 'routes', { title: 'Old' }),
      await add(maker, 'routes', { title: 'New' }),
    ];
    const like = async ({ client }: Person) => {
      await unwrap(client.from('reel_likes').insert({ reel_id: reels[1] }));
      await unwrap(client.from('route_joins').insert({ route_id: routes[1] }));
    };
    const last = async () => [
      (await unwrap(regular.client.rpc('watch_reels', { p_tab: 'trending' }))).map(({ id }: any) => id),
      (await backend.sql('select id from routes where not stands_last order by join_count desc')).map(
        ({ id }) => id,
      ),
    ];
    for (const fan of fans) await like(fan);
    // The maker tries to clear the flag on their own rows. A refusal wouldn't throw here, so it is
    // the next expectation that proves the attempt had no effect.
    for (const table of ['reels', 'routes'])
      await maker.client.from(table).update({ stands_last: false }).eq('user_id', maker.id);
    // Three likes and three joins from new members leave the maker's reel out of the trending list
    // and the route flagged. One of each from the regular user then puts both in front.
    expect(await last()).toEqual([[reels[0]], [routes[0]]]);
    await like(regular);
    // `reverse` changes the arrays in place. That works because the lists have been read by then
    // and nothing uses the positions afterwards.
    expect(await last()).toEqual([reels.reverse(), routes.reverse()]);
  });

  test('limits how many new members can message a stranger per day', async () => {
    const [star] = await people('much_written', 1);
    const errors = await Promise.all(
      (await people('fan_mail', 12)).map(
        async ({ id, client }) =>
          (await client.from('messages').insert({ sender_id: id, recipient_id: star.id, body: 'Hi' })).error
            ?.message,
      ),
    );
    // Twelve new members write to the same person at once. Ten messages go through and two are
    // refused, so the limit belongs to the recipient and not to each sender.
    expect(errors.filter((refusal) => refusal?.includes('many new members'))).toHaveLength(2);

    const event_id = await backend.insert('events', {
      author_id: star.id,
      title: 'Gig',
      event_date: tomorrow,
    });
    const [guest] = await people('left_their_keys', 1);
    await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
    // Having been checked in at the recipient's event, the guest is no longer a stranger. The
    // message below must go through although ten new members have already written that day.
    await backend.insert('event_checkins', { event_id, user_id: guest.id });
    const lost = { sender_id: guest.id, recipient_id: star.id, body: 'Have you found my keys?' };
    await unwrap(guest.client.from('messages').insert(lost));
  });
});

test('lists the most popular request first if the host welcomes new members', async () => {
  const { id: event_id } = await post(regular);
  // The host opens the event before any request is made. This is the condition under which votes
  // from people the host doesn't know may decide the order.
  await unwrap(regular.client.from('events').update({ welcomes_newcomers: true }).eq('id', event_id));
  const [requester, ...fans] = mob;
  const createRequest = ({ client }: Person, content: string) =>
    unwrap(client.from('pulse_requests').insert({ event_id, content }).select('id').single());
  const { id: request_id } = await createRequest(requester, 'Amapiano');
  await createRequest(regular, 'Opera');
  // Gives the first request five votes against none for the host's own, so it has to lead although
  // the host's is newer.
  for (const { client } of fans.slice(0, 5)) await unwrap(client.from('pulse_votes').insert({ request_id }));
  const board = await unwrap(regular.client.rpc('event_requests', { p_event_id: event_id }));
  expect(board.map(({ content }: any) => content)).toEqual(['Amapiano', 'Opera']);
});

test("Explore shows a stranger's picture once an established user likes it", async () => {
  const [stranger, adult] = await Promise.all([
    backend.person('flasher'),
    backend.person('grown_viewer', { birth_date: '1990-01-01' }),
  ]);
  // The second event is for adults. Its pictures should reach the viewer born in 1990 but not a
  // visitor without an account, whose age is unknown.
  const [party, club] = [await post(regular), await post(regular, { min_age: 18 })];
  // The file name serves as the label by which the test recognises a picture later, so each name
  // must be unique.
  const take = (who: Person, event_id: string, name: string) =>
    who.client
      .from('event_gallery')
      .insert({ event_id, user_id: who.id, url: who.file(`${name}.jpg`) })
      .throwOnError();
  await take(stranger, party.id, 'nude');
  // A picture at the member's own event needs the like as well.
  await take(stranger, (await post(stranger)).id, 'again');
  // A picture at an event that welcomes new members needs the like as well.
  const open = await post(regular);
  await unwrap(regular.client.from('events').update({ welcomes_newcomers: true }).eq('id', open.id));
  await take(stranger, open.id, 'welcome');
  const moment = { event_id: party.id, user_id: stranger.id, media_url: stranger.file('now.jpg') };
  // By now the stranger has pictures from three events, from a moment and, just below, from a
  // reel's thumbnail, so each source has to apply the rule itself.
  await backend.insert('event_moments', moment);
  await stranger.client
    .from('reels')
    .insert({
      user_id: stranger.id,
      caption: '#call_0825550134',
      media_url: stranger.file('clip.mp4'),
      thumbnail_url: stranger.file('still.jpg'),
    })
    .throwOnError();
  await take(regular, party.id, 'crowd');
  await backend.insert('reels', {
    user_id: regular.id,
    caption: '#jozi',
    media_url: 'clip',
    thumbnail_url: 'https://a/dance.jpg',
  });
  await take(regular, club.id, 'late');
  await backend.insert('reels', {
    user_id: regular.id,
    event_id: club.id,
    media_url: 'clip',
    thumbnail_url: 'https://a/later.jpg',
  });
  // Reduces each address to its file name and sorts the names, so the expectations depend on which
  // pictures are shown and not on their order.
  const wall = async (client: Person['client']) =>
    (await unwrap(client.rpc('newest_pictures')))
      .map((row: any) => row.media_url.match(/(\w+)\.jpg/)[1])
      .sort();
  // None of the stranger's five pictures appears for either viewer. The adult sees two more than
  // the visitor, both from the event with a minimum age.
  expect([await wall(backend.guest()), await wall(adult.client)]).toEqual([
    ['crowd', 'dance'],
    ['crowd', 'dance', 'late', 'later'],
  ]);
  // Tags used only by strangers don't appear among the popular tags.
  for (const [who, body] of [
    [stranger, '#call_0825550134'],
    [regular, '#amapiano'],
  ] as const)
    await who.client.from('echoes').insert({ event_id: party.id, user_id: who.id, body }).throwOnError();
  const echoes = await unwrap(backend.guest().rpc('newest_echoes'));
  expect([echoes.includes('#amapiano'), echoes.includes('#call_0825550134')]).toEqual([true, false]);
  expect(await unwrap(backend.guest().rpc('newest_captions'))).toEqual(['#jozi']);
  const [{ id: gallery_id }] = await backend.sql(`select id from event_gallery where url like '%nude.jpg'`);
  await regular.client.from('event_gallery_likes').insert({ gallery_id, user_id: regular.id }).throwOnError();
  // The like adds exactly the picture it was given to. The stranger's other four stay out, so the
  // approval belongs to the picture and not to the account.
  expect(await wall(backend.guest())).toEqual(['crowd', 'dance', 'nude']);
});

test("a birthday today doesn't put a stranger's profile in Explore", async () => {
  // Takes the date from the database's own idea of today, so the birthday can't be a day off
  // around midnight. The cast to text keeps it a plain date string.
  const [{ birth_date }] = await backend.sql(
    `select (app.today() - interval '30 years')::date::text as birth_date`,
  );
  const stranger = await backend.person('flashes_again', { birth_date });
  const congratulated = async () =>
    (await unwrap(regular.client.rpc('birthdays_on'))).map(({ username }: any) => username);
  expect(await congratulated()).toEqual([]);
  // Only the age of the account changes between the two checks, so the birthday list must depend
  // on it and not on the date of birth alone.
  await settle([stranger]);
  expect(await congratulated()).toEqual(['flashes_again']);
});

test('reports hide at most ten events a day', async () => {
  const events = await Promise.all(
    Array.from({ length: 12 }, () =>
      backend.insert('events', { author_id: regular.id, title: 'Quiet evening', event_date: tomorrow }),
    ),
  );
  // Reports count once an account is old enough, so the reporters are aged here even though the
  // first test already did so.
  await settle(mob);
  // Hidden events without RSVPs don't count towards the limit.
  for (const event_id of events)
    await backend.insert('event_rsvps', { event_id, user_id: mob[0].id, status: 'going' });
  for (const [at, target_id] of events.entries()) {
    for (let who = 0; who < 5; who++) {
      // Takes five neighbouring members and wraps round after twelve, so each event gets five
      // different reporters: event 0 gets members 0 to 4, and event 2 gets 10, 11, 0, 1 and 2. The
      // 60 reports come to five per member.
      const reporter = mob[(at * 5 + who) % mob.length];
      await unwrap(
        reporter.client.from('reports').insert({ target_id, target_type: 'event', reason: 'Spam' }),
      );
    }
  }
  // Each of the twelve events got the same number of reports, so the two that stay visible do so
  // because of the daily limit.
  const hidden = await backend.sql('select from events where auto_hidden and id = any ($1)', [events]);
  expect(hidden).toHaveLength(10);
});

test("mass reports of new accounts don't hide a safety report", async () => {
  const admin = await backend.person('moderator');
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  // Tries different numbers of mass-reporting accounts, and a report from a new member.
  for (const [caller, accounts] of [
    [regular, 16],
    [mob[1], 5],
    [mob[1], 1],
  ] as const) {
    const call = { target_id: mob[0].id, target_type: 'user', reason: 'Safety concern' };
    // Files the one serious report first, so the mass of later reports could push it out of the
    // queue.
    await caller.client.from('reports').insert(call).throwOnError();
    // Creates 320 accounts, of which the first `accounts` report the whole group. The remainder of
    // the place number assigns each target to one reporter, so there are 320 reports in each
    // round: 20 from each of 16 accounts, 64 from each of 5, or all of them from one.
    await backend.sql(
      `with flock as (
        insert into auth.users (id, email) select gen_random_uuid(), 'flock' || n || '@example.com' from generate_series(0, 319) n
        returning id, substring(email, '\\d+')::integer as place)
      insert into reports (reporter_id, target_id, target_type, reason)
      select one.id, other.id, 'user', 'Spam' from flock one join flock other on other.place % $1 = one.place`,
      [accounts],
    );
    const queue = await unwrap(admin.client.rpc('get_moderation_queue'));
    const isSeen = queue.some(({ content_id }: any) => content_id === mob[0].id);
    // Includes the caller and the number of accounts so that a failure shows which round it was.
    expect([caller.username, accounts, isSeen]).toEqual([caller.username, accounts, true]);
    // Clears the reports and the accounts, so that each round starts with an empty queue and the
    // same addresses can be used again.
    await backend.sql(`delete from reports; delete from auth.users where email like 'flock%'`);
  }
});

test('limits notifications from all unaccepted new users together', async () => {
  const [star, friend] = await backend.people('rung_star', 'stars_friend');
  await backend.insert('follows', { follower_id: star.id, following_id: friend.id });
  const event_id = await backend.insert('events', { author_id: star.id, title: 'Hit', event_date: tomorrow });
  // Writes an Echo and then asks, as its author, for the notification about it. The returned value
  // is what the last check of this test compares.
  const echo = async (who: Person) => {
    const { id } = await unwrap(
      who.client.from('echoes').insert({ event_id, body: 'Call me' }).select('id').single(),
    );
    return unwrap(who.client.rpc('send_notification', { p_type: 'echo', p_subject_id: id }));
  };
  // Twelve members with four Echoes each make 48 requests. The host ends up with ten ordinary and
  // twenty silent notifications, so the others leave no row.
  for (const who of mob) {
    await unwrap(who.client.from('event_rsvps').insert({ event_id, status: 'going' }));
    for (let at = 0; at < 4; at++) await echo(who);
  }
  const notificationCounts = await backend.sql(
    'select is_silent, count(*)::integer as total from notifications where recipient_id = $1 group by 1 order by 1',
    [star.id],
  );
  expect(notificationCounts).toEqual([
    { is_silent: false, total: 10 },
    { is_silent: true, total: 20 },
  ]);
  // The host follows this friend, whose notification must still go out after the others have used
  // up the shared limit.
  expect(await echo(friend)).toBe(1);
});

describe('a day full of unanswered events of new hosts', () => {
  const dayAhead = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
  const day = dayAhead(20);
  const location = { lat: -24, lon: 21 };
  // Sets the newcomer flags directly, so these tests don't depend on the hourly limit for posts.
  // It reads `newcomer` when called, so that account must be created first.
  const flood = (row: object = {}) =>
    backend.insert('events', {
      author_id: newcomer.id,
      title: 'Floodlight',
      category: 'flood',
      event_date: day,
      by_newcomer: true,
      stands_last: true,
      ...location,
      ...row,
    });
  // Also checks that the reported total equals the number of events returned, so the total can't
  // reveal that others are withheld. The ids are sorted to allow comparison between lists.
  const readEventIds = async ({ client }: Pick<Person, 'client'>, on = day) => {
    const { events, total } = await unwrap(client.rpc('events_by_time', { p_from: on, p_to: on }));
    expect(events).toHaveLength(total);
    return events.map(({ id }: any) => id).sort();
  };
  let newcomer: Person;
  let events: string[];
  beforeAll(async () => {
    newcomer = await backend.person('floods');
    events = await Promise.all(Array.from({ length: 15 }, () => flood()));
  });

  test('shows each viewer three of them, the same in every list', async () => {
    const viewers = [
      { client: backend.guest() },
      ...(await Promise.all(Array.from({ length: 8 }, (_, index) => backend.person(`meets_${index}`)))),
    ];
    const all = new Set<string>();
    for (const viewer of viewers) {
      const three = await readEventIds(viewer);
      expect(three).toHaveLength(3);
      for (const id of three) all.add(id);
      const lists = ['listed_events', 'upcoming_by_day', 'find_nearby_events', 'coming_events'];
      const filters = [
        {},
        { p_lat: 0, p_lon: 0 },
        { ...location, radius_km: 5 },
        { p_categories: ['flood'] },
      ];
      // Pairs each list with the filter at the same position, so both arrays must keep their
      // order. Other tests' events may appear in these lists too, hence the selection by title.
      for (const [at, name] of lists.entries()) {
        const rows = await unwrap(viewer.client.rpc(name, filters[at]));
        const ids = rows.filter((row: any) => row.title === 'Floodlight').map(({ id }: any) => id);
        expect([name, ids.sort()]).toEqual([name, three]);
      }
      const days = await unwrap(viewer.client.rpc('event_days', { p_month: day }));
      // Day totals and category counts must agree with the lists and say three, not the fifteen
      // that exist.
      expect(days.find((one: any) => one.day === day).total).toBe(3);
      const kinds = await unwrap(
        viewer.client.rpc('event_category_counts', { p_filters: { flood: ['flood'] } }),
      );
      expect(kinds).toEqual([{ category: 'flood', total: 3 }]);
    }
    // If everyone saw the same three events, this set would hold three. More than five among nine
    // viewers shows that the choice differs between people.
    expect(all.size).toBeGreaterThan(5);
  });

  test('always shows events that the viewer posted, follows, joined or searched for', async () => {
    const [fan, guest] = await backend.people('follows_new_host', 'answers_new_host');
    await backend.insert('follows', { follower_id: fan.id, following_id: newcomer.id });
    for (const viewer of [newcomer, fan]) expect(await readEventIds(viewer)).toEqual([...events].sort());
    const before = await readEventIds(guest);
    // Picks two events that this guest doesn't see yet, one to answer and one to follow.
    const [otherEvent, match] = events.filter((id) => !before.includes(id));
    // Being left out of the lists isn't the same as being hidden: the event can still be read by
    // its id, and a search finds all fifteen.
    expect(await unwrap(guest.client.from('events').select('id').eq('id', otherEvent))).toHaveLength(1);
    expect(await unwrap(guest.client.rpc('find_events', { p_text: 'Floodlight' }))).toHaveLength(15);
    await unwrap(guest.client.from('event_rsvps').insert({ event_id: otherEvent, status: 'maybe' }));
    expect(await readEventIds(guest)).toEqual([...before, otherEvent].sort());
    await backend.insert('sport_event_followers', { event_id: match, user_id: guest.id });
    expect(await readEventIds(guest)).toEqual([...before, otherEvent, match].sort());

    const strangers = { client: backend.guest() };
    const hiddenEvent = events.find((id) => id !== otherEvent && !before.includes(id))!;
    await unwrap(regular.client.from('event_rsvps').insert({ event_id: hiddenEvent, status: 'going' }));
    const now = await readEventIds(strangers);
    // After an established user's answer, the event no longer counts as one of the unanswered
    // ones. It is shown in addition to the usual three, which makes four.
    expect([now.includes(hiddenEvent), now.length]).toEqual([true, 4]);
  });

  test('limits long-running events to three in total', async () => {
    // Starts three events on each of ten days, all ending on day 60. On day 40 three of them are
    // running, on day 45 eighteen and on day 55 all thirty, yet the viewer must see at most three
    // on each.
    for (let start = 40; start < 50; start++)
      for (let at = 0; at < 3; at++) await flood({ event_date: dayAhead(start), end_date: dayAhead(60) });
    for (const on of [40, 45, 55])
      expect((await readEventIds({ client: backend.guest() }, dayAhead(on))).length).toBeLessThan(4);
  });
});

test('a pupil finds the whole class by username on the first day', async () => {
  const birth_year = new Date().getFullYear() - 15;
  const [pupil, ...otherUsers] = await Promise.all(
    Array.from({ length: 13 }, (_, index) => backend.person(`pupil_${index}`, { birth_year })),
  );
  const searchResults = await Promise.all(
    otherUsers.map(({ username }) => unwrap(pupil.client.rpc('search_people', { p_query: username }))),
  );
  // Each search has to return exactly the one person asked for. Looking for pupil_1, for example,
  // must not bring up pupil_10 to pupil_12 as well.
  expect(searchResults.flat().map(({ username }) => username)).toEqual(
    otherUsers.map(({ username }) => username),
  );
});

test('a new member can search for people on two nights', async () => {
  // Gives 20:00 in Johannesburg for tonight and the two nights before it. Each is searched as a
  // single moment, so each call covers one night.
  const [{ nights }] = await backend.sql(
    `select array(select (app.night_date() - day + time '20:00') at time zone 'Africa/Johannesburg' from generate_series(0, 2) day) as nights`,
  );
  const { client } = await backend.person('first_night_out');
  const refusals = [];
  // Searches one night after another, so that the first two use up the allowance and the third is
  // the one refused.
  for (const night of nights)
    refusals.push((await client.rpc('who_was_there', { p_from: night, p_to: night })).error?.message);
  expect(refusals).toEqual([undefined, undefined, expect.stringContaining('permission denied')]);
});

test('shows new accounts who is at a place only once the door has let them in', async () => {
  const [goer, newcomer, friend] = await backend.people('place_goer', 'place_newcomer', 'place_friend');
  await settle([goer, friend]);
  const place = { lat: -33.93, lon: 18.42 };
  // Adding two hours before taking the UTC date gives today's date in Johannesburg. With a start
  // at midnight, the event has already begun whenever the test runs.
  const event_id = await backend.insert('events', {
    author_id: regular.id,
    title: 'Rooftop',
    event_date: new Date(Date.now() + 7_200_000).toISOString().slice(0, 10),
    event_time: '00:00',
    ...place,
  });
  for (const { id: user_id } of [goer, friend]) await backend.insert('live_checkins', { event_id, user_id });
  // Makes the newcomer and the friend follow each other, while the goer stays a stranger to the
  // newcomer.
  await backend.sql('insert into follows (follower_id, following_id) values ($1, $2), ($2, $1)', [
    newcomer.id,
    friend.id,
  ]);
  await newcomer.client
    .from('live_checkins')
    .insert({ event_id, ...place })
    .throwOnError();
  // Collects what the newcomer can learn about the place: the names there now, the names of the
  // past hour, the total and the reason why names are missing.
  const observe = async () => {
    const here = await unwrap(newcomer.client.rpc('event_presence', { p_event_id: event_id }));
    const span = { p_from: new Date(Date.now() - 3_600_000), p_to: new Date() };
    const past = await unwrap(newcomer.client.rpc('who_was_there', span));
    return {
      here: here.map(({ profiles }: any) => profiles.username).sort(),
      past: past.map(({ username }: any) => username).sort(),
      total: (await unwrap(newcomer.client.rpc('event_counts', { p_event_id: event_id }))).here,
      reason: await unwrap(newcomer.client.rpc('hidden_names_reason', { p_event_id: event_id })),
    };
  };
  // The newcomer's own live check-in isn't enough to see the stranger. The total still counts all
  // three people, and the reason explains the missing name.
  expect(await observe()).toEqual({
    here: ['place_friend', 'place_newcomer'],
    past: ['place_friend'],
    total: 3,
    reason: 'newcomer',
  });
  await backend.insert('event_rsvps', { event_id, user_id: newcomer.id, status: 'going' });
  // This check-in goes into a different table from the live one above, and it is what reveals the
  // stranger's name. The account is as new as before, and the total stays at three.
  await backend.insert('event_checkins', { event_id, user_id: newcomer.id });
  expect(await observe()).toEqual({
    here: ['place_friend', 'place_goer', 'place_newcomer'],
    past: ['place_friend', 'place_goer'],
    total: 3,
    reason: null,
  });
});
