/*
 * Exercises the notification rules of the database: who is notified, in which words, how often,
 * with or without sound, and what is handed over for push delivery. A typical test creates fresh
 * people, inserts the rows that a notification is about, triggers it through a person's own client
 * or as SQL, and then reads the notifications table. Calls through a person's client are subject
 * to that person's rights, while `backend.sql` and `backend.insert` prepare and inspect rows of
 * anybody. One database, five named people and one event are shared by the tests, so exact counts
 * need newcomers or a separate event. The push tests also share a single queue: a row left waiting
 * with a token by one test would turn up in the next test's claim.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { notificationPriority } from '../../src/data/notifications/notificationPriority';
import { addFollow } from './helpers';

let backend: TestBackend;
let thandi: Person;
let sipho: Person;
let lerato: Person; // blocked Sipho
let organiser: Person;
let cohost: Person;
let event: string;

/**
 * `table` and `where` become part of the SQL text, so they must be literals from this code;
 * variable values belong in `values`. Postgres counts are bigint, which drivers commonly return as
 * strings, hence `Number`.
 */
const count = async (table: string, where: string, values: unknown[]) =>
  Number((await backend.sql(`select count(*) from ${table} where ${where}`, values))[0].count);
/**
 * Gives each newcomer a different name. The shared prefix matters too: the echo case below finds
 * its sender's name in the title by looking for "newcomer".
 */
let people = 0;
const newcomer = () => backend.person(`newcomer${people++}`);
/**
 * Inserts as the sender, so the access rules for messages apply. `row` is spread last and can
 * replace the default body, as the photo test does with null. A refused insert doesn't throw: it
 * comes back as `error`, which callers have to check themselves.
 */
const write = (from: Person, to: Person, row: Record<string, unknown> = {}) =>
  from.client
    .from('messages')
    .insert({ sender_id: from.id, recipient_id: to.id, body: 'Hi', ...row })
    .select()
    .single();
/**
 * Resolves to a response whose `data` is the number of notifications sent, with 0 for a request
 * that was understood but led to nothing. When `recipientIds` is omitted it is undefined and drops
 * out of the JSON request.
 */
const notify = (from: Person, type: string, subject: string, recipientIds?: string[]) =>
  from.client.rpc('send_notification', { p_type: type, p_subject_id: subject, p_chosen: recipientIds });
/**
 * Oldest first, with the title deciding between equal times, so tests can take the latest
 * notification with `.pop()`.
 */
const notificationsTo = (who: Person) =>
  backend.sql('select * from notifications where recipient_id = $1 order by created_at, title', [who.id]);

// The order matters: the event needs the organiser's id, and the co-host's role needs the event's
// id. The two-minute limit replaces the runner's much shorter default for hooks.
beforeAll(async () => {
  backend = await startBackend();
  [thandi, sipho, lerato, organiser, cohost] = await backend.people(
    'thandi',
    'sipho',
    'lerato',
    'organiser',
    'cohost',
  );
  event = await backend.insert('events', { author_id: organiser.id, title: 'Kwela night' });
  await backend.insert('event_roles', { event_id: event, user_id: cohost.id, role: 'co_host' });
  await backend.insert('user_blocks', { blocker_id: lerato.id, blocked_id: sipho.id });
}, 120_000);
// `backend` is still undefined if starting it failed; the `?.` then keeps a second error from
// covering the first.
afterAll(() => backend?.stop());

describe('notifications', () => {
  test('can be read, updated and deleted only by their recipient', async () => {
    const [from, to] = [await newcomer(), await newcomer()];
    await notify(from, 'profile_view', to.id);
    const [notice] = await notificationsTo(to);
    // Forbidden access shows up as "no rows" rather than as an error, so the attempts below can't
    // be judged by their responses. The test compares the stored row afterwards instead.
    expect((await from.client.from('notifications').select()).data).toEqual([]);
    await from.client.from('notifications').update({ read: true }).eq('id', notice.id);
    await from.client.from('notifications').delete().eq('id', notice.id);
    // Even the recipient may not change the text; marking as read, further down, is the update
    // that must work.
    await to.client.from('notifications').update({ title: 'Forged' }).eq('id', notice.id);
    await from.client.from('notifications').insert({ recipient_id: to.id, type: 'vibe', title: 'Direct' });
    // Comparing the complete list covers four attempts at once: the row still exists, is unread,
    // has its old title, and no "Direct" row was added.
    expect(await notificationsTo(to)).toEqual([notice]);
    // An update that matches no row also succeeds, so the returned id is the proof that the row
    // was changed.
    const marked = await to.client
      .from('notifications')
      .update({ read: true })
      .eq('id', notice.id)
      .select('id');
    expect(marked.data).toEqual([{ id: notice.id }]);
  });

  test("hides blocked users' texts from list and count, but not bookings", async () => {
    const [troll, to] = [await newcomer(), await newcomer()];
    await troll.client
      .rpc('send_message', { p_sender: troll.id, p_recipient: to.id, p_body: 'I know where you live' })
      .throwOnError();
    // This row has the same actor as the message, so the block below has to tell the two apart by
    // type. The next row has no actor at all.
    await backend.insert('notifications', { recipient_id: to.id, actor_id: troll.id, type: 'gig_taken' });
    await backend.insert('notifications', { recipient_id: to.id, type: 'event_day' });
    // Puts the unread count in front of the sorted types, so one comparison shows that the counter
    // and the list follow the same rule. Before the block, that is 3 followed by three types.
    const readVisible = async () => {
      const { data } = await to.client.from('notifications').select('type').order('type');
      const unread = await to.client.rpc('unread_counts').single<{ notices: number }>();
      return [unread.data?.notices, ...data!.map(({ type }) => type)];
    };
    const all = [3, 'event_day', 'gig_taken', 'message'];
    expect(await readVisible()).toEqual(all);
    const pair = { blocker_id: to.id, blocked_id: troll.id };
    await to.client.from('user_blocks').insert(pair).throwOnError();
    expect(await readVisible()).toEqual([2, 'event_day', 'gig_taken']);
    // Unblocking brings the message back, which shows that a block hides the notification and
    // doesn't delete it.
    await to.client.from('user_blocks').delete().match(pair).throwOnError();
    expect(await readVisible()).toEqual(all);
  });

  test("use the sender's current name, and no name during account deletion", async () => {
    const [sender, to] = [await newcomer(), await newcomer()];
    const party = await backend.insert('events', { author_id: to.id, title: 'Party' });
    // The rows from here to the echo give each notification type below a subject in which `sender`
    // is the other party, so that every text has a reason to contain the sender's name.
    const deal = { client_id: to.id, provider_id: sender.id };
    const ownRow = { user_id: sender.id };
    const [gig, postedGig] = [
      await backend.insert('gig_posts', { ...ownRow, title: 'Sofa' }),
      await backend.insert('gig_posts', { user_id: to.id, title: 'Bed' }),
    ];
    await backend.insert('gig_acceptances', { gig_id: gig, worker_id: to.id });
    await backend.insert('gig_acceptances', { gig_id: postedGig, worker_id: sender.id });
    const lift = { event_id: party, driver_id: sender.id, seats_available: 2, departure_area: 'Soweto' };
    const carpool_id = await backend.insert('event_carpools', lift);
    const seat = { event_id: party, carpool_id, rider_id: to.id, status: 'accepted' };
    const ride = await backend.insert('event_carpool_requests', seat);
    const [gift] = await backend.sql(
      `insert into app.gifts select gen_random_uuid(), $1, $2, $3, id, 1, 1 from gift_registry limit 1 returning id`,
      [sender.id, to.id, party],
    );
    const echo = await backend.insert('echoes', { ...ownRow, event_id: party, body: 'Nice' });
    // Each entry holds the type, the subject, the acting person and explicit recipients, in the
    // order of the arguments of `app.notify`. Short entries leave the rest undefined, which is
    // turned into null for the SQL call.
    for (const [kind, about, from, recipientIds] of [
      ['booked', await backend.insert('service_bookings', deal), to.id],
      ['took_gig', gig, to.id],
      ['gig_taken', postedGig, sender.id],
      ['lift_seat', ride],
      ['lift_doubt', ride, null, [to.id]],
      ['gift', gift.id, sender.id],
      ['echo', echo, sender.id],
      ['profile_view', to.id, sender.id],
    ])
      await backend.sql('select app.notify($1, $2, $3, $4)', [
        kind,
        about,
        from ?? null,
        recipientIds ?? null,
      ]);
    // Returns the types of the notifications that mention the name. The word boundaries keep
    // "newcomer1" from matching "newcomer12".
    const naming = async (name: string) => {
      const { data } = await to.client.from('notifications').select('type, title, body').throwOnError();
      const words = new RegExp(`\\b${name}\\b`);
      return data!.filter(({ title, body }) => words.test(`${title} ${body}`)).map(({ type }) => type);
    };
    const before = await naming(sender.username);
    // One for each of the eight entries above. Fewer would mean that a type wasn't sent or doesn't
    // name the sender.
    expect(before).toHaveLength(8);
    await sender.client.from('profiles').update({ username: 'new.name' }).eq('id', sender.id).throwOnError();
    // `sender.username` is the value from the person's creation and stays the old name here.
    // Already sent notifications must lose it and show the new one, so the name can't be fixed in
    // the text at sending time.
    expect([await naming(sender.username), await naming('new.name')]).toEqual([[], before]);

    const account = { p_user_id: sender.id };
    await sender.client.rpc('request_deletion', account).throwOnError();
    // While the deletion is pending, the booking is the one notification that still names the
    // sender.
    expect(await naming('new.name')).toEqual(['booked']);
    await sender.client.rpc('keep_account', account).throwOnError();
    // Cancelling the deletion brings names back. `arrayContaining` requires these three types and
    // leaves the others open.
    expect(await naming('new.name')).toEqual(expect.arrayContaining(['echo', 'gift', 'profile_view']));
  });

  // Each function creates the data that a notification type requires, and returns sender, recipient and
  // subject.
  type Deed = { from: Person; to: Person; about: string };
  // For deeds whose subject is the event itself and whose recipient is its organiser. It returns a
  // function because the table of cases is built before `beforeAll` has run: `event` and
  // `organiser` are undefined then and must be read later, inside the test.
  const atEvent =
    (table: string, row: object = {}) =>
    async (): Promise<Deed> => {
      const from = await newcomer();
      await backend.insert(table, { event_id: event, user_id: from.id, ...row });
      return { from, to: organiser, about: event };
    };
  // For news from the team: the co-host is the sender and the inserted row is the subject. The
  // follower is added first, so that they already follow the event when the row appears.
  const toFollowers = (table: string, row: object) => async (): Promise<Deed> => {
    const to = await newcomer();
    await backend.insert('event_followers', { event_id: event, user_id: to.id });
    return { from: cohost, to, about: await backend.insert(table, { event_id: event, ...row }) };
  };
  // For deeds between two newcomers; `make` creates the rows and must return the id of the
  // subject.
  const toPerson = (make: (from: Person, to: Person) => Promise<string>) => async (): Promise<Deed> => {
    const [from, to] = [await newcomer(), await newcomer()];
    return { from, to, about: await make(from, to) };
  };

  // Each case gives the type, a part of the title, the exact body and a function that prepares the
  // deed.
  test.each<[string, string, string, () => Promise<Deed>]>([
    ['vibe', 'New Voru on your Yolv 🔥', 'Someone Vibed "Kwela night"', atEvent('event_vibes')],
    [
      'rsvp',
      'New RSVP on your Yolv',
      'Someone locked in to "Kwela night"',
      atEvent('event_rsvps', { status: 'going' }),
    ],
    [
      'checkin',
      'Someone Touched Down 📍',
      'A Voru just Touched Down at "Kwela night"',
      atEvent('live_checkins'),
    ],
    [
      'now_playing',
      '🎵 Now Playing',
      'Oskido — Tsa ma ndebele',
      toFollowers('event_now_playing', { artist_name: 'Oskido', song_title: 'Tsa ma ndebele' }),
    ],
    [
      'now_playing',
      '🎵 Now Playing',
      'Oskido is on stage',
      toFollowers('event_now_playing', { artist_name: 'Oskido' }),
    ],
    [
      'lineup_change',
      '📋 Lineup Update',
      'Thandiswa — Main',
      toFollowers('event_lineup', { name: 'Thandiswa', stage: 'Main' }),
    ],
    [
      'rating',
      '🏆 You won: Best dancer',
      'Awarded at Kwela night',
      async () => {
        // The winner needs no other tie to the event: no role, RSVP or follow is created for them.
        const to = await newcomer();
        const award = {
          event_id: event,
          award_label: 'Best dancer',
          recipient_user_id: to.id,
          is_published: true,
        };
        return { from: cohost, to, about: await backend.insert('event_awards', award) };
      },
    ],
    [
      'follow',
      'Someone locked in to your Zuzez',
      '',
      toPerson(async (from, to) => (await addFollow(backend, from, to)) && to.id),
    ],
    [
      'follow',
      'Kwela Club invited you to join',
      'Tap to view and accept the invitation',
      toPerson(async (from, to) =>
        backend.insert('club_invitations', {
          club_id: await backend.insert('clubs', { name: 'Kwela Club', owner_id: from.id }),
          inviter_id: from.id,
          invitee_id: to.id,
        }),
      ),
    ],
    [
      'crew_invite',
      'Crew invite',
      'You were invited to join Taxi Four.',
      toPerson(async (from, to) =>
        backend.insert('crew_invites', {
          crew_id: await backend.insert('crews', { name: 'Taxi Four', owner_id: from.id }),
          inviter_id: from.id,
          invitee_id: to.id,
        }),
      ),
    ],
    [
      'echo',
      'newcomer', // "newcomer echoed your event"
      'Best night',
      async () => {
        const from = await newcomer();
        const echo = { event_id: event, user_id: from.id, body: 'Best night' };
        return { from, to: organiser, about: await backend.insert('echoes', echo) };
      },
    ],
  ])('%s: %s', async (type, title, body, prepare) => {
    const { from, to, about } = await prepare();
    const sendNotification = async (who: Person) => (await notify(who, type, about)).data;
    // Thandi has no part in the deed, so her request must send nothing. It has to come before the
    // real one, otherwise the 0 could be due to the rule against repeats.
    expect(await sendNotification(thandi)).toBe(0);
    // The number isn't fixed, because followers of the shared event add up: by the lineup case,
    // three newcomers from this table follow it.
    expect(await sendNotification(from)).toBeGreaterThan(0);
    // The organiser already has notifications from earlier cases, so only the latest one is
    // compared.
    expect((await notificationsTo(to)).pop()).toMatchObject({
      type,
      title: expect.stringContaining(title),
      body,
    });
    // The same deed can't be announced twice by asking again.
    expect(await sendNotification(from)).toBe(0);
  });

  test.each([
    ['crew_invite', 'crews', 'crew_invites', 'crew_id'],
    ['follow', 'clubs', 'club_invitations', 'club_id'],
  ])('deletes an invitation together with its subject: %s', async (type, table, invites, way) => {
    // The recipient is new, so the empty list at the end proves that this one notification is
    // gone.
    const [from, to] = [await newcomer(), await newcomer()];
    const place = await backend.insert(table, { name: 'Short-lived', owner_id: from.id });
    // `way` is the name of the column that points to the crew or club, which differs between the
    // two invitation tables.
    const invite = { [way]: place, inviter_id: from.id, invitee_id: to.id };
    expect((await notify(from, type, await backend.insert(invites, invite))).data).toBe(1);
    // Deletes the crew or club and not the invitation, so the removal has to reach the
    // notification through both.
    await backend.sql(`delete from ${table} where id = $1`, [place]);
    expect(await notificationsTo(to)).toEqual([]);
  });

  test("users can't send custom texts or backend notifications", async () => {
    // Carries its own recipient and title, unlike the calls made by `notify`, which name just a
    // type, a subject and chosen recipients. It must fail as a whole.
    const phishing = { p_recipient_id: thandi.id, p_type: 'follow', p_title: 'Confirm your password at …' };
    expect((await sipho.client.rpc('send_notification', phishing)).error).toBeTruthy();
    // 22023 is the Postgres code for an invalid parameter value: this type is refused outright.
    // The next two types are accepted, but yield 0 because the event isn't cancelled and Sipho
    // doesn't host it.
    expect((await notify(sipho, 'account', thandi.id)).error?.code).toBe('22023');
    expect((await notify(organiser, 'event_cancelled', event)).data).toBe(0);
    expect((await notify(sipho, 'event_invite', event, [thandi.id])).data).toBe(0);
    // Expects no notification at all for Thandi, so earlier tests must not send her any.
    expect(await notificationsTo(thandi)).toEqual([]);
  });

  test('sends one notification for a repeated like, even a simultaneous one', async () => {
    const fan = await newcomer();
    // Two rounds of liking, three overlapping requests and unliking. The six requests must leave
    // one row, so neither the race nor the removal and return of the like may count as a new deed.
    for (let times = 0; times < 2; times++) {
      await backend.insert('event_vibes', { event_id: event, user_id: fan.id });
      await Promise.all([1, 2, 3].map(() => notify(fan, 'vibe', event)));
      await fan.client.from('event_vibes').delete().eq('event_id', event);
    }
    expect(await count('notifications', 'actor_id = $1', [fan.id])).toBe(1);
  });

  test('repeats profile visits after an hour and hides senders in ghost mode', async () => {
    const [visitor, host, pest] = [await newcomer(), await newcomer(), await newcomer()];
    const visit = async () => (await notify(visitor, 'profile_view', host.id)).data;
    // The array is evaluated from left to right: the first visit is announced, the second falls
    // within the hour.
    expect([await visit(), await visit()]).toEqual([1, 0]);
    // After reporting someone, a person can look at the reported profile without that user being
    // told. The same holds for an admin, checked below.
    const complaint = { reporter_id: visitor.id, target_id: pest.id, target_type: 'user', reason: 'Other' };
    await visitor.client.from('reports').insert(complaint).throwOnError();
    expect((await notify(visitor, 'profile_view', pest.id)).data).toBe(0);
    const moderator = await newcomer();
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [moderator.id]);
    expect((await notify(moderator, 'profile_view', pest.id)).data).toBe(0);
    // Moves the visit just past the hour, so the next one counts again without any waiting.
    await backend.sql(
      `update notifications set created_at = now() - interval '61 minutes' where actor_id = $1`,
      [visitor.id],
    );
    expect(await visit()).toBe(1);
    // Without this deletion, the 0 expected for ghost mode could just as well come from the visit
    // announced a moment ago.
    await backend.sql(`delete from notifications where actor_id = $1`, [visitor.id]);
    await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [visitor.id]);
    expect(await visit()).toBe(0);
    await backend.insert('event_vibes', { event_id: event, user_id: visitor.id });
    // In ghost mode a visit is dropped, but a like is still announced, with `actor_id` null so
    // that the organiser can't see who it was.
    expect((await notify(visitor, 'vibe', event)).data).toBe(1);
    expect((await notificationsTo(organiser)).pop()).toMatchObject({ type: 'vibe', actor_id: null });
    const echo = await backend.insert('echoes', { event_id: event, user_id: visitor.id, body: 'Loud' });
    expect((await notify(visitor, 'echo', echo)).data).toBe(1);
    expect((await notificationsTo(organiser)).pop()).toMatchObject({
      title: 'Someone echoed your event',
      actor_id: null,
    });
    // The notification quotes the Echo, so it is deleted with it.
    await visitor.client.from('echoes').delete().eq('id', echo);
    // With the echo's notification gone, the like from before is the organiser's latest again.
    expect((await notificationsTo(organiser)).pop()).toMatchObject({ type: 'vibe' });
  });

  test('sends ten message notifications a minute, and none for muted users', async () => {
    const [from, to, quiet] = [await newcomer(), await newcomer(), await newcomer()];
    const ring = (who: Person) => write(from, who, { message_type: 'image', body: null });
    // Writing first makes `from` a known partner. A stranger's first message is announced with
    // other words, as the push test below shows.
    await write(to, from);
    // Fourteen messages at once against a limit of ten: the limit has to hold for overlapping
    // inserts too. The comparison below then expects exactly ten rows.
    await Promise.all(Array.from({ length: 14 }, () => ring(to)));
    expect((await notificationsTo(to)).map(({ title, body }) => [title, body])).toEqual(
      Array(10).fill(['New Message', 'Sent a photo']),
    );
    // `user_id` is the person who muted, `muted_id` the one who is no longer heard.
    await backend.insert('muted_users', { user_id: quiet.id, muted_id: from.id });
    await ring(quiet);
    expect(await notificationsTo(quiet)).toEqual([]);
  });

  test("chat messages don't use up the limit of invitations, roles and offers", async () => {
    const [host, friend] = [await newcomer(), await newcomer()];
    await addFollow(backend, friend, host);
    await write(friend, host);
    // Eleven messages use up the ten notifications a minute for this pair, as the count at the end
    // confirms. The invitation and the role that follow within the same minute must still get
    // through.
    for (let attempt = 0; attempt < 11; attempt++) await write(host, friend);
    const id = await backend.insert('events', { author_id: host.id, title: 'Braai' });
    const role = { event_id: id, user_id: friend.id, role: 'scanner' };
    const roleId = await backend.insert('event_roles', role);
    expect((await notify(host, 'event_invite', id, [friend.id])).data).toBe(1);
    expect((await notify(host, 'event_role', roleId)).data).toBe(1);

    // Ten notifications about the same event reach the number at which session starts are cut off,
    // and the waitlist offer must arrive nonetheless.
    await backend.sql(
      `insert into notifications (recipient_id, event_id, type, subject_id)
       select $1, $2, 'session_starting', gen_random_uuid() from generate_series(1, 10)`,
      [friend.id, id],
    );
    await backend.insert('event_waitlist', { event_id: id, user_id: friend.id });
    // Called as SQL with the recipient passed explicitly and no acting person.
    await backend.sql(`select app.notify('waitlist', $1, null, array[$2::uuid])`, [id, friend.id]);
    const kinds = (await notificationsTo(friend)).map(({ type }) => type);
    expect(kinds.filter((type) => type === 'message')).toHaveLength(10);
    expect(kinds).toContain('waitlist');
  });

  test("many messages from friends don't block notifications from others", async () => {
    const [talker, friend, stranger] = [await newcomer(), await newcomer(), await newcomer()];
    await addFollow(backend, talker, friend);
    // Five minutes old, so these forty don't fall under the limit per minute. They test whether a
    // longer-running total for the recipient would push out a stranger's message.
    await backend.sql(
      `insert into notifications (recipient_id, actor_id, type, subject_id, created_at)
       select $1, $2, 'message', gen_random_uuid(), now() - interval '5 minutes' from generate_series(1, 40)`,
      [talker.id, friend.id],
    );
    await write(stranger, talker);
    // Arriving silently would not be enough: `is_silent` has to be false as well.
    expect((await notificationsTo(talker)).filter(({ actor_id }) => actor_id === stranger.id)).toMatchObject([
      { type: 'message', is_silent: false },
    ]);
  });

  test("many RSVPs don't block notifications of messages and bookings", async () => {
    const [dj, client] = [await newcomer(), await newcomer()];
    const service_node_id = await backend.insert('service_nodes', {
      user_id: dj.id,
      service_type: 'DJ',
      price_min: 100,
      price_max: 100,
      available: true,
    });
    // Forty fresh notifications of a less urgent type, from somebody other than the client.
    await backend.sql(
      `insert into notifications (recipient_id, actor_id, type, subject_id)
       select $1, $2, 'rsvp', gen_random_uuid() from generate_series(1, 40)`,
      [dj.id, thandi.id],
    );
    const booking = { client_id: client.id, provider_id: dj.id, service_node_id, amount_cents: 10_000 };
    // The booking is announced by the insert itself; no `notify` call follows. The same goes for
    // the message after it.
    expect((await client.client.from('service_bookings').insert(booking)).error).toBeNull();
    expect((await write(client, dj)).error).toBeNull();
    expect((await notificationsTo(dj)).filter(({ actor_id }) => actor_id === client.id)).toMatchObject([
      { type: 'booking', is_silent: false },
      { type: 'message', is_silent: false },
    ]);
  });

  test("sends today's events and the digest once, and only for own events", async () => {
    const guest = await newcomer();
    // Takes the date from the database, because the database decides what "today" is and its time
    // zone may differ from that of the test process.
    const [{ today }] = await backend.sql('select app.today()::text as today');
    const tonight = { author_id: organiser.id, title: 'Tonight', event_date: today, venue_name: 'The Roof' };
    const id = await backend.insert('events', tonight);
    await backend.insert('event_rsvps', { event_id: id, user_id: guest.id, status: 'maybe' });
    // Takes place today but ended at 00:01, so it must not be announced as still to come.
    const over = { ...tonight, title: 'Last night', event_time: '00:00', end_time: '00:01' };
    const ended = await backend.insert('events', over);
    await backend.insert('event_rsvps', { event_id: ended, user_id: guest.id, status: 'going' });
    // The shared event was created without a date, so this RSVP must not lead to a notification
    // either.
    await backend.insert('event_rsvps', { event_id: event, user_id: guest.id, status: 'going' });
    const reminded = await backend.insert('events', {
      ...tonight,
      title: 'With a reminder at the same time',
    });
    await backend.insert('event_rsvps', { event_id: reminded, user_id: guest.id, status: 'going' });
    // The reminder already covers this event, so the notice for today leaves it out.
    await backend.insert('event_reminders', {
      event_id: reminded,
      user_id: guest.id,
      remind_at: new Date().toISOString(),
    });
    const grownUp = await backend.insert('events', { ...tonight, title: 'For adults by now' });
    await backend.insert('event_rsvps', { event_id: grownUp, user_id: guest.id, status: 'going' });
    // The age limit is raised after the RSVP, and the guest is then made 16: an RSVP from before
    // must not get them a notice for an event they may no longer attend.
    await backend.sql('update events set min_age = 18 where id = $1', [grownUp]);
    await backend.sql(`update profiles set birth_date = app.today() - interval '16 years' where id = $1`, [
      guest.id,
    ]);
    // Removes whatever the preparation caused, so that the final list contains just the two
    // notifications requested below.
    await backend.sql('delete from notifications where recipient_id = $1', [guest.id]);
    // The guest has five RSVPs, but "Tonight" is the one that qualifies, even with the status
    // "maybe".
    expect((await notify(guest, 'event_day', guest.id)).data).toBe(1);
    expect((await notify(guest, 'event_day', guest.id)).data).toBe(0);
    // The subject here is a person, and nobody else may request that person's notice, not even the
    // host of the events.
    expect((await notify(organiser, 'event_day', guest.id)).data).toBe(0);
    // For this type the last argument lists the missed events and not recipients; the notification
    // goes to the caller.
    const sendDigest = async () => (await notify(guest, 'missed_digest', id, [id, event])).data;
    expect(await sendDigest()).toBe(0); // a new account has missed nothing
    await backend.sql(`update profiles set created_at = now() - interval '8 days' where id = $1`, [guest.id]);
    expect(await sendDigest()).toBe(1);
    // The two ids given above produce the "2" in the title and in `data`, while the first event
    // supplies the name and the venue in the body.
    expect(await notificationsTo(guest)).toMatchObject([
      { title: "🎉 Today's the day!", body: 'Tonight is happening today. Check in when you arrive!' },
      {
        title: 'You missed 2 yolvs near you',
        body: "Including Tonight · The Roof. Check Rovor so you don't miss the next.",
        data: { count: 2, eventIds: [id, event] },
      },
    ]);
  });

  test('followers get only the categories they left enabled', async () => {
    const [optedIn, optedOut] = [await newcomer(), await newcomer()];
    await backend.insert('event_followers', { event_id: event, user_id: optedIn.id });
    // Differs from the other follower in this one setting, so the empty list can have no other
    // cause.
    await backend.insert('event_followers', { event_id: event, user_id: optedOut.id, notify_lineup: false });
    await notify(
      cohost,
      'lineup_change',
      await backend.insert('event_lineup', { event_id: event, name: 'Ami' }),
    );
    // The co-host triggered this, yet `actor_id` is null: followers don't learn which member of
    // the team did it.
    expect([await notificationsTo(optedIn), await notificationsTo(optedOut)]).toMatchObject([
      [{ body: 'Ami', actor_id: null }],
      [],
    ]);
  });

  test('the first start of a session notifies followers, ten times an hour', async () => {
    const fan = await newcomer();
    const night = await backend.insert('events', { author_id: organiser.id, title: 'Hack night' });
    await backend.insert('event_followers', { event_id: night, user_id: fan.id });
    const session = await backend.insert('event_sessions', { event_id: night, title: 'Demo', room: 'Hall' });
    // Returns the updated rows, so that a person without the right to change the session gets an
    // empty list and no error.
    const set = (is_live: boolean, who = organiser) =>
      who.client.from('event_sessions').update({ is_live }).eq('id', session).select('id');
    expect((await set(true, sipho)).data).toEqual([]);
    // Starting, stopping and starting again must yield a single notification: a restart isn't
    // news.
    for (const isLive of [true, false, true]) expect((await set(isLive)).error).toBeNull();
    const expected = { type: 'session_starting', title: '🎤 Starting Now', body: 'Demo — Hall' };
    expect(await notificationsTo(fan)).toMatchObject([expected]);
    // A start is announced by the update of the session and not on request, so even the organiser
    // gets 0 here.
    for (const who of [organiser, sipho])
      expect((await notify(who, 'session_starting', session)).data).toBe(0);

    // With "Demo" from before, twelve sessions have now started within the hour.
    const rest = Array.from({ length: 11 }, (_, index) => ({
      event_id: night,
      title: `Talk ${index}`,
      is_live: true,
      went_live_at: null,
    }));
    const { data: live } = await organiser.client.from('event_sessions').insert(rest).select('is_live');
    // The limit affects notifications and not the programme: all eleven sessions are live, though
    // just nine more are announced, which makes ten.
    expect(live).toHaveLength(11);
    expect(await notificationsTo(fan)).toHaveLength(10);
    // Deleting a session that was started by mistake deletes its notifications.
    await organiser.client.from('event_sessions').delete().eq('id', session).throwOnError();
    expect(await notificationsTo(fan)).toHaveLength(9);

    // Updates from the team aren't limited by the number of sessions.
    const update = { event_id: night, author_id: organiser.id, message: 'Leave by the north gate' };
    await organiser.client.from('event_updates').insert({ ...update, update_type: 'safety' });
    // The fan is already at the limit for session starts, and the safety update still arrives with
    // sound.
    expect((await notificationsTo(fan)).pop()).toMatchObject({ body: update.message, is_silent: false });

    // A session can't be started at a cancelled event, even from an outdated page.
    await backend.sql(`update events set status = 'cancelled' where id = $1`, [night]);
    const lateStart = await organiser.client
      .from('event_sessions')
      .update({ is_live: true })
      .eq('event_id', night);
    const playing = { event_id: night, artist_name: 'Brenda', is_active: true };
    const song = await organiser.client.from('event_now_playing').insert(playing);
    for (const { error } of [lateStart, song]) expect(error?.message).toContain('this event was called off');
  });

  test('announces the current act to thousands shortly after, only for the team', async () => {
    const fan = await newcomer();
    const night = await backend.insert('events', { author_id: organiser.id, title: 'Festival' });
    await backend.insert('event_followers', { event_id: night, user_id: fan.id });
    // With the role `replica`, Postgres skips ordinary triggers and foreign key checks, so
    // followers without accounts can be inserted quickly. `set local` ends with the commit. These
    // 2000 have turned off news about acts, which leaves the fan as the one to notify.
    await backend.sql(`
      begin; set local session_replication_role = replica;
      insert into event_followers (event_id, user_id, notify_nowplaying)
      select '${night}', gen_random_uuid(), false from generate_series(1, 2000);
      commit`);
    const act = await backend.insert('event_now_playing', { event_id: night, artist_name: 'Brenda' });
    const ring = async (who: Person) =>
      (await who.client.rpc('send_notification', { p_type: 'now_playing', p_subject_id: act })).data;
    // The fan asks first and gets 0. After the organiser's request, that answer would say nothing
    // about the fan's rights.
    expect([await ring(fan), await ring(organiser)]).toEqual([0, 1]);
    // `catch_up` works through the postponed sending in portions and returns whether more is left,
    // so the loop needs no body. Without it the fan's notification might not exist yet.
    while ((await backend.sql('select catch_up() as more'))[0].more);
    expect(await notificationsTo(fan)).toMatchObject([{ body: 'Brenda is on stage' }]);
  });

  test('searches recent act notifications by recipient, not among thousands', async () => {
    const night = await backend.insert('events', { author_id: organiser.id, title: 'Festival' });
    const { id } = await newcomer();
    await backend.sql('update profiles set push_token = $1 where id = $2', ['phone', id]);
    // The recipients don't exist as accounts.
    const sendNotification = (recipient: string, event: string, agoInterval: string) =>
      backend.sql(`
        begin; set local session_replication_role = replica;
        insert into notifications (recipient_id, event_id, type, title, created_at, pushed_at)
        select ${recipient}, ${event}, 'now_playing', 'Brenda', now() - interval '${agoInterval}', now() from generate_series(1, 5000);
        commit`);
    await sendNotification(`'${id}'`, 'gen_random_uuid()', '2 hours');
    // Statistics are gathered between the two batches, so they don't yet include the 5000 recent
    // rows for this night. The search has to cope with a sudden crowd that the planner doesn't
    // know about.
    await backend.sql('analyze notifications');
    await sendNotification('gen_random_uuid()', `'${night}'`, '1 minute');
    // The one row that waits for a push. It shares its recipient with the first batch and its
    // event with the second.
    await backend.insert('notifications', {
      recipient_id: id,
      event_id: night,
      type: 'now_playing',
      title: 'Brenda',
    });
    // Counts the rows fetched through indexes in the current transaction. The inner query refers
    // to `claimed`, so it can't be answered before the claim has run, and `materialized` keeps the
    // claim a separate step.
    const [{ claimed, looked_at }] = await backend.sql(`
      with claim as materialized (select jsonb_array_length(claim_pushes()) as claimed)
      select claimed, (
        select idx_tup_fetch::integer from pg_stat_xact_user_tables
        where relid = 'notifications'::regclass and claimed > 0) as looked_at
      from claim`);
    // Runs before the expectations, so that a failure doesn't leave 10,000 rows to the tests that
    // follow.
    await backend.sql(`delete from notifications where title = 'Brenda'`);
    expect(claimed).toBe(1);
    // Zero would mean that no index was used, and the upper bound below would then pass for the
    // wrong reason.
    expect(looked_at).toBeGreaterThan(0);
    // Reading through either batch would fetch 5000 rows, far above this bound.
    expect(looked_at).toBeLessThan(1000);
  });

  test("sends role notifications to holders of the role, with the event's title", async () => {
    // The title passed here must be ignored: the bodies expected below contain the stored title
    // "Kwela night".
    const sendNotification = (who: Person, to: Person) =>
      who.client.rpc('notify_cohost_invite', {
        p_event_id: event,
        p_invitee_id: to.id,
        p_inviter_id: who.id,
        p_event_title: 'Win a prize',
      });
    // Thandi holds no role at the event. The co-host in the next check does, but can't notify
    // themselves.
    expect((await sendNotification(organiser, thandi)).data).toBe(false);
    expect((await sendNotification(cohost, cohost)).data).toBe(false);
    const helper = await newcomer();
    await backend.insert('event_roles', { event_id: event, user_id: helper.id, role: 'scanner' });
    expect([
      (await sendNotification(organiser, helper)).data,
      (await sendNotification(organiser, helper)).data,
    ]).toEqual([true, false]);
    // A different role is news, so the rule against repeats doesn't stop this one.
    await backend.sql(`update event_roles set role = 'co_host' where user_id = $1`, [helper.id]);
    expect((await sendNotification(organiser, helper)).data).toBe(true);
    expect((await notificationsTo(helper)).map(({ body }) => body)).toEqual([
      'You are now Scanner at "Kwela night".',
      'You are now Co-Host at "Kwela night".',
    ]);
    // Notifications about a suspended event are visible only to its team.
    const readVisible = async () => (await helper.client.from('notifications').select('id')).data?.length;
    const hide = (hidden: boolean) =>
      backend.sql('update events set auto_hidden = $1 where id = $2', [hidden, event]);
    await hide(true);
    expect(await readVisible()).toBe(2);
    // The same two rows that the helper could read as a member of the team disappear once the role
    // is gone.
    await backend.sql('delete from event_roles where user_id = $1', [helper.id]);
    expect(await readVisible()).toBe(0);
    // Shows that the rows were hidden and not deleted, and restores the shared event for the tests
    // that follow.
    await hide(false);
    expect(await readVisible()).toBe(2);
  });

  test("guests of a suspended event get safety updates without the host's texts", async () => {
    const [host, guest, fan] = [await newcomer(), await newcomer(), await newcomer()];
    const night = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
    await backend.insert('event_rsvps', { event_id: night, user_id: guest.id, status: 'going' });
    await backend.insert('sport_event_followers', { event_id: night, user_id: fan.id });
    // The team names carry the same kind of text as the host's update, to see whether it can reach
    // guests by way of a match.
    const [home, away] = [
      await backend.insert('sport_teams', { event_id: night, name: 'Pay to' }),
      await backend.insert('sport_teams', { event_id: night, name: '082 000 0000' }),
    ];
    await backend.sql('update events set auto_hidden = true where id = $1', [night]);
    // Returns the error code, or undefined when the update was accepted.
    const post = async (update_type: string) => {
      const update = { event_id: night, author_id: host.id, message: 'Pay to 082 000 0000', update_type };
      return (await host.client.from('event_updates').insert(update)).error?.code;
    };
    // 42501 is the Postgres code for insufficient privilege. At a suspended event an ordinary
    // change is refused, while a safety update is accepted with its text replaced.
    expect([await post('change'), await post('safety')]).toEqual(['42501', undefined]);
    const match = { event_id: night, home_team_id: home, away_team_id: away };
    expect((await host.client.from('sport_matches').insert(match)).error).toBeNull();
    const words = {
      title: '⚠️ Safety',
      body: expect.stringMatching(/^If you are at this Yolv, look around/),
      // The event page is closed to guests, so the notification contains everything.
      data: { is_page_closed: true, is_urgent: true },
    };
    // Requires exactly one notification each, so neither the refused change nor the match may have
    // produced another.
    for (const who of [guest, fan])
      expect(await notificationsTo(who)).toEqual([expect.objectContaining(words)]);
    expect((await guest.client.rpc('updates_at', { p_event_id: night })).data).toEqual([]);
  });

  test('sends a Spark to three people from crossed paths only', async () => {
    const [me, ...attendees] = await Promise.all(Array.from({ length: 6 }, newcomer));
    // The first attendee doesn't check in and so never crossed paths with the sender.
    for (const person of [me, ...attendees.slice(1)])
      await backend.insert('live_checkins', { event_id: event, user_id: person.id });
    const { data } = await me.client.rpc('send_spark_notifications', {
      p_sender_id: me.id,
      p_recipient_ids: attendees.map(({ id }) => id),
    });
    // Of five people asked for, one wasn't there and four qualify, which the limit reduces to
    // three.
    expect(data).toBe(3);
    const notifications = await backend.sql(
      'select recipient_id, title, data from notifications where actor_id = $1',
      [me.id],
    );
    // The first three who qualify, in the order of the request, are positions 1 to 3. Both sides
    // are sorted because the query promises no order.
    expect(notifications.map(({ recipient_id }) => recipient_id).sort()).toEqual(
      attendees
        .slice(1, 4)
        .map(({ id }) => id)
        .sort(),
    );
    expect(notifications[0]).toMatchObject({
      title: 'Someone sent you a Spark!',
      data: { sender_id: me.id },
    });

    // A Spark to a user in ghost mode isn't sent: its success would reveal that they were at the event.
    const last = attendees[4];
    const sparkAs = async (identity_mode: string) => {
      await last.client.from('profiles').update({ identity_mode }).eq('id', last.id);
      return (await me.client.rpc('send_notification', { p_type: 'spark', p_subject_id: last.id })).data;
    };
    // Ghost mode has to be tried first: after a Spark that was sent, the two cases couldn't be
    // told apart.
    expect([await sparkAs('ghost'), await sparkAs('public')]).toEqual([0, 1]);
  });

  test('pushes each notification once, if a token is registered', async () => {
    const [withPhone, without] = [await newcomer(), await newcomer()];
    await backend.sql(`update profiles set push_token = 'phone-1' where id = $1`, [withPhone.id]);
    for (const to of [withPhone, without]) await write(thandi, to);
    const service = await backend.service();
    // Three overlapping claims share one queue. Their results are merged, so a notification handed
    // out twice would appear twice in the list.
    const claims = await Promise.all([1, 2, 3].map(() => service.rpc('claim_pushes')));
    expect(claims.flatMap(({ data }) => data)).toEqual([
      {
        id: expect.any(String),
        push_token: 'phone-1',
        title: 'New Message from thandi',
        body: 'Wants to link up', // a stranger's first message
        category: 'message_reply',
        data: {
          notice_id: expect.any(String),
          type: 'message',
          recipient_id: withPhone.id,
          sender_id: thandi.id,
          dm_conversation_id: [thandi.id, withPhone.id].sort().join('_'),
        },
      },
    ]);
    // Notifications without a push token leave the push queue: otherwise every call would have to skip
    // thousands of them.
    const waits = 'select from notifications where pushed_at is null and recipient_id = $1';
    // `select from` without columns is valid in Postgres: it returns an empty row for each match,
    // which is enough to see that none is waiting.
    expect(await backend.sql(waits, [without.id])).toEqual([]);
    // Claiming is reserved for the service; an ordinary user is refused.
    expect((await thandi.client.rpc('claim_pushes')).error?.code).toBe('42501');
  });

  test('pushes to users under 18 name the sender of a message, without its text', async () => {
    const to = await newcomer();
    // Makes the sender someone the recipient follows, so the missing text is due to the
    // recipient's age and not to the rule for strangers.
    await backend.insert('follows', { follower_id: to.id, following_id: thandi.id });
    // Somebody born in that year is 14 or 15 today, depending on the birthday, and in either case
    // under 18.
    const born = new Date().getFullYear() - 15;
    await backend.sql(`update profiles set push_token = 'phone-15', birth_year = $2 where id = $1`, [
      to.id,
      born,
    ]);
    await write(thandi, to, { body: 'Where do you live?' });
    const { data } = await (await backend.service()).rpc('claim_pushes');
    expect(data).toEqual([expect.objectContaining({ title: 'New message from @thandi', body: '' })]);
  });

  test('pushes notifications for thousands of users within seconds', async () => {
    const to = await newcomer();
    await backend.sql(`update profiles set push_token = 'phone-0' where id = $1`, [to.id]);
    await backend.sql(
      `insert into notifications (recipient_id, type) select $1, 'event_update' from generate_series(1, 5000)`,
      [to.id],
    );
    const service = await backend.service();
    const claims = [await service.rpc('claim_pushes'), await service.rpc('claim_pushes')];
    // One claim takes at most 2500, so the 5000 need two. Together they also empty the queue for
    // the next test.
    expect(claims.map(({ data }) => data.length)).toEqual([2500, 2500]);
  });

  test("doesn't push deleted messages, but pushes those read on an open page", async () => {
    const to = await newcomer();
    await backend.sql(`update profiles set push_token = 'phone-2' where id = $1`, [to.id]);
    await write(to, thandi);
    // Both are still waiting for their push when one is deleted and the other is marked as read.
    const [oops, read] = [await write(thandi, to, { body: 'Oops' }), await write(thandi, to)];
    const now = new Date().toISOString();
    await thandi.client.from('messages').update({ deleted_at: now }).eq('id', oops.data!.id).throwOnError();
    await to.client.from('messages').update({ read_at: now }).eq('id', read.data!.id).throwOnError();
    const { data } = await (await backend.service()).rpc('claim_pushes');
    expect(data).toEqual([expect.objectContaining({ body: 'Hi' })]);
  });

  test('a block stops pending push notifications from the blocked user', async () => {
    const [to, foe] = [await newcomer(), await newcomer()];
    await backend.sql(`update profiles set push_token = 'phone-4' where id = $1`, [to.id]);
    await write(to, thandi);
    // Sent before the block, so its notification already exists and the claim has to check for the
    // block itself.
    await write(foe, to, { body: 'I know where you are' });
    await write(thandi, to);
    await to.client.from('user_blocks').insert({ blocker_id: to.id, blocked_id: foe.id }).throwOnError();
    const { data } = await (await backend.service()).rpc('claim_pushes');
    expect(data).toEqual([expect.objectContaining({ body: 'Hi' })]);
  });

  test("push notifications name the carpool partner after the event's deletion", async () => {
    const [to, driver] = [await newcomer(), await newcomer()];
    await backend.sql(`update profiles set push_token = 'phone-5' where id = $1`, [to.id]);
    const data = JSON.stringify({ event_id: event, rides_with: driver.id });
    await backend.insert('notifications', { recipient_id: to.id, event_id: event, type: 'lift_doubt', data });
    const claimed = await (await backend.service()).rpc('claim_pushes');
    // The partner's id must pass from the stored `data` into the push unchanged.
    expect(claimed.data).toEqual([
      expect.objectContaining({ data: expect.objectContaining({ rides_with: driver.id }) }),
    ]);
  });

  test('plays no sound for acts in quick succession', async () => {
    const to = await newcomer();
    await backend.sql(`update profiles set push_token = 'phone-3' where id = $1`, [to.id]);
    // The acts are 50, 15 and 10 minutes old, so the gaps between them are 35 minutes and 5
    // minutes. Only the last follows closely enough to be pushed quietly.
    await backend.sql(
      `insert into notifications (recipient_id, event_id, type, body, created_at)
       select $1, $2, 'now_playing', minutes, now() - minutes * interval '1 minute' from unnest(array[50, 15, 10]) minutes`,
      [to.id, event],
    );
    const { data } = await (await backend.service()).rpc('claim_pushes');
    // Acts of the same event share one `place`, whether they make a sound or not.
    expect(
      (data as Record<string, unknown>[]).map(({ body, is_quiet, place }) => [body, is_quiet, place]),
    ).toEqual([
      ['50', undefined, `${event}-stage`],
      ['15', undefined, `${event}-stage`],
      ['10', true, `${event}-stage`],
    ]);
  });

  test('plays the same sounds at night as the open app', async () => {
    // Reads the types out of the source of `app.build_notifications`: each `when … then` is found
    // first, then each quoted word in it. A branch for 'a', 'b' thus yields two types, and a type
    // added there is tested without changing this list.
    const kinds = await backend.sql(
      `select kind, app.can_make_sound(kind, '2026-12-24T03:00+02:00') as sounds
       from regexp_matches(pg_get_functiondef('app.build_notifications'::regproc), 'when (.+?) then', 'g') listed,
         regexp_matches(listed[1], '''(\\w+)''', 'g') named, unnest(named) kind`,
    );
    // If the patterns stopped matching, both lists below would be empty and equal, and the test
    // would pass without checking anything.
    expect(kinds.length).toBeGreaterThan(30);
    // At three in the morning, the database must allow a sound for exactly the types to which the
    // app gives high priority.
    expect(kinds.filter(({ sounds }) => sounds)).toEqual(
      kinds.filter(({ kind }) => notificationPriority(kind) === 'high'),
    );
  });

  // The night ends at 08:00 sharp: 07:59 is still silent. Some types ignore the hour, and a
  // profile visit makes no sound even at noon.
  test.each([
    ['follow', '23:30', false],
    ['follow', '07:59', false],
    ['follow', '08:00', true],
    ['profile_view', '12:00', false],
    ['event_cancelled', '23:30', true],
    ['message', '03:00', true],
    ['event_role', '23:30', true], // for example, to take over the door
  ])('plays a sound for type %s at %s: %s', async (type, time, sounds) => {
    const [row] = await backend.sql('select app.can_make_sound($1, $2) as sounds', [
      type,
      `2026-12-24T${time}+02:00`,
    ]);
    expect(row.sounds).toBe(sounds);
  });

  // With an event given, its date counts too. At 01:00 a change or cancellation may wake people
  // for an event on the same day but not for one a month away, while a waitlist offer may do so in
  // both cases.
  test.each([
    ['event_update', '2026-12-24', '01:00', true],
    ['event_update', '2027-01-23', '01:00', false],
    ['event_update', '2027-01-23', '12:00', true],
    ['event_cancelled', '2027-01-23', '01:00', false],
    ['waitlist', '2027-01-23', '01:00', true],
  ])(
    '%s of an event on %s plays a sound on 24 December at %s: %s',
    async (type, event_date, time, sounds) => {
      const id = await backend.insert('events', { author_id: organiser.id, title: 'Marabi', event_date });
      const [row] = await backend.sql('select app.can_make_sound($1, $2, $3) as sounds', [
        type,
        `2026-12-24T${time}+02:00`,
        id,
      ]);
      expect(row.sounds).toBe(sounds);
    },
  );
});

describe('notifications to strangers', () => {
  // Leaves out silent notifications, so the limits below are about those that make a sound.
  const rungBy = (who: Person) => count('notifications', 'actor_id = $1 and not is_silent', [who.id]);
  const crowd = (size: number) => Promise.all(Array.from({ length: size }, newcomer));
  // Eight days old, which is enough for the higher limit of 20.
  const grown = async () => {
    const who = await newcomer();
    await backend.sql(`update profiles set created_at = now() - interval '8 days' where id = $1`, [who.id]);
    return who;
  };

  test('are limited to five a day for new accounts and 20 for others', async () => {
    for (const [who, maxNotifications] of [
      [await newcomer(), 5],
      [await grown(), 20],
    ] as const) {
      const strangers = await crowd(24);
      // Stops one short of the limit, at 4 or 19 messages, to leave a single place for the
      // invitation.
      for (const to of strangers.slice(0, maxNotifications - 1))
        expect((await write(who, to)).error).toBeNull();
      const party = await backend.insert('events', { author_id: who.id, title: 'Sale' });
      const invite = async (guests: Person[]) =>
        (
          await who.client.rpc('invite_to_event', {
            p_event_id: party,
            p_user_ids: guests.map(({ id }) => id),
          })
        ).data;
      // Messages and invitations share the limit: of 24 people invited, one is notified.
      expect(await invite(strangers)).toBe(1);
      const crew = (await who.client.rpc('create_crew', { p_name: 'Sale' })).data.id;
      const last = strangers[23];
      const inviteResponse = await who.client
        .from('crew_invites')
        .insert({ crew_id: crew, inviter_id: who.id, invitee_id: last.id })
        .select('id')
        .single();
      expect((await notify(who, 'crew_invite', inviteResponse.data!.id)).data).toBe(0);
      // The limit stops the notification and not the message, which is still stored.
      expect((await write(who, last)).error).toBeNull();
      // Both numbers are the same but add up differently. For a new account, 4 messages and 1
      // invitation made a sound, while 4 messages and this last one were stored.
      expect([await rungBy(who), await count('messages', 'sender_id = $1', [who.id])]).toEqual([
        maxNotifications,
        maxNotifications,
      ]);

      // Profile visits have a separate limit.
      for (const { id } of strangers) await notify(who, 'profile_view', id);
      // 24 visits are more than either limit, so the visits add 5 or 20 of their own and the total
      // doubles.
      expect(await rungBy(who)).toBe(2 * maxNotifications);

      // Followers and guests of the sender don't count towards the limit.
      await addFollow(backend, strangers[20], who);
      await backend.insert('event_rsvps', { event_id: party, user_id: strangers[21].id, status: 'going' });
      // One of the three now follows the sender and one is a guest, so both are reached despite
      // the used-up limit. The third is still a stranger and isn't.
      expect(await invite(strangers.slice(20, 23))).toBe(2);
    }
  });

  test("reach only discoverable users and don't reveal their age", async () => {
    const host = await grown();
    const [open, undiscoverable, ghost, fan] = await crowd(4);
    // The fan is as undiscoverable as the other person, but follows the host and must therefore
    // still be reached.
    await backend.sql('update profiles set is_discoverable = false where id = any ($1)', [
      [undiscoverable.id, fan.id],
    ]);
    await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
    await addFollow(backend, fan, host);
    await backend.sql(`update profiles set birth_date = '1990-01-01' where id = $1`, [open.id]);
    // The invited person, born in 1990, is below the age limit of 90 and is notified all the same.
    // Leaving them out would tell the host something about their age.
    const party = await backend.insert('events', { author_id: host.id, title: 'Braai', age_restriction: 90 });
    await host.client.rpc('invite_to_event', {
      p_event_id: party,
      p_user_ids: [open, undiscoverable, ghost, fan].map(({ id }) => id),
    });
    const notifications = await backend.sql('select recipient_id from notifications where event_id = $1', [
      party,
    ]);
    expect(notifications.map(({ recipient_id }) => recipient_id).sort()).toEqual([open.id, fan.id].sort());
  });

  test("aren't repeated after being dismissed, even before their push", async () => {
    const [from, to] = await crowd(2);
    await backend.sql(`update profiles set push_token = 'phone-6' where id = $1`, [to.id]);
    await addFollow(backend, from, to);
    for (let times = 0; times < 3; times++) {
      await notify(from, 'follow', to.id);
      // The first round creates the notification and the deletion below dismisses it. In the later
      // rounds nothing may appear, although the row that would prove the earlier sending is gone
      // and its push was never claimed.
      expect(await count('notifications', 'recipient_id = $1', [to.id])).toBe(times ? 0 : 1);
      await to.client.from('notifications').delete().eq('recipient_id', to.id);
    }
  });

  test('are sent once each when the host leaves and returns', async () => {
    const [host, guest] = await crowd(2);
    // Far in the future, so that the event is still to come whenever the test runs.
    const party = await backend.insert('events', {
      author_id: host.id,
      title: 'On and off',
      event_date: '2099-01-01',
    });
    await backend.insert('event_rsvps', { event_id: party, user_id: guest.id, status: 'going' });
    let rings = 0;
    // After each switch the guest has exactly one notification, so the cancellation and the return
    // replace each other and don't pile up.
    const switchAccount = async (name: string, type: string) => {
      expect((await host.client.rpc(name, { p_user_id: host.id })).data).toBe(true);
      const notifications = await notificationsTo(guest);
      expect(notifications).toMatchObject([{ type }]);
      if (!notifications[0].is_silent) rings++;
    };
    for (let times = 0; times < 20; times++) {
      await switchAccount('request_deletion', 'event_cancelled');
      await switchAccount('keep_account', 'event_back');
    }
    // Forty switches update the guest's notification each time, but just two of them make a sound.
    expect(rings).toBe(2);
  });
});
