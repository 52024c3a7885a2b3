/*
 * Checks what happens when single items are taken down, by moderators or by an event's own team,
 * rather than a whole account. The tests create content through the backend or as its author,
 * remove it, then read it back as the people affected. Two concerns run through them: no text its
 * author has planted may live on in notifications, reels or feeds, and a removal must not tell a
 * host which posts share an anonymous author. Order matters where an author edits something
 * between the report and the decision.
 */
import type { Person } from '../../server/testing';
import { localDay } from '../../src/core/time/time';
import {
  ada,
  addEstablishedUser,
  addFutureEvent,
  addReel,
  admin,
  applyModeration,
  backend,
  report,
  setUpModeration,
  suspendPerson,
} from './moderationSetup';

setUpModeration();

test('the owner of a mission is notified when a moderator removes it', async () => {
  const owner = await backend.person('mission_owner');
  const business_id = await backend.insert('business_profiles', { user_id: owner.id, business_name: 'Fire' });
  const id = await backend.insert('ad_campaigns', {
    business_id,
    name: 'Pap night',
    headline: 'Pay 082 first',
    status: 'active',
  });
  await report(ada, 'mission', id);
  await applyModeration('mission', id, 'remove');
  // The body is the campaign's name, not its headline, and the exact match also rules out a second
  // notification.
  const pings = await backend.sql('select title, body from notifications where recipient_id = $1', [
    owner.id,
  ]);
  expect(pings).toEqual([{ title: 'A moderator took down your Mission', body: 'Pap night' }]);
});

test("only the event's team can remove all posts of one user there", async () => {
  const [host, flooder, otherUser] = await backend.people('page_host', 'page_flooder', 'page_guest');
  const [party, elsewhere] = [await addFutureEvent(host), await addFutureEvent(ada)];
  const playlist_id = await backend.insert('event_playlists', { event_id: party });
  // Filled person by person, party first: ids[0] is the flooder's echo at the party, ids[1] the
  // flooder's elsewhere, ids[2] and ids[3] the other user's.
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
  // Each attempt breaks one condition: a caller outside the team, an echo at another event, a kind
  // that doesn't fit the id, and a caller who isn't signed in.
  const attempts = [
    [flooder, 'echo', ids[2]],
    [host, 'echo', ids[1]], // at another host's event
    [host, 'message', ids[0]],
    [{ client: backend.guest() }, 'echo', ids[0]],
  ] as const;
  for (const [who, kind, id] of attempts) expect((await takeDown(who, kind, id)).error).not.toBeNull();
  // Four is the echo, photo, chat line and song at the party. It also shows that the refused
  // attempts removed none of them.
  expect((await takeDown(host, 'echo', ids[0])).data).toBe(4);
  expect((await ada.client.rpc('playlist_tracks', { p_playlist_id: playlist_id })).data).toMatchObject([
    { added_by: otherUser.id },
  ]);
  const remaining = async (event_id: string) =>
    Promise.all(
      ['event_echoes', 'event_photos', 'event_lines'].map(
        async (list) => (await ada.client.rpc(list, { p_event_id: event_id })).data.length,
      ),
    );
  // At the party one of two posts is left in each list. Elsewhere both remain, so the removal
  // stops at the event.
  expect([await remaining(party), await remaining(elsewhere)]).toEqual([
    [1, 1, 1],
    [2, 2, 2],
  ]);
});

test("removing an anonymous post doesn't reveal its author's other posts", async () => {
  const [host, critic] = await backend.people('sour_host', 'fair_critic');
  const event_id = await addFutureEvent(host);
  const say = (table: string, row: object) =>
    critic.client
      .from(table)
      .insert({ event_id, ...row })
      .throwOnError();
  const change = (identity_mode: string) =>
    critic.client.from('profiles').update({ identity_mode }).eq('id', critic.id).throwOnError();
  const remaining = async (list: string, text: string) =>
    (await host.client.rpc(list, { p_event_id: event_id })).data.map((row: any) => row[text]).sort();
  // Leaves three groups by one author: a public echo, two requests, and two echoes written as a
  // ghost. Posts keep the mode they were written in, so switching back to public doesn't merge
  // them.
  await say('echoes', { body: 'Lovely roof' });
  for (const content of ['Another host', 'Water']) await say('pulse_requests', { content });
  await change('ghost');
  for (const body of ['He shoved me', 'Stay away']) await say('echoes', { body });
  await change('public');

  const [request, echoes] = await Promise.all(
    ['event_requests', 'event_echoes'].map(
      async (list) => (await host.client.rpc(list, { p_event_id: event_id })).data,
    ),
  );
  const takeDown = async (p_kind: string, p_id: string) =>
    (await host.client.rpc('take_down_all', { p_kind, p_id })).data;
  // Both requests go, but no echo. Had the author's echoes gone too, the host would learn who
  // wrote the requests. The same holds for the ghost echoes below, which take only each other
  // along.
  expect(await takeDown('request', request[0].id)).toBe(2);
  expect(await remaining('event_echoes', 'body')).toEqual(['He shoved me', 'Lovely roof', 'Stay away']);
  // Puts a request back, since the removal above took both. The next two removals must leave it
  // alone.
  await backend.insert('pulse_requests', { event_id, user_id: critic.id, content: 'Water' });
  expect(await takeDown('echo', echoes.find(({ body }: any) => body === 'Stay away').id)).toBe(2);
  expect(await remaining('event_echoes', 'body')).toEqual(['Lovely roof']);
  // Counts 1 although the same author still has a request here. A result of 2 would link the named
  // echo to it.
  expect(await takeDown('echo', echoes.find(({ body }: any) => body === 'Lovely roof').id)).toBe(1);
  expect(await remaining('event_requests', 'content')).toEqual(['Water']);
  // If the author is unknown or the host, only the reported row is deleted.
  for (const author_id of [null, host.id]) {
    // Both polls share an author_id, and only the first is taken down. Treating null as an
    // ordinary author would match both and return 2. One 'Which floor?' survives per pass, hence
    // two at the end.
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
    expect(await takeDown('poll', id)).toBe(1);
  }
  expect(await remaining('event_poll_results', 'question')).toEqual(['Which floor?', 'Which floor?']);
});

test("an alias whose posts were removed can't post there for a day", async () => {
  const [host, ghost] = await backend.people('calm_host', 'loud_ghost');
  const event_id = await addFutureEvent(host);
  const change = (identity_mode: string) =>
    ghost.client.from('profiles').update({ identity_mode }).eq('id', ghost.id).throwOnError();
  // Gives the error message, or undefined on success, so refused and accepted writes can be
  // compared in one list.
  const write = async (table: string, row: object) =>
    (await ghost.client.from(table).insert(row)).error?.message;
  const threat = { event_id, message: 'I am outside' };
  const bannedError = expect.stringContaining('has removed your posts');
  await change('ghost');
  expect(await write('event_chat_messages', threat)).toBeUndefined();
  const [chatMessage] = (await host.client.rpc('event_lines', { p_event_id: event_id })).data;
  await host.client.rpc('take_down_all', { p_kind: 'line', p_id: chatMessage.id }).throwOnError();
  const playlist_id = await backend.insert('event_playlists', { event_id });
  const song = { playlist_id, added_by: ghost.id, track_id: '1', title: 'A', dedication: 'I am outside' };
  // The ban covers chat, echoes and songs at this event, though only a chat line was removed. The
  // fourth write goes to another host's event and succeeds.
  expect([
    await write('event_chat_messages', threat),
    await write('echoes', { event_id, body: 'I am outside' }),
    await write('event_playlist_tracks', song),
    await write('echoes', { event_id: await addFutureEvent(ada), body: 'Elsewhere' }),
  ]).toEqual([bannedError, bannedError, bannedError, undefined]);
  // After a crash, Postgres empties unlogged tables: the ban must not be in one.
  const [{ persistence }] = await backend.sql(
    `select relpersistence as persistence from app.quotas q join pg_class c on c.oid = q.tableoid where q.resource like 'out of%' limit 1`,
  );
  // 'p' is the Postgres catalog's mark for a permanent table. Reading it through tableoid checks
  // the table that physically holds the row, even if app.quotas is partitioned.
  expect(persistence).toBe('p');
  // In public mode the user can post again, because others can block them by name and the post doesn't reveal
  // the alias.
  await change('public');
  expect(await write('echoes', { event_id, body: 'Nice' })).toBeUndefined();
});

test("guests of a suspended tour stop see its date, not the host's texts", async () => {
  const [host, guest] = await backend.people('on_tour', 'at_a_stop');
  const series_id = await backend.insert('event_series', { creator_id: host.id, name: 'Tour' });
  const stop = await addFutureEvent(host, { series_id, city: 'Durban' });
  await backend.insert('event_rsvps', { event_id: stop, user_id: guest.id, status: 'going' });
  await report(ada, 'event', stop);
  await backend.sql('update events set auto_hidden = true where id = $1', [stop]);
  // Edited while the event is already held back and before the moderator decides, so this is the
  // newest city at the moment the notification is written.
  await host.client
    .from('events')
    .update({ city: 'Durban. Pay at steal.example' })
    .eq('id', stop)
    .throwOnError();
  await applyModeration('event', stop, 'remove');
  // Neither the edited nor the original city appears. The date does, unlike in the notifications
  // for events outside a series in the next test.
  expect(await backend.sql('select body from notifications where recipient_id = $1', [guest.id])).toEqual([
    { body: '"Jazz", on Thu, 1 Jan, has been removed by our moderators.' },
  ]);
});

test("states who removed an event and deletes the host's earlier notifications", async () => {
  const [host, guest] = await backend.people('hears_late', 'stood_up');
  // Linked from the first 'Scam' night below, so a removal of that one is expected to take this
  // one along, while 'Other' stays up.
  const next_event_id = await addFutureEvent(host, { title: 'Scam', event_date: '2099-01-08' });
  const nights = [
    await addFutureEvent(host, { title: 'Scam', next_event_id }),
    await addFutureEvent(host, { title: 'Other' }),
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
  await report(ada, 'event', nights[0]);
  // The notification doesn't contain the host's latest edit.
  await backend.sql('update events set auto_hidden = true where id = $1', [nights[0]]);
  await host.client.from('events').update({ title: 'Pay 082 000 0000' }).eq('id', nights[0]).throwOnError();
  await applyModeration('event', nights[0], 'remove');
  // Of three updates, those for both 'Scam' nights are gone. The one for 'Other' stays until the
  // host is suspended.
  expect(await toldToPay()).toEqual([{ title: '📢 Other' }]);
  const removedText = '"Scam" has been removed by our moderators.';
  expect([await readNotifications(host), await readNotifications(guest)]).toEqual([
    [removedText, removedText],
    [removedText, removedText],
  ]);
  await suspendPerson(host);
  expect(await toldToPay()).toEqual([]);
  // Sends what the suspension left queued. Only the guest hears about 'Other': the host's list is
  // unchanged, whereas the removal of the 'Scam' nights was told to both.
  while ((await backend.sql('select catch_up() as more'))[0].more);
  expect([await readNotifications(host), await readNotifications(guest)]).toEqual([
    [removedText, removedText],
    [removedText, removedText, '"Other" has been removed by our moderators.'],
  ]);
});

test("removes a deleted event's title from reels, feeds and passports", async () => {
  const [host, guest, friend] = await Promise.all(
    ['caller', 'callee', 'reader'].map((name) => addEstablishedUser(name)),
  );
  for (const [user, otherUser] of [
    [guest, friend],
    [friend, guest],
  ])
    await backend.insert('follows', { follower_id: user.id, following_id: otherUser.id });
  const id = await addFutureEvent(host, {
    title: 'Call 082 555 0100',
    event_date: localDay(Date.now() - 3 * 86_400_000),
  });
  // Three traces of the same visit. The stamp and the activity carry a title of their own, 'Call',
  // so hiding the event row alone wouldn't be enough to hide them.
  const asGuest = { user_id: guest.id, event_id: id };
  await backend.insert('event_vibes', asGuest);
  await backend.insert('event_stamps', { ...asGuest, title: 'Call', created_at: '2026-01-01' });
  await backend.sql(`select app.add_activity($1, 'check_in', $2, 'event', 'Call')`, [guest.id, id]);
  const clip = { user_id: host.id, event_id: id, media_url: host.file('clip.mp4'), caption: 'Nice' };
  const post = () => host.client.from('reels').insert(clip).select('id').single().throwOnError();
  const reel_id = (await post()).data!.id;
  // What the friend sees: the title on each reel of the event, then the number of feed entries and
  // of passport stamps that mention it.
  const readEventTexts = async () => [
    (await friend.client.from('reels').select('event_title').eq('event_id', id)).data!.map(
      (row) => row.event_title,
    ),
    (await friend.client.from('activity_feed').select('id').eq('target_id', id)).data!.length,
    (await friend.client.rpc('passport', { p_user_id: guest.id })).data.length,
  ];
  expect(await readEventTexts()).toEqual([['Call 082 555 0100'], 1, 1]);
  await friend.client.from('reel_reports').insert({ reel_id, reason: 'inappropriate' }).throwOnError();
  const reportedContent = await admin.client.rpc('reported_content', { p_type: 'reel', p_id: reel_id });
  expect(reportedContent.data[0].words).toBe('Nice\nCall 082 555 0100');

  const holdBack = (suspended: boolean) =>
    backend.sql('update events set auto_hidden = $2 where id = $1', [id, suspended]);
  await holdBack(true);
  // A second reel, posted while the event is held back. It must start without a title, yet gain
  // one when the event returns, so both reels are expected to read 'Jazz' later.
  await post();
  expect(await readEventTexts()).toEqual([[null, null], 0, 0]);
  await holdBack(false);
  await host.client.from('events').update({ title: 'Jazz' }).eq('id', id).throwOnError();
  expect(await readEventTexts()).toEqual([['Jazz', 'Jazz'], 1, 1]);
  await report(friend, 'event', id);
  await applyModeration('event', id, 'remove');
  expect(await readEventTexts()).toEqual([[null, null], 0, 0]);
  // The guest's own passport keeps the stamp; it is hidden only from others, such as the friend.
  expect((await guest.client.rpc('passport', { p_user_id: guest.id })).data).toHaveLength(1);
});

test("doesn't announce the next night of a removed weekly event", async () => {
  // Uses the database's idea of today, so the test and the job agree on the date. The cast to text
  // keeps the driver from turning it into a Date object.
  const [{ last_night }] = await backend.sql('select (app.today() - 2)::text as last_night');
  const id = await addFutureEvent(ada, {
    event_date: last_night,
    is_recurring: true,
    recurrence_type: 'weekly',
  });
  await report(await backend.person('robbed'), 'event', id);
  const nights = () => backend.sql('select status from app.nights_of($1)', [id]);
  await backend.sql('select app.post_next_nights()');
  // The job has added one night to the reported one. Both must be gone after the removal, and
  // running the job again must not add a third.
  expect(await nights()).toEqual([{ status: 'published' }, { status: 'published' }]);
  await applyModeration('event', id, 'remove');
  await backend.sql('select app.post_next_nights()');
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
  const suspended = await addFutureEvent(host, { cover_url: last, auto_hidden: true });
  const changed = await addFutureEvent(host, { cover_url: first });
  // Names have the form folder/file, so the part after the slash is the poster. Other files
  // waiting to be moved are filtered out.
  const going = async () => {
    // Evidence is moved to the private bucket.
    const { data } = await (await backend.service()).rpc('files_to_move', { p_limit: 99 }).throwOnError();
    return data
      .map(({ name }: { name: string }) => name.split('/')[1])
      .filter((name: string) => posters.includes(name));
  };
  // Reported with the first poster, then switched to the last one. Removing the event has to
  // collect both, not just the one in the report.
  await report(ada, 'event', changed);
  await host.client.from('events').update({ cover_url: last }).eq('id', changed).throwOnError();
  await applyModeration('event', changed, 'remove');
  expect(await going()).toEqual([posters[0]]); // the other event still uses the last poster
  // Nobody reported this event. Once it is removed too, no event uses the last poster, so that can
  // go as well.
  await applyModeration('event', suspended, 'remove');
  expect((await going()).sort()).toEqual(posters);
});

test("a removed reel can't be restored by its author", async () => {
  const id = await addReel(ada, { caption: 'Rude', auto_hidden: true });
  await applyModeration('reel', id, 'remove');
  // The result is ignored on purpose: an error and a silently dropped change are equally fine, as
  // long as the stored row stays deleted.
  await ada.client.from('reels').update({ is_deleted: false, caption: 'Kind' }).eq('id', id);
  const [storedReel] = await backend.sql('select is_deleted from reels where id = $1', [id]);
  expect(storedReel.is_deleted).toBe(true);
});

test.each(['event', 'reel'])(
  "reports by new accounts about a %s don't hide it, but reach moderators",
  async (kind) => {
    const author = await backend.person(`author_${kind}`);
    const id = await (kind === 'event' ? addFutureEvent(author) : addReel(author));
    const table = kind === 'event' ? 'reports' : 'reel_reports';
    // Creates a new reporter whose account is the given number of days old. The report claims to
    // be from 2090; if the database believed that, a two-day-old account would seem decades old
    // when it reported.
    const report = async (number: number, days: number) => {
      const { id: reporter, client } = await backend.person(`critic_${kind}_${number}`);
      await backend.sql(`update profiles set created_at = now() - make_interval(days => $2) where id = $1`, [
        reporter,
        days,
      ]);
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
    const readQueueEntry = async () =>
      (await admin.client.rpc('get_moderation_queue')).data!.find(
        (row: { content_id: string }) => row.content_id === id,
      );

    for (let number = 0; number < 5; number++) await report(number, 2);
    expect(await isHidden()).toBe(false);
    expect(await readQueueEntry()).toMatchObject({ reports: 5 });
    // The reporters' age at the time of the report counts, not their current age.
    await backend.sql(
      `update profiles set created_at = created_at - interval '9 days' where username like 'critic%'`,
    );
    // Accounts and reports move back by the same 9 days. The first five reporters are now 11 days
    // old but were still 2 days old when they reported, so their reports must go on not counting.
    await backend.sql(`update ${table} set created_at = created_at - interval '9 days'`);
    // Four reports from accounts that are 4 days old aren't enough; the fifth, number 9, hides the
    // content. Had the first five counted, it would have been hidden sooner.
    for (let number = 5; number < 9; number++) await report(number, 4);
    expect(await isHidden()).toBe(false);
    await report(9, 4);
    expect(await isHidden()).toBe(true);
  },
);
