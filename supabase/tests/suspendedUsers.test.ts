/*
 * Exercises suspending and restoring people against a Supabase backend, down to plain SQL. A
 * typical test creates people and content, suspends through the shared helpers, reads back as
 * someone else, then restores and compares with the state from before. Restoring is selective:
 * whatever was hidden or deleted for another reason has to stay that way. Notifications, late
 * writes and changes of ownership are settled by database jobs, so a test that depends on them
 * runs those jobs itself before it reads.
 */
import { randomUUID } from 'node:crypto';
import pg from 'pg';
import type { Person } from '../../server/testing';
import { localDay } from '../../src/core/time/time';
import { createLeakFinder } from './leakFinder';
import {
  ada,
  addEstablishedUser,
  addFutureEvent,
  addReel,
  admin,
  applyModeration,
  areVisible,
  backend,
  report,
  restorePerson,
  setUpModeration,
  suspendPerson,
} from './moderationSetup';

setUpModeration();

test('suspending a user ends their access, and restoring reverses only that', async () => {
  const email = 'rude@example.com';
  const password = 'long enough';
  const phone = backend.guest();
  // An ordinary sign-up, because later steps need a known password, a client with a session to
  // refresh, and an access token issued before the suspension.
  const signUp = await phone.auth.signUp({ email, password, options: { data: { username: 'rude' } } });
  const { user, session } = signUp.data;
  const rude = { id: user!.id, client: phone, token: session!.access_token };
  // Uses a fresh guest client per attempt, so signing in can't replace the session held by phone,
  // which the refresh check still needs.
  const signIn = () => backend.guest().auth.signInWithPassword({ email, password });

  const events = [
    await addFutureEvent(rude),
    await addFutureEvent(rude, { auto_hidden: true }),
    await addFutureEvent(rude, { status: 'deleted' }),
  ];
  const reels = [
    await addReel(rude),
    await addReel(rude, { auto_hidden: true }),
    await addReel(rude, { is_deleted: true }),
  ];
  const foreign = await addFutureEvent(ada);
  // Matches the order of both lists: visible, hidden automatically, deleted. Restoring by simply
  // clearing those flags would give [true, true, true] and fail the later comparison.
  const before = [true, false, false];
  expect([await areVisible('events', events), await areVisible('reels', reels)]).toEqual([before, before]);

  await report(ada, 'user', rude.id);
  await applyModeration('user', rude.id, 'remove');
  expect([await areVisible('events', events), await areVisible('reels', reels)]).toEqual([
    [false, false, false],
    [false, false, false],
  ]);
  expect((await admin.client.rpc('get_moderation_queue')).data).toEqual([]);

  // Requires the reason along with the refusal. The standard Postgres text "permission denied for
  // table events" has no colon after "denied", so missing table rights can't pass for the
  // suspension rule.
  const refused = /^permission denied: .*removed/;
  // Supabase query builders send nothing until they are awaited, so the loop below runs these
  // calls one by one. The last entry has the user try to undo the suspension by clearing
  // deleted_at.
  const writes: PromiseLike<{ error: { message: string } | null }>[] = [
    phone.from('events').insert({ title: 'Back again' }),
    phone.from('events').update({ title: 'Back again' }).eq('id', events[0]),
    phone.from('echoes').insert({ event_id: foreign, body: 'Back again' }),
    phone.from('messages').insert({ recipient_id: ada.id, body: 'Back again' }),
    phone.from('user_blocks').delete().eq('blocker_id', rude.id),
    phone.rpc('follow_user', { p_follower_id: rude.id, p_following_id: ada.id }),
    phone.rpc('create_crew', { p_name: 'Back again' }),
    phone.rpc('update_profile', { p_user_id: rude.id, p_updates: { deleted_at: null } }),
  ];
  for (const write of writes) expect((await write).error?.message).toMatch(refused);
  const picture = new Blob([Uint8Array.from([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' });
  const [{ folder }] = await backend.sql(`select app.signed_folder('0123456789abcdef', $1) as folder`, [
    rude.id,
  ]);
  expect((await phone.storage.from('avatars').upload(`${folder}/a.jpg`, picture)).error).not.toBeNull();

  // Three separate ways in: the password, phone's refresh token, and the access token from
  // sign-up. That token is passed explicitly because a new guest client has no session.
  expect((await signIn()).error).toMatchObject({ code: 'user_banned' });
  expect((await phone.auth.refreshSession()).error).not.toBeNull();
  expect((await backend.guest().auth.getUser(rude.token)).error).not.toBeNull();

  // The user is still suspended, so this is a second suspension with no restoration between. Had
  // it recorded the current [false, false, false] as the state to return to, the next check would
  // fail.
  await suspendPerson(rude);
  await restorePerson(rude);
  expect([await areVisible('events', events), await areVisible('reels', reels)]).toEqual([before, before]);
  expect(await areVisible('profiles', [rude.id])).toEqual([true]);
  expect((await phone.auth.signInWithPassword({ email, password })).error).toBeNull();
  expect((await phone.from('saved_events').select('id')).error).toBeNull();
});

test('notifies guests when their host is suspended and restored', async () => {
  const [host, guest] = await backend.people('shady_host', 'their_guest');
  const nights = [await addFutureEvent(host), await addFutureEvent(host, { auto_hidden: true })];
  for (const event_id of [...nights, await addFutureEvent(host, { event_date: '2026-01-01' })])
    await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  // catch_up tells whether work is left, so the loop drains it before reading. The result holds
  // one list of types per night, in the order of nights, and an empty list for a night without
  // notifications.
  const readNotifications = async () => {
    while ((await backend.sql('select catch_up() as more'))[0].more);
    const told = await backend.sql('select event_id, type from notifications where recipient_id = $1', [
      guest.id,
    ]);
    return nights.map((id) => told.filter(({ event_id }) => event_id === id).map(({ type }) => type));
  };
  // The two ids fill $1 and $2, making the second night the successor of the first. Without this
  // link the cancellation would have no next night to recommend, and the 'Next:' check would prove
  // nothing.
  await backend.sql('update events set next_event_id = $2 where id = $1', nights);
  await suspendPerson(host);
  expect(await readNotifications()).toEqual([['event_cancelled'], ['event_cancelled']]);
  // The host's next night is suspended too, so the notification doesn't recommend it.
  expect(await backend.sql(`select from notifications where body like '%Next:%'`)).toEqual([]);
  // The waitlist isn't offered spots of a suspended event.
  const waitingUser = await backend.person('next_in_line');
  // With the guest going, a capacity of 1 means the night is full. Changing that RSVP to 'maybe'
  // then frees the spot while someone is waiting, which is when an offer could go out.
  await backend.sql('update events set capacity = 1 where id = $1', [nights[0]]);
  await backend.insert('event_waitlist', { event_id: nights[0], user_id: waitingUser.id });
  await backend.sql(`update event_rsvps set status = 'maybe' where event_id = $1`, [nights[0]]);
  expect(
    await backend.sql('select type from notifications where recipient_id = $1', [waitingUser.id]),
  ).toEqual([]);
  // Open tickets are updated too, including those of an event that was suspended before.
  const removals = () => guest.client.from('event_removals').select('event_id').in('event_id', nights);
  expect((await removals()).data).toHaveLength(2);
  await restorePerson(host);
  // The cancellations are gone, not merely followed by a second notification. The first night's
  // guest is a 'maybe' by now and is still told.
  expect(await readNotifications()).toEqual([['event_back'], ['event_back']]);
  expect((await removals()).data).toEqual([]);
  // In this second round the first night is deleted during the suspension. Restoring the host
  // withdraws the removal of the other night, while the deleted one keeps its row.
  await suspendPerson(host);
  await backend.sql(`update events set status = 'deleted' where id = $1`, [nights[0]]);
  await restorePerson(host);
  expect((await removals()).data).toEqual([{ event_id: nights[0] }]);
});

test('suspending a user hides all of their content, and restoring shows it', async () => {
  const [vile, guest] = await Promise.all([
    backend.person('vile', { display_name: 'wordofvile' }),
    backend.person('guest'),
  ]);
  // Belongs to Ada, so posts on it can't vanish just because their event was hidden. The event in
  // own covers the opposite case.
  const night = await addFutureEvent(ada);
  const own = await addFutureEvent(vile, { title: 'wordofvile' });
  const playlist_id = await backend.insert('event_playlists', { event_id: night });
  const clip = await addReel(ada);
  const club_id = await backend.insert('clubs', { name: 'Night FC', owner_id: vile.id });
  const by = { user_id: vile.id };
  const at = { event_id: night };
  const postedContent: [string, Record<string, unknown>][] = [
    ['echoes', { ...at, ...by, body: 'wordofvile' }],
    ['echoes', { ...by, body: 'wordofvile' }],
    ['pulse_requests', { ...at, ...by, content: 'wordofvile' }],
    ['event_gallery', { ...at, ...by, url: 'wordofvile' }],
    ['event_moments', { ...at, ...by, media_url: 'wordofvile' }],
    ['event_chat_messages', { ...at, ...by, message: 'wordofvile' }],
    ['event_polls', { ...at, author_id: vile.id, question: 'wordofvile', options: '["a", "b"]' }],
    ['event_playlist_tracks', { playlist_id, added_by: vile.id, track_id: 't', title: 'wordofvile' }],
    ['event_carpools', { ...at, driver_id: vile.id, seats_available: 1, departure_area: 'wordofvile' }],
    ['event_updates', { ...at, author_id: vile.id, message: 'wordofvile' }],
    ['event_updates', { event_id: own, author_id: vile.id, message: 'wordofvile' }],
    ['event_ratings', { ...at, ...by, rating: 1, review: 'wordofvile' }],
    ['reels', { ...by, media_url: 'clip', caption: 'wordofvile' }],
    ['reel_comments', { ...by, reel_id: clip, body: 'wordofvile' }],
    ['stories', { ...by, media_url: 'clip', caption: 'wordofvile' }],
    ['messages', { sender_id: vile.id, recipient_id: ada.id, body: 'wordofvile' }],
    ['notifications', { actor_id: vile.id, recipient_id: ada.id, type: 'message', body: 'wordofvile' }],
    ['club_invitations', { club_id, inviter_id: vile.id, invitee_id: ada.id, message: 'wordofvile' }],
    ['routes', { ...by, title: 'wordofvile' }],
    ['gig_posts', { ...by, title: 'wordofvile' }],
    ['service_nodes', { ...by, service_type: 'DJ', price_min: 1, price_max: 1, available: true }],
    ['surveys', { author_id: vile.id, question: 'wordofvile', options: ['Yes', 'No'] }],
    ['business_profiles', { ...by, business_name: 'wordofvile', store_enabled: true, store_slug: 'vile' }],
  ];
  for (const [table, row] of postedContent) await backend.insert(table, row);
  const [{ id: business_id }] = await backend.sql('select id from business_profiles where user_id = $1', [
    vile.id,
  ]);
  // Has to match p_phase in about, or the campaign wouldn't be aimed at the phase being asked for.
  const targeting = { event_phases: ['pre_event'] };
  const campaign = { business_id, name: 'Sale', headline: 'wordofvile', status: 'active', targeting };
  await backend.insert('ad_campaigns', campaign);
  const config = { email: 'wordofvile' };
  await backend.insert('business_page_blocks', { business_id, block_type: 'contact', config });
  const about = {
    p_event_id: night,
    p_playlist_id: playlist_id,
    p_query: 'wordofvile',
    p_user_id: vile.id,
    p_phase: 'pre_event',
  };
  const findLeaks = await createLeakFinder(backend, ['wordofvile'], about);
  // The results keep this order: Ada, another member, a signed-out visitor. So before[0] is what
  // Ada can read.
  const findAllLeaks = () =>
    Promise.all([ada.client, guest.client, backend.guest()].map((client) => findLeaks(client)));

  const before = await findAllLeaks();
  // These tables can only be read through functions.
  const lists: Record<string, string> = {
    event_carpools: 'event_lifts',
    event_ratings: 'host_activity',
    gig_posts: 'market_gigs',
    service_nodes: 'market_offers',
    surveys: 'next_survey',
  };
  const told = postedContent.map(([table]) => lists[table] ?? table);
  // Proves that the finder can see the content while it is public. Without this, the empty lists
  // expected after the suspension could simply mean that the search finds nothing.
  expect(before[0]).toEqual(expect.arrayContaining(['event_missions', 'business_page_blocks', ...told]));
  await suspendPerson(vile);
  expect(await findAllLeaks()).toEqual([[], [], []]);
  // Counters contain no text, so a search for the marker word can't catch a hidden message that
  // still counts as unread.
  expect((await ada.client.rpc('unread_counts').single()).data).toEqual({ notices: 0, messages: 0 });
  await restorePerson(vile);
  // Carpools aren't restored: their passengers were notified that the lift is off.
  const withoutLift = before.map((lists) => lists.filter((list) => list !== 'event_lifts'));
  expect(await findAllLeaks()).toEqual(withoutLift);
}, 60_000);

test('hides what a user writes in the moment of the suspension, within a minute', async () => {
  const rude = await backend.person('rude_to_the_end');
  const event_id = await addFutureEvent(ada);
  await addReel(rude); // the first one locks the profile, and the suspension would wait
  // The transaction has to stay open while the suspension runs elsewhere, so it needs a connection
  // of its own.
  const writer = new pg.Client({ connectionString: backend.databaseUrl });
  // Node throws when an 'error' event has no listener, so a dropped connection would otherwise
  // crash the whole test run.
  writer.on('error', () => {});
  await writer.connect();
  // Rows of an uncommitted transaction are invisible to other connections. The suspension
  // therefore can't find the echo and the reel, and they appear only with the commit afterwards;
  // hiding them is left to runJobs.
  await writer.query('begin');
  const [{ id: echo }] = (
    await writer.query(
      `insert into echoes (event_id, user_id, body) values ($1, $2, 'I find you') returning id`,
      [event_id, rude.id],
    )
  ).rows;
  const [{ id: reel }] = (
    await writer.query(`insert into reels (user_id, media_url) values ($1, 'clip') returning id`, [rude.id])
  ).rows;
  await suspendPerson(rude);
  await writer.query('commit');
  await writer.end();

  await backend.runJobs();
  expect([await areVisible('echoes', [echo]), await areVisible('reels', [reel])]).toEqual([[false], [false]]);
  await restorePerson(rude);
  expect([await areVisible('echoes', [echo]), await areVisible('reels', [reel])]).toEqual([[true], [true]]);
});

test('clubs and leagues lose their texts while their founder is suspended', async () => {
  const founder = await backend.person('vile_founder');
  const names = { name: 'Naledi is a liar', bio: 'Call her: 082 555 0134' };
  const club = await backend.insert('clubs', { owner_id: founder.id, ...names });
  const league = await backend.insert('competitions', { organizer_id: founder.id, name: names.name });
  const read = async () => [
    (await ada.client.from('clubs').select('name, bio').eq('id', club)).data,
    (await ada.client.from('competitions').select('name').eq('id', league)).data,
  ];
  await suspendPerson(founder);
  // The rows stay readable and only their texts are replaced: a neutral name for both and an empty
  // bio. Restoring must bring back the exact originals.
  expect(await read()).toEqual([[{ name: 'Club', bio: null }], [{ name: 'Competition' }]]);
  await restorePerson(founder);
  expect(await read()).toEqual([[names], [{ name: names.name }]]);
});

test("frees a departed guest's spot and restores it only if still available", async () => {
  const [host, guest, next] = await Promise.all(
    ['full_host', 'gone_guest', 'next_guest'].map((name) => addEstablishedUser(name)),
  );
  // Lasts from 00:00 to 23:59 today, so the door check falls within the event at practically
  // whatever hour the test runs.
  const night = await addFutureEvent(host, {
    capacity: 1,
    event_date: localDay(),
    event_time: '00:00',
    end_time: '23:59',
  });
  const answerOf = ({ id }: Person) =>
    backend
      .sql('select status, identity_mode from event_rsvps where user_id = $1', [id])
      .then(([row]) => row);
  const sendRsvp = (who: Person, status: string) =>
    who.client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: who.id, p_status: status });
  // The RSVP is made as a ghost and the profile then goes public. If restoring took the mode from
  // the profile instead of the RSVP, the guest would come back as 'public' and be exposed.
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [guest.id]);
  await sendRsvp(guest, 'going').throwOnError();
  await backend.sql(`update profiles set identity_mode = 'public' where id = $1`, [guest.id]);
  await next.client.from('event_waitlist').insert({ event_id: night, user_id: next.id }).throwOnError();
  const told = async () =>
    (await backend.sql(`select type from notifications where recipient_id = $1`, [next.id])).length;
  const own = { p_user_id: guest.id };
  const absences = [
    [() => guest.client.rpc('request_deletion', own), () => guest.client.rpc('keep_account', own)],
    [() => suspendPerson(guest), () => restorePerson(guest)],
  ];
  expect(await told()).toBe(0);
  // Both kinds of absence must act alike: the RSVP is cancelled, the door gives no admission, and
  // the guest returns while the spot is free. The count stays 1 in the second round, so the
  // waiting user doesn't collect another notification.
  for (const [leave, comeBack] of absences) {
    await leave();
    const atDoor = { p_id: randomUUID(), p_event_id: night, p_text: guest.username };
    expect((await host.client.rpc('check_in_attendee', atDoor)).data).toMatchObject({
      status: 'cancelled',
      admission_id: null,
    });
    expect(await told()).toBe(1);
    await comeBack();
    // An RSVP made in ghost mode stays hidden.
    expect(await answerOf(guest)).toEqual({ status: 'going', identity_mode: 'ghost' });
  }
  // This time the waiting user takes the only spot during the absence, so restoring the guest
  // would exceed the capacity of 1.
  await suspendPerson(guest);
  await sendRsvp(next, 'going').throwOnError();
  await restorePerson(guest);
  expect(await answerOf(guest)).toMatchObject({ status: 'cancelled' });
});

test("restoring a user doesn't restore cancelled carpools and gigs", async () => {
  const [driver, rider] = await backend.people('banned_driver', 'left_rider');
  const event_id = await addFutureEvent(ada);
  const carpool_id = await backend.insert('event_carpools', {
    ...{ event_id, driver_id: driver.id, seats_available: 2, departure_area: 'CBD' },
  });
  const seat = { event_id, carpool_id, rider_id: rider.id, status: 'accepted' };
  await backend.insert('event_carpool_requests', seat);
  const gig_id = await backend.insert('gig_posts', { user_id: rider.id, title: 'Carry chairs' });
  await backend.insert('gig_acceptances', { gig_id, worker_id: driver.id });
  await suspendPerson(driver);
  await restorePerson(driver);
  // count(*) yields a bigint, which drivers such as node-postgres return as a string. The casts
  // make the comparison with the number 0 work.
  const remaining = await backend.sql(
    `select (select count(*)::int from event_carpools where driver_id = $1) as lifts,
      (select count(*)::int from gig_acceptances where worker_id = $1) as gigs`,
    [driver.id],
  );
  expect(remaining).toEqual([{ lifts: 0, gigs: 0 }]);
});

test("assigns new owners a week after a founder's suspension", async () => {
  const [founder, heir] = await backend.people('banned_founder', 'heir');
  const crew_id = await backend.insert('crews', { name: 'Night shift', owner_id: founder.id });
  const club_id = await backend.insert('clubs', { name: 'Night FC', owner_id: founder.id });
  const competition_id = await backend.insert('competitions', {
    name: 'Night Cup',
    organizer_id: founder.id,
  });
  const office = { competition_id, role: 'log_keeper', user_id: heir.id };
  await backend.insert('tournament_officials', office);
  for (const [user_id, role] of [
    [founder.id, 'owner'],
    [heir.id, 'member'],
  ]) {
    // Works whether or not creating the crew already added its owner as a member: an existing row
    // just gets the wanted role. The club insert below leaves an existing row untouched.
    await backend.sql(
      `insert into crew_members (crew_id, user_id, role) values ($1, $2, $3)
       on conflict (crew_id, user_id) do update set role = excluded.role`,
      [crew_id, user_id, role],
    );
    await backend.sql(
      `insert into club_memberships (club_id, user_id, role) select $1, $2, $3
       where not exists (select from club_memberships where club_id = $1 and user_id = $2)`,
      [club_id, user_id, role],
    );
  }
  // Not a plain read: each call first runs the replacement job, then reports who holds the crew,
  // the club and the league, and which role the founder has in the crew.
  const owners = async () => {
    await backend.sql('select app.replace_removed_founders()');
    const [row] = await backend.sql(
      `select (select owner_id from crews where id = $1) as crew, (select owner_id from clubs where id = $2) as club,
        (select string_agg(role, ' ') from crew_members where user_id = $3) as role,
        (select organizer_id from competitions where id = $4) as league`,
      [crew_id, club_id, founder.id, competition_id],
    );
    return row;
  };
  await suspendPerson(founder);
  expect(await owners()).toEqual({ crew: founder.id, club: founder.id, role: 'owner', league: founder.id });
  // Backdates the suspension instead of waiting. Just after it the job changed nothing; at 8 days
  // the week is over and the same job hands everything on.
  await backend.sql(
    `update app.removed_people set removed_at = now() - interval '8 days' where user_id = $1`,
    [founder.id],
  );
  expect(await owners()).toEqual({ crew: heir.id, club: heir.id, role: 'member', league: heir.id });
});

test("an account deleted by its owner can't be restored", async () => {
  const leaver = await backend.person('leaver');
  await leaver.client.rpc('request_deletion', { p_user_id: leaver.id });
  await suspendPerson(leaver);
  // Two removals overlap here. The suspension stops the user from withdrawing the deletion, and
  // lifting the suspension leaves that deletion in force, so the profile stays invisible.
  const revived = await leaver.client.rpc('keep_account', { p_user_id: leaver.id });
  expect(revived.error?.message).toMatch(/removed by a moderator/);
  await restorePerson(leaver);
  expect(await areVisible('profiles', [leaver.id])).toEqual([false]);
});

test('can suspend a user with a hundred fake events', async () => {
  const faker = await backend.person('faker');
  await backend.sql(
    `insert into events (author_id, title, event_date)
     select $1, 'Free drinks ' || n, '2099-01-01' from generate_series(1, 100) n`,
    [faker.id],
  );
  await report(ada, 'user', faker.id);
  await applyModeration('user', faker.id, 'remove');
  // A select without columns still returns one empty object per matching row, so an empty array
  // means that not one of the hundred events was left visible.
  expect(
    await backend.sql('select from events where author_id = $1 and not auto_hidden', [faker.id]),
  ).toEqual([]);
});
