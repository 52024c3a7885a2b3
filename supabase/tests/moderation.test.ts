/*
 * Tests moderation from end to end on one running backend: users report content, an admin decides,
 * and other people's clients then show what is left to see. Calls through a client carry that
 * person's rights, while backend.sql and backend.insert prepare states such as an admin role or an
 * old account and look at stored rows. The backend, the admin and one ordinary user are shared, so
 * a report left open stays in the queue for later tests. Tests therefore close their cases, filter
 * the queue by their own ids or clear it first.
 */
import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';
import { localDay } from '../../src/core/time/time';
import { createLeakFinder } from './leakFinder';

/**
 * Taken from the helper's own result, so the type follows what person() resolves to. Helpers that
 * need less take a Pick of it, which lets the first test pass an account that it signed up by
 * hand.
 */
type Person = Awaited<ReturnType<TestBackend['person']>>;
/** The columns of `get_moderation_queue` used here. */
interface QueueRow {
  content_id: string;
  /**
   * One text with a count for each reason, such as 'Safety concern (2) · Other (1)'.
   */
  reasons: string;
  /**
   * Null if no report came with details, as for a reel report that gives only a reason.
   */
  details: string | null;
}

let backend: TestBackend;
let admin: Person;
let ada: Person;

/**
 * Returns the whole response, so that tests of refused decisions can read its error. The admin is
 * the default caller, and another moderator can be passed to test two people deciding on the same
 * case. Two tests declare a local function of the same name for something else.
 */
const ask = (p_type: string, p_id: string, p_action: string, by = admin) =>
  by.client.rpc('moderate_content', { p_type, p_id, p_action });
/**
 * Decides as the admin and fails the test on an error. The case has to be waiting, because of a
 * report or because the content is hidden automatically. Without that, moderate_content refuses,
 * so a test first complains or sets auto_hidden.
 */
const decide = async (p_type: string, p_id: string, p_action: 'remove' | 'restore') =>
  expect((await ask(p_type, p_id, p_action)).error).toBeNull();
/**
 * Suspends through the database function itself, so no report has to be waiting and no moderator
 * decides. restorePerson is the counterpart that undoes it.
 */
const removePerson = ({ id }: Pick<Person, 'id'>) => backend.sql('select app.remove_person($1)', [id]);
const restorePerson = ({ id }: Pick<Person, 'id'>) => backend.sql('select app.restore_person($1)', [id]);
/**
 * Inserts the report with the person's own rights, so the rules of the table apply. The row
 * doesn't name a reporter, which leaves it to the database to fill in who is signed in. A refusal
 * rejects the promise, and the test about bookings relies on that.
 */
const complain = (
  { client }: Person,
  target_type: string,
  target_id: string,
  reason = 'Other',
  details = '',
) => client.from('reports').insert({ target_type, target_id, reason, details }).throwOnError();
/**
 * Resolves to the id of the new event. The distant date keeps the event upcoming whenever the
 * tests run, and tests about past or current nights override it through row.
 */
const event = (author: Pick<Person, 'id'>, row = {}) =>
  backend.insert('events', { author_id: author.id, title: 'Jazz', event_date: '2099-01-01', ...row });
const reel = (author: Pick<Person, 'id'>, row = {}) =>
  backend.insert('reels', { user_id: author.id, media_url: 'clip', ...row });
/**
 * Dates the account back, because reports by very new accounts don't count towards automatic
 * hiding. In the tests below, five reports from accounts two days old hide nothing, while five
 * from accounts four days old do. Hence the default of four days.
 */
const grown = async (name: string, days = 4) => {
  const person = await backend.person(name);
  await backend.sql(`update profiles set created_at = now() - make_interval(days => $2) where id = $1`, [
    person.id,
    days,
  ]);
  return person;
};
/**
 * Reads as ada, so the answer shows what an ordinary user may see and not what is stored. The
 * result follows the order of ids, since the query promises no order: if only the second of two
 * ids comes back, it is [false, true].
 */
const shown = async (table: string, ids: string[]) => {
  const { data } = await ada.client.from(table).select('id').in('id', ids);
  return ids.map((id) => data!.some((row) => row.id === id));
};

beforeAll(async () => {
  backend = await startBackend();
  [admin, ada] = await Promise.all([backend.person('admin'), backend.person('ada')]);
  // The role is set after sign-up with SQL. Without it, the queue and the decisions would refuse
  // this account with code 42501.
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
}, 60_000);
// If startBackend failed, backend is still undefined here. The optional call keeps a second error
// from covering the first.
afterAll(() => backend?.stop());

test('suspending a user ends their access, and restoring reverses only that', async () => {
  const email = 'rude@example.com';
  const password = 'long enough';
  const phone = backend.guest();
  // Signs up by hand instead of using backend.person, because the test needs the password for
  // signing in again and the access token from before the suspension.
  const signUp = await phone.auth.signUp({ email, password, options: { data: { username: 'rude' } } });
  const { user, session } = signUp.data;
  const rude = { id: user!.id, client: phone, token: session!.access_token };
  const signIn = () => backend.guest().auth.signInWithPassword({ email, password });

  // One visible row and two that are already out of sight for other reasons. The suspension must
  // turn [true, false, false] into three times false, and the restore must lead back to exactly
  // [true, false, false]. Showing all three would also revive what was hidden or deleted before.
  const events = [
    await event(rude),
    await event(rude, { auto_hidden: true }),
    await event(rude, { status: 'deleted' }),
  ];
  const reels = [
    await reel(rude),
    await reel(rude, { auto_hidden: true }),
    await reel(rude, { is_deleted: true }),
  ];
  const foreign = await event(ada);
  const before = [true, false, false];
  expect([await shown('events', events), await shown('reels', reels)]).toEqual([before, before]);

  await complain(ada, 'user', rude.id);
  await decide('user', rude.id, 'remove');
  expect([await shown('events', events), await shown('reels', reels)]).toEqual([
    [false, false, false],
    [false, false, false],
  ]);
  // Nothing at all may wait here. The decision has closed the report, and the rows hidden with the
  // suspended author don't count as cases of their own. An earlier test that left a report open
  // would break this line.
  expect((await admin.client.rpc('get_moderation_queue')).data).toEqual([]);

  const refused = /^permission denied: .*removed/;
  // A supabase-js query is sent when it is awaited, so the loop below sends these one by one. They
  // use the session from before the suspension, which means the database has to refuse them itself
  // instead of relying on the sign-in being blocked.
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
  // The folder is computed for this user, so the refused upload aims at a path of their own and
  // not at somebody else's.
  const [{ folder }] = await backend.sql(`select app.signed_folder('0123456789abcdef', $1) as folder`, [
    rude.id,
  ]);
  expect((await phone.storage.from('avatars').upload(`${folder}/a.jpg`, picture)).error).not.toBeNull();

  expect((await signIn()).error).toMatchObject({ code: 'user_banned' });
  expect((await phone.auth.refreshSession()).error).not.toBeNull();
  // The third way back in, after a new sign-in and a session refresh: an access token that was
  // issued before the suspension must stop working as well.
  expect((await backend.guest().auth.getUser(rude.token)).error).not.toBeNull();

  // The user is already suspended at this point. A second removal must not replace what the first
  // one noted about the rows. Otherwise the restore could no longer tell the event that was
  // visible from the two that weren't.
  await removePerson(rude);
  await restorePerson(rude);
  expect([await shown('events', events), await shown('reels', reels)]).toEqual([before, before]);
  expect(await shown('profiles', [rude.id])).toEqual([true]);
  expect((await phone.auth.signInWithPassword({ email, password })).error).toBeNull();
  expect((await phone.from('saved_events').select('id')).error).toBeNull();
});

test('notifies guests when their host is suspended and restored', async () => {
  const [host, guest] = await Promise.all(['shady_host', 'their_guest'].map((name) => backend.person(name)));
  const nights = [await event(host), await event(host, { auto_hidden: true })];
  for (const event_id of [...nights, await event(host, { event_date: '2026-01-01' })])
    await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  // Runs catch_up until it reports no more work, because the notifications may not all exist
  // before that. The types are then grouped by night, in the order of nights. After the restore,
  // only event_back is expected, so the cancellation must be gone and not stand beside it.
  const readNotifications = async () => {
    while ((await backend.sql('select catch_up() as more'))[0].more);
    const told = await backend.sql('select event_id, type from notifications where recipient_id = $1', [
      guest.id,
    ]);
    return nights.map((id) => told.filter(({ event_id }) => event_id === id).map(({ type }) => type));
  };
  // The array fills both parameters: the first night gets the second as its next event. This
  // creates the recommendation that the notification has to leave out.
  await backend.sql('update events set next_event_id = $2 where id = $1', nights);
  await removePerson(host);
  expect(await readNotifications()).toEqual([['event_cancelled'], ['event_cancelled']]);
  // The host's next night is suspended too, so the notification doesn't recommend it.
  expect(await backend.sql(`select from notifications where body like '%Next:%'`)).toEqual([]);
  // The waitlist isn't offered spots of a suspended event.
  const waiting = await backend.person('next_in_line');
  await backend.sql('update events set capacity = 1 where id = $1', [nights[0]]);
  await backend.insert('event_waitlist', { event_id: nights[0], user_id: waiting.id });
  // With a capacity of one, the only guest stepping back to 'maybe' frees the spot. For a visible
  // event, that would be the moment to tell the person on the waitlist.
  await backend.sql(`update event_rsvps set status = 'maybe' where event_id = $1`, [nights[0]]);
  expect(await backend.sql('select type from notifications where recipient_id = $1', [waiting.id])).toEqual(
    [],
  );
  // Open tickets are updated too, including those of an event that was suspended before.
  const removals = () => guest.client.from('event_removals').select('event_id').in('event_id', nights);
  expect((await removals()).data).toHaveLength(2);
  await restorePerson(host);
  expect(await readNotifications()).toEqual([['event_back'], ['event_back']]);
  expect((await removals()).data).toEqual([]);
  await removePerson(host);
  // Now the first night is also deleted by itself while its host is suspended. Restoring the host
  // must not undo that, so this night stays in event_removals while the other one leaves it.
  await backend.sql(`update events set status = 'deleted' where id = $1`, [nights[0]]);
  await restorePerson(host);
  expect((await removals()).data).toEqual([{ event_id: nights[0] }]);
});

// Puts one marker word into the texts of a user and then looks for it through three clients: ada,
// who is also sent messages, another user and a signed-out visitor. The leak finder answers with
// the names of the tables and functions where the marker turned up.
test('suspending a user hides all of their content, and restoring shows it', async () => {
  const [vile, guest] = await Promise.all([
    backend.person('vile', { display_name: 'wordofvile' }),
    backend.person('guest'),
  ]);
  const night = await event(ada);
  const own = await event(vile, { title: 'wordofvile' });
  const playlist_id = await backend.insert('event_playlists', { event_id: night });
  const clip = await reel(ada);
  const club_id = await backend.insert('clubs', { name: 'Night FC', owner_id: vile.id });
  const by = { user_id: vile.id };
  const at = { event_id: night };
  // Pairs of a table and a row for it. A new kind of user content should be added here, with the
  // marker in a field that others can read. The service_nodes row has no marker, so its offer can
  // only be found through a name shown with it, as the display name is the marker too.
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
  // The campaign and the page block belong to the business profile, which the loop above has just
  // inserted, so they have to wait for its id.
  const [{ id: business_id }] = await backend.sql('select id from business_profiles where user_id = $1', [
    vile.id,
  ]);
  // The phase is the same as p_phase below, so the mission fits the question asked about the
  // event.
  const targeting = { event_phases: ['pre_event'] };
  const campaign = { business_id, name: 'Sale', headline: 'wordofvile', status: 'active', targeting };
  await backend.insert('ad_campaigns', campaign);
  const config = { email: 'wordofvile' };
  await backend.insert('business_page_blocks', { business_id, block_type: 'contact', config });
  // Values for function parameters, by name. They point the functions at the event, playlist and
  // user made here, so that an empty answer isn't due to asking about something else.
  const about = {
    p_event_id: night,
    p_playlist_id: playlist_id,
    p_query: 'wordofvile',
    p_user_id: vile.id,
    p_phase: 'pre_event',
  };
  const ask = await createLeakFinder(backend, ['wordofvile'], about);
  const tells = () => Promise.all([ada.client, guest.client, backend.guest()].map((client) => ask(client)));

  const before = await tells();
  // These tables can only be read through functions.
  const lists: Record<string, string> = {
    event_carpools: 'event_lifts',
    event_ratings: 'host_activity',
    gig_posts: 'market_gigs',
    service_nodes: 'market_offers',
    surveys: 'next_survey',
  };
  const told = postedContent.map(([table]) => lists[table] ?? table);
  // Checks first that ada can find the marker in all of these places. Without this, the empty
  // lists after the suspension might only mean that the finder had looked in the wrong places.
  expect(before[0]).toEqual(expect.arrayContaining(['event_missions', 'business_page_blocks', ...told]));
  await removePerson(vile);
  expect(await tells()).toEqual([[], [], []]);
  // The counters must leave out the hidden message and notification too. Otherwise ada would see a
  // number with nothing behind it.
  expect((await ada.client.rpc('unread_counts').single()).data).toEqual({ notices: 0, messages: 0 });
  await restorePerson(vile);
  // Carpools aren't restored: their passengers have been told to find another way.
  const withoutLift = before.map((lists) => lists.filter((list) => list !== 'event_lifts'));
  expect(await tells()).toEqual(withoutLift);
}, 60_000);

test('a player card made to shame a user can be reported and removed', async () => {
  const [bully, friend] = await Promise.all([backend.person('card_bully'), backend.person('shamed_friend')]);
  // Two cards with the same content. Only the first is reported, so the second shows that a
  // decision reaches just the card it names, while the suspension later reaches both.
  const cards = [randomUUID(), randomUUID()];
  const card = {
    full_name: 'Naledi Khumalo',
    headline: 'Sleeps with everybody',
    date_of_birth: '2011-03-04',
  };
  await bully.client
    .from('players')
    .insert(cards.map((id) => ({ id, created_by: bully.id, ...card })))
    .throwOnError();
  const party = await event(ada);
  await backend.insert('event_guests', { event_id: party, player_id: cards[0], added_by: ada.id });
  const onBoard = async () =>
    (await backend.guest().rpc('search_top_players', { p_limit: 100 }))
      .data!.map(({ id }: { id: string }) => id)
      .sort();
  // Compares the whole board and not just these two ids, so players left over from an earlier test
  // would fail it. Both sides are sorted because random ids have no fixed order.
  expect(await onBoard()).toEqual([...cards].sort());

  await complain(friend, 'card', cards[0]);
  const reported = await admin.client.rpc('reported_content', { p_type: 'card', p_id: cards[0] });
  expect(reported.data).toMatchObject([
    { author_id: bully.id, words: expect.stringContaining(card.headline) },
  ]);
  await decide('card', cards[0], 'remove');
  // Removing the card also takes it off the guest list of an event where somebody else had added
  // it.
  expect(await backend.sql('select from event_guests where event_id = $1', [party])).toEqual([]);
  expect([await shown('players', cards), await onBoard()]).toEqual([[false, true], [cards[1]]]);

  await removePerson(bully);
  expect([await shown('players', cards), await onBoard()]).toEqual([[false, false], []]);
  // The restore brings back only the card that the suspension had hidden. The one that a moderator
  // removed stays away, so the result is [false, true] and not [true, true].
  await restorePerson(bully);
  expect([await shown('players', cards), await onBoard()]).toEqual([[false, true], [cards[1]]]);
});

test('ranks safety reports above all others', async () => {
  const [host, otherUser, caller, crowd] = await Promise.all(
    ['feared_host', 'rude_one', 'afraid', 'annoyed'].map((name) => grown(name)),
  );
  const [party, clip] = [await event(host), await reel(host)];
  const fear = { reel_id: clip, reason: 'Safety concern' };
  await caller.client.from('reel_reports').insert(fear).throwOnError();
  await complain(caller, 'event', party, 'Safety concern', 'A gun at the gate');
  // Two people report this user, while the event and the reel have one report each. A queue sorted
  // by the number of reports would put the user first.
  for (const user of [caller, crowd]) await complain(user, 'user', otherUser.id, 'Spam or fake event');
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const order = data!.map(({ content_id }: { content_id: string }) => content_id);
  const these = [party, clip, otherUser.id];
  // The same array is the filter and the expected order. Filtering keeps the order of the queue,
  // so the two are equal only if the event comes first, then the reel, then the user. The event
  // leads although the reel was reported before it.
  expect(order.filter((id: string) => these.includes(id))).toEqual(these);
  for (const [kind, id] of [
    ['event', party],
    ['reel', clip],
    ['user', otherUser.id],
  ] as const)
    await decide(kind, id, 'restore');
});

test("mass safety reports of one user don't outrank other reports", async () => {
  // The accounts are grown, so the age of a reporter can't explain the ranking. The rest element
  // collects the last two names as callers.
  const [liar, host, bully, ...callers] = await Promise.all(
    ['afraid_of_all', 'host_of_many', 'online_bully', 'first_caller', 'second_caller'].map((name) =>
      grown(name),
    ),
  );
  const reportedUsers = await Promise.all([1, 2, 3, 4, 5, 6].map((n) => backend.person(`named_${n}`)));
  const party = await event(host);
  for (const caller of callers) {
    await complain(caller, 'event', party, 'Safety concern');
    await complain(caller, 'user', bully.id, 'Hate speech');
  }
  for (const { id } of reportedUsers) await complain(liar, 'user', id, 'Safety concern');
  // Only the five latest safety reports of one user rank high, whether about users or events.
  const gate = await event(host);
  await complain(liar, 'event', gate, 'Safety concern');
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const order = data!.map(({ content_id }: { content_id: string }) => content_id);
  const ids = [party, gate, bully.id, ...reportedUsers.map(({ id }) => id)];
  const these = order.filter((id: string) => ids.includes(id));
  // The nine ids trace the limit. The party comes first, with safety reports by two callers. Of
  // the liar's seven safety reports, the latest five rank high: four of the named users at 1 to 4
  // and the gate at 5. The bully follows at 6, ahead of the two users whom the liar reported
  // first.
  expect([party, gate, bully.id].map((id) => these.indexOf(id))).toEqual([0, 5, 6]);
  for (const id of [party, gate]) await decide('event', id, 'restore');
  for (const { id } of [bully, ...reportedUsers]) await decide('user', id, 'restore');
});

test('an abusive club page can be removed, even after its founder is suspended', async () => {
  const [founder, friend] = await Promise.all([backend.person('club_bully'), backend.person('club_reader')]);
  const words = { name: 'Call Naledi FC', bio: 'She does it for free: 082 555 0134' };
  const banner_url = founder.file('naledi.jpg');
  const club = randomUUID();
  await founder.client
    .from('clubs')
    .insert({ id: club, ...words, banner_url })
    .throwOnError();
  await removePerson(founder);
  expect(await shown('clubs', [club])).toEqual([true]); // the club may have other members
  // The report arrives when the founder is already suspended. It must still open a case, since the
  // page stays visible for its members.
  await complain(friend, 'club', club);
  const { data } = await admin.client.rpc('get_moderation_queue');
  expect(data).toContainEqual(expect.objectContaining({ content_type: 'club', content_id: club }));
  const reported = await admin.client.rpc('reported_content', { p_type: 'club', p_id: club });
  // The words are the name and the bio, joined by a line break in the order of the object's keys.
  // The banner comes separately under pictures.
  expect(reported.data).toMatchObject([{ words: Object.values(words).join('\n'), pictures: [banner_url] }]);
  await decide('club', club, 'remove');
  expect(await shown('clubs', [club])).toEqual([false]);
  // The decision also puts the banner into the queue of files to delete, as a single entry under
  // the id of the club.
  expect(await backend.sql('select from app.file_deletion_queue where row_id = $1', [club])).toHaveLength(1);
});

test('clubs and leagues lose their texts while their founder is suspended', async () => {
  const founder = await backend.person('vile_founder');
  const names = { name: 'Naledi is a liar', bio: 'Call her: 082 555 0134' };
  const club = await backend.insert('clubs', { owner_id: founder.id, ...names });
  const league = await backend.insert('competitions', { organizer_id: founder.id, name: names.name });
  // Reads as ada, so the test sees the texts that other users are given during the suspension.
  const read = async () => [
    (await ada.client.from('clubs').select('name, bio').eq('id', club)).data,
    (await ada.client.from('competitions').select('name').eq('id', league)).data,
  ];
  await removePerson(founder);
  // The rows stay readable, but neutral words take the place of what the founder wrote, and the
  // bio becomes null. The original texts have to be kept meanwhile, because the restore must bring
  // back exactly the same ones.
  expect(await read()).toEqual([[{ name: 'Club', bio: null }], [{ name: 'Competition' }]]);
  await restorePerson(founder);
  expect(await read()).toEqual([[names], [{ name: names.name }]]);
});

test('texts on routes and crew names can be reported and removed', async () => {
  const [bully, friend] = await Promise.all(
    ['route_bully', 'crew_friend'].map((name) => backend.person(name)),
  );
  const [crew, route] = [randomUUID(), randomUUID()];
  await bully.client
    .rpc('create_crew', { p_id: crew, p_name: 'Naledi lies', p_description: '082' })
    .throwOnError();
  await backend.insert('crew_members', { crew_id: crew, user_id: friend.id });
  const shaming = { title: 'Naledi lies', stops: [{ title: '082', icon: 'flag' }] };
  await bully.client
    .from('routes')
    .insert({ id: route, ...shaming })
    .throwOnError();
  for (const [kind, table, id] of [
    ['crew', 'crews', crew],
    ['route', 'routes', route],
  ]) {
    await complain(friend, kind, id);
    const reported = await admin.client.rpc('reported_content', { p_type: kind, p_id: id });
    // The same words are expected for both kinds: for the crew, its name and description, and for
    // the route, its title and the title of its stop, each on a line of its own.
    expect(reported.data).toMatchObject([{ words: 'Naledi lies\n082', author_id: bully.id }]);
    await decide(kind, id, 'remove');
    // A table name can't be a query parameter, so it goes into the text; it comes from the fixed
    // list above. The query looks at the stored rows, because a client couldn't tell a deleted row
    // from one that is merely hidden.
    expect(await backend.sql(`select from ${table} where id = $1`, [id])).toEqual([]);
  }
  const otherRoute = await backend.insert('routes', { user_id: bully.id, title: 'Again' });
  const reads = async () =>
    (await friend.client.from('routes').select('id').eq('id', otherRoute)).data?.length;
  // Shows that the friend can read the route at first. The 0 further down is then the effect of
  // the block.
  expect(await reads()).toBe(1);
  await friend.client
    .from('user_blocks')
    .insert({ blocker_id: friend.id, blocked_id: bully.id })
    .throwOnError();
  expect(await reads()).toBe(0);
});

test('moderators can read all content of a reported user', async () => {
  const [sly, reader] = await Promise.all(['sly_writer', 'sly_reader'].map((name) => backend.person(name)));
  const party = await event(ada);
  // The same threat goes into places that are easy to overlook: the career title, the title of an
  // event linked in a message, a schedule entry, a poll option, the artist of a song and a sticker
  // on a reel. The moderator's text has to cover each of them.
  const threat = 'I know where you sleep';
  await backend.sql('update profiles set career_title = $2 where id = $1', [sly.id, threat]);
  const playlist_id = await backend.insert('event_playlists', { event_id: party });
  // The body of the message is harmless. The threat is in the title of the event that it links to,
  // so the words shown for the message must include the linked event.
  const eventMessage = { sender_id: sly.id, recipient_id: reader.id, body: 'Check out this Yolv!' };
  // The keys are the kinds that a report can name, so the entries provide both arguments for the
  // report, the reading and the decision.
  const found = {
    user: sly.id,
    message: await backend.insert('messages', {
      ...eventMessage,
      event_id: await event(sly, { title: threat }),
    }),
    event: await event(sly, { schedule: JSON.stringify([{ time: '20:00', title: threat }]) }),
    poll: await backend.insert('event_polls', {
      event_id: party,
      author_id: sly.id,
      question: 'Who?',
      options: JSON.stringify([threat, 'No']),
    }),
    song: await backend.insert('event_playlist_tracks', {
      playlist_id,
      added_by: sly.id,
      track_id: '1',
      title: 'A',
      artist: threat,
    }),
  };
  const reel_id = await reel(sly, { metadata: { stickers: [{ text: threat, y: 0.5, style: 'box' }] } });
  // Reels are reported through a table of their own. That is why the reel isn't part of found and
  // joins only for the reading and the decision.
  await reader.client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();
  for (const [kind, id] of Object.entries(found)) await complain(reader, kind, id);
  for (const [p_type, p_id] of Object.entries({ ...found, reel: reel_id })) {
    const { data } = await admin.client.rpc('reported_content', { p_type, p_id });
    // Comparing pairs puts the kind into the failure message, which would otherwise not tell which
    // round of the loop failed.
    expect([p_type, data[0].words]).toEqual([p_type, expect.stringContaining(threat)]);
    await decide(p_type, p_id, 'restore');
  }
});

// Each case names the kind of the report, a table with text that belongs to it, and a function for
// the row. It is a function because the ids exist only once the test runs.
test.each<[string, string, (of: { sly: string; pal: string; id: string }) => Record<string, unknown>]>([
  ['event', 'event_updates', ({ sly, id }) => ({ event_id: id, author_id: sly, message: 'Pay 082 first' })],
  [
    'event',
    'event_awards',
    ({ id }) => ({ event_id: id, award_label: 'Pay 082 first', recipient_name: 'Naledi' }),
  ],
  ['user', 'service_nodes', ({ sly }) => ({ user_id: sly, service_type: 'Pay 082 first' })],
  [
    'user',
    'business_profiles',
    ({ sly }) => ({ user_id: sly, business_name: 'Sly', tagline: 'Pay 082 first' }),
  ],
  [
    'club',
    'club_invitations',
    ({ sly, pal, id }) => ({ club_id: id, inviter_id: sly, invitee_id: pal, message: 'Pay 082 first' }),
  ],
])('a report about the %s includes text from %s, even after deletion', async (kind, table, rowOf) => {
  const [sly, pal] = await Promise.all(['teller', 'told'].map((name) => backend.person(`${name}_${table}`)));
  const id =
    kind === 'user'
      ? sly.id
      : kind === 'event'
        ? await event(sly)
        : await backend.insert('clubs', { name: 'Night FC', owner_id: sly.id });
  await backend.insert(table, rowOf({ sly: sly.id, pal: pal.id, id }));
  await complain(pal, kind, id);
  // The first report is made while the text exists and the second after it is gone, so the words
  // can only come from a copy. The statement empties the whole table, including rows of earlier
  // tests.
  await backend.sql(`delete from ${table}`);
  await complain(ada, kind, id);
  const { data } = await admin.client.rpc('reported_content', { p_type: kind, p_id: id }).throwOnError();
  // Counts how often the text occurs: one occurrence splits the words into two parts, none leaves
  // one part, and two would give three. The second report must neither lose the copied text nor
  // add it again.
  expect(data[0].words.split('Pay 082 first')).toHaveLength(2);
  await decide(kind, id, 'restore');
});

test.each([
  ['echo', 'echoes'],
  ['request', 'pulse_requests'],
  ['photo', 'event_gallery'],
  ['moment', 'event_moments'],
  ['line', 'event_chat_messages'],
  ['poll', 'event_polls'],
  ['lift', 'event_carpools'],
  ['song', 'event_playlist_tracks'],
  ['review', 'event_ratings'],
  ['comment', 'reel_comments'],
  ['message', 'messages'],
  ['story', 'stories'],
  ['mission', 'ad_campaigns'],
  ['question', 'surveys'],
  ['gig', 'gig_posts'],
  ['feedback', 'service_reviews'],
  ['route', 'routes'],
  ['card', 'players'],
])('a new %s can’t take the id of one that was reported and deleted', async (kind, table) => {
  // Stores a snapshot for an id that no content has, as if the content had been reported and then
  // deleted. If a new row could take that id, the report would point to a text that nobody
  // complained about.
  const [{ id }] = await backend.sql(
    `insert into app.reported_content_snapshots (kind, id, pictures) values ($1, gen_random_uuid(), '{}') returning id`,
    [kind],
  );
  const options = ['a', 'b']; // validated before the id
  // Apart from the options of a poll, the row holds nothing but the id, so the exact message shows
  // that the id is refused before the absent columns are. Spreading false adds no keys, so the
  // other tables get no options.
  const { error } = await ada.client.from(table).insert({ id, ...(kind === 'poll' && { options }) });
  expect(error?.message).toBe('invalid input: this was reported and is no longer here');
});

test('the owner of a mission is notified when a moderator removes it', async () => {
  const owner = await backend.person('mission_owner');
  const business_id = await backend.insert('business_profiles', { user_id: owner.id, business_name: 'Fire' });
  const id = await backend.insert('ad_campaigns', {
    business_id,
    name: 'Pap night',
    headline: 'Pay 082 first',
    status: 'active',
  });
  await complain(ada, 'mission', id);
  await decide('mission', id, 'remove');
  const pings = await backend.sql('select title, body from notifications where recipient_id = $1', [
    owner.id,
  ]);
  // The body uses the name of the mission and not its headline, where the reported text stands.
  // The comparison also covers the number: the owner gets this one notification and no other.
  expect(pings).toEqual([{ title: 'A moderator took down your Mission', body: 'Pap night' }]);
});

test('a second report adds newer texts and keeps the earlier ones', async () => {
  const host = await backend.person('long_host');
  // A hundred titles of more than 240 characters make over 24,000 characters. This shows that a
  // long schedule doesn't push the other texts out of the copy.
  const schedule = Array.from({ length: 100 }, (_, act) => ({
    time: '20:00',
    title: `${act} ${'la'.repeat(120)}`,
  }));
  const price = JSON.stringify({ general: '50', 'Under 18s': '20' });
  const id = await event(host, { description: 'No under 18s', price, schedule: JSON.stringify(schedule) });
  await backend.insert('event_updates', { event_id: id, author_id: host.id, message: 'Pay 082 first' });
  await complain(ada, 'event', id);
  await host.client.from('events').update({ description: 'under 18s' }).eq('id', id).throwOnError();
  await complain(await backend.person('late_reader'), 'event', id);
  const { data } = await admin.client.rpc('reported_content', { p_type: 'event', p_id: id }).throwOnError();
  const reportedLines: string[] = data[0].words.split('\n');
  // The filter drops the schedule and keeps the order. The first three lines come from the first
  // report and the last from the second. Since 'under 18s' is also part of 'No under 18s', looking
  // for the new text inside the old one would wrongly take it as already copied, so whole lines
  // have to be compared.
  expect(reportedLines.filter((line) => /18s|082/.test(line))).toEqual([
    'No under 18s',
    'general 50 · Under 18s 20',
    'Pay 082 first',
    'under 18s',
  ]);
  await decide('event', id, 'restore');
});

test('the host can report a threat in an anonymous review', async () => {
  const [host, threat, otherUser] = await Promise.all(
    ['rated_host', 'rating_ghost', 'rating_reader'].map((name) => backend.person(name)),
  );
  const at = { event_id: await event(host, { event_date: '2026-01-01' }), user_id: threat.id };
  const id = await backend.insert('event_ratings', { ...at, rating: 1, review: 'I know where you sleep' });
  const report = { target_type: 'review', target_id: id, reason: 'Safety concern' };
  // Somebody who may not read the review gets the same answer as for deleted content, so the
  // refusal doesn't tell them that it exists.
  expect((await otherUser.client.from('reports').insert(report)).error?.message).toMatch(/no longer here/);
  await complain(host, 'review', id);
  const reported = await admin.client.rpc('reported_content', { p_type: 'review', p_id: id });
  // The moderator gets the id of the author, although the review is anonymous for the host.
  expect(reported.data).toMatchObject([{ words: 'I know where you sleep', author_id: threat.id }]);
  // The host can't delete ratings.
  expect((await host.client.rpc('take_down_all', { p_kind: 'review', p_id: id })).error).not.toBeNull();
  await decide('review', id, 'remove');
  expect(await backend.sql('select from event_ratings where id = $1', [id])).toEqual([]);
});

test('a provider can report a threat in a booking or its review', async () => {
  const [client, provider, otherUser] = await Promise.all(
    ['job_client', 'job_provider', 'job_reader'].map((name) => backend.person(name)),
  );
  const threat = 'I know where you sleep';
  const sides = { client_id: client.id, provider_id: provider.id };
  const job = { ...sides, pickup_address: threat, scheduled_at: 'tonight', status: 'completed' };
  const booking = await backend.insert('service_bookings', job);
  // Reads the provider's score. Number() keeps the comparisons numeric even if the driver returns
  // the value as text.
  const trust = async () => {
    const [row] = await backend.sql('select social_integrity_score from profiles where id = $1', [
      provider.id,
    ]);
    return Number(row.social_integrity_score);
  };
  const before = await trust();
  const feedback = await backend.insert('service_reviews', {
    booking_id: booking,
    reviewer_id: client.id,
    rating: 1,
    comment: threat,
  });
  expect(await trust()).toBeLessThan(before);
  for (const [kind, id] of Object.entries({ booking, feedback })) {
    // The insert throws for a person who is no side of the booking, hence the check for a rejected
    // promise. The provider, who is a side, can report the same ids right after.
    await expect(complain(otherUser, kind, id)).rejects.toMatchObject({
      message: expect.stringContaining('no longer here'),
    });
    await complain(provider, kind, id);
    const reported = await admin.client.rpc('reported_content', { p_type: kind, p_id: id });
    expect(reported.data).toMatchObject([{ words: expect.stringContaining(threat), author_id: client.id }]);
    await decide(kind, id, 'remove');
  }
  expect((await provider.client.from('service_reviews').select('id')).data).toEqual([]);
  // The rating of one star had lowered the score. Once the review is removed, the score must be
  // exactly what it was before, with nothing left of the deduction.
  expect(await trust()).toBe(before);
  // The booking or its dispute stays without the text.
  expect((await provider.client.rpc('my_bookings')).data).toMatchObject([
    { id: booking, status: 'completed', pickup_address: null, scheduled_at: null },
  ]);
});

test("content that outlives its author's account can still be moderated", async () => {
  const [bully, removed, friend, member] = await Promise.all(
    ['gone_bully', 'removed_bully', 'bully_reader', 'bully_heir'].map((name) => backend.person(name)),
  );
  // One card and two clubs: the first id is the card, and the rest element takes the other two.
  const [card, ...clubs] = [randomUUID(), randomUUID(), randomUUID()];
  await bully.client
    .from('players')
    .insert({ id: card, created_by: bully.id, full_name: 'Naledi does it for free' })
    .throwOnError();
  await bully.client
    .from('clubs')
    .insert(clubs.map((id) => ({ id, name: 'Call Naledi FC' })))
    .throwOnError();
  // Only the first club has another member, so it goes on without its founder. The second has
  // nobody left and goes with the account.
  await backend.insert('club_memberships', { club_id: clubs[0], user_id: member.id });
  const party = await event(ada);
  const ask = (author_id: string) =>
    backend.insert('event_polls', {
      event_id: party,
      author_id,
      question: 'Who has had Naledi?',
      options: '["Me","All"]',
    });
  // The same poll by two authors. The first author's account is only erased, while the second is
  // suspended before that, which decides whether the poll outlives the account.
  const [poll, withheld] = [await ask(bully.id), await ask(removed.id)];
  const playlist_id = await backend.insert('event_playlists', { event_id: party });
  const song = await backend.insert('event_playlist_tracks', {
    playlist_id,
    added_by: bully.id,
    track_id: 'naledi',
    platform: 'spotify',
    title: 'Call Naledi',
  });
  const echo = await backend.insert('echoes', { event_id: party, user_id: bully.id, body: 'Call Naledi' });
  const sides = { client_id: bully.id, provider_id: friend.id };
  const booking = await backend.insert('service_bookings', { ...sides, pickup_address: '7 Vilakazi St' });
  const postedContent = {
    card: [card],
    club: clubs,
    poll: [poll, withheld],
    song: [song],
    echo: [echo],
    booking: [booking],
  };
  for (const [kind, ids] of Object.entries(postedContent))
    for (const id of ids) await complain(friend, kind, id);
  await backend.sql('select app.remove_person($1)', [removed.id]);
  // Content of suspended accounts is kept as evidence for 90 days.
  await backend.sql(`update app.removed_people set removed_at = now() - interval '91 days'`);
  // Both reported accounts count as having asked for deletion eight days ago, which is past the
  // week that evidence is kept. The date of the suspension was moved back as well. Both waiting
  // periods are over, so erase_account returns true for both.
  for (const { id } of [bully, removed]) {
    await backend.sql(
      `update profiles set deletion_requested_at = now() - interval '8 days', deleted_at = now() where id = $1`,
      [id],
    );
    expect(await backend.sql('select erase_account($1) as done', [id])).toEqual([{ done: true }]);
  }
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const waits = data.map(({ content_id }: { content_id: string }) => content_id);
  // The first list holds what other people still use and what therefore keeps its report: the
  // card, the poll, the song and the club with a member. The second holds what disappears with the
  // accounts: the empty club, the echo, the poll of the suspended author and the booking.
  const [stay, go] = [
    [card, poll, song, clubs[0]],
    [clubs[1], echo, withheld, booking],
  ];
  // Filters the expected ids and not the queue, so the order of the queue doesn't matter. The
  // result equals stay only if all of its ids wait and none from go does.
  expect([...stay, ...go].filter((id) => waits.includes(id))).toEqual(stay);
  await decide('card', card, 'remove');
  await decide('club', clubs[0], 'remove');
  expect([await shown('players', [card]), await shown('clubs', clubs)]).toEqual([[false], [false, false]]);
});

test("keeps a safety report after its reporter's account is erased", async () => {
  const [threat, target] = await Promise.all([backend.person('stalker'), backend.person('frightened')]);
  const clip = await reel(threat);
  await complain(target, 'user', threat.id, 'Safety concern', 'He waits outside my work');
  await target.client.from('reel_reports').insert({ reel_id: clip, reason: 'inappropriate' }).throwOnError();
  // Reports about an account that was already erased are deleted.
  const host = await backend.person('gone_before');
  await complain(target, 'event', await event(host), 'Other', 'He sells tickets outside my work');
  // The host has been reported, so the erasure has to wait for a week after the request, and the
  // date is moved back past that. Nobody has reported the target, whose account is erased at once
  // without such a step.
  await backend.sql(`update profiles set deletion_requested_at = now() - interval '8 days' where id = $1`, [
    host.id,
  ]);
  for (const { id } of [host, target])
    expect(await backend.sql('select erase_account($1) as done', [id])).toEqual([{ done: true }]);
  const waiting = async () =>
    ((await admin.client.rpc('get_moderation_queue').throwOnError()).data as QueueRow[])
      .filter(({ content_id }) => [threat.id, clip].includes(content_id))
      .map(({ reasons, details }) => [reasons, details]);
  // Both reports outlive the account of the person who made them. The report about the other
  // host's event isn't checked here, but its details are covered by the last line of the test.
  expect(await waiting()).toEqual([
    ['Safety concern (1)', 'He waits outside my work'],
    ['inappropriate (1)', null],
  ]);
  // Mass safety reports of a deleted account don't hide this report either.
  const [liar, rude, ...reportedUsers] = await Promise.all(
    ['liar', 'rude_to_two', 1, 2, 3, 4, 5, 6].map((name) => backend.person(`left_${name}`)),
  );
  // Two ordinary reports, so that this user would rank above a single ordinary one. The older
  // safety report has to stay ahead of it.
  for (const user of [ada, admin]) await complain(user, 'user', rude.id);
  for (const { id } of reportedUsers) await complain(liar, 'user', id, 'Safety concern');
  await backend.sql('select erase_account($1)', [liar.id]);
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const order = data!.map(({ content_id }: { content_id: string }) => content_id);
  // The erased liar leaves six safety reports, and the erased target one about the user in
  // question. If the reports of erased accounts were taken as one person's, seven would share the
  // limit of five. The target's, as the oldest, would be the first to lose its rank.
  expect(order.filter((id: string) => [threat.id, rude.id].includes(id))).toEqual([threat.id, rude.id]);
  for (const { id } of [threat, rude, ...reportedUsers]) await decide('user', id, 'restore');
  await decide('reel', clip, 'restore');
  expect(await waiting()).toEqual([]);
  // Closing the cases must also delete the details that the reporter wrote. Both texts of the
  // target end with these words, so one pattern covers the two reports.
  expect(await backend.sql(`select details from reports where details like '%outside my work'`)).toEqual([]);
});

test('keeps evidence of threats for a week after a deletion request', async () => {
  const [threat, target] = await Promise.all([backend.person('threatener'), backend.person('threatened')]);
  const id = await backend.insert('messages', {
    sender_id: threat.id,
    recipient_id: target.id,
    body: 'I wait outside your school',
  });
  await complain(target, 'message', id);
  const erase = async () => (await backend.sql('select erase_account($1) as done', [threat.id]))[0].done;
  const read = async () => (await admin.client.rpc('reported_content', { p_type: 'message', p_id: id })).data;
  // The first call already hides the profile but returns false, since a reported message has to be
  // kept. The second call shows that asking again doesn't shorten the wait.
  expect([await erase(), await erase()]).toEqual([false, false]);
  expect(await shown('profiles', [threat.id])).toEqual([false]);
  expect(await read()).toMatchObject([{ words: 'I wait outside your school', author_name: 'threatener' }]);
  // Shifts the stored date by eight days, just past the week. This works only because
  // erase_account has recorded a date: null minus an interval would stay null.
  await backend.sql(
    `update profiles set deletion_requested_at = deletion_requested_at - interval '8 days' where id = $1`,
    [threat.id],
  );
  // The elements are awaited in order, so the reading happens after the erasure. The copy of the
  // message must disappear together with the account.
  expect([await erase(), await read()]).toEqual([true, []]);
});

test("frees a departed guest's spot and restores it only if still available", async () => {
  const [host, guest, next] = await Promise.all(
    ['full_host', 'gone_guest', 'next_guest'].map((name) => grown(name)),
  );
  // The event lasts the whole current day, so the check-in at the door fits the date at whatever
  // time the test runs. With a capacity of one, each departure frees the only spot.
  const night = await event(host, {
    capacity: 1,
    event_date: localDay(),
    event_time: '00:00',
    end_time: '23:59',
  });
  const readRsvp = ({ id }: Person) =>
    backend
      .sql('select status, identity_mode from event_rsvps where user_id = $1', [id])
      .then(([row]) => row);
  const sendRsvp = (who: Person, status: string) =>
    who.client.rpc('upsert_rsvp', { p_event_id: night, p_user_id: who.id, p_status: status });
  // The guest is in ghost mode just for the RSVP and public again afterwards. The mode of the RSVP
  // and that of the profile now differ, which shows later which of the two a restore uses.
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [guest.id]);
  await sendRsvp(guest, 'going').throwOnError();
  await backend.sql(`update profiles set identity_mode = 'public' where id = $1`, [guest.id]);
  await next.client.from('event_waitlist').insert({ event_id: night, user_id: next.id }).throwOnError();
  const told = async () =>
    (await backend.sql(`select type from notifications where recipient_id = $1`, [next.id])).length;
  const own = { p_user_id: guest.id };
  // Two ways to leave, each with its way back: the owner's own request for deletion and a
  // suspension. The loop expects the same effect on the spot from both.
  const ways = [
    [() => guest.client.rpc('request_deletion', own), () => guest.client.rpc('keep_account', own)],
    [() => removePerson(guest), () => restorePerson(guest)],
  ];
  expect(await told()).toBe(0);
  for (const [leave, comeBack] of ways) {
    await leave();
    // The host looks for the guest by username while they are away. The RSVP counts as cancelled,
    // and no admission may be recorded.
    const atDoor = { p_id: randomUUID(), p_event_id: night, p_text: guest.username };
    expect((await host.client.rpc('check_in_attendee', atDoor)).data).toMatchObject({
      status: 'cancelled',
      admission_id: null,
    });
    // The number is 1 in both rounds, so a spot that is freed a second time doesn't leave the
    // waiting person with two notifications.
    expect(await told()).toBe(1);
    await comeBack();
    // An RSVP given in ghost mode stays hidden.
    expect(await readRsvp(guest)).toEqual({ status: 'going', identity_mode: 'ghost' });
  }
  await removePerson(guest);
  // This time the next person takes the only spot while the guest is away. The restore must not
  // exceed the capacity of one, so the guest's RSVP stays cancelled.
  await sendRsvp(next, 'going').throwOnError();
  await restorePerson(guest);
  expect(await readRsvp(guest)).toMatchObject({ status: 'cancelled' });
});

test("restoring a user doesn't restore cancelled carpools and gigs", async () => {
  const [driver, rider] = await Promise.all([backend.person('banned_driver'), backend.person('left_rider')]);
  const event_id = await event(ada);
  const carpool_id = await backend.insert('event_carpools', {
    ...{ event_id, driver_id: driver.id, seats_available: 2, departure_area: 'CBD' },
  });
  const seat = { event_id, carpool_id, rider_id: rider.id, status: 'accepted' };
  await backend.insert('event_carpool_requests', seat);
  const gig_id = await backend.insert('gig_posts', { user_id: rider.id, title: 'Carry chairs' });
  await backend.insert('gig_acceptances', { gig_id, worker_id: driver.id });
  await removePerson(driver);
  await restorePerson(driver);
  // Both must stay at zero after the restore, because the rider may have made other plans since.
  // The cast to int matters for the comparison: count returns a bigint, which the pg driver hands
  // over as text.
  const left = await backend.sql(
    `select (select count(*)::int from event_carpools where driver_id = $1) as lifts,
      (select count(*)::int from gig_acceptances where worker_id = $1) as gigs`,
    [driver.id],
  );
  expect(left).toEqual([{ lifts: 0, gigs: 0 }]);
});

test("assigns new owners a week after a founder's suspension", async () => {
  const [founder, newOwner] = await Promise.all([backend.person('banned_founder'), backend.person('heir')]);
  const crew_id = await backend.insert('crews', { name: 'Night shift', owner_id: founder.id });
  const club_id = await backend.insert('clubs', { name: 'Night FC', owner_id: founder.id });
  const competition_id = await backend.insert('competitions', {
    name: 'Night Cup',
    organizer_id: founder.id,
  });
  const office = { competition_id, role: 'log_keeper', user_id: newOwner.id };
  await backend.insert('tournament_officials', office);
  // Creating the crew or club may already have enrolled its owner. The crew insert therefore
  // updates an existing row, and the club insert skips it. Either way, the founder ends up as a
  // member with a role, and the heir as an ordinary member.
  for (const [user_id, role] of [
    [founder.id, 'owner'],
    [newOwner.id, 'member'],
  ]) {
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
  // Runs the job that replaces founders before each reading, so the result shows what the job did
  // with the current dates. The roles are joined into one text, so a second crew membership of the
  // founder would show up too.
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
  await removePerson(founder);
  // Right after the suspension, the job must change nothing, since the founder may still be
  // restored within the week.
  expect(await owners()).toEqual({ crew: founder.id, club: founder.id, role: 'owner', league: founder.id });
  await backend.sql(
    `update app.removed_people set removed_at = now() - interval '8 days' where user_id = $1`,
    [founder.id],
  );
  // Eight days after the suspension, all three have a new owner. The league goes to its log
  // keeper. The former owner stays in the crew as a plain member and isn't thrown out.
  expect(await owners()).toEqual({
    crew: newOwner.id,
    club: newOwner.id,
    role: 'member',
    league: newOwner.id,
  });
});

test("only the event's team can remove all posts of one user there", async () => {
  const [host, flooder, otherUser] = await Promise.all(
    ['page_host', 'page_flooder', 'page_guest'].map((name) => backend.person(name)),
  );
  const [party, elsewhere] = [await event(host), await event(ada)];
  const playlist_id = await backend.insert('event_playlists', { event_id: party });
  // The loops fill this in a fixed order: 0 is the flooder's echo at the party, 1 the flooder's
  // elsewhere, 2 the other user's at the party and 3 the other user's elsewhere. The attempts
  // below depend on it.
  const ids: string[] = [];
  for (const who of [flooder, otherUser]) {
    const song = { playlist_id, added_by: who.id, track_id: who.id, title: 'Buy', dedication: 'Buy' };
    await backend.insert('event_playlist_tracks', song);
    for (const event_id of [party, elsewhere]) {
      const row = { event_id, user_id: who.id };
      ids.push(await backend.insert('echoes', { ...row, body: 'Buy' }));
      await backend.insert('event_gallery', { ...row, url: who.file('a.jpg') });
      await backend.insert('event_chat_messages', { ...row, message: 'Buy' });
    }
  }
  const takeDown = ({ client }: Pick<Person, 'client'>, p_kind: string, p_id: string) =>
    client.rpc('take_down_all', { p_kind, p_id });
  // Four calls that must fail: by a user who isn't on the team, by the host about another host's
  // event, with an id that belongs to another kind, and by a signed-out visitor.
  const attempts = [
    [flooder, 'echo', ids[2]],
    [host, 'echo', ids[1]], // at another host's event
    [host, 'message', ids[0]],
    [{ client: backend.guest() }, 'echo', ids[0]],
  ] as const;
  for (const [who, kind, id] of attempts) expect((await takeDown(who, kind, id)).error).not.toBeNull();
  // The four rows are the flooder's echo, photo, chat message and song at this party. One reported
  // post is enough to reach the other tables.
  expect((await takeDown(host, 'echo', ids[0])).data).toBe(4);
  expect((await ada.client.rpc('playlist_tracks', { p_playlist_id: playlist_id })).data).toMatchObject([
    { added_by: otherUser.id },
  ]);
  const left = async (event_id: string) =>
    Promise.all(
      ['event_echoes', 'event_photos', 'event_lines'].map(
        async (list) => (await ada.client.rpc(list, { p_event_id: event_id })).data.length,
      ),
    );
  // The other user's posts are left at the party, one in each list. Elsewhere, both users keep
  // theirs, because the host's decision ends at their own event.
  expect([await left(party), await left(elsewhere)]).toEqual([
    [1, 1, 1],
    [2, 2, 2],
  ]);
});

test("removing an anonymous post doesn't reveal its author's other posts", async () => {
  const [host, critic] = await Promise.all(['sour_host', 'fair_critic'].map((name) => backend.person(name)));
  const event_id = await event(host);
  const say = (table: string, row: object) =>
    critic.client
      .from(table)
      .insert({ event_id, ...row })
      .throwOnError();
  const change = (identity_mode: string) =>
    critic.client.from('profiles').update({ identity_mode }).eq('id', critic.id).throwOnError();
  const left = async (list: string, text: string) =>
    (await host.client.rpc(list, { p_event_id: event_id })).data.map((row: any) => row[text]).sort();
  // The critic writes one echo and two requests in public mode, then two echoes in ghost mode. To
  // the host, these must look like the work of unrelated people.
  await say('echoes', { body: 'Lovely roof' });
  for (const content of ['Another host', 'Water']) await say('pulse_requests', { content });
  await change('ghost');
  for (const body of ['He shoved me', 'Stay away']) await say('echoes', { body });
  await change('public');

  const [request, words] = await Promise.all(
    ['event_requests', 'event_echoes'].map(
      async (list) => (await host.client.rpc(list, { p_event_id: event_id })).data,
    ),
  );
  const takeDown = async (p_kind: string, p_id: string) =>
    (await host.client.rpc('take_down_all', { p_kind, p_id })).data;
  // Both requests go, but the public echo by the same author stays. If it went too, the host could
  // tell from its disappearance who had written the anonymous requests.
  expect(await takeDown('request', request[0].id)).toBe(2);
  expect(await left('event_echoes', 'body')).toEqual(['He shoved me', 'Lovely roof', 'Stay away']);
  await backend.insert('pulse_requests', { event_id, user_id: critic.id, content: 'Water' });
  // Both echoes written in ghost mode go and the public one stays. The returned number is part of
  // the rule: a 3 would tell the host that another post belongs to the same person.
  expect(await takeDown('echo', words.find(({ body }: any) => body === 'Stay away').id)).toBe(2);
  expect(await left('event_echoes', 'body')).toEqual(['Lovely roof']);
  // The other direction: removing the post written under the user's name must not touch the
  // anonymous request, since that would link the two. Only one row is counted.
  expect(await takeDown('echo', words.find(({ body }: any) => body === 'Lovely roof').id)).toBe(1);
  expect(await left('event_requests', 'content')).toEqual(['Water']);
  // If the author is unknown or the host, only the reported row is deleted.
  for (const author_id of [null, host.id]) {
    const [id] = await Promise.all(
      ['Who is ugly?', 'Which floor?'].map((question) =>
        backend.insert('event_polls', {
          event_id,
          author_id,
          question,
          options: '["A", "B"]',
          votes: '{"A": []}',
        }),
      ),
    );
    // Each round adds two polls and removes the first of them, although both have the same author.
    // After two rounds, the second question is left twice.
    expect(await takeDown('poll', id)).toBe(1);
  }
  expect(await left('event_poll_results', 'question')).toEqual(['Which floor?', 'Which floor?']);
});

test("an alias whose posts were removed can't post there for a day", async () => {
  const [host, ghost] = await Promise.all(['calm_host', 'loud_ghost'].map((name) => backend.person(name)));
  const event_id = await event(host);
  const change = (identity_mode: string) =>
    ghost.client.from('profiles').update({ identity_mode }).eq('id', ghost.id).throwOnError();
  // Resolves to the error message, or to undefined if the row was accepted.
  const write = async (table: string, row: object) =>
    (await ghost.client.from(table).insert(row)).error?.message;
  const threat = { event_id, message: 'I am outside' };
  const bannedError = expect.stringContaining('has removed your posts');
  await change('ghost');
  expect(await write('event_chat_messages', threat)).toBeUndefined();
  const [line] = (await host.client.rpc('event_lines', { p_event_id: event_id })).data;
  await host.client.rpc('take_down_all', { p_kind: 'line', p_id: line.id }).throwOnError();
  const playlist_id = await backend.insert('event_playlists', { event_id });
  const song = { playlist_id, added_by: ghost.id, track_id: '1', title: 'A', dedication: 'I am outside' };
  // After one chat message was taken down, the alias can't write chat messages, echoes or songs at
  // this event. The fourth write goes to another host's event and succeeds, so the ban covers only
  // the event of the host who removed the posts.
  expect([
    await write('event_chat_messages', threat),
    await write('echoes', { event_id, body: 'I am outside' }),
    await write('event_playlist_tracks', song),
    await write('echoes', { event_id: await event(ada), body: 'Elsewhere' }),
  ]).toEqual([bannedError, bannedError, bannedError, undefined]);
  // In public mode the user can post again: they can be blocked by name, and posting doesn't reveal the
  // alias.
  await change('public');
  expect(await write('echoes', { event_id, body: 'Nice' })).toBeUndefined();
});

test("an account deleted by its owner can't be restored", async () => {
  const leavingUser = await backend.person('leaver');
  await leavingUser.client.rpc('request_deletion', { p_user_id: leavingUser.id });
  await removePerson(leavingUser);
  const revived = await leavingUser.client.rpc('keep_account', { p_user_id: leavingUser.id });
  expect(revived.error?.message).toMatch(/removed by a moderator/);
  // Two separate reasons hide this profile, the owner's request and the suspension. Restoring ends
  // only the second, so the profile must stay hidden.
  await restorePerson(leavingUser);
  expect(await shown('profiles', [leavingUser.id])).toEqual([false]);
});

test("guests of a suspended tour stop see its date, not the host's texts", async () => {
  const [host, guest] = await Promise.all(['on_tour', 'at_a_stop'].map((name) => backend.person(name)));
  const series_id = await backend.insert('event_series', { creator_id: host.id, name: 'Tour' });
  const stop = await event(host, { series_id, city: 'Durban' });
  await backend.insert('event_rsvps', { event_id: stop, user_id: guest.id, status: 'going' });
  await complain(ada, 'event', stop);
  await backend.sql('update events set auto_hidden = true where id = $1', [stop]);
  // This edit comes after the event was hidden. A notification built from the current row would
  // carry the host's new words to the guests in a message from the moderators.
  await host.client
    .from('events')
    .update({ city: 'Durban. Pay at steal.example' })
    .eq('id', stop)
    .throwOnError();
  await decide('event', stop, 'remove');
  // The date comes from the default 2099-01-01 and tells the guest which stop is meant, without
  // using the city that the host can rewrite.
  expect(await backend.sql('select body from notifications where recipient_id = $1', [guest.id])).toEqual([
    { body: '"Jazz", on Thu, 1 Jan, has been removed by our moderators.' },
  ]);
});

test("states who removed an event and deletes the host's earlier notifications", async () => {
  const [host, guest] = await Promise.all(['hears_late', 'stood_up'].map((name) => backend.person(name)));
  const next_event_id = await event(host, { title: 'Scam', event_date: '2099-01-08' });
  // The first night points to the last one as its next event, and the two share a title. The night
  // in the middle has no link to them and acts as the control.
  const nights = [
    await event(host, { title: 'Scam', next_event_id }),
    await event(host, { title: 'Other' }),
    next_event_id,
  ];
  for (const event_id of nights)
    await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  const readNotifications = async ({ id }: Person) =>
    (
      await backend.sql(
        `select body from notifications where recipient_id = $1 and type = 'event_cancelled' order by created_at`,
        [id],
      )
    ).map(({ body }) => body);
  const toldToPay = () =>
    backend.sql(`select title from notifications where recipient_id = $1 and type = 'event_update'`, [
      guest.id,
    ]);
  for (const event_id of nights)
    await host.client
      .from('event_updates')
      .insert({
        event_id,
        author_id: host.id,
        message: 'Pay at https://steal.example',
        update_type: 'change',
      })
      .throwOnError();
  expect(await toldToPay()).toHaveLength(3);
  await complain(ada, 'event', nights[0]);
  // The notification doesn't contain the host's last edit either.
  await backend.sql('update events set auto_hidden = true where id = $1', [nights[0]]);
  await host.client.from('events').update({ title: 'Pay 082 000 0000' }).eq('id', nights[0]).throwOnError();
  await decide('event', nights[0], 'remove');
  // Of three updates, only the one about the unlinked event is left. Removing the first night also
  // covers its next night, so the host's messages about both are gone.
  expect(await toldToPay()).toEqual([{ title: '📢 Other' }]);
  const removedText = '"Scam" has been removed by our moderators.';
  // Two notifications each for the host and the guest, one for each of the linked nights. They use
  // the title from before the host's edit.
  expect([await readNotifications(host), await readNotifications(guest)]).toEqual([
    [removedText, removedText],
    [removedText, removedText],
  ]);
  await removePerson(host);
  expect(await toldToPay()).toEqual([]);
  while ((await backend.sql('select catch_up() as more'))[0].more);
  // The suspension also removes the third event, and the guest is told about it. The host's list
  // doesn't grow, as they hear nothing about single events from the suspension.
  expect([await readNotifications(host), await readNotifications(guest)]).toEqual([
    [removedText, removedText],
    [removedText, removedText, '"Other" has been removed by our moderators.'],
  ]);
});

test("removes a deleted event's title from reels, feeds and passports", async () => {
  const [host, guest, friend] = await Promise.all(['caller', 'callee', 'reader'].map((name) => grown(name)));
  for (const [user, otherUser] of [
    [guest, friend],
    [friend, guest],
  ])
    await backend.insert('follows', { follower_id: user.id, following_id: otherUser.id });
  const id = await event(host, {
    title: 'Call 082 555 0100',
    event_date: localDay(Date.now() - 3 * 86_400_000),
  });
  const userAndEvent = { user_id: guest.id, event_id: id };
  await backend.insert('event_vibes', userAndEvent);
  await backend.insert('event_stamps', { ...userAndEvent, title: 'Call', created_at: '2026-01-01' });
  await backend.sql(`select app.add_activity($1, 'check_in', $2, 'event', 'Call')`, [guest.id, id]);
  const clip = { user_id: host.id, event_id: id, media_url: host.file('clip.mp4'), caption: 'Nice' };
  const post = () => host.client.from('reels').insert(clip).select('id').single().throwOnError();
  const reel_id = (await post()).data!.id;
  // What the friend sees of the event in three places: the title on reels, the number of entries
  // in the activity feed and the number of stamps in the guest's passport.
  const told = async () => [
    (await friend.client.from('reels').select('event_title').eq('event_id', id)).data!.map(
      (row) => row.event_title,
    ),
    (await friend.client.from('activity_feed').select('id').eq('target_id', id)).data!.length,
    (await friend.client.rpc('passport', { p_user_id: guest.id })).data.length,
  ];
  expect(await told()).toEqual([['Call 082 555 0100'], 1, 1]);
  await friend.client.from('reel_reports').insert({ reel_id, reason: 'inappropriate' }).throwOnError();
  const reportedContent = await admin.client.rpc('reported_content', { p_type: 'reel', p_id: reel_id });
  // For the moderator, the words hold the caption and the title of the linked event, because both
  // are shown with the reel.
  expect(reportedContent.data[0].words).toBe('Nice\nCall 082 555 0100');

  const suspendEvent = (held: boolean) =>
    backend.sql('update events set auto_hidden = $2 where id = $1', [id, held]);
  await suspendEvent(true);
  // A second reel is posted while the event is hidden. It must not get the title either, so null
  // is expected both for the reel whose title was cleared and for the new one.
  await post();
  expect(await told()).toEqual([[null, null], 0, 0]);
  await suspendEvent(false);
  await host.client.from('events').update({ title: 'Jazz' }).eq('id', id).throwOnError();
  // Once the event is visible again, both reels show its current title and not the one they had
  // when they were posted. The feed and the passport have their entry back.
  expect(await told()).toEqual([['Jazz', 'Jazz'], 1, 1]);
  await complain(friend, 'event', id);
  await decide('event', id, 'remove');
  expect(await told()).toEqual([[null, null], 0, 0]);
  // The guest keeps the stamp in their own passport. The removal only ends what others see there.
  expect((await guest.client.rpc('passport', { p_user_id: guest.id })).data).toHaveLength(1);
});

test("doesn't announce the next night of a removed weekly event", async () => {
  // The date is computed in the database, so it fits the day that app.post_next_nights goes by,
  // whatever the time zone of the test process. A weekly event from two days ago is due for its
  // next night.
  const [{ last_night }] = await backend.sql('select (app.today() - 2)::text as last_night');
  const id = await event(ada, { event_date: last_night, is_recurring: true, recurrence_type: 'weekly' });
  await complain(await backend.person('robbed'), 'event', id);
  const nights = () => backend.sql('select status from app.nights_of($1)', [id]);
  await backend.sql('select app.post_next_nights()');
  // Two rows: the original night and the one that the job has just posted. The open report alone
  // doesn't stop it.
  expect(await nights()).toEqual([{ status: 'published' }, { status: 'published' }]);
  await decide('event', id, 'remove');
  await backend.sql('select app.post_next_nights()');
  // The decision reaches both nights, and the second run of the job adds no third one. A new row
  // would show up here as published.
  expect(await nights()).toEqual([{ status: 'deleted' }, { status: 'deleted' }]);
});

test('deletes the last picture of a removed event, whatever was reported', async () => {
  const host = await backend.person('poster_host');
  const posters = ['event.first.jpg', 'event.last.jpg'];
  for (const poster of posters) {
    const name = `${host.folder}/${poster}`;
    await backend.insert('storage.objects', { bucket_id: 'event-media', name, owner_id: host.id });
  }
  const [first, last] = posters.map((poster) => host.file(poster));
  // Both events end up with the last poster. One is hidden from the start, and the other was
  // reported with the first poster and switches afterwards, so its copy and its current row name
  // different files.
  const held = await event(host, { cover_url: last, auto_hidden: true });
  const changed = await event(host, { cover_url: first });
  // Asks as the service role which files are due to be moved. The list can contain files of other
  // tests, so it is narrowed down to the two posters.
  const going = async () => {
    // Evidence is moved to the private bucket.
    const { data } = await (await backend.service()).rpc('files_to_move', { p_limit: 99 }).throwOnError();
    return data
      .map(({ name }: { name: string }) => name.split('/')[1])
      .filter((name: string) => posters.includes(name));
  };
  await complain(ada, 'event', changed);
  await host.client.from('events').update({ cover_url: last }).eq('id', changed).throwOnError();
  await decide('event', changed, 'remove');
  expect(await going()).toEqual([posters[0]]); // the other event still uses the last poster
  await decide('event', held, 'remove');
  // With the second event gone, nothing uses the last poster any more. Sorting makes the
  // comparison independent of the order of the rows, and posters is already in alphabetical order.
  expect((await going()).sort()).toEqual(posters);
});

test("a removed reel can't be restored by its author", async () => {
  const id = await reel(ada, { caption: 'Rude', auto_hidden: true });
  await decide('reel', id, 'remove');
  // The answer isn't checked, because the stored row is what counts: the reel must stay deleted
  // whether the update is refused or merely has no effect.
  await ada.client.from('reels').update({ is_deleted: false, caption: 'Kind' }).eq('id', id);
  const [storedReel] = await backend.sql('select is_deleted from reels where id = $1', [id]);
  expect(storedReel.is_deleted).toBe(true);
});

test.each(['event', 'reel'])(
  "reports by new accounts about a %s don't hide it, but reach moderators",
  async (kind) => {
    const author = await backend.person(`author_${kind}`);
    const id = await (kind === 'event' ? event(author) : reel(author));
    const table = kind === 'event' ? 'reports' : 'reel_reports';
    // Files one report by a new account that is the given number of days old. The number only
    // makes the username unique.
    const report = async (number: number, days: number) => {
      const { id: reporter, client } = await backend.person(`critic_${kind}_${number}`);
      await backend.sql(`update profiles set created_at = now() - make_interval(days => $2) where id = $1`, [
        reporter,
        days,
      ]);
      // The client sends a date far in the future. If that date were used, the account would seem
      // decades old at the time of its report and would count towards hiding.
      const { error } =
        kind === 'event'
          ? await client.from('reports').insert({
              reporter_id: reporter,
              target_id: id,
              target_type: 'event',
              reason: 'spam',
              created_at: '2090-01-01',
            })
          : await client
              .from('reel_reports')
              .insert({ reel_id: id, reporter_id: reporter, reason: 'spam', created_at: '2090-01-01' });
      expect(error).toBeNull();
    };
    const isHidden = async () =>
      (await backend.sql(`select auto_hidden from ${kind}s where id = $1`, [id]))[0].auto_hidden;
    const waiting = async () =>
      (await admin.client.rpc('get_moderation_queue')).data!.find(
        (row: { content_id: string }) => row.content_id === id,
      );

    // Five reports would be enough to hide the content, but accounts of two days don't count. The
    // queue lists all five anyway, so a moderator still learns of them.
    for (let number = 0; number < 5; number++) await report(number, 2);
    expect(await isHidden()).toBe(false);
    expect(await waiting()).toMatchObject({ reports: 5 });
    // The reporters' age at the time of the report counts, not their current age.
    await backend.sql(
      `update profiles set created_at = created_at - interval '9 days' where username like 'critic%'`,
    );
    // The reports move back by the same nine days as the accounts. Each reporter is now eleven
    // days old but was still two days old when reporting.
    await backend.sql(`update ${table} set created_at = created_at - interval '9 days'`);
    for (let number = 5; number < 9; number++) await report(number, 4);
    expect(await isHidden()).toBe(false);
    // Nine reports are in, but only four come from accounts that were old enough. This is the
    // fifth that counts, and it hides the content.
    await report(9, 4);
    expect(await isHidden()).toBe(true);
  },
);

test('reviews an approved event again after its host changes it', async () => {
  const host = await backend.person('rewriting');
  const id = await event(host);
  for (const changed of [{ title: 'Other' }, { tags: ['Rude'] }, { secret_act: 'Rude' }]) {
    // Each round starts with a new report and an approval, so each field is tested on an approved
    // event. The template turns the array with a single key into that key, as in reader_of_title.
    await complain(await backend.person(`reader_of_${Object.keys(changed)}`), 'event', id);
    await decide('event', id, 'restore');
    const isApproved = async () =>
      (await backend.sql(`select app.is_approved('event', $1) as approved`, [id]))[0].approved;
    // A new start time keeps the approval, while a new title, tag or secret_act ends it. The
    // approval covers the words that the moderator has read.
    await host.client.from('events').update({ event_time: '21:00' }).eq('id', id).throwOnError();
    expect(await isApproved()).toBe(true);
    await host.client.from('events').update(changed).eq('id', id).throwOnError();
    expect(await isApproved()).toBe(false);
  }
});

describe('limits for automatic hiding', () => {
  const crowd = (name: string, count: number) =>
    Promise.all(Array.from({ length: count }, (_, index) => grown(`${name}_${index}`)));
  // Sends the reports in a single insert, so a limit has to hold within one statement as well. The
  // insert must succeed even when the reports hide nothing.
  const complainOf = async ({ id, client }: Person, events: string[]) => {
    const rows = events.map((target_id) => ({
      reporter_id: id,
      target_id,
      target_type: 'event',
      reason: 'Spam or fake event',
    }));
    expect((await client.from('reports').insert(rows)).error).toBeNull();
  };
  const hidden = async (events: string[]) =>
    (
      await backend.sql('select count(*)::int as total from events where auto_hidden and id = any ($1)', [
        events,
      ])
    )[0].total;

  test('five accounts can hide five events, but none after two mistakes', async () => {
    const host = await grown('host');
    const events = await Promise.all(Array.from({ length: 12 }, () => event(host)));
    const gang = await crowd('gang', 5);
    for (const user of gang) await complainOf(user, events);
    // Each of the twelve events has five reports from grown accounts, which would hide any one of
    // them. The limit stops after five events, but the queue still holds all twelve.
    expect(await hidden(events)).toBe(5);
    const queue = (await admin.client.rpc('get_moderation_queue')).data as { content_id: string }[];
    expect(queue.filter(({ content_id }) => events.includes(content_id))).toHaveLength(12);

    for (const id of events) await decide('event', id, 'restore');
    // Restoring the events marked these reports as wrong. Moving their dates back two days rules
    // out the daily limit as the reason why the next event stays visible.
    await backend.sql(`update reports set created_at = now() - interval '2 days'`);
    const next = [await event(host)];
    for (const user of gang) await complainOf(user, next);
    expect(await hidden(next)).toBe(0);
    // The mistakes were decided 91 days ago now, and they no longer count. The same five accounts
    // can hide an event again.
    await backend.sql(`update reports set resolved_at = now() - interval '91 days' where overruled`);
    const later = [await event(host)];
    for (const user of gang) await complainOf(user, later);
    expect(await hidden(later)).toBe(1);
  });

  test('only moderators can hide an event with 20 established guests', async () => {
    const host = await grown('popular');
    const [busy, staged] = [await event(host), await event(host)];
    // Creates 40 accounts and gives the first 20 to the staged event and the other 20 to the busy
    // one. The next statement dates back only the guests of the busy event, so the two events
    // differ just in the age of their guests' accounts.
    await backend.sql(
      `with guests as (
         insert into auth.users (id, email) select gen_random_uuid(), 'guest' || n || '@example.com' from generate_series(1, 40) n
         returning id)
       insert into event_rsvps (event_id, user_id, status)
       select case when row_number() over () > 20 then $1::uuid else $2 end, id, 'going' from guests`,
      [busy, staged],
    );
    await backend.sql(
      `update profiles set created_at = now() - interval '4 days'
       where id in (select user_id from event_rsvps where event_id = $1)`,
      [busy],
    );
    for (const user of await crowd('critics', 5)) await complainOf(user, [busy, staged]);
    // The same five critics report both events. Twenty guests with grown accounts protect the
    // first, while twenty brand-new ones don't protect the second.
    expect([await hidden([busy]), await hidden([staged])]).toEqual([0, 1]);
    // The author still sees the event, marked as hidden.
    const own = await host.client.from('events').select('auto_hidden').eq('id', staged).single();
    expect([own.data, await shown('events', [staged])]).toEqual([{ auto_hidden: true }, [false]]);
  });
});

describe('the moderation queue', () => {
  const queue = async () =>
    (await admin.client.rpc('get_moderation_queue').throwOnError()).data as Record<string, unknown>[];

  test('lists safety reports, hidden content, users and other reports, in this order', async () => {
    // The test compares the whole queue, so reports, snapshots and hidden content from earlier
    // tests have to go first.
    await backend.sql(
      'delete from reports; delete from reel_reports; delete from app.reported_content_snapshots',
    );
    await backend.sql('update events set auto_hidden = false; update reels set auto_hidden = false');
    const [thief, bea, cee] = await Promise.all(['thief', 'bea', 'cee'].map((name) => backend.person(name)));
    const soonEvent = await event(thief, { title: 'Soon', auto_hidden: true, event_date: '2098-01-01' });
    const later = await event(thief, { title: 'Later', auto_hidden: true });
    const sold = await event(thief, { title: 'Sold twice' });
    const dark = await event(thief, { title: 'Dark gate', auto_hidden: true, event_date: '2098-01-01' });
    await complain(bea, 'event', dark, 'Safety concern');
    const echo = await backend.insert('echoes', { user_id: thief.id, body: 'Rude' });
    await Promise.all([ada, bea, cee].map((user) => complain(user, 'event', sold, 'Spam or fake event')));
    await complain(ada, 'echo', echo, 'Hate speech');
    await complain(ada, 'user', thief.id, 'Safety concern', 'He followed me home.');
    await complain(cee, 'user', thief.id, 'Safety concern', 'Owes me\nR 20');
    await complain(bea, 'user', thief.id, 'Other', 'Bad taste');
    const bully = await backend.person('bully');
    await complain(bea, 'user', bully.id, 'Hate speech');
    await complain(bea, 'event', later, 'Other');
    // Deleting or editing reported content doesn't close the report.
    await thief.client.from('events').update({ status: 'deleted', deleted_at: new Date() }).eq('id', sold);
    await thief.client.from('events').update({ description: 'All is well' }).eq('id', later);
    // Safety reports lead: the user with two, then the event with one. Hidden events follow by
    // date, 2098 before 2099, even without a report. Then comes the reported user with a single
    // report, ahead of the event with three, because users rank above other content. The last two
    // are ordered by their number of reports.
    expect(
      (await queue()).map((row) => [row.content_type, row.content_id, row.label, row.reports, row.reasons]),
    ).toEqual([
      ['user', thief.id, '@thief', 3, 'Safety concern (2) · Other (1)'],
      ['event', dark, 'Dark gate', 1, 'Safety concern (1)'],
      ['event', soonEvent, 'Soon', 0, null],
      ['event', later, 'Later (changed since)', 1, 'Other (1)'],
      ['user', bully.id, '@bully', 1, 'Hate speech (1)'],
      ['event', sold, 'Sold twice (deleted since)', 3, 'Spam or fake event (3)'],
      ['echo', echo, 'Rude', 1, 'Hate speech (1)'],
    ]);
    // The latest report comes first, one on each line. The line break inside 'Owes me\nR 20'
    // becomes a space, so a single report can't look like two.
    expect((await queue())[0].details).toBe('Bad taste\nOwes me R 20\nHe followed me home.');
  });

  test('rejects decisions about closed or unknown cases', async () => {
    const [second, vandal] = await Promise.all(['second', 'vandal'].map((name) => backend.person(name)));
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [second.id]);
    await complain(ada, 'user', vandal.id);
    // Two moderators decide at the same time. Exactly one may succeed, and the other must learn
    // that the case is closed and not decide a second time.
    const responses = await Promise.all([
      ask('user', vandal.id, 'remove'),
      ask('user', vandal.id, 'remove', second),
    ]);
    expect(responses.filter(({ error }) => !error)).toHaveLength(1);
    const unknown = crypto.randomUUID();
    for (const [kind, id] of [
      ['user', vandal.id],
      ['user', ada.id],
      ['event', unknown],
      ['secret', unknown],
    ]) {
      // A closed case, a user without an open report, an unknown id and an unknown kind all get
      // the same refusal. 22023 is the Postgres code for an invalid parameter value.
      const { error } = await ask(kind, id, 'restore', second);
      expect([kind, error?.code, error?.message]).toEqual([
        kind,
        '22023',
        expect.stringMatching(/does not wait/),
      ]);
    }
    // The late attempt to restore had no effect: the first decision still holds.
    expect(await shown('profiles', [vandal.id])).toEqual([false]);
    for (const [name, args] of [
      ['get_moderation_queue', {}],
      ['moderate_content', { p_type: 'user', p_id: ada.id, p_action: 'remove' }],
      ['reported_content', { p_type: 'echo', p_id: unknown }],
    ] as const)
      for (const client of [ada.client, backend.guest()])
        expect([name, (await client.rpc(name, args)).error?.code]).toEqual([name, '42501']);
  });

  test('hides reports about a moderator from them, unless no other can decide', async () => {
    const judge = await backend.person('judge');
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [judge.id]);
    await complain(ada, 'user', judge.id, 'Safety concern', 'This moderator waits outside my house.');
    const message = await backend.insert('messages', {
      sender_id: judge.id,
      recipient_id: ada.id,
      body: 'Open up',
    });
    await complain(ada, 'message', message, 'Safety concern', 'He stands at my gate.');
    const clip = await reel(judge);
    await ada.client.from('reel_reports').insert({ reel_id: clip, reason: 'inappropriate' }).throwOnError();
    const own = [judge.id, message, clip];
    const reads = (client: Person['client'], p_type: string, p_id: string) =>
      client.rpc('reported_content', { p_type, p_id }).throwOnError();
    // Four numbers: the cases in the queue that concern the judge, the readable records of the
    // message, and the visible rows in the two tables of reports.
    const waits = async ({ client }: Person) => [
      (await client.rpc('get_moderation_queue')).data.filter((row: any) => own.includes(row.content_id))
        .length,
      (await reads(client, 'message', message)).data.length,
      // Moderators can't see the reporters either, whatever the report is about.
      (await client.from('reports').select('id')).data!.length,
      (await client.from('reel_reports').select('id')).data!.length,
    ];
    // The judge sees none of the three cases about their account, message and reel, and can't read
    // the reported message by its id either. The other admin gets all three.
    expect([await waits(judge), await waits(admin)]).toEqual([
      [0, 0, 0, 0],
      [3, 1, 0, 0],
    ]);
    // Deciding on one's own case fails like a decision on a case that isn't waiting, so the
    // refusal doesn't reveal that a report exists.
    expect((await ask('user', judge.id, 'restore', judge)).error?.code).toBe('22023');
    // Takes the role from every other admin, including moderators made by earlier tests. The judge
    // is now the only one left, and the cases have to become visible, or nobody could decide them.
    await backend.sql(`update profiles set role = 'user' where role = 'admin' and id <> $1`, [judge.id]);
    expect(await waits(judge)).toEqual([3, 1, 0, 0]);
    // The shared admin needs the role back, both for the decision below and for the tests that
    // follow.
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
    await decide('user', judge.id, 'remove');
  });

  test('lists a safety report above hundreds of pending events', async () => {
    const flooder = await backend.person('flooder');
    await complain(ada, 'user', flooder.id, 'Safety concern');
    // Four hundred hidden events, each of them a case that is waiting. If the queue cut its list
    // before ranking it, they could crowd out the one safety report.
    await backend.sql(
      `insert into events (author_id, title, event_date, auto_hidden) select $1, 'Launch', '2099-01-01', true from generate_series(1, 400)`,
      [ada.id],
    );
    const order = (await queue()).map(({ label }) => label);
    // Checked on its own first: indexOf returns -1 for a label that isn't in the list, and -1
    // would pass the comparison on the next line.
    expect(order).toContain('@flooder');
    expect(order.indexOf('@flooder')).toBeLessThan(order.indexOf('Launch'));
    await backend.sql(`delete from events where title = 'Launch'`);
    // Mass reports by one user don't push other reports out of the queue.
    await backend.sql(
      `with crowd as (
         insert into auth.users (id, email) select gen_random_uuid(), 'crowd' || n || '@example.com' from generate_series(1, 310) n
         returning id)
       insert into reports (reporter_id, target_id, target_type, reason) select $1, id, 'user', 'Spam' from crowd`,
      [flooder.id],
    );
    expect((await queue()).map((row) => row.content_id)).toContain(flooder.id);
    // A report about a user with thirty threatening posts stays visible too.
    await backend.sql(
      `insert into echoes (user_id, body) select $1, 'I find you' from generate_series(1, 30)`,
      [flooder.id],
    );
    // Each of the thirty echoes becomes a case about the same author. Together they must not
    // displace the report about the account itself.
    await backend.sql(
      `insert into reports (reporter_id, target_id, target_type, reason) select $1, id, 'echo', 'Threat' from echoes where user_id = $2`,
      [ada.id, flooder.id],
    );
    expect((await queue()).map((row) => row.content_id)).toContain(flooder.id);
    // Removes the mass accounts and reports, which would otherwise fill the queue for the
    // following tests.
    await backend.sql(`delete from auth.users where email like 'crowd%'`);
    await backend.sql(`delete from reports where reporter_id = $1 or reason = 'Threat'`, [flooder.id]);
    await decide('user', flooder.id, 'remove');
  });

  test('rejects a decision if a newer report arrived in the meantime', async () => {
    const [coach, girl, second] = await Promise.all(
      ['coach', 'girl', 'at_lunch'].map((name) => backend.person(name)),
    );
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [second.id]);
    const found = async () => (await queue()).find((row) => row.content_id === coach.id)!;
    // Decides with the time of the latest report that the moderator had on the screen. Resolves to
    // the details of the error, or to undefined if the decision was accepted.
    const restore = async (p_seen: unknown, by = second) => {
      const decision = { p_type: 'user', p_id: coach.id, p_action: 'restore', p_seen };
      return (await by.client.rpc('moderate_content', decision)).error?.details;
    };
    await complain(ada, 'user', coach.id, 'Other', 'Owes me R 20');
    const before = (await found()).last_reported;
    expect(await restore(before, admin)).toBeUndefined();
    await complain(girl, 'user', coach.id, 'Safety concern', 'He waits outside my school.');
    // The first admin has closed the case, and a new report has opened it again. The second
    // moderator still holds the time from before, so their decision would dismiss a report that
    // they haven't read.
    expect(await restore(before)).toBe('complained since');
    const now = await found();
    expect(now.details).toBe('He waits outside my school.');
    // With the time of the new report, the same decision goes through. The details then show only
    // the new report and not the one that was settled.
    expect(await restore(now.last_reported)).toBeUndefined();
  });

  test('names the author of a threat who has blocked the reporter', async () => {
    const rude = await backend.person('rude_blocker');
    const message = await backend.insert('messages', {
      sender_id: rude.id,
      recipient_id: ada.id,
      body: 'You will regret this',
    });
    // The block exists before the report is made. If the author's name were looked up with the
    // reporter's view of profiles, it could come back empty.
    await rude.client.from('user_blocks').insert({ blocker_id: rude.id, blocked_id: ada.id }).throwOnError();
    const report = (by: Person, target_type: string, target_id: string) =>
      by.client
        .from('reports')
        .insert({ reporter_id: by.id, target_id, target_type, reason: 'Safety concern' })
        .throwOnError();
    await report(ada, 'message', message);
    const reported = await admin.client.rpc('reported_content', { p_type: 'message', p_id: message });
    expect(reported.data).toMatchObject([{ author_id: rude.id, author_name: 'rude_blocker' }]);
    await report(admin, 'user', rude.id);
    await decide('user', rude.id, 'remove');
  });

  test('accepts a new report from the same user after a decision', async () => {
    const rude = await backend.person('rude_again');
    // One person can have one report for each target, so a plain second insert would hit that key.
    // With ignoreDuplicates, the client asks for a conflict to be skipped, and it is up to the
    // database to record the repeated report all the same.
    const report = (reason: string, details: string) =>
      ada.client
        .from('reports')
        .upsert(
          { reporter_id: ada.id, target_id: rude.id, target_type: 'user', reason, details },
          { onConflict: 'reporter_id,target_id,target_type', ignoreDuplicates: true },
        )
        .throwOnError();
    await report('Other', 'Rude');
    await decide('user', rude.id, 'restore');
    await rude.client.from('profiles').update({ bio: 'I know where Ada lives' }).eq('id', rude.id);
    await report('Safety concern', 'He followed me home.');
    await rude.client.from('profiles').update({ bio: 'And where she works' }).eq('id', rude.id);
    await report('Safety concern', 'He followed me home.');
    await rude.client.from('profiles').update({ bio: 'Nice guy' }).eq('id', rude.id);
    await report('Other', 'He is at my door.');
    // Three reports since the decision still count as one. The more serious reason stays although
    // the latest is 'Other', the newest details come first, and the sentence that was sent twice
    // appears once.
    expect((await queue()).find((row) => row.content_id === rude.id)).toMatchObject({
      reasons: 'Safety concern (1)',
      details: 'Other: He is at my door. · He followed me home.',
    });
    const { data } = await admin.client.rpc('reported_content', { p_type: 'user', p_id: rude.id });
    // The bio now reads 'Nice guy', so both texts must come from copies made at the time of each
    // report. The s flag lets the dot match the line breaks between them.
    expect(data[0].words).toMatch(/I know where Ada lives.*And where she works/s);
    // After a dismissed report, the same reporter's next one doesn't hide content by itself.
    expect(await backend.sql('select counts from reports where target_id = $1', [rude.id])).toEqual([
      { counts: false },
    ]);

    const reel_id = await reel(rude, { caption: 'Nice' });
    // Unlike the reports above, this upsert overwrites: a second flag by the same person changes
    // the existing row and doesn't add one.
    const flag = (flagged: string) =>
      ada.client
        .from('reel_reports')
        .upsert({ reel_id, reporter_id: ada.id, reason: flagged }, { onConflict: 'reel_id,reporter_id' })
        .throwOnError();
    await flag('spam');
    await decide('reel', reel_id, 'restore');
    await rude.client.from('reels').update({ caption: 'Ada lives here' }).eq('id', reel_id);
    await flag('inappropriate');
    expect((await queue()).find((row) => row.content_id === reel_id)).toMatchObject({
      label: 'Ada lives here',
      reasons: 'inappropriate (1)',
    });
    await rude.client.from('reels').update({ caption: 'At number 7' }).eq('id', reel_id);
    await flag('inappropriate');
    await rude.client.from('reels').update({ caption: 'Nice' }).eq('id', reel_id);
    const reportedContent = await admin.client.rpc('reported_content', { p_type: 'reel', p_id: reel_id });
    // The caption was already harmless again when the moderator looked. The text from the moment
    // of the last flag must still be there.
    expect(reportedContent.data[0].words).toContain('At number 7');
  });

  test.each<[string, unknown]>([
    ['title', 'Pay now, party later'],
    ['contact_phone', '082 555 0100'],
    ['schedule', [{ time: '20:00', title: 'Pay 082 555 0100 first' }]],
  ])('keeps an approved event visible until its %s changes', async (column, words) => {
    // Reports alone hide at most ten items a day, so reset that limit.
    await backend.sql(`delete from app.quotas where user_key = 'everybody'`);
    const host = await grown(`again_host_${column}`);
    const tiers = (capacity: number) => [{ id: 'vip', name: 'VIP', price: 100, capacity }];
    const id = await event(host, { rsvp_tiers: JSON.stringify(tiers(10)) });
    const critics = await Promise.all(
      [0, 1, 2, 3, 4, 5].map((at) => backend.person(`again_${at}_${column}`)),
    );
    // The pattern covers the critics, whose usernames start with 'again'. Their reports would now
    // count towards hiding.
    await backend.sql(
      `update profiles set created_at = now() - interval '4 days' where username like 'again%'`,
    );
    await complain(critics[0], 'event', id);
    await decide('event', id, 'restore');
    // Changing the capacity or marking a tier as sold out doesn't require a new review.
    await host.client
      .from('events')
      .update({ rsvp_tiers: tiers(20).map((tier) => ({ ...tier, sold_out: true })) })
      .eq('id', id)
      .throwOnError();
    // Leaves out the critic whose report was dismissed. The other five would be enough to hide the
    // event if no moderator had approved it.
    for (const critic of critics.slice(1)) await complain(critic, 'event', id);
    expect(await shown('events', [id])).toEqual([true]);
    // The host isn't notified of a report, only of its result.
    const told = () =>
      backend.sql('select title, body from notifications where recipient_id = $1', [host.id]);
    expect(await told()).toEqual([]);
    expect((await queue()).find((row) => row.content_id === id)).toMatchObject({ reports: 5 });
    // Changed content that no moderator has reviewed can be hidden by reports again.
    await host.client
      .from('events')
      .update({ [column]: words })
      .eq('id', id)
      .throwOnError();
    for (const name of ['last', 'later']) await complain(await grown(`again_${name}_${column}`), 'event', id);
    expect(await shown('events', [id])).toEqual([false]);
    // When the title is the changed column, the notification shows the new title. In the other
    // cases, it is still the default one.
    const title = column === 'title' ? words : 'Jazz';
    const held = `"${title}" is hidden from others for now: our team is looking at it. Guests keep their tickets.`;
    expect(await told()).toEqual([{ title: 'Your Yolv is being checked', body: held }]);
    await decide('event', id, 'restore');
    const back = `Our team has looked at "${title}". Everybody can see it.`;
    // The result takes the place of the earlier notification, so the host is left with one message
    // and not with two that contradict each other.
    expect(await told()).toEqual([{ title: 'Your Yolv has been checked', body: back }]);
  });

  test('keeps reported texts and files, even if their author replaces them', async () => {
    const [sly, pal, honest] = await Promise.all(
      ['sly', 'pal', 'honest'].map((name) => backend.person(name)),
    );
    const event_id = await event(ada);
    const business_id = await backend.insert('business_profiles', { user_id: sly.id, business_name: 'Sly' });
    const echo = { id: crypto.randomUUID(), event_id, user_id: sly.id };
    const mission = {
      id: crypto.randomUUID(),
      business_id,
      name: 'Wors',
      headline: 'Free wors',
      status: 'active',
    };
    await sly.client
      .from('echoes')
      .insert({ ...echo, body: 'What a night' })
      .throwOnError();
    await sly.client.from('ad_campaigns').insert(mission).throwOnError();
    await complain(pal, 'echo', echo.id);
    await complain(pal, 'mission', mission.id);

    await sly.client.from('echoes').delete().eq('id', echo.id).throwOnError();
    // The author deletes the reported echo and tries to reuse its id for other words. The id is
    // refused, so the report can't end up attached to a text that the reporter never saw.
    const secondEcho = await sly.client.from('echoes').insert({ ...echo, body: 'Vile words' });
    expect(secondEcho.error?.message).toMatch(/invalid input/);
    await sly.client
      .from('ad_campaigns')
      .update({ headline: 'Vile words' })
      .eq('id', mission.id)
      .throwOnError();
    await complain(honest, 'mission', mission.id);
    const reported = await admin.client.rpc('reported_content', { p_type: 'mission', p_id: mission.id });
    // The second report was made after the headline changed. The words keep the first version and
    // add the second, in this order.
    expect(reported.data[0].words).toMatch(/^Free wors.*Vile words/s);

    const files = sly.client.storage.from('event-media');
    const picture = new Blob([Uint8Array.from([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' });
    const shots = ['photo', 'cover', 'clip', 'other'].map((name) => `${sly.folder}/${name}.jpg`);
    // Resolves to whether the upload worked. The upsert option asks storage to overwrite an
    // existing file, which is how an author could swap a reported picture.
    const store = async (path: string) =>
      (await files.upload(path, picture, { upsert: true })).error === null;
    for (const path of shots) expect(await store(path)).toBe(true);
    await complain(
      pal,
      'photo',
      await backend.insert('event_gallery', { event_id, user_id: sly.id, url: sly.file('photo.jpg') }),
    );
    await complain(pal, 'event', await event(sly, { cover_url: sly.file('cover.jpg') }));
    const reel_id = await reel(sly, { media_url: sly.file('clip.jpg') });
    await pal.client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();
    // All four uploads worked before the reports. Now the three files that are in reported content
    // can't be overwritten, and only the one that nobody reported can.
    expect(await Promise.all(shots.map(store))).toEqual([false, false, false, true]);
    // remove() returns the files that were really deleted. The three reported ones aren't among
    // them.
    expect((await files.remove(shots)).data?.map(({ name }) => name)).toEqual([shots[3]]);
  });

  test('keeps reported content until the decision, then deletes the copy', async () => {
    const [sly, pal] = await Promise.all(['changer', 'witness'].map((name) => backend.person(name)));
    const fileNames = { 'event-media': ['event', 'profile'], avatars: ['avatar'], reels: ['reel'] };
    for (const [bucket_id, names] of Object.entries(fileNames))
      for (const name of names)
        await backend.insert('storage.objects', {
          bucket_id,
          name: `${sly.folder}/${name}.jpg`,
          owner_id: sly.id,
          created_at: '2020-01-01',
        });
    // sly.file() gives an address in the event-media bucket, so the name of the bucket is swapped
    // to get the same kind of address for avatars and reels.
    const file = (bucket: string, name: string) => sly.file(`${name}.jpg`).replace('event-media', bucket);
    const [poster, snap] = [file('event-media', 'event'), file('event-media', 'profile')];
    const [face, clip] = [file('avatars', 'avatar'), file('reels', 'reel')];

    // The poster is used twice, as the cover and in the media list. The moderator should still see
    // it once.
    const party = await event(sly, {
      description: 'Vile',
      cover_url: poster,
      media: JSON.stringify([{ url: poster }]),
    });
    const reel_id = await reel(sly, { caption: 'Vile', media_url: clip });
    const own = sly.client.from('profiles');
    await own
      .update({ bio: 'Vile', avatar_url: face, profile_gallery: [snap] })
      .eq('id', sly.id)
      .throwOnError();
    await complain(pal, 'event', party);
    await complain(pal, 'user', sly.id);
    await pal.client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();

    const events = sly.client.from('events');
    await events.update({ description: 'Kind', cover_url: null, media: [] }).eq('id', party).throwOnError();
    await own.update({ bio: 'Kind', avatar_url: null, profile_gallery: [] }).eq('id', sly.id).throwOnError();
    await sly.client.from('reels').update({ is_deleted: true }).eq('id', reel_id).throwOnError();
    // Authors can't delete the reported rows, which would delete the reports too.
    await events.delete().eq('id', party);
    await sly.client.from('reels').delete().eq('id', reel_id);

    // Collects the names from both lists of files that are due for deletion, limited to this
    // user's folder. An empty result means that all of the evidence is still being kept.
    const going = async () => {
      const service = await backend.service();
      const lists = await Promise.all(
        ['dropped_files', 'unshown_files'].map((list) => service.rpc(list, { p_limit: 99 }).throwOnError()),
      );
      const names = lists.flatMap(({ data }) => data as { name: string }[]).map(({ name }) => name);
      return names.filter((name) => name.startsWith(sly.folder)).map((name) => name.split('/')[1]);
    };
    const cases = [
      ['event', party, ['event-media/event']],
      ['user', sly.id, ['avatars/avatar', 'event-media/profile']],
      ['reel', reel_id, ['reels/reel']],
    ] as const;
    for (const [p_type, p_id, shots] of cases) {
      const read = () => admin.client.rpc('reported_content', { p_type, p_id }).throwOnError();
      // The author no longer uses any of these files, so only the open reports keep them. In later
      // rounds, this also shows that closing one case didn't release the files of the others.
      expect(await going()).toEqual([]);
      const [{ words, pictures }] = (await read()).data;
      // The short form in the list is turned into a full path: 'event-media/event' becomes
      // 'event-media/', the user's folder and '/event.jpg'. The lists above are in alphabetical
      // order because the pictures are sorted here.
      expect([words, pictures.sort()]).toEqual([
        expect.stringContaining('Vile'),
        shots.map((shot) => `${shot.replace('/', `/${sly.folder}/`)}.jpg`),
      ]);
      await decide(p_type, p_id, 'restore');
      // The copy has done its work once the case is decided: the texts are gone, and the files
      // become due for deletion even though the decision was in favour of the author.
      expect((await read()).data).toEqual([]);
      expect((await going()).sort()).toEqual(shots.map((shot) => `${shot.split('/')[1]}.jpg`));
      // Deletes the rows as if the files had been cleaned up. Otherwise they would still be listed
      // in the next round, which starts by expecting no files at all.
      await backend.sql('delete from storage.objects where owner_id = $1 and name like any ($2)', [
        sly.id,
        shots.map((shot) => `%/${shot.split('/')[1]}.jpg`),
      ]);
    }
  });
});

test('can suspend a user with a hundred fake events', async () => {
  const impersonator = await backend.person('faker');
  // A hundred events are far more than reports alone may hide in a day. The suspension must not
  // stop at that limit or fail because of the number.
  await backend.sql(
    `insert into events (author_id, title, event_date)
     select $1, 'Free drinks ' || n, '2099-01-01' from generate_series(1, 100) n`,
    [impersonator.id],
  );
  await complain(ada, 'user', impersonator.id);
  await decide('user', impersonator.id, 'remove');
  // Looks for events that the suspension missed. None of the hundred may be left without
  // auto_hidden.
  expect(
    await backend.sql('select from events where author_id = $1 and not auto_hidden', [impersonator.id]),
  ).toEqual([]);
});
