/*
 * Lets several people act through their own clients and compares what others can read or receive
 * before and after someone hides, blocks, renames or leaves. The tests share one backend, the host
 * and the spy, so rows and blocks left by one test are still there in the next. Each test
 * therefore creates its own people and events and looks only at those. Most follow one pattern:
 * set up rows, define a function that reads the visible state, then call it around a change.
 * Expected values often include a person who may see the data, which proves that an empty result
 * isn't due to a failed setup.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { addEvent, daysAhead, unwrap } from './helpers';

/**
 * Tests what a stranger could infer from harmless actions and their visible effects: whose alias it is, or
 * where a user is going.
 */

let backend: TestBackend;
let host: Person;
let spy: Person;

const change = (who: Person, values: Record<string, unknown>) =>
  unwrap(who.client.from('profiles').update(values).eq('id', who.id));
/**
 * The spy is the blocker here. Tests that need a block in the other direction insert the row
 * through the other person's client.
 */
const block = (whom: Person) =>
  unwrap(spy.client.from('user_blocks').insert({ blocker_id: spy.id, blocked_id: whom.id }));
/**
 * Adds an ended visit of the spy, which gives access to the list of attendees without changing the counts.
 */
const visitEarlier = (event_id: string) =>
  backend.insert('live_checkins', {
    event_id,
    user_id: spy.id,
    checked_in_at: new Date(Date.now() - 7 * 3_600_000),
  });

beforeAll(async () => {
  backend = await startBackend();
  [host, spy] = await backend.people('host', 'spy');
}, 60_000);
afterAll(() => backend?.stop());

test('shows hidden guests by name to team and carpool until the night ends', async () => {
  const [guest, boss, keeper, mate] = await backend.people(
    'sindi.before',
    'night_boss',
    'night_keeper',
    'lift_mate',
  );
  const event_id = await backend.insert('events', {
    author_id: boss.id,
    title: 'Club',
    event_date: daysAhead(),
  });
  await backend.insert('event_roles', { event_id, user_id: keeper.id, role: 'scanner' });
  await unwrap(guest.client.from('event_rsvps').insert({ event_id, status: 'going' }));
  const lifts: string[] = [];
  // Both people take both roles: in lifts[0] the guest drives the mate, in lifts[1] the mate
  // drives the guest. The mate can thus meet the guest as a driver in event_lifts and as a rider
  // in the requests for lifts[1].
  for (const [driver, rider] of [
    [guest, mate],
    [mate, guest],
  ]) {
    const lift = { event_id, driver_id: driver.id, seats_available: 2, departure_area: 'CBD' };
    lifts.push(await backend.insert('event_carpools', lift));
    const seat = { event_id, carpool_id: lifts.at(-1), rider_id: rider.id, status: 'accepted' };
    await backend.insert('event_carpool_requests', seat);
  }
  // The name changes in the same update that hides the guest. A response with 'sindi.since'
  // therefore shows the current name, not one that was stored while the guest was public.
  await change(guest, { identity_mode: 'ghost', username: 'sindi.since' });
  const at = { p_event_id: event_id };
  const observed = async () => {
    // The query builders send their request only when awaited, so the loop below runs them one
    // after another in the order of these keys. The expected array follows the same order.
    const responses = {
      row: boss.client.from('profiles').select('username').eq('id', guest.id),
      attendees: boss.client.rpc('event_attendees', at),
      activity: boss.client.rpc('host_activity', at),
      list: keeper.client.rpc('guest_list', at),
      door: keeper.client.rpc('check_in_attendee', { ...at, p_id: randomUUID(), p_text: 'sindi' }),
      driver: mate.client.rpc('event_lifts', at),
      rider: mate.client.rpc('lift_requests', { p_carpool_id: lifts[1] }),
    };
    const names: string[] = [];
    for (const [name, response] of Object.entries(responses))
      if (JSON.stringify(await unwrap(response)).includes('sindi.since')) names.push(name);
    return names;
  };
  expect(await observed()).toEqual(['row', 'attendees', 'activity', 'list', 'door', 'driver', 'rider']);
  // Only the date changes here. Roles, lifts and the RSVP stay, so the names can disappear only
  // because the night is over.
  await backend.sql('update events set event_date = $2 where id = $1', [event_id, daysAhead(-3)]);
  expect(await observed()).toEqual([]);
});

test("a minor's RSVP doesn't reveal their posts after they block the host", async () => {
  const [kid, boss] = await backend.people('kid.answers', 'later_boss');
  // 5500 days are about 15 years, so the user is a minor on whatever day the test runs.
  await backend.sql('update profiles set birth_date = app.today() - 5500 where id = $1', [kid.id]);
  const event_id = await backend.insert('events', {
    author_id: boss.id,
    title: 'Fair',
    event_date: daysAhead(),
  });
  await unwrap(kid.client.from('event_rsvps').insert({ event_id, status: 'going' }));
  await unwrap(kid.client.from('echoes').insert({ event_id, user_id: kid.id, body: 'Hello' }));
  const authors = async () => {
    const activities = await unwrap(boss.client.rpc('host_activity', { p_event_id: event_id }));
    return activities.map(({ person }: any) => person.id);
  };
  // Before the block the host sees the real id. This shows that the activities are found at all,
  // and that the ids below have changed because of the block.
  expect(await authors()).toContain(kid.id);
  await unwrap(kid.client.from('user_blocks').insert({ blocker_id: kid.id, blocked_id: boss.id }));
  // The RSVP and the post now carry two different ids. If both had the same one, the set would
  // have size 1 and the host, who may know who answered, could tell whose post it is.
  expect(new Set(await authors()).size).toBe(2);
});

test('hides pictures under an alias from every stranger, not only from blocked users', async () => {
  const [kid, hidden, shy, friend, ex] = await backend.people(
    'kid',
    'hidden_kid',
    'shy',
    'their_friend',
    'their_ex',
  );
  // Two of the three authors become minors, about 15 years old. The third, shy, keeps the default
  // birth date, which separates the rules for minors from those for hidden adults below.
  await backend.sql('update profiles set birth_date = app.today() - 5500 where id = any ($1)', [
    [kid.id, hidden.id],
  ]);
  // This author hides before posting, while shy posts under a public profile and hides only
  // afterwards. Both orders have to lead to hidden pictures.
  await change(hidden, { identity_mode: 'ghost' });
  const event_id = await addEvent(backend, host);
  // Each author gets a mutual follow with the friend, blocks the ex and posts one picture or clip
  // to each of the three tables, so the authors differ only in age and identity mode.
  for (const { id, client, file } of [kid, hidden, shy]) {
    for (const [follower_id, following_id] of [
      [id, friend.id],
      [friend.id, id],
    ])
      await backend.insert('follows', { follower_id, following_id });
    await unwrap(client.from('user_blocks').insert({ blocker_id: id, blocked_id: ex.id }));
    for (const [table, row] of Object.entries({
      event_gallery: { url: file('a.jpg') },
      event_moments: { media_url: file('b.jpg') },
      reels: { media_url: file('c.mp4'), thumbnail_url: file('c.jpg'), caption: '#shown' },
    }))
      await unwrap(client.from(table).insert({ event_id, user_id: id, ...row }));
  }
  await backend.sql(`update event_gallery set stands_last = false where event_id = $1`, [event_id]);
  await change(shy, { identity_mode: 'ghost' });

  const at = { p_event_id: event_id };
  /** Returns the authors of the pictures in each list. */
  const visible = async (client: Person['client']) => {
    // The same pictures are read in two ways: through the functions that build the lists and
    // straight from the tables. A rule that covered only the functions would show up in the last
    // three entries.
    const lists = {
      photos: client.rpc('event_photos', at),
      moments: client.rpc('moments_at', at),
      reels: client.rpc('watch_reels', { p_hashtag: '#shown' }),
      wall: client.rpc('newest_pictures'),
      photoRows: client.from('event_gallery').select('url').eq('event_id', event_id),
      momentRows: client.from('event_moments').select('media_url').eq('event_id', event_id),
      reelRows: client.from('reels').select('media_url').eq('event_id', event_id),
    };
    const whose = await Promise.all(
      Object.values(lists).map(async (list) => {
        const observed = JSON.stringify(await unwrap(list));
        // file('') yields the part that all file addresses of a person share, so finding it in the
        // response means that at least one of their files is listed. The filter keeps the order
        // kid, hidden, shy, so names are joined in a fixed order.
        return [kid, hidden, shy]
          .filter((who) => observed.includes(who.file('')))
          .map(({ username }) => username)
          .join(' ');
      }),
    );
    // Lists that agree collapse into one entry. If a single list showed one author more than the
    // others, a second entry would appear and the comparison would fail.
    return [...new Set(whose)];
  };
  const strangers = [ex.client, spy.client, backend.guest()];
  const readVisibleNames = () => Promise.all([...strangers, friend.client, host.client].map(visible));
  // The ex, the spy and the signed-out visitor see nobody. The friend sees only the kid, whose
  // profile is public, since a mutual follow doesn't uncover an alias. The host sees all three
  // authors.
  expect(await readVisibleNames()).toEqual([[''], [''], [''], ['kid'], ['kid hidden_kid shy']]);
  // Three days after the event, it is no longer secret that the author was there.
  await backend.sql('update events set event_date = $2 where id = $1', [event_id, daysAhead(-3)]);
  // The first result, that of the blocked ex, is skipped. For the others the adult's pictures
  // become visible after three days, while a minor's stay hidden from strangers, and the hidden
  // minor's even from the friend.
  const [, stranger, guest, mate] = await readVisibleNames();
  expect([stranger, guest, mate]).toEqual([['shy'], ['shy'], ['kid shy']]);
  // Deleting the event doesn't make a minor's pictures public.
  await backend.sql('delete from events where id = $1', [event_id]);
  const remainingReels = await unwrap(spy.client.rpc('watch_reels', { p_hashtag: '#shown' }));
  // All three reels carry the same hashtag, so without the event the search could return each of
  // them. Only the adult's clip may come back.
  expect(remainingReels.map(({ media_url }: any) => media_url)).toEqual([shy.file('c.mp4')]);
});

test('sends no event broadcast when a minor hides there', async () => {
  const [kid, watcher] = await backend.people('kid.hides', 'knows_the_name');
  // Sharing events is switched on explicitly, so the silence expected below comes from the user's
  // age and not from a setting that suppresses broadcasts anyway.
  await backend.sql(
    'update profiles set birth_date = app.today() - 5500, share_events = true where id = $1',
    [kid.id],
  );
  const event_id = await addEvent(backend, host);
  // The minor leaves a trace in four tables, so that hiding affects guests, presence, posts and
  // pictures at once. Any of these could otherwise trigger its own broadcast.
  for (const [table, row] of Object.entries({
    event_rsvps: { status: 'going' },
    live_checkins: {},
    echoes: { body: 'Here' },
    event_gallery: { user_id: kid.id, url: kid.file('a.jpg') },
  }))
    await unwrap(kid.client.from(table).insert({ event_id, ...row }));
  // Shows whether the profile can be found by name. Without this check, an empty list of
  // broadcasts could also mean that the change of mode had no effect.
  const found = async () =>
    (await unwrap(watcher.client.rpc('shown_profile', { p_username: kid.username }))).length;
  const observed: unknown[] = [];
  for (const identity_mode of ['ghost', 'public'])
    observed.push(
      await backend.newsOf(`event:${event_id}`, () => change(kid, { identity_mode })),
      await found(),
    );
  // The results come in pairs of broadcasts and profiles found: in ghost mode nothing is sent and
  // 0 profiles are found, back in public nothing is sent and 1 is found.
  expect(observed).toEqual([[], 0, [], 1]);
});

test('sends no event broadcast when an undiscoverable user disappears', async () => {
  const [kid, quiet, open] = await backend.people('kid.runs', 'tells_no_evening', 'tells_evenings');
  await backend.sql('update profiles set birth_date = app.today() - 5500 where id = $1', [kid.id]);
  // This adult has opted out of sharing events, whereas the third user keeps the default. The
  // latter is the control that proves a broadcast can be observed at all.
  await change(quiet, { share_events: false });
  const observed: unknown[] = [];
  for (const { id, client, file } of [kid, quiet, open]) {
    // A separate event for each user keeps the channels apart, so a broadcast can't be caused by
    // the person of the previous round.
    const event_id = await addEvent(backend, host);
    await unwrap(client.from('live_checkins').insert({ event_id }));
    if (id === kid.id)
      await unwrap(client.from('event_gallery').insert({ event_id, user_id: id, url: file('a.jpg') }));
    for (const rpcName of ['panic_disappear', 'undo_panic'])
      observed.push(await backend.newsOf(`event:${event_id}`, () => unwrap(client.rpc(rpcName))));
  }
  // There are two entries for each user, one for disappearing and one for undoing it. Only the
  // third user's disappearance is announced, as 'presence'; the return is announced for nobody.
  expect(observed).toEqual([[], [], [], [], ['presence'], []]);
});

test('hides xmin, which would link rows of one transaction', async () => {
  // Tries the given columns on each public table as the given role and collects the tables that
  // can be read. "limit 0" fetches no rows, but PostgreSQL still checks the privileges. A refused
  // select is caught within its own block, so the loop goes on with the next table. The role is
  // set back to 'none' at the end, because the setting would otherwise last until the end of the
  // transaction.
  await backend.sql(`
    create function app.readable(p_reader text, p_columns text) returns text[] language plpgsql as $$
    declare
      place text;
      readable text[] := '{}';
    begin
      for place in select relname from pg_class where relnamespace = 'public'::regnamespace and relkind in ('r', 'p') loop
        begin
          perform set_config('role', p_reader, true);
          execute format('select %s from public.%I limit 0', p_columns, place);
          readable := readable || place;
        exception when insufficient_privilege then null;
        end;
      end loop;
      perform set_config('role', 'none', true);
      return readable;
    end $$`);
  const read = async (reader: string, columns: string) =>
    (await backend.sql('select app.readable($1, $2) as tables', [reader, columns]))[0].tables;
  // PostgreSQL stores the id of the inserting transaction in xmin, so equal values show that rows
  // were written together, even if their authors have different aliases. The second expectation
  // guards against a helper that finds nothing readable: 'events' must still be accessible through
  // its ordinary columns.
  for (const reader of ['anon', 'authenticated']) {
    expect(await read(reader, 'xmin')).toEqual([]);
    expect(await read(reader, '*')).toContain('events');
  }
});

test('a migration can revoke one column without affecting the others', async () => {
  // In PostgreSQL, revoking a column has no effect while the role holds the same privilege on the
  // whole table. The table-wide grant comes first on purpose, so the two functions have to deal
  // with that case.
  await backend.sql(`
    create table later (words text, author_id uuid);
    grant select on later to anon, authenticated;
    select app.guard_every_table();
    select app.revoke_column_access('later', '{author_id}')`);
  // Combines two readers with two columns and keeps the pairs that may be selected. Of the four
  // combinations, only the two with 'words' may remain.
  const readable = await backend.sql(`
    select reader, name from unnest('{anon,authenticated}'::text[]) reader, unnest('{words,author_id}'::text[]) name
    where has_column_privilege(reader, 'later', name, 'select')`);
  // The table is dropped before the assertion, so a failure doesn't leave it behind for later
  // tests.
  await backend.sql('drop table later');
  expect(readable).toEqual(['anon', 'authenticated'].map((reader) => ({ reader, name: 'words' })));
});

describe('after a block', () => {
  test('hidden posts stay visible and carpools can still be requested', async () => {
    const event_id = await addEvent(backend, host);
    // Without this visit the spy couldn't read the lists of attendees whose stability is tested
    // here.
    await visitEarlier(event_id);
    const ghosts = await backend.people('ghost_a', 'ghost_b', 'ghost_c');
    for (const ghost of ghosts) {
      await change(ghost, { identity_mode: 'ghost' });
      await unwrap(ghost.client.from('event_rsvps').insert({ event_id, status: 'going' }));
      await unwrap(ghost.client.from('live_checkins').insert({ event_id }));
      await unwrap(
        ghost.client
          .from('event_carpools')
          .insert({ event_id, driver_id: ghost.id, seats_available: 2, departure_area: 'CBD' }),
      );
      // The reel isn't tied to the event. The spy could otherwise find the blocked user through a
      // list that has nothing to do with the evening.
      const reel = { user_id: ghost.id, media_url: ghost.file('clip.mp4'), caption: '#unseen' };
      await unwrap(ghost.client.from('reels').insert(reel));
    }
    const at = { p_event_id: event_id };
    // Reduces each list to the ids of its people, in the order received. Comparing them later
    // detects a missing person as well as a changed alias or position.
    const lists = () =>
      Promise.all(
        [
          spy.client.rpc('event_attendees', at),
          spy.client.rpc('event_presence', at),
          spy.client.rpc('event_lifts', at),
          spy.client.rpc('watch_reels', { p_hashtag: '#unseen' }),
        ].map(async (list) => (await unwrap(list)).map(({ profiles }: any) => profiles.id)),
      );
    const before = await lists();
    // Each list must hold all three ghosts first; otherwise the comparison after the block could
    // succeed with empty lists.
    expect(before.map(({ length }) => length)).toEqual([3, 3, 3, 3]);
    await block(ghosts[1]);
    // If one alias vanished right after the block, the spy would know that it belongs to the
    // person just blocked. The lists therefore have to stay exactly the same.
    expect(await lists()).toEqual(before);

    // The drivers' real ids are read by SQL, since the test needs to know which offer belongs to
    // the blocked ghost.
    const offers = await backend.sql('select id, driver_id from event_carpools where event_id = $1', [
      event_id,
    ]);
    // The spy requests a seat in every car. A refusal for just one offer would identify the
    // blocked driver among the three aliases.
    for (const { id } of offers)
      await unwrap(
        spy.client.from('event_carpool_requests').insert({ carpool_id: id, event_id, rider_id: spy.id }),
      );
    // The blocked user receives no request.
    const received = await Promise.all(
      ghosts.map(async ({ id, client }) => {
        const own = offers.find(({ driver_id }) => driver_id === id);
        return (await unwrap(client.rpc('lift_requests', { p_carpool_id: own!.id }))).length;
      }),
    );
    // The second ghost is the blocked one. The other two receive their request, which shows that
    // the requests were stored.
    expect(received).toEqual([1, 0, 1]);
  });

  test('no event broadcast is sent if the blocked user was hidden', async () => {
    const [hidden, open] = await backend.people('goes_unseen', 'goes_openly');
    // The two events separate what is announced: the first gets a check-in and a post, the second,
    // three days ahead, only an RSVP.
    const nights = [
      await addEvent(backend, host),
      await addEvent(backend, host, { event_date: daysAhead(3) }),
    ];
    for (const who of [hidden, open]) {
      // The user hides before doing anything, so check-in, post and RSVP are all made under an
      // alias.
      if (who === hidden) await unwrap(who.client.rpc('panic_disappear'));
      await unwrap(who.client.from('live_checkins').insert({ event_id: nights[0] }));
      await unwrap(who.client.from('echoes').insert({ event_id: nights[0], body: 'Here' }));
      await unwrap(who.client.from('event_rsvps').insert({ event_id: nights[1], status: 'going' }));
    }
    const broadcasts = async (whom: Person) => {
      const observed: string[][] = [];
      for (const id of nights) {
        observed.push(await backend.newsOf(`event:${id}`, () => block(whom)));
        // The block is lifted after each measurement, so that blocking for the second event is a
        // real change again and not a duplicate.
        await unwrap(spy.client.from('user_blocks').delete().eq('blocked_id', whom.id));
      }
      return observed;
    };
    // For the hidden user, a broadcast at the moment of blocking would tell the spy that this
    // person is at the event. For the open user the same steps announce 'echoes' and 'presence' at
    // the first event and 'guests' at the second, so the channel does work.
    expect(await broadcasts(hidden)).toEqual([[], []]);
    expect(await broadcasts(open)).toEqual([['echoes', 'presence'], ['guests']]);
  });

  test("the blocked user doesn't see new names at check-ins or in bookings", async () => {
    const [guest, boss] = await backend.people('old.name', 'door_boss');
    const event_id = await backend.insert('events', {
      author_id: boss.id,
      title: 'Club',
      event_date: daysAhead(),
    });
    await unwrap(guest.client.from('event_rsvps').insert({ event_id, status: 'going' }));
    // The host is also a client of the guest. The booking is a second relationship, apart from the
    // event, through which a new name could reach the host.
    await backend.insert('service_bookings', { client_id: boss.id, provider_id: guest.id });
    const at = { p_event_id: event_id };
    const observed = async () => {
      const responses = {
        attendees: boss.client.rpc('event_attendees', at),
        list: boss.client.rpc('guest_list', at),
        search: boss.client.rpc('guest_list', { ...at, p_text: 'name' }),
        activity: boss.client.rpc('host_activity', at),
        bookings: boss.client.rpc('my_bookings'),
        door: boss.client.rpc('check_in_attendee', {
          ...at,
          p_id: randomUUID(),
          p_text: (
            await unwrap(guest.client.from('event_rsvps').select('id').eq('event_id', event_id))
          )[0].id.slice(0, 8),
        }),
      };
      const names: string[] = [];
      // The pattern matches the old and the new name. An empty result therefore means more than
      // that the new name is hidden: the host no longer sees the old one either.
      for (const [name, response] of Object.entries(responses))
        if (/(old|new)\.name/.test(JSON.stringify(await unwrap(response)))) names.push(name);
      return names;
    };
    expect(await observed()).toEqual(['attendees', 'list', 'search', 'activity', 'bookings', 'door']);
    await unwrap(guest.client.from('user_blocks').insert({ blocker_id: guest.id, blocked_id: boss.id }));
    // The name changes only after the block. Everything that still looked up the current profile
    // would now show 'new.name'.
    await change(guest, { username: 'new.name' });
    expect(await observed()).toEqual([]);
  });

  test('guests are found at the door by alias, or by name when present', async () => {
    // The local host hides the variable of the same name at file level, so this event belongs to a
    // separate person and not to the shared host.
    const [guest, keeper, host] = await backend.people('dumi.unseen', 'door_keeper', 'door_host');
    const event_id = await backend.insert('events', {
      author_id: host.id,
      title: 'Club',
      event_date: daysAhead(3),
    });
    await backend.insert('event_roles', { event_id, user_id: keeper.id, role: 'scanner' });
    await unwrap(guest.client.from('event_rsvps').insert({ event_id, status: 'going' }));
    const at = { p_event_id: event_id };
    const found = async () => {
      // The alias is read again on each call, because the name in the guest list changes with the
      // block. An empty answer from the door counts as not found.
      const [{ username: alias }] = await unwrap(keeper.client.rpc('guest_list', at));
      const foundTexts: string[] = [];
      for (const p_text of ['dumi', 'dumi.unseen', alias])
        if (await unwrap(keeper.client.rpc('check_in_attendee', { ...at, p_id: randomUUID(), p_text })))
          foundTexts.push(p_text === alias ? 'as listed' : p_text);
      return foundTexts;
    };
    // Before the block the list shows the real name, so the full name and the listed text are the
    // same. Both tries are recorded as 'as listed', hence the repeated entry.
    expect(await found()).toEqual(['dumi', 'as listed', 'as listed']);
    await unwrap(guest.client.from('user_blocks').insert({ blocker_id: guest.id, blocked_id: keeper.id }));
    // With the event still three days away, neither the name nor a part of it finds the guest. A
    // hit would tell the blocked keeper that this person has an RSVP.
    expect(await found()).toEqual(['as listed']);
    await backend.sql('update events set event_date = $2 where id = $1', [event_id, daysAhead()]);
    // On the day of the event the full name works, so a guest who gives it at the door can be
    // admitted. The partial name 'dumi' still finds nobody, which rules out guessing by fragments.
    expect(await found()).toEqual(['dumi.unseen', 'as listed']);
    await backend.sql('update events set event_date = $2 where id = $1', [event_id, daysAhead(-3)]);
    expect(await found()).toEqual(['as listed']);

    // Neither the id nor the score in the responses leads to the guest's profile.
    const [listed] = await unwrap(keeper.client.rpc('guest_list', at));
    const p_text = listed.username;
    const admission = await unwrap(
      keeper.client.rpc('check_in_attendee', { ...at, p_id: randomUUID(), p_text }),
    );
    const rows = [];
    // A co-host replaces the scanner role, so the tables are also tested with this role. None of
    // the three may return rows with the guest's real id.
    await backend.sql(`update event_roles set role = 'co_host' where user_id = $1`, [keeper.id]);
    await backend.insert('event_waitlist', { event_id, user_id: guest.id });
    for (const table of ['event_rsvps', 'event_checkins', 'event_waitlist'])
      rows.push(...(await unwrap(keeper.client.from(table).select('user_id').eq('event_id', event_id))));
    // The admission carries the same id as the list, so the keeper can match the two, but no score
    // that could be compared with public profiles.
    expect([admission.user_id, admission.vibe_score, admission.admitted_at !== null, rows]).toEqual([
      listed.user_id,
      null,
      true,
      [],
    ]);
    expect(listed.user_id).not.toBe(guest.id);

    // A made-up ticket doesn't reveal whether the user is going.
    const tried = [guest, spy].map(({ id }) =>
      keeper.client.rpc('secure_check_in', { ...at, p_id: randomUUID(), p_user_id: id, p_ticket: 'mine' }),
    );
    const [theirs, strangerResult] = await Promise.all(tried);
    expect([theirs?.data, theirs?.error]).toEqual([strangerResult?.data, strangerResult?.error]);
  });

  test("follows end, and an existing block can't be moved to another user", async () => {
    const [friend, stranger] = await backend.people('trusting_friend', 'anybody');
    // The follows go both ways, so the test can check each side: the spy sees the friend's
    // check-in, and the friend finds the spy's profile.
    for (const [follower, following] of [
      [spy, friend],
      [friend, spy],
    ])
      await backend.insert('follows', { follower_id: follower.id, following_id: following.id });
    await unwrap(friend.client.from('live_checkins').insert({ event_id: await addEvent(backend, host) }));
    const visible = async () =>
      (await unwrap(spy.client.from('live_checkins').select('user_id').eq('user_id', friend.id))).length;
    expect(await visible()).toBe(1);
    // Moving an existing block to another user would keep the follows, so it has no effect.
    await block(stranger);
    const blocks = spy.client.from('user_blocks');
    // The spy tries to turn the block of the stranger into a block of the friend. Both values
    // below must stay 1, which shows that the friend isn't blocked by this update.
    await unwrap(blocks.update({ blocked_id: friend.id }).eq('blocked_id', stranger.id));
    const found = async () =>
      (await unwrap(friend.client.rpc('shown_profile', { p_user_id: spy.id }))).length;
    expect([await visible(), await found()]).toEqual([1, 1]);
    await block(friend);
    // Only a newly inserted block closes both directions: the spy loses sight of the check-in, and
    // the friend no longer finds the spy.
    expect([await visible(), await found()]).toEqual([0, 0]);
  });

  test("doesn't tell blocked users when a user goes into ghost mode", async () => {
    const [wary, stranger] = await backend.people('wary', 'passer_by');
    await unwrap(wary.client.from('user_blocks').insert({ blocker_id: wary.id, blocked_id: spy.id }));
    await unwrap(wary.client.rpc('panic_disappear'));
    // Counts the signals about this user that the given person may read. The row itself is the
    // news, so even an empty-looking signal would tell the blocked spy that something happened.
    const farewells = async ({ client }: Person) =>
      (await unwrap(client.from('profile_signals').select('user_id').eq('user_id', wary.id))).length;
    expect([await farewells(stranger), await farewells(spy)]).toEqual([1, 0]);
    // Realtime checks access after the change, so the signal has to outlive the first run of the jobs.
    const service = await backend.service();
    // The jobs run twice, with a reading after each run: the signal is still there after the first
    // and removed by the second. Removing it in the first run could withhold it from those who may
    // receive it.
    await unwrap(service.rpc('run_jobs'));
    expect(await farewells(stranger)).toBe(1);
    await unwrap(service.rpc('run_jobs'));
    expect(await farewells(stranger)).toBe(0);
  });
});

test("attendee counts don't reveal when a user disappears or returns", async () => {
  const [runner, stays] = await backend.people('runs_off', 'stays_on');
  const event_id = await addEvent(backend, host);
  for (const { client } of [runner, stays]) await unwrap(client.from('live_checkins').insert({ event_id }));
  const service = await backend.service();
  // Runs the jobs before reading, so a count that they update is compared in its final state. It
  // reads the totals from the event row and from event_counts, as either could give the change
  // away.
  const readCounts = async () => {
    await unwrap(service.rpc('run_jobs'));
    const [{ data: row }, counts] = await Promise.all([
      spy.client.from('events').select('here_count, touchdown_count').eq('id', event_id).single(),
      unwrap(spy.client.rpc('event_counts', { p_event_id: event_id })),
    ]);
    return [row!.here_count, row!.touchdown_count, counts.here, counts.touchdowns];
  };
  const broadcasts = await backend.newsOf(`event:${event_id}`, () =>
    unwrap(runner.client.rpc('panic_disappear')),
  );
  // Two people are checked in and one disappears, but all four numbers stay at 2 and no 'counts'
  // broadcast is sent. A drop to 1 at that moment would show that one of those present has just
  // hidden.
  expect([broadcasts.includes('counts'), await readCounts()]).toEqual([false, [2, 2, 2, 2]]);
  await unwrap(runner.client.rpc('undo_panic'));
  // After returning, the user checks in a second time. This must not raise the totals to 3, which
  // would reveal the return just as a drop would reveal the departure.
  await unwrap(runner.client.from('live_checkins').insert({ event_id }));
  expect(await readCounts()).toEqual([2, 2, 2, 2]);
  // The count changes only once the Touch Down would have expired anyway.
  await unwrap(runner.client.rpc('panic_disappear'));
  // Sets the end of the anonymous departures to now instead of waiting for it. The number of
  // people present then falls to 1, while the total of Touch Downs stays at 2, since it also
  // includes people who have left.
  await backend.sql('update app.anonymous_departures set until = now()');
  expect(await readCounts()).toEqual([1, 2, 1, 2]);
});

test("a shared like doesn't reveal other likes of a hidden user", async () => {
  const [shy, fan, other_spy] = await backend.people('likes_in_hiding', 'likes_openly', 'shares_one_like');
  const [shared, next, otherEvent] = [
    await addEvent(backend, host, { event_date: daysAhead(1) }),
    await addEvent(backend, host, { event_date: daysAhead(2) }),
    await addEvent(backend, host, { event_date: daysAhead(3) }),
  ];
  const like = (who: Person, event_id: string) => unwrap(who.client.from('event_vibes').insert({ event_id }));
  // Both users like the shared event. In addition, shy likes 'next' and fan likes 'otherEvent', so
  // each of the two further events can be traced to exactly one person.
  for (const [who, eventToLike] of [
    [shy, next],
    [fan, otherEvent],
  ] as const)
    for (const event_id of [shared, eventToLike]) await like(who, event_id);
  await unwrap(shy.client.rpc('panic_disappear'));
  // Likes given in ghost mode stay secret after the user leaves it.
  const secret = await addEvent(backend, host, { event_date: daysAhead(4) });
  // The fan is in ghost mode only while liking the secret event. All other likes of this user are
  // given in public.
  await change(fan, { identity_mode: 'ghost' });
  await like(fan, secret);
  await change(fan, { identity_mode: 'public' });
  // The like for the shared event links the spy to both users, which is what could make their
  // other likes appear in the scores.
  await like(spy, shared);
  const scores = await unwrap(
    spy.client.rpc('collaborative_scores', { p_event_ids: [next, otherEvent, secret] }),
  );
  // Only the fan's public like counts. 'next' is missing because shy is hidden, and 'secret'
  // because that like was given in ghost mode, although the fan is public again.
  expect(scores.map((row: any) => row.event_id)).toEqual([otherEvent]);
  // The user's public likes don't reveal who gave the like in ghost mode.
  await like(other_spy, secret);
  // This is the reverse direction: the second spy has only the secret event in common with the
  // fan. Scores for the fan's public likes would show who was behind the hidden one.
  expect(
    await unwrap(other_spy.client.rpc('collaborative_scores', { p_event_ids: [shared, otherEvent] })),
  ).toEqual([]);
});

test("acting in another user's name reveals nothing about that user", async () => {
  const [open, secret, mate] = await backend.people('open_book', 'has_secrets', 'spys_second');
  // The two events offer different reasons for a refusal: one has a single place, the other admits
  // only adults.
  const [full, trap] = [
    await addEvent(backend, host, { capacity: 1 }),
    await addEvent(backend, host, { age_restriction: 18 }),
  ];
  const club_id = await backend.insert('clubs', { name: 'Secrets', owner_id: secret.id });
  // A birthday on 1 January fifteen years ago makes the user 15 on every day of the year, too
  // young for the event with the age limit.
  await change(secret, { birth_date: `${new Date().getFullYear() - 15}-01-01` });
  // This RSVP takes the only place at the full event. Together with the age, the block of the host
  // and the disappearance, it gives the database several facts about this user that an error
  // message could disclose.
  await unwrap(secret.client.from('event_rsvps').insert({ event_id: full, status: 'going' }));
  await unwrap(secret.client.from('user_blocks').insert({ blocker_id: secret.id, blocked_id: host.id }));
  await unwrap(secret.client.rpc('panic_disappear'));
  const earlier = new Date(Date.now() - 60_000);
  // Each entry names a table, the column that says in whose name the row is created, and any
  // further values the row needs. For sport_teams that column refers to a club, so the club's
  // owner stands in for the person.
  const rows: [string, string, object?][] = [
    ['event_rsvps', 'user_id', { status: 'going' }],
    ['event_waitlist', 'user_id'],
    ['live_checkins', 'user_id', { checked_in_at: earlier }],
    ['event_vibes', 'user_id'],
    ['event_ratings', 'user_id', { rating: 5 }],
    ['echoes', 'user_id', { body: 'Hi' }],
    ['event_polls', 'author_id', { question: 'Now?', options: ['Yes', 'No'] }],
    ['event_roles', 'user_id', { role: 'scanner' }],
    ['event_teams', 'leader_id', { name: 'Bulls' }],
    ['sport_teams', 'club_id', { name: 'Bulls' }],
  ];
  // Both messages refer only to the caller's own rights. Messages about age, capacity, blocks or
  // duplicates don't match.
  const refused = /^permission denied: not your account$|^new row violates row-level security policy/;
  for (const [table, person, row] of rows) {
    // Collects the distinct answers for two events and two people. The set must end up with one
    // refusal: a second message would distinguish the people or the events, and 'stored' would
    // mean that the row was accepted.
    const responses = new Set<string>();
    for (const event_id of [full, trap])
      for (const { id } of [open, secret]) {
        const newRow = { event_id, [person]: person === 'club_id' ? club_id : id, ...row };
        responses.add((await mate.client.from(table).insert(newRow)).error?.message ?? 'stored');
      }
    // The table name is part of both sides, so a failure shows which table answered differently.
    expect([table, [...responses]]).toEqual([table, [expect.stringMatching(refused)]]);
  }
  const follow = { follower_id: secret.id, following_id: host.id };
  expect((await mate.client.from('follows').insert(follow)).error?.message).toMatch(refused);
  // Changing the user of an existing row has no effect.
  await unwrap(mate.client.from('event_reactions').insert({ event_id: full, reaction_key: 'fire' }));
  // Returns the user_id after the update. It must still be the mate's own for either target, so
  // the answer doesn't depend on who was named.
  const reassign = (to: Person) =>
    unwrap(
      mate.client.from('event_reactions').update({ user_id: to.id }).eq('event_id', full).select('user_id'),
    );
  expect([await reassign(open), await reassign(secret)]).toEqual(Array(2).fill([{ user_id: mate.id }]));
});

test("totals don't reveal the reward for a single Touch Down", async () => {
  const minter = await backend.person('minter');
  await backend.sql('update profiles set social_integrity_score = 61.37 where id = $1', [minter.id]);
  await unwrap(minter.client.from('live_checkins').insert({ event_id: await addEvent(backend, host) }));
  await backend.sql(
    `insert into wallet_transactions (user_id, amount, direction, reason, created_at)
     values ($1, 10, 'credit', 'event_hosting', now() - interval '10 days')`,
    [minter.id],
  );
  const sums = async () => [
    await unwrap(spy.client.rpc('get_precision_economic_metrics')),
    await unwrap(spy.client.rpc('get_economic_velocity')),
  ];
  const before = await sums();
  // The reward of 6.137 is a tenth of the score 61.37 set above. A total that grew by this amount
  // would let anyone calculate the user's score.
  expect((await unwrap(minter.client.rpc('mint_equity', { p_action: 'PHYSICAL_CHECKIN' }))).minted).toBe(
    6.137,
  );
  // The spy reads the same two totals again right after the reward. They must not move, although
  // the amount was credited in between.
  expect(await sums()).toEqual(before);
});

test("shows door staff only to the event's host", async () => {
  const [scanner, colleague] = await backend.people('fridays_scanner', 'colleague');
  const event_id = await addEvent(backend, host, { event_date: daysAhead(5) });
  for (const { id } of [scanner, colleague])
    await backend.insert('event_roles', { event_id, user_id: id, role: 'scanner' });
  // A refused query has no data and counts as 0. The response isn't unwrapped, so a visitor
  // without an account can be tested in the same way.
  const found = async ({ client }: Pick<Person, 'client'>) =>
    (await client.from('event_roles').select('event_id').eq('user_id', scanner.id)).data?.length ?? 0;
  // The colleague has the same role at the same event and still doesn't see the scanner. Only the
  // scanner and the host find the row.
  expect([await found(scanner), await found(colleague), await found(host)]).toEqual([1, 0, 1]);
  expect([await found(spy), await found({ client: backend.guest() })]).toEqual([0, 0]);
  // Creating an RSVP for the event doesn't reveal the scanner's profile.
  await change(scanner, { identity_mode: 'ghost' });
  // Joining the event gives the spy a connection to it, but this must not open the profile of
  // staff who are in ghost mode.
  await unwrap(spy.client.from('event_rsvps').insert({ event_id, status: 'going' }));
  expect(await unwrap(spy.client.from('profiles').select('username').eq('id', scanner.id))).toEqual([]);
});

test.each(['ghost', 'celebrity'])('neither messages nor blocks reveal the new name of a %s', async (mode) => {
  // The mode is part of the usernames because both runs use the same database, where the second
  // would otherwise create the same names again.
  const [renamedUser, friend] = await backend.people(`moved_away_${mode}`, `friend_of_${mode}`);
  await backend.insert('follows', { follower_id: renamedUser.id, following_id: friend.id });
  await backend.insert('follows', { follower_id: friend.id, following_id: renamedUser.id });
  await change(renamedUser, { identity_mode: mode, username: `new.life.${mode}` });
  // The spy, a stranger, and the friend, who is followed back, both write first. Sending a message
  // creates a conversation, so its list could show the partner's current name.
  for (const { id, client } of [spy, friend])
    await unwrap(client.from('messages').insert({ sender_id: id, recipient_id: renamedUser.id, body: 'Hi' }));
  const observed = async () =>
    JSON.stringify([
      await unwrap(spy.client.from('profiles').select('username').eq('id', renamedUser.id)),
      await unwrap(spy.client.rpc('get_conversations')),
      await unwrap(spy.client.rpc('blocked_people')),
    ]).includes(`new.life.${mode}`);
  // The spy has written to this person but received no answer, so the new name appears in none of
  // the three responses. If it did, a message to an old contact would be enough to learn it.
  expect(await observed()).toBe(false);
  // Friends see the new name on the profile and in the list of conversations.
  const [{ partner }] = await unwrap(friend.client.rpc('get_conversations'));
  expect(partner.username).toBe(`new.life.${mode}`);
  await unwrap(spy.client.from('user_blocks').insert({ blocker_id: spy.id, blocked_id: renamedUser.id }));
  expect(await observed()).toBe(false);
  // The block is removed before the reply, so the last step tests only the effect of the reply.
  await unwrap(spy.client.from('user_blocks').delete().eq('blocked_id', renamedUser.id));
  await unwrap(
    renamedUser.client
      .from('messages')
      .insert({ sender_id: renamedUser.id, recipient_id: spy.id, body: 'Oh' }),
  );
  // By writing back, the renamed user shows the new name to the spy. This also proves that the
  // function would have noticed the name in the earlier checks.
  expect(await observed()).toBe(true);
});

test("an audience of 49 own accounts doesn't reveal the fiftieth user", async () => {
  await backend.sql(`
    insert into auth.users (id, email, raw_user_meta_data)
    select gen_random_uuid(), 'own' || n || '@example.com', '{"city": "Nowhere"}' from generate_series(1, 50) n`);
  const responses = new Set<number>();
  // Each round needs a new event, because a second call for the same one returns 0 in any case.
  // The set keeps the distinct answers, and a single 0 among the fifteen first calls is enough for
  // the expectation below.
  for (let round = 0; round < 15; round++) {
    const event = await addEvent(backend, host, {
      event_date: daysAhead(1),
      audience: '{"cities": ["Nowhere"]}',
    });
    const readReach = () => unwrap(host.client.rpc('route_event', { p_event_id: event }));
    responses.add(await readReach());
    // A second call, for example after changing the audience, returns nothing new.
    expect(await readReach()).toBe(0);
  }
  // All fifty users match. Without random noise, the result would always be 50.
  expect(responses).toContain(0);
});

test("hides friends' activity and presence while the account is being deleted", async () => {
  const [leavingUser, friend, found] = await backend.people('says_goodbye', 'stays_behind', 'found_by_all');
  // Builds four pairs, so the leaving user follows both friends and is followed by both.
  for (const [follower, following] of [friend, found].flatMap((user) => [
    [leavingUser, user],
    [user, leavingUser],
  ]))
    await backend.insert('follows', { follower_id: follower.id, following_id: following.id });
  const event_id = await addEvent(backend, host);
  for (const { client } of [friend, found]) await unwrap(client.from('live_checkins').insert({ event_id }));
  // One friend is online but not discoverable, the other keeps the default. The numbers below thus
  // cover what only friends may see as well as what others can find.
  await change(friend, { is_discoverable: false, is_online: true });
  await backend.sql('update profile_signals set is_farewell = false');
  // Reads, in this order, the friend's check-in, the numbers of people out and online, the
  // friend's signals and the other user's entries in the activity feed. All are read by the user
  // who is leaving.
  const observed = async () => [
    (await unwrap(leavingUser.client.from('live_checkins').select('id').eq('user_id', friend.id))).length,
    (await unwrap(leavingUser.client.rpc('feed_people'))).out.count,
    (await unwrap(leavingUser.client.rpc('feed_people'))).online.count,
    (await unwrap(leavingUser.client.from('profile_signals').select().eq('user_id', friend.id))).length,
    (await unwrap(leavingUser.client.from('activity_feed').select('id').eq('actor_id', found.id))).length,
  ];
  // Both friends are checked in, hence 2 people out, but only one is online. Each remaining source
  // has a single row.
  expect(await observed()).toEqual([1, 2, 1, 1, 1]);
  await unwrap(leavingUser.client.rpc('request_deletion', { p_user_id: leavingUser.id }));
  expect(await observed()).toEqual([0, 0, 0, 0, 0]);
  await unwrap(leavingUser.client.rpc('keep_account', { p_user_id: leavingUser.id }));
  // The same numbers return once the deletion is cancelled. The follows and rows were therefore
  // only hidden during the waiting period and not removed.
  expect(await observed()).toEqual([1, 2, 1, 1, 1]);
});

test('hides the guest list from helpers whose account is being deleted', async () => {
  const [helper, guest] = await backend.people('leaves_the_door', 'still_comes');
  const event_id = await addEvent(backend, host);
  await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  await backend.insert('event_roles', { event_id, user_id: helper.id, role: 'co_host' });
  await unwrap(guest.client.from('live_checkins').insert({ event_id }));
  // The first value is what the host sees of the team, the other three are what the helper can
  // read. The guest list may be refused altogether, so a response without data counts as 0.
  const read = async () => [
    (await unwrap(host.client.rpc('event_team', { p_event_id: event_id }))).length,
    (await helper.client.rpc('guest_list', { p_event_id: event_id })).data?.length ?? 0,
    (await unwrap(helper.client.from('live_checkins').select('id').eq('event_id', event_id))).length,
    (await unwrap(helper.client.rpc('event_touchdowns', { p_event_ids: [event_id] }))).people.length,
  ];
  expect(await read()).toEqual([1, 1, 1, 1]);
  await unwrap(helper.client.rpc('request_deletion', { p_user_id: helper.id }));
  // The helper's access ends and the host no longer sees the helper in the team. Both come back
  // below without the role being assigned again.
  expect(await read()).toEqual([0, 0, 0, 0]);
  await unwrap(helper.client.rpc('keep_account', { p_user_id: helper.id }));
  expect(await read()).toEqual([1, 1, 1, 1]);
});

test("doesn't tell the host who viewed a family event", async () => {
  const relative = await backend.person('goes_by_a_nickname');
  await change(relative, { surname: 'Xaba', home_village: 'Qunu' });
  // With the mode 'all', surname and village must both match. A name in the list of views would
  // therefore tell the host both facts about that person.
  const audience = JSON.stringify({ surnames: ['Xaba'], villages: ['Qunu'], match_mode: 'all' });
  const event_id = await addEvent(backend, host, { event_date: daysAhead(9), audience });
  await unwrap(host.client.rpc('route_event', { p_event_id: event_id }));
  // The event must reach the relative first; otherwise the missing view below would prove nothing.
  expect(await unwrap(relative.client.rpc('events_for_me'))).toMatchObject([{ id: event_id }]);
  await unwrap(
    relative.client.rpc('record_event_view', { p_event_id: event_id, p_dwell_ms: 900, p_opened: true }),
  );
  const readViews = ({ client }: Person) =>
    client.from('event_views').select('user_id').eq('event_id', event_id);
  // Both run the same query. The relative finds the own view, which shows that it was stored, and
  // the host receives no row.
  expect([await unwrap(readViews(relative)), await unwrap(readViews(host))]).toEqual([
    [{ user_id: relative.id }],
    [],
  ]);
});

test('realtime omits likes, and user ids in deletions', async () => {
  // On hosted Supabase, clients can filter deletions by every column of the change stream. A user id in it
  // would reveal which event a user in ghost mode left.
  const [{ told: observed, known: identifyingTables }] = await backend.sql(`
    select (select count(*)::integer from pg_publication_tables where tablename in ('event_vibes', 'event_reactions')) as told,
      array(select distinct c.relname::text from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attname in ('user_id', 'recipient_id')
        where c.relnamespace = 'public'::regnamespace and c.relreplident = 'f' order by 1) as known`);
  expect([observed, identifyingTables]).toEqual([0, []]);
  // The user's other devices still receive the deletion.
  const goer = await backend.person('changes_plans');
  await unwrap(
    goer.client
      .from('event_rsvps')
      .insert({ event_id: await addEvent(backend, host, { event_date: daysAhead(2) }), status: 'going' }),
  );
  // The deletion leaves an entry in own_removals. It names the user, so only that user may read
  // it, as the spy's 0 confirms.
  await unwrap(goer.client.from('event_rsvps').delete().eq('user_id', goer.id));
  const received = async ({ client }: Person) =>
    (await unwrap(client.from('own_removals').select('user_id').eq('user_id', goer.id))).length;
  expect([await received(goer), await received(spy)]).toEqual([1, 0]);
});

test('hides the location of a Touch Down at a stream', async () => {
  const viewer = await backend.person('on_the_sofa');
  // The stream is the event without coordinates and the party the one with them. The viewer checks
  // in at both with the same precise position.
  const [stream, party] = [
    await addEvent(backend, host),
    await addEvent(backend, host, { lat: -26.2, lon: 28.04 }),
  ];
  const placeAt = async (event_id: string) => {
    await unwrap(viewer.client.from('live_checkins').insert({ event_id, lat: -26.20456, lon: 28.04321 }));
    // The spy needs an earlier visit before reading the presence list; it has to be added for each
    // event.
    await visitEarlier(event_id);
    const [{ lat, lon }] = await unwrap(spy.client.rpc('event_presence', { p_event_id: event_id }));
    return [lat, lon];
  };
  // At the party the spy gets -26.2 and 28.04, the coordinates of the event, and not the viewer's
  // -26.20456 and 28.04321. At the stream even rounded values would point to the viewer's home, so
  // both are null.
  expect([await placeAt(stream), await placeAt(party)]).toEqual([
    [null, null],
    [-26.2, 28.04],
  ]);
});

test("an alias can't be linked to another one by choosing ids", async () => {
  const [ghost, mate] = await backend.people('under_an_alias', 'spys_mate');
  await change(ghost, { identity_mode: 'ghost' });
  const night = await addEvent(backend, host);
  // The spy's event has the spy's own user id as its id. Lists that belong to the event and lists
  // that belong to the user would therefore share an alias if it depended on that id alone.
  const own = await backend.insert('events', {
    id: spy.id,
    author_id: spy.id,
    title: 'Trap',
    event_date: daysAhead(),
  });
  // These rows all receive the id of the first event, which is possible because each is in a
  // different table. If an alias were derived only from the user and such an id, the ghost would
  // have the same one in the carpool, the poll, the reel and the event.
  const traps: [string, object][] = [
    ['event_carpools', { event_id: night, driver_id: spy.id, seats_available: 2, departure_area: 'CBD' }],
    ['echoes', { user_id: spy.id, body: 'Who is out tonight?' }],
    ['reels', { user_id: spy.id, media_url: spy.file('clip.mp4') }],
    ['players', { full_name: 'Anybody', created_by: spy.id }],
    ['event_polls', { event_id: night, author_id: spy.id, question: 'Encore?', options: ['Yes', 'No'] }],
  ];
  for (const [table, row] of traps) await unwrap(spy.client.from(table).insert({ id: night, ...row }));
  // The ghost acts once in each place the spy has prepared, so that every list read below contains
  // this user.
  const activities: [string, object][] = [
    ['event_rsvps', { event_id: night, status: 'going' }],
    ['event_rsvps', { event_id: own, status: 'going' }],
    ['live_checkins', { event_id: own }],
    ['event_vibes', { event_id: own }],
    ['event_ratings', { event_id: own, rating: 1 }],
    ['echoes', { event_id: night, body: 'Here' }],
    ['echoes', { event_id: own, body: 'And here' }],
    ['echoes', { parent_id: night, body: 'Me' }],
    ['event_carpool_requests', { carpool_id: night, event_id: night, rider_id: ghost.id }],
    ['reel_comments', { reel_id: night, body: 'Nice' }],
    ['player_match_ratings', { player_id: night, rater_id: ghost.id, rating: 5 }],
    ['follows', { follower_id: ghost.id, following_id: spy.id }],
  ];
  for (const [table, row] of activities) await unwrap(ghost.client.from(table).insert(row));
  await unwrap(ghost.client.rpc('cast_poll_vote', { p_poll_id: night, p_votes: { Yes: [ghost.id] } }));

  const callRpc = async (name: string, args: object, who = spy) => unwrap(who.client.rpc(name, args));
  // Reads each place where the ghost has acted. The attendees of the spy's own event are read by
  // the mate, so that list is seen by somebody other than its author.
  const cards = await Promise.all([
    callRpc('event_attendees', { p_event_id: night }),
    callRpc('event_attendees', { p_event_id: own }, mate),
    callRpc('event_presence', { p_event_id: own }),
    callRpc('event_echoes', { p_event_id: night }),
    callRpc('event_echoes', { p_event_id: own }),
    callRpc('city_echoes', { p_parent_id: night }),
    callRpc('lift_requests', { p_carpool_id: night }),
    callRpc('read_reel_comments', { p_reel_id: night }),
    callRpc('player_ratings', { p_player_id: night }),
    ...['follow', 'vibe', 'rating'].map((p_kind) => callRpc('host_activity', { p_kind })),
  ]);
  const [{ votes }] = await unwrap(spy.client.from('event_polls').select('votes').eq('id', night));
  // The first row of each response belongs to the ghost, who is its only new participant. The
  // responses hold the person under 'profiles', 'rater' or 'person'. With the vote and the Touch
  // Down this makes fourteen ids.
  const aliases = [
    ...cards.map(([row]) => (row.profiles ?? row.rater ?? row.person).id),
    votes.Yes[0],
    (await callRpc('event_touchdowns', {})).people[0],
  ];
  expect(aliases).not.toContain(ghost.id);
  // Keeps each id that has already occurred earlier in the array. An empty result means that all
  // of them differ, so no two places can be linked to each other.
  expect(aliases.filter((id, index) => aliases.indexOf(id) !== index)).toEqual([]);
});
