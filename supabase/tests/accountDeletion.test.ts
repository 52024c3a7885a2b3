/*
 * Exercises what happens to events, clubs, leagues, messages and notifications when their owner's
 * account is deleted. The tests build the data with direct inserts or with a user's own client,
 * run the deletion, then compare what remains in the tables with what other users can still see.
 * They share one backend, so each test creates people under names of its own. Part of the work is
 * deferred to jobs, which some tests run until nothing is left before they check the outcome or
 * finish.
 */
import type { Person } from '../../server/testing';
import { addEvent } from './helpers';
import { ada, backend, ben, follow, setUpPeople, updateProfile } from './peopleSetup';

setUpPeople();

// Walks through the reversible phase: request, repeated request, refused workarounds, keeping the
// account, and only then the final erasure.
test('requesting deletion cancels upcoming events, and keeping the account restores them', async () => {
  const [host, guest] = [await backend.person('parting_host'), await backend.person('parting_guest')];
  // Postgres itself resolves the word "tomorrow" to a date, so that event stays upcoming whenever
  // the test runs.
  const dated = (title: string, day: string) =>
    backend.insert('events', { author_id: host.id, title, event_date: day, venue_name: 'Hall' });
  // The order matters below: ids[0] is the upcoming event and ids[1] the past one.
  const ids = [await dated('Tomorrow', 'tomorrow'), await dated('Last year', '2025-01-01')];
  // The guest goes to both events, so a mistaken notification about the past one would show up in
  // the list.
  for (const event_id of ids)
    await backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  const received = async () =>
    await backend.sql(
      'select type, event_id from notifications where recipient_id = $1 order by created_at',
      [guest.id],
    );
  // Reads through the guest's client, so the number is what another user may see: 1 for a visible
  // profile, 0 for a hidden one.
  const countVisibleProfiles = async () =>
    (await guest.client.from('profiles').select('id').eq('id', host.id)).data?.length;
  // Sorted by date in descending order, so the upcoming event comes first in each expected list.
  const states = async () =>
    (
      await backend.sql('select status from events where author_id = $1 order by event_date desc', [host.id])
    ).map(({ status }) => status);

  // Clients can't change the deletion columns directly.
  await updateProfile(host, { deleted_at: new Date(), deletion_requested_at: new Date() });
  // The direct update above left no mark: the profile is still visible and both events are still
  // published.
  expect({ seen: await countVisibleProfiles(), states: await states() }).toEqual({
    seen: 1,
    states: ['published', 'published'],
  });
  const call = async (name: string) => (await host.client.rpc(name, { p_user_id: host.id })).data;
  // A repeated request succeeds too. The check of the guest's notifications below shows that it
  // doesn't announce the cancellation twice.
  expect([await call('request_deletion'), await call('request_deletion')]).toEqual([true, true]);
  // A user with a pending deletion can't send messages: the recipient could neither find nor block them.
  const rude = { sender_id: host.id, recipient_id: guest.id, body: 'I know where you live' };
  expect((await host.client.from('messages').insert(rude)).error?.message).toMatch(/is being deleted/);
  await updateProfile(host, { deleted_at: null, deletion_requested_at: null });
  // Clearing the columns from the client doesn't end the deletion either. Only the upcoming event
  // was cancelled; the past one keeps its state.
  expect({ seen: await countVisibleProfiles(), states: await states() }).toEqual({
    seen: 0,
    states: ['cancelled', 'published'],
  });
  expect(await received()).toEqual([{ type: 'event_cancelled', event_id: ids[0] }]);
  // The host can't bring the event back on its own while the deletion is pending. That takes
  // keep_account, which restores the profile with it.
  const republished = await host.client.from('events').update({ status: 'published' }).eq('id', ids[0]);
  expect(republished.error?.message).toMatch(/is being deleted/);
  expect(await states()).toEqual(['cancelled', 'published']);
  // The daily run may use an outdated list. Requesting deletion again restarts the seven days.
  const daily = { p_user_id: host.id, p_if_due: true };
  // Makes the same call as the daily run, with the service's rights and the condition that the
  // account must be due.
  const erased = async () => (await (await backend.service()).rpc('erase_account', daily)).data;
  // The request is only moments old, so the account isn't due yet.
  expect(await erased()).toBe(false);
  expect(await call('keep_account')).toBe(true);
  // Now no request is pending at all. A run that still has this user on its list must leave the
  // account alone.
  expect(await erased()).toBe(false);
  expect({ seen: await countVisibleProfiles(), states: await states() }).toEqual({
    seen: 1,
    states: ['published', 'published'],
  });
  // The good news replaces the cancellation instead of joining it, so the guest doesn't read two
  // contradictory notices.
  expect(await received()).toEqual([{ type: 'event_back', event_id: ids[0] }]);
  const cancellation = { p_event_id: ids[0], p_caller_id: host.id };
  await host.client.rpc('cancel_event', cancellation).throwOnError();
  // An ordinary cancellation replaces the earlier notice in the same way.
  expect(await received()).toEqual([{ type: 'event_cancelled', event_id: ids[0] }]);

  // Adds a notification that concerns only the host as a person. Erasure must remove it, while the
  // notice about the cancelled event has to stay because the guest still needs it.
  await host.client.rpc('follow_user', { p_follower_id: host.id, p_following_id: guest.id });
  await host.client.rpc('send_notification', { p_type: 'follow', p_subject_id: guest.id });
  expect((await received()).at(-1).type).toBe('follow');
  // Leaves out p_if_due, so the erasure doesn't wait for a request or for the seven days.
  await (await backend.service()).rpc('erase_account', { p_user_id: host.id });
  const remaining = (await received()).map(({ type }) => type);
  expect(remaining).toContain('event_cancelled');
  expect(remaining).not.toContain('follow');
});

// Plants references to one user in many places, erases the account and then searches the tables
// for the user's id and for a name that others had typed in.
test('an erased account leaves no trace in any table', async () => {
  const erasedUser = await backend.person('gone');
  const event = await addEvent(backend, erasedUser);
  await Promise.all([follow(erasedUser, ada), follow(ben, erasedUser)]);
  await erasedUser.client.rpc('create_crew', { p_name: 'Last crew' });
  await erasedUser.client.from('live_checkins').insert({ event_id: event, user_id: erasedUser.id });
  await erasedUser.client.from('analytics_events').insert({ event: 'open', user_id: erasedUser.id });
  // Player cards that others created for the erased user must not be claimable by someone else.
  const party = await addEvent(backend, ada);
  // The name "Left Behind" serves as a marker. Copies of a name carry no id, so the search below
  // has to look for both.
  const about = {
    full_name: 'Left Behind',
    date_of_birth: '1999-09-09',
    created_by: ada.id,
    user_id: erasedUser.id,
  };
  const player_id = await backend.insert('players', about);
  // Covers an event of the erased user and one of somebody else. The second outlives the account,
  // so its rows have to be cleaned rather than dropped along with the event.
  for (const event_id of [party, event])
    await backend.insert('sport_athletes', { event_id, player_id, user_id: erasedUser.id, name: 'Number 9' });
  await backend.insert('event_guests', {
    event_id: party,
    player_id,
    user_id: erasedUser.id,
    guest_name: 'Left Behind',
  });
  // The squad is stored as JSON, where no foreign key can clean up. Ben's entry shows that only
  // the erased member is taken out.
  const squad = [{ id: erasedUser.id, name: 'Left Behind' }, { id: ben.id }];
  const team = await backend.insert('sport_teams', {
    ...{ event_id: party, name: 'Sundowners', players: JSON.stringify(squad) },
  });
  const award = { event_id: party, recipient_user_id: erasedUser.id, recipient_name: 'Left Behind' };
  await backend.insert('event_awards', { ...award, is_published: true });
  await ben.client
    .from('reports')
    .insert({ reporter_id: ben.id, target_id: erasedUser.id, target_type: 'user', reason: 'Spam' });
  const gift = {
    sender_id: ada.id,
    host_id: erasedUser.id,
    event_id: event,
    gift_id: event,
    coins: 1,
    diamonds: 1,
  };
  await backend.insert('app.gifts', { id: crypto.randomUUID(), ...gift });
  await updateProfile(erasedUser, { is_discoverable: false });
  await ben.client.rpc('shown_profile', { p_username: 'gone' });
  // The account can be erased, because the period for reviewing its reports has passed.
  await backend.sql(`update profiles set deletion_requested_at = now() - interval '8 days' where id = $1`, [
    erasedUser.id,
  ]);
  const erased = await (await backend.service()).rpc('erase_account', { p_user_id: erasedUser.id });
  expect(erased.error).toBeNull();
  await backend.sql('delete from app.broadcast_queue'); // emptied every second in production
  const tables = await backend.sql(
    `select format('%I.%I', schemaname, tablename) as name from pg_tables where schemaname in ('public', 'app', 'auth')`,
  );
  // Guards the loop below, which would pass without checking anything if the list were empty.
  expect(tables.length).toBeGreaterThan(100);
  for (const { name } of tables) {
    // Casting the whole row to text searches all of its columns at once, including JSON and
    // arrays.
    const remaining = await backend.sql(`select t::text from ${name} t where t::text like any ($1)`, [
      [`%${erasedUser.id}%`, '%Left Behind%'],
    ]);
    // Includes the table's name on both sides, so that a failure shows where the trace was found.
    expect({ name, left: remaining }).toEqual({ name, left: [] });
  }
  // The search alone would also pass if the team had been deleted. The team must survive with its
  // other player.
  expect(await backend.sql('select players from sport_teams where id = $1', [team])).toEqual([
    { players: [{ id: ben.id }] },
  ]);
});

test('a deleted account is removed from follower counts', async () => {
  const [leaver, stays, ...followed] = await backend.people('leaver', 'stays', 'followed_a', 'followed_b');
  for (const user of followed) {
    await backend.insert('follows', { follower_id: leaver.id, following_id: user.id });
    await backend.insert('follows', { follower_id: stays.id, following_id: user.id });
    // Follows in the opposite direction. It adds to the leaver's count, not to the counts read
    // below, so these start at 2.
    await backend.insert('follows', { follower_id: user.id, following_id: leaver.id });
  }
  const counts = () =>
    backend.sql('select followers_count as n from profiles where id = any ($1)', [
      followed.map((user) => user.id),
    ]);
  expect(await counts()).toEqual([{ n: 2 }, { n: 2 }]);
  await backend.sql('select erase_account($1)', [leaver.id]);
  // Only the leaver's follow is gone from each count; the one from the user who stays remains.
  expect(await counts()).toEqual([{ n: 1 }, { n: 1 }]);
});

test("a founder's club passes to the longest public member, or is deleted", async () => {
  const names = ['club_founder', 'club_child', 'club_hidden', 'club_second', 'club_third'];
  const [founder, child, hidden, second, third] = await Promise.all(
    names.map((name) => backend.person(name)),
  );
  // Makes this member 15 years old. Together with the hidden member, it forms the group that must
  // not inherit a club.
  await backend.sql(`update profiles set birth_date = now() - interval '15 years' where id = $1`, [child.id]);
  await updateProfile(hidden, { is_discoverable: false });
  // Adds the members one after another, so their order in the array is the order in which they
  // joined.
  const createClub = async (name: string, members: Person[]) => {
    const club_id = await backend.insert('clubs', {
      ...{ owner_id: founder.id, name, contact_email: 'me@example.com' },
    });
    for (const { id } of members) await backend.insert('club_memberships', { club_id, user_id: id });
    return club_id;
  };
  // The child and the hidden member joined first, so the club passes to the second adult only if
  // both are skipped.
  const club = await createClub('Orlando Sundowners', [child, hidden, second, third]);
  // Nobody here may take over, so this club has to disappear.
  const young = await createClub('Under 16', [child, hidden]);
  const event_id = await addEvent(backend, third);
  await backend.insert('sport_teams', { event_id, club_id: club, name: 'Sundowners' });
  await backend.sql('select erase_account($1)', [founder.id]);
  // Asks for both clubs and gets one row, which proves that the other was deleted. The contact
  // address goes because it was the founder's, and the four members are those who joined after the
  // founder.
  expect(
    await backend.sql('select id, owner_id, contact_email, members_count from clubs where id = any ($1)', [
      [club, young],
    ]),
  ).toEqual([{ id: club, owner_id: second.id, contact_email: null, members_count: 4 }]);
  // The membership role has to follow the owner column. A single row also shows that no second
  // owner is left.
  expect(
    await backend.sql(`select user_id from club_memberships where club_id = $1 and role = 'owner'`, [club]),
  ).toEqual([{ user_id: second.id }]);
  // The team keeps its link to the club through the change of owner.
  expect(await backend.sql('select club_id from sport_teams where event_id = $1', [event_id])).toEqual([
    { club_id: club },
  ]);
  // Edits through the new owner's client, so the access rules are tested as well. A refused update
  // would return an empty list instead of the row.
  const edited = await second.client.from('clubs').update({ bio: 'On we go' }).eq('id', club).select('bio');
  expect(edited.data).toEqual([{ bio: 'On we go' }]);
});

test("the platform can list the account that keeps deleted hosts' large events", async () => {
  const host = await backend.person('large_host');
  const id = await addEvent(backend, host, { title: 'Festival' });
  // Sets the count directly, which makes the event large without creating 2000 guests.
  await backend.sql('update events set vibe_count = 2000 where id = $1', [id]);
  // Runs the detaching step by itself; the host's account isn't erased here.
  await backend.sql('select app.detach_large_events($1)', [host.id]);
  expect(
    await backend.sql(
      `select confirmation_token, recovery_token, email_change_token_new, email_change from auth.users where id = app.nil_uuid()`,
    ),
  ).toEqual([{ confirmation_token: '', recovery_token: '', email_change_token_new: '', email_change: '' }]);
  // Runs the deferred work to its end, so that none of it spills over into the next tests.
  while ((await backend.sql('select catch_up() as more'))[0].more);
});

test("a founder's league passes to the elected official, else the first voter", async () => {
  const [founder, keeper, head, hidden, voter] = await backend.people(
    'league_founder',
    'log_keeper',
    'head_organiser',
    'hidden_voter',
    'first_voter',
  );
  await updateProfile(hidden, { is_discoverable: false });
  const league = (name: string) => backend.insert('competitions', { name, organizer_id: founder.id });
  // One league has officials, one has only votes, and one has nobody besides the founder.
  const [elected, voted, empty] = [
    await league('Kasi League'),
    await league('Sunday Cup'),
    await league('Just me'),
  ];
  // The log keeper is added first, so the head organiser can win only through the role and not by
  // being earlier.
  for (const [role, { id: user_id }] of [
    ['log_keeper', keeper],
    ['head_organizer', head],
  ] as const)
    await backend.insert('tournament_officials', { competition_id: elected, role, user_id });
  // The votes arrive in the order founder, hidden user, voter. The founder is leaving and the
  // hidden user can't inherit, which makes the third the first eligible voter.
  for (const owner of [founder, hidden, voter]) {
    const voter_club_id = await backend.insert('clubs', { owner_id: owner.id, name: 'Rovers' });
    // All three vote for the hidden user, so the expected heir is picked for having voted, not for
    // having been voted for.
    const vote = { role: 'log_keeper', candidate_id: hidden.id, voter_club_id };
    await backend.insert('tournament_role_votes', { competition_id: voted, ...vote });
  }
  await backend.sql('select erase_account($1)', [founder.id]);
  const remaining = await backend.sql('select id, organizer_id from competitions where id = any ($1)', [
    [elected, voted, empty],
  ]);
  // A map ignores the order of the rows. The league without other people is missing from it,
  // because it was deleted.
  expect(new Map(remaining.map((user) => [user.id, user.organizer_id]))).toEqual(
    new Map([
      [elected, head.id],
      [voted, voter.id],
    ]),
  );
  // Shows that the new organiser can really use the league: adding a match day to it is accepted
  // from their own client.
  const night = { author_id: head.id, title: 'Matchday 7', competition_id: elected };
  expect((await head.client.from('events').insert(night)).error).toBeNull();
});

test("a co-host's updates and scores outlive their account", async () => {
  const [host, cohost] = await backend.people('main_host', 'gone_cohost');
  const event_id = await addEvent(backend, host);
  // The role has to exist before the posts below, which the co-host makes with their own client.
  await backend.insert('event_roles', { event_id, user_id: cohost.id, role: 'co_host' });
  const participant_id = await backend.insert('event_teams', { event_id, name: 'Coders' });
  const match_id = await backend.insert('sport_matches', { event_id });
  const postResponses = [
    await cohost.client
      .from('event_updates')
      .insert({ event_id, author_id: cohost.id, message: 'Use gate B', update_type: 'change' }),
    await cohost.client
      .from('event_judge_scores')
      .insert({ event_id, judge_id: cohost.id, participant_id, category: 'Idea', score: 9 }),
    await cohost.client
      .from('sport_live_commentary')
      .insert({ event_id, match_id, author_id: cohost.id, text: 'What a save' }),
  ];
  expect(postResponses.map(({ error }) => error)).toEqual([null, null, null]);
  await backend.sql('select erase_account($1)', [cohost.id]);
  // The update is now shown under the main host's name, since its author no longer exists.
  expect((await backend.guest().rpc('updates_at', { p_event_id: event_id })).data).toMatchObject([
    { message: 'Use gate B', profiles: { username: 'main_host' } },
  ]);
  // The score still counts after its judge has left: one judge gave 9, which makes 90 percent.
  expect((await backend.guest().rpc('team_scores', { p_event_id: event_id })).data).toMatchObject([
    { team_id: participant_id, judged: 1, percent: 90 },
  ]);
  expect(await backend.sql('select text from sport_live_commentary where match_id = $1', [match_id])).toEqual(
    [{ text: 'What a save' }],
  );
  // The score keeps a neutral label in place of the judge's name.
  expect(
    await backend.sql('select judge_name from event_judge_scores where event_id = $1', [event_id]),
  ).toEqual([{ judge_name: 'Judge' }]);
});

// Checks the order of locks. If the erasure held the event while waiting for the RSVP, and the
// other transaction did the reverse, Postgres would detect a deadlock and abort one of them.
test('a host can delete the account while a guest changes an RSVP', async () => {
  const [host, visitor] = await backend.people('leaving_host', 'slow_guest');
  const event = await addEvent(backend, host);
  await backend.insert('event_rsvps', { event_id: event, user_id: visitor.id, status: 'going' });
  // One transaction locks the RSVP first and the event only after the deletion has started.
  const rsvpTransaction = backend.sql(`select from event_rsvps where event_id = '${event}' for update;
    select pg_sleep(0.6);
    update event_rsvps set status = 'maybe' where event_id = '${event}'`);
  // Gives the other transaction time to take its lock. About 0.4 of its 0.6 seconds are then left
  // for the erasure to run into it.
  await backend.sql('select pg_sleep(0.2)');
  // Isn't awaited yet, because both have to be in progress at the same time.
  const erased = backend.sql('select erase_account($1) as done', [host.id]);
  // Fails the test if the RSVP change was the one to be aborted.
  await rsvpTransaction;
  expect(await erased).toEqual([{ done: true }]);
});

// The numbers are only written to the event's guest count; a handful of real people stand for the
// guests. The last case starts the erasure while notifications about a new date are still being
// written.
test.each([
  [100, 'at once'],
  [400, 'at once'],
  [400, 'while they are told of another day'],
])('%i guests get only the cancellation when the host erases the account %s', async (guests, when) => {
  // The suffix keeps the names distinct between the cases: 400 guests give "sudden_host_400_7" for
  // "at once" and "sudden_host_400_34" for the longer text.
  const [host, visitor] = await Promise.all(
    ['sudden_host', 'expectant_visitor'].map((name) => backend.person(`${name}_${guests}_${when.length}`)),
  );
  const event = await addEvent(backend, host);
  await backend.insert('event_rsvps', { event_id: event, user_id: visitor.id, status: 'going' });
  // Each of these is tied to the event in a different way, and none of them has an RSVP of the
  // kind the visitor has.
  const [dj, driver, rider, reminded, waitingGuest] = await Promise.all(
    ['dj', 'driver', 'rider', 'reminded', 'waiting'].map((name) =>
      backend.person(`${name}_${guests}_${when.length}`),
    ),
  );
  await backend.insert('follows', { follower_id: dj.id, following_id: host.id });
  await backend.insert('event_guests', { event_id: event, user_id: dj.id, role: 'dj', added_by: host.id });
  await backend.insert('event_reminders', {
    event_id: event,
    user_id: reminded.id,
    remind_at: '2099-01-01',
  });
  await backend.insert('event_waitlist', { event_id: event, user_id: waitingGuest.id });
  // One lift is driven by a guest and one by the host. The rider in the second is tied to the
  // event through the leaving host's own car.
  for (const [driver_id, rider_id] of [
    [driver.id, visitor.id],
    [host.id, rider.id],
  ]) {
    const lift = { event_id: event, driver_id, seats_available: 3, departure_area: 'CBD' };
    const carpool_id = await backend.insert('event_carpools', lift);
    const seat = { event_id: event, carpool_id, rider_id, status: 'accepted' };
    await backend.insert('event_carpool_requests', seat);
  }
  // Moves the event to another day, which gives the guests a reason to be notified before the
  // cancellation.
  await backend.sql('update events set vibe_count = $2, event_date = current_date + 3 where id = $1', [
    event,
    guests,
  ]);
  const catchUp = async () => {
    while ((await backend.sql('select catch_up() as more'))[0].more);
  };
  // One transaction, so that the notifications are still being sent when the host leaves.
  const notificationJob = when !== 'at once' && backend.sql('select catch_up(); select pg_sleep(0.6)');
  // Lets the job get going first, so that the erasure meets its open transaction.
  if (notificationJob) await backend.sql('select pg_sleep(0.2)');
  await backend.sql('select erase_account($1)', [host.id]);
  // In the cases without a job this awaits false, which does nothing.
  await notificationJob;
  await catchUp();
  const received = ({ id }: Person) =>
    backend
      .sql('select type from notifications where recipient_id = $1', [id])
      .then((rows) => rows.map(({ type }) => type));
  // Each person has exactly one notification: no duplicate for those tied to the event twice, and
  // no leftover about the changed date.
  expect(await Promise.all([visitor, dj, driver, rider, reminded, waitingGuest].map(received))).toEqual(
    Array(6).fill(['event_cancelled']),
  );
});

// Follows an erasure that is split in two: the event is hidden and stripped of personal details
// immediately, while notices and the removal of rows are left to a job that runs in steps.
test('erasing a popular host hides their events at once and notifies guests later', async () => {
  const [host, visitor, busy] = await backend.people('host_of_thousands', 'visitor_of_many', 'busy_visitor');
  const event = await addEvent(backend, host);
  const about = { event_id: event, user_id: visitor.id };
  await backend.insert('event_rsvps', { ...about, status: 'going' });
  await backend.insert('event_rsvps', { event_id: event, user_id: busy.id, status: 'going' });
  // Only the visitor checks in. The last assertion depends on this visit.
  await backend.insert('live_checkins', about);
  await backend.sql(
    `update events set vibe_count = 5000, description = 'My own garden', event_date = current_date + 3 where id = $1`,
    [event],
  );
  const received = async () =>
    (await backend.sql('select type from notifications where recipient_id = $1', [visitor.id])).map(
      ({ type }) => type,
    );
  // Runs one step and returns whether more work is left.
  const catchUp = async () => (await backend.sql('select catch_up() as more'))[0].more as boolean;
  // Keeps a second transaction open around the steps, so that the lock taken in it lasts until the
  // callback ends.
  await backend.transaction(async (sql) => {
    // Holds the background jobs back, so the state right after the erasure can be observed before
    // any of them changes it.
    await backend.whileJobsWait(async () => {
      expect(await backend.sql('select erase_account($1) as done', [host.id])).toEqual([{ done: true }]);
      expect((await visitor.client.from('events').select('id').eq('id', event)).data).toEqual([]);
      // Looks for the host's id and a word of the description in the row's text. No match may
      // remain, even if the row itself still exists.
      expect(
        await backend.sql(`select from events e where e.id = $1 and e::text ~ ('garden|' || $2)`, [
          event,
          host.id,
        ]),
      ).toEqual([]);
      expect(await received()).toEqual([]);
      // A locked RSVP is skipped until the next run.
      await sql('select from event_rsvps where user_id = $1 for update', [busy.id]);
    });
    // The server runs the same job every second, and concurrent calls do nothing.
    while (!(await received()).length) await catchUp();
    // Several steps may have run by now, yet the notice was written only once.
    expect(await received()).toEqual(['event_cancelled']);
    const remaining = () => backend.sql('select user_id from event_rsvps where event_id = $1', [event]);
    // Repeats until only the locked RSVP is left; a step that waited for the lock would hang here.
    while ((await remaining()).length > 1) await catchUp();
    // The job must keep reporting unfinished work while a skipped row remains, otherwise nobody
    // would come back for it.
    expect(await catchUp()).toBe(true);
    expect(await remaining()).toEqual([{ user_id: busy.id }]);
  });
  // The lock ended with the transaction, so the remaining steps can now finish and delete the
  // event.
  while (await catchUp());
  expect(await backend.sql('select from events where id = $1', [event])).toEqual([]);
  // The visitor's own history still counts the night, although the event is gone.
  const nights = await visitor.client.rpc('my_touchdowns');
  expect(nights.data).toHaveLength(1);
});

describe('messages of a deleted account', () => {
  // Sends as the given user. Throwing on an error stops a test whose setup failed, instead of
  // letting a later check pass on missing data.
  const write = (from: Person, to: Person, row: object) =>
    from.client
      .from('messages')
      .insert({ sender_id: from.id, recipient_id: to.id, ...row })
      .select('id')
      .single()
      .throwOnError();
  const conversations = async ({ client }: Person) =>
    (await client.rpc('get_conversations').throwOnError()).data as {
      body: string;
      partner_id: string;
      partner: Record<string, unknown>;
    }[];
  // What the recipient sees in place of the sender, both while the account is only hidden and
  // after it has been erased.
  const deletedPartner = {
    username: 'Deleted account',
    avatar_url: null,
    is_deleted: true,
    is_online: false,
  };

  test('stay with their recipients for 30 days, without the name, and can be reported', async () => {
    const [threat, target, stranger] = await backend.people('left_threat', 'left_target', 'left_stranger');
    // This message is made 31 days old, one day past the period for which messages are kept.
    const { data: old } = await write(threat, target, { body: 'Old' });
    await backend.sql(`update messages set created_at = now() - interval '31 days' where id = $1`, [old!.id]);
    const picture = threat.file('chat.full.jpg');
    const { data: sent } = await write(threat, target, { body: 'I know where you live', media_url: picture });
    // Stores the picture of the message, its smaller version and an unrelated file, to tell apart
    // what has to stay from what may go.
    for (const [name, owner_id] of [
      [picture, threat.id],
      [picture.replace('.full.', '.card.'), threat.id],
      [threat.file('other.jpg'), threat.id],
    ])
      await backend.insert('storage.objects', {
        bucket_id: 'event-media',
        name: name.split('/event-media/')[1],
        owner_id,
      });

    // The account is hidden for some days before it is erased.
    await threat.client.rpc('request_deletion', { p_user_id: threat.id }).throwOnError();
    expect(await conversations(target)).toMatchObject([
      { body: 'I know where you live', partner: deletedPartner },
    ]);
    // Both messages still count at this stage, the old one included, because hiding the account
    // removes none.
    expect((await target.client.rpc('unread_counts')).data).toMatchObject([{ messages: 2 }]);

    await backend.sql('select erase_account($1)', [threat.id]);
    const [conversation] = await conversations(target);
    expect(conversation).toMatchObject({ body: 'I know where you live', partner: deletedPartner });
    // The conversation hangs on a substitute id, so the recipient can't link it to the former
    // account.
    expect(conversation.partner_id).not.toBe(threat.id);
    const { data: rows } = await target.client.from('messages').select('*').eq('recipient_id', target.id);
    // Only the recent message survived the erasure. Its picture's address is unchanged, so the
    // file has to stay where it is.
    expect(rows).toMatchObject([{ id: sent!.id, media_url: picture, sender_id: conversation.partner_id }]);
    // Searches the complete response, including the picture's address, for the old id and the
    // username.
    expect(JSON.stringify([rows, conversation])).not.toMatch(new RegExp(`${threat.id}|left_threat`));
    // Only the unrelated file is released for deletion. The picture and its smaller version are
    // still needed by the message.
    const lost = await backend.sql('select name from ownerless_files(100) where name like $1', [
      `${threat.folder}%`,
    ]);
    expect(lost).toEqual([{ name: expect.stringContaining('other.jpg') }]);

    // Only the recipient can read, report and answer to it, and no answer arrives.
    expect((await stranger.client.from('messages').select('id').eq('id', sent!.id)).data).toEqual([]);
    // The same report is tried twice: it is refused for the stranger, who can't read the message,
    // and accepted from its recipient.
    const report = { target_id: sent!.id, target_type: 'message', reason: 'Safety concern' };
    expect(
      (await stranger.client.from('reports').insert({ ...report, reporter_id: stranger.id })).error,
    ).not.toBeNull();
    expect(
      (await target.client.from('reports').insert({ ...report, reporter_id: target.id })).error,
    ).toBeNull();
    const answer = { sender_id: target.id, recipient_id: conversation.partner_id, body: 'Who are you?' };
    expect((await target.client.from('messages').insert(answer)).error).not.toBeNull();

    // Ages the kept message past its 30 days, so that the jobs below have to remove it.
    await backend.sql(`update messages set created_at = now() - interval '31 days' where id = $1`, [
      sent!.id,
    ]);
    await backend.runJobs();
    expect(await conversations(target)).toEqual([]);
    // The substitute account goes together with its last message.
    expect(await backend.sql('select from auth.users where id = $1', [conversation.partner_id])).toEqual([]);
    // The moderators still read the reported one.
    expect(
      await backend.sql('select words, author from app.reported_content_snapshots where id = $1', [sent!.id]),
    ).toEqual([{ words: 'I know where you live', author: null }]);
  });

  test('stay hidden from recipients who had blocked the sender, until they unblock', async () => {
    const [threat, target] = await backend.people('blocked_threat', 'blocking_target');
    await write(threat, target, { body: 'Answer me' });
    await target.client
      .from('user_blocks')
      .insert({ blocker_id: target.id, blocked_id: threat.id })
      .throwOnError();
    // The block exists before the erasure, so it has to be carried over to the substitute account.
    await backend.sql('select erase_account($1)', [threat.id]);
    expect(await conversations(target)).toEqual([]);
    // The block list still needs an entry, without the old name, or the recipient would have
    // nothing to unblock.
    const { data: blocked } = await target.client.rpc('blocked_people').throwOnError();
    expect(blocked).toMatchObject([
      { username: 'deleted_account', display_name: 'Deleted account', avatar_url: null },
    ]);
    // Uses the id from the list, because the sender's former id no longer leads to the block.
    await target.client.from('user_blocks').delete().eq('blocked_id', blocked![0].id).throwOnError();
    // Unblocking brings the message back, which shows that it was hidden and not deleted.
    expect(await conversations(target)).toMatchObject([{ body: 'Answer me', partner: deletedPartner }]);
  });

  // Contrasts with an erasure that users ask for themselves: after a removal by a moderator, the
  // recipient doesn't keep the conversation.
  test('of a user whom a moderator removed stay hidden', async () => {
    const [threat, target] = await backend.people('removed_threat', 'removed_target');
    await write(threat, target, { body: 'Answer me' });
    await backend.sql('select app.remove_person($1)', [threat.id]);
    expect(await conversations(target)).toEqual([]);
  });
});
