/*
 * Follows reported content from the report to the moderator's decision and looks at what remains
 * afterwards. The usual path is that one person posts, another calls report, the admin reads the
 * text through reported_content, and applyModeration removes or restores the item. Several tests
 * edit or delete the source between report and reading, because moderators must still see what was
 * reported. The backend and its moderation queue are shared, so checks on the queue look for
 * particular ids instead of comparing the whole queue.
 */
import { randomUUID } from 'node:crypto';
import {
  ada,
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

// Runs while the file loads, before the tests are defined. The imported ada, admin and backend are
// read only inside callbacks, never at the top level.
setUpModeration();

test('a player card made to shame a user can be reported and removed', async () => {
  const [bully, friend] = await backend.people('card_bully', 'shamed_friend');
  // Only the first card is reported. The second shows that a decision about one card leaves the
  // author's other card alone, while a suspension reaches both.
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
  const party = await addFutureEvent(ada);
  await backend.insert('event_guests', { event_id: party, player_id: cards[0], added_by: ada.id });
  // Sorted because the ids are random and the ranking doesn't matter here. The checks compare the
  // full list, so they also need a board without players from elsewhere.
  const onBoard = async () =>
    (await backend.guest().rpc('search_top_players', { p_limit: 100 }))
      .data!.map(({ id }: { id: string }) => id)
      .sort();
  // Sorts a copy: cards itself must keep its order, since cards[0] stays the reported one in the
  // lines below.
  expect(await onBoard()).toEqual([...cards].sort());

  await report(friend, 'card', cards[0]);
  const reported = await admin.client.rpc('reported_content', { p_type: 'card', p_id: cards[0] });
  expect(reported.data).toMatchObject([
    { author_id: bully.id, words: expect.stringContaining(card.headline) },
  ]);
  await applyModeration('card', cards[0], 'remove');
  // Removing the card also takes it off the line-up of ada's event. The next test has the case in
  // which the act must stay.
  expect(await backend.sql('select from event_guests where event_id = $1', [party])).toEqual([]);
  expect([await areVisible('players', cards), await onBoard()]).toEqual([[false, true], [cards[1]]]);

  await suspendPerson(bully);
  expect([await areVisible('players', cards), await onBoard()]).toEqual([[false, false], []]);
  // Lifting the suspension brings back cards[1] but not cards[0], because the removal by a
  // moderator is separate from the suspension and outlasts it.
  await restorePerson(bully);
  expect([await areVisible('players', cards), await onBoard()]).toEqual([[false, true], [cards[1]]]);
});

test('removing a card keeps the act on the line-up if a stranger had claimed the card', async () => {
  const [stranger, friend] = await backend.people('card_thief', 'card_reader');
  const party = await addFutureEvent(ada);
  const card = randomUUID();
  // Here the card comes into being through ada's tag, with an id chosen in advance so that the
  // test can refer to it later.
  await ada.client
    .rpc('tag_guest', {
      p_id: randomUUID(),
      p_event_id: party,
      p_player_id: card,
      p_role: 'dj',
      p_new_name: 'DJ Real',
    })
    .throwOnError();
  // The stranger first puts their own id on the card and only then changes the headline, so the
  // abusive text is the work of someone who merely claimed the card.
  await stranger.client.from('players').update({ user_id: stranger.id }).eq('id', card).throwOnError();
  await stranger.client.from('players').update({ headline: 'Vile' }).eq('id', card).throwOnError();
  await report(friend, 'card', card);
  await applyModeration('card', card, 'remove');
  expect(await areVisible('players', [card])).toEqual([false]);
  const { data } = await friend.client
    .from('event_guests')
    .select('guest_name, player_id')
    .eq('event_id', party);
  // The link to the removed card is gone but the name stays, so one person's claim can't push a
  // real act off somebody else's event.
  expect(data).toEqual([{ guest_name: 'DJ Real', player_id: null }]);
});

test('an abusive club page can be removed, even after its founder is suspended', async () => {
  const [founder, friend] = await backend.people('club_bully', 'club_reader');
  const texts = { name: 'Call Naledi FC', bio: 'She does it for free: 082 555 0134' };
  const banner_url = founder.file('naledi.jpg');
  const club = randomUUID();
  await founder.client
    .from('clubs')
    .insert({ id: club, ...texts, banner_url })
    .throwOnError();
  // The suspension comes before the report, so reporting, reading and removing all have to work
  // for a club whose founder is already suspended.
  await suspendPerson(founder);
  expect(await areVisible('clubs', [club])).toEqual([true]); // the club may have other members
  await report(friend, 'club', club);
  const { data } = await admin.client.rpc('get_moderation_queue');
  // Looks for one entry, since other tests may leave items in the same queue.
  expect(data).toContainEqual(expect.objectContaining({ content_type: 'club', content_id: club }));
  const reported = await admin.client.rpc('reported_content', { p_type: 'club', p_id: club });
  // The expected words are the name and the bio on separate lines, in the order of the keys in
  // texts. Swapping those keys would break the comparison.
  expect(reported.data).toMatchObject([{ words: Object.values(texts).join('\n'), pictures: [banner_url] }]);
  await applyModeration('club', club, 'remove');
  expect(await areVisible('clubs', [club])).toEqual([false]);
  // Hiding the club isn't enough, as its banner would remain in storage. One row for the club in
  // the deletion queue shows that the file is due to go as well.
  expect(await backend.sql('select from app.file_deletion_queue where row_id = $1', [club])).toHaveLength(1);
});

test('texts on routes and crew names can be reported and removed', async () => {
  const [bully, friend] = await backend.people('route_bully', 'crew_friend');
  const [crew, route] = [randomUUID(), randomUUID()];
  await bully.client
    .rpc('create_crew', { p_id: crew, p_name: 'Naledi lies', p_description: '082' })
    .throwOnError();
  await backend.insert('crew_members', { crew_id: crew, user_id: friend.id });
  // The route's title and its stop give the same two lines as the crew's name and description,
  // "Naledi lies" and "082", so one expectation in the loop serves both kinds.
  const shaming = { title: 'Naledi lies', stops: [{ title: '082', icon: 'flag' }] };
  await bully.client
    .from('routes')
    .insert({ id: route, ...shaming })
    .throwOnError();
  for (const [kind, table, id] of [
    ['crew', 'crews', crew],
    ['route', 'routes', route],
  ]) {
    await report(friend, kind, id);
    const reported = await admin.client.rpc('reported_content', { p_type: kind, p_id: id });
    expect(reported.data).toMatchObject([{ words: 'Naledi lies\n082', author_id: bully.id }]);
    await applyModeration(kind, id, 'remove');
    // For crews and routes the row itself has to be gone, not just out of sight.
    expect(await backend.sql(`select from ${table} where id = $1`, [id])).toEqual([]);
  }
  const another = await backend.insert('routes', { user_id: bully.id, title: 'Again' });
  // A failed request has no data and gives undefined, which equals neither 1 nor 0. An error
  // therefore can't pass for "hidden by the block".
  const reads = async () => (await friend.client.from('routes').select('id').eq('id', another)).data?.length;
  expect(await reads()).toBe(1);
  await friend.client
    .from('user_blocks')
    .insert({ blocker_id: friend.id, blocked_id: bully.id })
    .throwOnError();
  expect(await reads()).toBe(0);
});

// Each item hides the threat in a less obvious field: a career title, an act in the schedule, an
// option of a poll, the artist of a song, a sticker on a reel. A field that reported_content
// leaves out makes the check for its kind fail.
test('moderators can read all content of a reported user', async () => {
  const [sly, reader] = await backend.people('sly_writer', 'sly_reader');
  const party = await addFutureEvent(ada);
  const threat = 'I know where you sleep';
  await backend.sql('update profiles set career_title = $2 where id = $1', [sly.id, threat]);
  const playlist_id = await backend.insert('event_playlists', { event_id: party });
  // The body is harmless. The threat is in the title of the event attached to the message, so
  // moderators need the text of that event too.
  const eventMessage = { sender_id: sly.id, recipient_id: reader.id, body: 'Check out this Yolv!' };
  const reportedItems = {
    user: sly.id,
    message: await backend.insert('messages', {
      ...eventMessage,
      event_id: await addFutureEvent(sly, { title: threat }),
    }),
    event: await addFutureEvent(sly, { schedule: JSON.stringify([{ time: '20:00', title: threat }]) }),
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
  const reel_id = await addReel(sly, { metadata: { stickers: [{ text: threat, y: 0.5, style: 'box' }] } });
  // Reports about reels go into their own table, which is why the reel is missing from
  // reportedItems and joins only for the reading below.
  await reader.client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();
  for (const [kind, id] of Object.entries(reportedItems)) await report(reader, kind, id);
  for (const [p_type, p_id] of Object.entries({ ...reportedItems, reel: reel_id })) {
    const { data } = await admin.client.rpc('reported_content', { p_type, p_id });
    // Comparing p_type along with the words makes a failure show which kind lost its text.
    expect({ p_type, words: data[0].words }).toEqual({ p_type, words: expect.stringContaining(threat) });
    await applyModeration(p_type, p_id, 'restore');
  }
});

// The third column is a function because the ids exist only once the test runs. For
// 'club_invitations', for example, id is the new club, sly the inviter and pal the invitee.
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
  // The table name is part of the usernames, so the rows of this table of cases don't ask for the
  // same name twice.
  const [sly, pal] = await Promise.all(['teller', 'told'].map((name) => backend.person(`${name}_${table}`)));
  const id =
    kind === 'user'
      ? sly.id
      : kind === 'event'
        ? await addFutureEvent(sly)
        : await backend.insert('clubs', { name: 'Night FC', owner_id: sly.id });
  await backend.insert(table, rowOf({ sly: sly.id, pal: pal.id, id }));
  await report(pal, kind, id);
  // Empties the whole table, not just the row of this case, so nothing can be read from the source
  // any more.
  await backend.sql(`delete from ${table}`);
  // The second report is made when the text no longer exists. It must neither overwrite the stored
  // copy with less nor add the text again.
  await report(ada, kind, id);
  const { data } = await admin.client.rpc('reported_content', { p_type: kind, p_id: id }).throwOnError();
  // Splitting at the text gives one part more than it has occurrences. Two parts mean exactly one;
  // a lost text would give one part and a repeated one three.
  expect(data[0].words.split('Pay 082 first')).toHaveLength(2);
  await applyModeration(kind, id, 'restore');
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
  // Writes the stored copy directly, which stands for a report whose content has since been
  // deleted. No row with this id was ever in the table itself.
  const [{ id }] = await backend.sql(
    `insert into app.reported_content_snapshots (kind, id, pictures) values ($1, gen_random_uuid(), '{}') returning id`,
    [kind],
  );
  const options = ['a', 'b']; // validated before the id
  // Apart from a poll's options, the row has nothing but the id. The refusal must therefore come
  // before missing required columns are noticed, or the message would be a different one. For
  // other kinds the spread of false adds no field.
  const { error } = await ada.client.from(table).insert({ id, ...(kind === 'poll' && { options }) });
  expect(error?.message).toBe('invalid input: this was reported and is no longer here');
});

test('a second report adds newer texts and keeps the earlier ones', async () => {
  const host = await backend.person('long_host');
  // A hundred acts with 240 letters each make more than 24,000 characters, so the short texts
  // around them must survive next to a very long one.
  const schedule = Array.from({ length: 100 }, (_, act) => ({
    time: '20:00',
    title: `${act} ${'la'.repeat(120)}`,
  }));
  const price = JSON.stringify({ general: '50', 'Under 18s': '20' });
  const id = await addFutureEvent(host, {
    description: 'No under 18s',
    price,
    schedule: JSON.stringify(schedule),
  });
  await backend.insert('event_updates', { event_id: id, author_id: host.id, message: 'Pay 082 first' });
  await report(ada, 'event', id);
  // The new description "under 18s" is contained in the old "No under 18s". If the texts were
  // compared by substring, it would count as known and be lost, although it says the opposite.
  await host.client.from('events').update({ description: 'under 18s' }).eq('id', id).throwOnError();
  await report(await backend.person('late_reader'), 'event', id);
  const { data } = await admin.client.rpc('reported_content', { p_type: 'event', p_id: id }).throwOnError();
  const reportedLines: string[] = data[0].words.split('\n');
  // Keeps the few lines of interest. Acts such as "18 lala…" don't match, because no s follows the
  // number. The newer text comes last, after what the first report stored.
  expect(reportedLines.filter((line) => /18s|082/.test(line))).toEqual([
    'No under 18s',
    'general 50 · Under 18s 20',
    'Pay 082 first',
    'under 18s',
  ]);
  await applyModeration('event', id, 'restore');
});

test('the host can report a threat in an anonymous review', async () => {
  const [host, threat, otherUser] = await backend.people('rated_host', 'rating_ghost', 'rating_reader');
  // The review belongs to threat, while the event belongs to host. Only the host is expected to be
  // able to report it.
  const at = { event_id: await addFutureEvent(host, { event_date: '2026-01-01' }), user_id: threat.id };
  const id = await backend.insert('event_ratings', { ...at, rating: 1, review: 'I know where you sleep' });
  const reviewReport = { target_type: 'review', target_id: id, reason: 'Safety concern' };
  // A bystander gets the wording used for deleted content, so the answer doesn't confirm that the
  // review exists.
  expect((await otherUser.client.from('reports').insert(reviewReport)).error?.message).toMatch(
    /no longer here/,
  );
  await report(host, 'review', id);
  const reported = await admin.client.rpc('reported_content', { p_type: 'review', p_id: id });
  // The review is anonymous to the host, but moderators get the id of its author.
  expect(reported.data).toMatchObject([{ words: 'I know where you sleep', author_id: threat.id }]);
  // The host can't delete ratings.
  expect((await host.client.rpc('take_down_all', { p_kind: 'review', p_id: id })).error).not.toBeNull();
  await applyModeration('review', id, 'remove');
  expect(await backend.sql('select from event_ratings where id = $1', [id])).toEqual([]);
});

test('a provider can report a threat in a booking or its review', async () => {
  const [client, provider, otherUser] = await backend.people('job_client', 'job_provider', 'job_reader');
  const threat = 'I know where you sleep';
  const sides = { client_id: client.id, provider_id: provider.id };
  const job = { ...sides, pickup_address: threat, scheduled_at: 'tonight', status: 'completed' };
  const booking = await backend.insert('service_bookings', job);
  // Number() makes the comparisons below numeric even if the driver returns the score as a string.
  const trust = async () => {
    const [row] = await backend.sql('select social_integrity_score from profiles where id = $1', [
      provider.id,
    ]);
    return Number(row.social_integrity_score);
  };
  // Taken before the review exists. The single star must lower the score, and removing the review
  // must bring back exactly this value.
  const before = await trust();
  const feedback = await backend.insert('service_reviews', {
    booking_id: booking,
    reviewer_id: client.id,
    rating: 1,
    comment: threat,
  });
  expect(await trust()).toBeLessThan(before);
  // The booking is handled first, so the review must still be reportable and readable after its
  // booking was moderated.
  for (const [kind, id] of Object.entries({ booking, feedback })) {
    // Someone who is neither client nor provider is refused, and report passes the error on as a
    // rejection.
    await expect(report(otherUser, kind, id)).rejects.toMatchObject({
      message: expect.stringContaining('no longer here'),
    });
    await report(provider, kind, id);
    const reported = await admin.client.rpc('reported_content', { p_type: kind, p_id: id });
    expect(reported.data).toMatchObject([{ words: expect.stringContaining(threat), author_id: client.id }]);
    await applyModeration(kind, id, 'remove');
  }
  expect((await provider.client.from('service_reviews').select('id')).data).toEqual([]);
  expect(await trust()).toBe(before);
  // The booking or its dispute stays without the text.
  expect((await provider.client.rpc('my_bookings')).data).toMatchObject([
    { id: booking, status: 'completed', pickup_address: null, scheduled_at: null },
  ]);
});

test("content that outlives its author's account can still be moderated", async () => {
  const [bully, removed, friend, member] = await backend.people(
    'gone_bully',
    'removed_bully',
    'bully_reader',
    'bully_heir',
  );
  // The first id is for the card and the other two are for clubs, which differ only in that
  // clubs[0] gets another member.
  const [card, ...clubs] = [randomUUID(), randomUUID(), randomUUID()];
  await bully.client
    .from('players')
    .insert({ id: card, created_by: bully.id, full_name: 'Naledi does it for free' })
    .throwOnError();
  await bully.client
    .from('clubs')
    .insert(clubs.map((id) => ({ id, name: 'Call Naledi FC' })))
    .throwOnError();
  await backend.insert('club_memberships', { club_id: clubs[0], user_id: member.id });
  const party = await addFutureEvent(ada);
  const createPoll = (author_id: string) =>
    backend.insert('event_polls', {
      event_id: party,
      author_id,
      question: 'Who has had Naledi?',
      options: '["Me","All"]',
    });
  // The polls are alike except for their authors: bully deletes the account by choice, while the
  // other author is first removed by the moderators.
  const [poll, withheld] = [await createPoll(bully.id), await createPoll(removed.id)];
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
  // The reports have to be made while both accounts still exist, since the erasure below takes
  // some of the content with it.
  for (const [kind, ids] of Object.entries(postedContent))
    for (const id of ids) await report(friend, kind, id);
  await backend.sql('select app.remove_person($1)', [removed.id]);
  // Content of suspended accounts is kept as evidence for 90 days.
  await backend.sql(`update app.removed_people set removed_at = now() - interval '91 days'`);
  // Eight days since the request is more than the week for which erase_account otherwise refuses,
  // so it must answer true for both. The removed person also had to get past the 90 days.
  for (const { id } of [bully, removed]) {
    await backend.sql(
      `update profiles set deletion_requested_at = now() - interval '8 days', deleted_at = now() where id = $1`,
      [id],
    );
    expect(await backend.sql('select erase_account($1) as done', [id])).toEqual([{ done: true }]);
  }
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const waits = data.map(({ content_id }: { content_id: string }) => content_id);
  // What others still use stays: the card, the poll, the song and the club with a member. The
  // empty club, the echo, the booking and the removed person's poll leave the queue with their
  // author.
  const [stay, go] = [
    [card, poll, song, clubs[0]],
    [clubs[1], echo, withheld, booking],
  ];
  // Filtering the known ids keeps their order, so the queue's own order doesn't matter. The result
  // equals stay only if none of the ids in go is still waiting.
  expect([...stay, ...go].filter((id) => waits.includes(id))).toEqual(stay);
  await applyModeration('card', card, 'remove');
  await applyModeration('club', clubs[0], 'remove');
  // clubs[0] is hidden by the decision just made, while clubs[1] had already gone with its
  // founder.
  expect([await areVisible('players', [card]), await areVisible('clubs', clubs)]).toEqual([
    [false],
    [false, false],
  ]);
});

test('keeps evidence of threats for a week after a deletion request', async () => {
  const [threat, target] = await backend.people('threatener', 'threatened');
  const id = await backend.insert('messages', {
    sender_id: threat.id,
    recipient_id: target.id,
    body: 'I wait outside your school',
  });
  await report(target, 'message', id);
  const erase = async () => (await backend.sql('select erase_account($1) as done', [threat.id]))[0].done;
  const read = async () => (await admin.client.rpc('reported_content', { p_type: 'message', p_id: id })).data;
  // Called twice because asking again must not shorten the wait.
  expect([await erase(), await erase()]).toEqual([false, false]);
  expect(await areVisible('profiles', [threat.id])).toEqual([false]);
  expect(await read()).toMatchObject([{ words: 'I wait outside your school', author_name: 'threatener' }]);
  // Moves the date that erase_account stored at the first call. Had it stored none, the
  // subtraction would give null and the account would still not be erased.
  await backend.sql(
    `update profiles set deletion_requested_at = deletion_requested_at - interval '8 days' where id = $1`,
    [threat.id],
  );
  expect(await erase()).toBe(true);
  // The recipient keeps the message for 30 days, as from a deleted account, and so do moderators.
  expect(await read()).toMatchObject([
    { words: 'I wait outside your school', author_name: expect.stringMatching(/^deleted_/) },
  ]);
});
