/*
 * Checks how reported content is queued for moderators, hidden automatically, decided on and kept
 * as evidence. Most tests take the same path: users file reports through their own clients, an
 * admin client reads `get_moderation_queue` or `reported_content`, and a decision closes the case.
 * SQL run directly on the backend moves timestamps back or changes roles, so that time limits can
 * be tested without waiting. Cases of one test can still be in the database when the next one
 * runs. That is why the tests filter the queue by their own ids and close or delete the cases they
 * opened.
 */
import type { Person } from '../../server/testing';
import {
  ada,
  addEstablishedUser,
  addFutureEvent,
  addReel,
  admin,
  applyModeration,
  areVisible,
  backend,
  moderate,
  report,
  setUpModeration,
} from './moderationSetup';

setUpModeration();

/** The columns of `get_moderation_queue` used here. */
interface QueueRow {
  content_id: string;
  /**
   * One string with a count after each reason, joined by a middle dot, as in 'Safety concern (2) ·
   * Other (1)'.
   */
  reasons: string;
  /**
   * The reporters' own texts, one line per reporter with the newest first, or null if no report
   * carried a text.
   */
  details: string | null;
}

test('ranks safety reports above all others', async () => {
  const [host, otherUser, caller, crowd] = await Promise.all(
    ['feared_host', 'rude_one', 'afraid', 'annoyed'].map((name) => addEstablishedUser(name)),
  );
  // The awaits inside the array literal run one after the other, so the event exists before the
  // reel.
  const [party, clip] = [await addFutureEvent(host), await addReel(host)];
  // Reel reports have their own table, `reel_reports`, so this one is inserted directly instead of
  // through `report`. It also arrives before the report about the event, which is nevertheless
  // expected first.
  const fear = { reel_id: clip, reason: 'Safety concern' };
  await caller.client.from('reel_reports').insert(fear).throwOnError();
  await report(caller, 'event', party, 'Safety concern', 'A gun at the gate');
  // The user gets two reports while the event and the reel have one each, so the ranking below
  // can't come from the number of reports.
  for (const user of [caller, crowd]) await report(user, 'user', otherUser.id, 'Spam or fake event');
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const order = data!.map(({ content_id }: { content_id: string }) => content_id);
  const these = [party, clip, otherUser.id];
  // Filtering keeps the order of the queue and drops the cases of other tests. Comparing with
  // `these` thus checks both the relative order and that none of the three is missing.
  expect(order.filter((id: string) => these.includes(id))).toEqual(these);
  for (const [kind, id] of [
    ['event', party],
    ['reel', clip],
    ['user', otherUser.id],
  ] as const)
    await applyModeration(kind, id, 'restore');
});

test("mass safety reports of one user don't outrank other reports", async () => {
  const [liar, host, bully, ...callers] = await Promise.all(
    ['afraid_of_all', 'host_of_many', 'online_bully', 'first_caller', 'second_caller'].map((name) =>
      addEstablishedUser(name),
    ),
  );
  const reportedUsers = await Promise.all([1, 2, 3, 4, 5, 6].map((n) => backend.person(`named_${n}`)));
  const party = await addFutureEvent(host);
  // The event and the bully both end up with two reports from the same two callers, so only the
  // reason sets them apart.
  for (const caller of callers) {
    await report(caller, 'event', party, 'Safety concern');
    await report(caller, 'user', bully.id, 'Hate speech');
  }
  // These reports are awaited one by one, because their order decides which of them count as the
  // latest five.
  for (const { id } of reportedUsers) await report(liar, 'user', id, 'Safety concern');
  // Only the five latest safety reports of one user rank high, whether about users or events.
  const gate = await addFutureEvent(host);
  await report(liar, 'event', gate, 'Safety concern');
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const order = data!.map(({ content_id }: { content_id: string }) => content_id);
  const ids = [party, gate, bully.id, ...reportedUsers.map(({ id }) => id)];
  const these = order.filter((id: string) => ids.includes(id));
  // The liar files seven safety reports: six about users, then one about `gate`. The latest five
  // are those about the last four users and `gate`. With `party` at 0, the four users take 1 to 4,
  // `gate` takes 5 and the bully 6. The first two users reported by the liar have lost their high
  // rank and follow at 7 and 8.
  expect([party, gate, bully.id].map((id) => these.indexOf(id))).toEqual([0, 5, 6]);
  for (const id of [party, gate]) await applyModeration('event', id, 'restore');
  for (const { id } of [bully, ...reportedUsers]) await applyModeration('user', id, 'restore');
});

test("keeps a safety report after its reporter's account is erased", async () => {
  const [threat, target] = await backend.people('stalker', 'frightened');
  const clip = await addReel(threat);
  await report(target, 'user', threat.id, 'Safety concern', 'He waits outside my work');
  await target.client.from('reel_reports').insert({ reel_id: clip, reason: 'inappropriate' }).throwOnError();
  // Reports about an account that was already erased are deleted.
  const host = await backend.person('gone_before');
  // This text also ends in "outside my work", so the last check of the test covers it together
  // with the report about the threat.
  await report(target, 'event', await addFutureEvent(host), 'Other', 'He sells tickets outside my work');
  await backend.sql(`update profiles set deletion_requested_at = now() - interval '8 days' where id = $1`, [
    host.id,
  ]);
  // The host is erased first, while the reporter's account still exists. The report about the host
  // therefore goes because its subject is gone, and not because its reporter is.
  for (const { id } of [host, target])
    expect(await backend.sql('select erase_account($1) as done', [id])).toEqual([{ done: true }]);
  // Reads the queue anew on each call and keeps only the two cases of this test, so it can be
  // compared before and after the decisions.
  const readQueue = async () =>
    ((await admin.client.rpc('get_moderation_queue').throwOnError()).data as QueueRow[])
      .filter(({ content_id }) => [threat.id, clip].includes(content_id))
      .map(({ reasons, details }) => [reasons, details]);
  expect(await readQueue()).toEqual([
    ['Safety concern (1)', 'He waits outside my work'],
    ['inappropriate (1)', null],
  ]);
  // The report about the threat stays first, even if a user sends many safety reports and then deletes their
  // account.
  const [liar, rude, ...reportedUsers] = await Promise.all(
    ['liar', 'rude_to_two', 1, 2, 3, 4, 5, 6].map((name) => backend.person(`left_${name}`)),
  );
  // Two reports for `rude` against one for the threat: without the rank of a safety report, the
  // threat would come second.
  for (const user of [ada, admin]) await report(user, 'user', rude.id);
  for (const { id } of reportedUsers) await report(liar, 'user', id, 'Safety concern');
  // After this, the reports of both the liar and the first reporter come from erased accounts. If
  // those were counted as one reporter, the liar's six newer reports would use up the five high
  // places and push the threat down.
  await backend.sql('select erase_account($1)', [liar.id]);
  const { data } = await admin.client.rpc('get_moderation_queue').throwOnError();
  const order = data!.map(({ content_id }: { content_id: string }) => content_id);
  expect(order.filter((id: string) => [threat.id, rude.id].includes(id))).toEqual([threat.id, rude.id]);
  for (const { id } of [threat, rude, ...reportedUsers]) await applyModeration('user', id, 'restore');
  await applyModeration('reel', clip, 'restore');
  expect(await readQueue()).toEqual([]);
  // Once the case is decided, the reporter's words must be gone from the table as well, not just
  // from the queue.
  expect(await backend.sql(`select details from reports where details like '%outside my work'`)).toEqual([]);
});

test('reviews an approved event again after its host changes it', async () => {
  const host = await backend.person('rewriting');
  const id = await addFutureEvent(host);
  // Each round changes one more field of the same event. The decision at its start approves the
  // event again, so every field is tested from an approved state.
  for (const changed of [{ title: 'Other' }, { tags: ['Rude'] }, { secret_act: 'Rude' }]) {
    // The template turns the array of keys into its single entry, which gives each round a new
    // reporter, such as `reader_of_title`.
    await report(await backend.person(`reader_of_${Object.keys(changed)}`), 'event', id);
    await applyModeration('event', id, 'restore');
    const isApproved = async () =>
      (await backend.sql(`select app.is_approved('event', $1) as approved`, [id]))[0].approved;
    // A new starting time doesn't change what the moderator judged, so the approval has to survive
    // it. Without this step, a rule that drops the approval on any update would pass too.
    await host.client.from('events').update({ event_time: '21:00' }).eq('id', id).throwOnError();
    expect(await isApproved()).toBe(true);
    await host.client.from('events').update(changed).eq('id', id).throwOnError();
    expect(await isApproved()).toBe(false);
  }
});

describe('limits for automatic hiding', () => {
  const crowd = (name: string, count: number) =>
    Promise.all(Array.from({ length: count }, (_, index) => addEstablishedUser(`${name}_${index}`)));
  // Files one report per event in a single insert and expects it to succeed. The limits tested
  // here restrict what reports can hide, not whether they are accepted.
  const complainOf = async ({ id, client }: Person, events: string[]) => {
    const rows = events.map((target_id) => ({
      reporter_id: id,
      target_id,
      target_type: 'event',
      reason: 'Spam or fake event',
    }));
    expect((await client.from('reports').insert(rows)).error).toBeNull();
  };
  // Counts how many of the given events are hidden at the moment. The cast to `int` matters
  // because Postgres drivers commonly return a `bigint` count as a string, which `toBe(5)` would
  // reject.
  const hidden = async (events: string[]) =>
    (
      await backend.sql('select count(*)::int as total from events where auto_hidden and id = any ($1)', [
        events,
      ])
    )[0].total;

  test('five accounts can hide five events, but none after two mistakes', async () => {
    const host = await addEstablishedUser('host');
    const events = await Promise.all(Array.from({ length: 12 }, () => addFutureEvent(host)));
    const gang = await crowd('gang', 5);
    // Five accounts report twelve events each, 60 reports in all. Each event gets the same five
    // reports, yet only five events may be hidden. The other seven stay visible but still wait in
    // the queue, which is why twelve entries are expected there.
    for (const user of gang) await complainOf(user, events);
    expect(await hidden(events)).toBe(5);
    const queue = (await admin.client.rpc('get_moderation_queue')).data as { content_id: string }[];
    expect(queue.filter(({ content_id }) => events.includes(content_id))).toHaveLength(12);

    // Restoring the events overrules the gang's reports, which gives each of the five accounts
    // twelve mistakes, well above the two named in the title.
    for (const id of events) await applyModeration('event', id, 'restore');
    // Moves the reports out of the current day. Otherwise the limit reached above could explain
    // why the next event stays visible, and the test would say nothing about mistakes.
    await backend.sql(`update reports set created_at = now() - interval '2 days'`);
    const next = [await addFutureEvent(host)];
    for (const user of gang) await complainOf(user, next);
    expect(await hidden(next)).toBe(0);
    // Overruled reports stop counting against their reporters after a while. With decisions 91
    // days old, the same five accounts can hide an event again.
    await backend.sql(`update reports set resolved_at = now() - interval '91 days' where overruled`);
    const later = [await addFutureEvent(host)];
    for (const user of gang) await complainOf(user, later);
    expect(await hidden(later)).toBe(1);
  });

  test('only moderators can hide an event with 20 established guests', async () => {
    const host = await addEstablishedUser('popular');
    const [busy, staged] = [await addFutureEvent(host), await addFutureEvent(host)];
    // Creates 40 accounts and splits them by row number: rows 21 to 40 are going to `busy`, rows 1
    // to 20 to `staged`. Both events have 20 guests, so the number alone can't explain a different
    // result.
    await backend.sql(
      `with guests as (
         insert into auth.users (id, email) select gen_random_uuid(), 'guest' || n || '@example.com' from generate_series(1, 40) n
         returning id)
       insert into event_rsvps (event_id, user_id, status)
       select case when row_number() over () > 20 then $1::uuid else $2 end, id, 'going' from guests`,
      [busy, staged],
    );
    // Only the guests of `busy` get profiles that are four days old. Those of `staged` were
    // created just now and don't count as established, so they can't protect the event.
    await backend.sql(
      `update profiles set created_at = now() - interval '4 days'
       where id in (select user_id from event_rsvps where event_id = $1)`,
      [busy],
    );
    for (const user of await crowd('critics', 5)) await complainOf(user, [busy, staged]);
    expect([await hidden([busy]), await hidden([staged])]).toEqual([0, 1]);
    // The author still sees the event, marked as hidden.
    const own = await host.client.from('events').select('auto_hidden').eq('id', staged).single();
    expect([own.data, await areVisible('events', [staged])]).toEqual([{ auto_hidden: true }, [false]]);
  });
});

describe('the moderation queue', () => {
  // Returns the whole queue as an admin sees it, in its order. It is a function because the tests
  // read it again after each change.
  const queue = async () =>
    (await admin.client.rpc('get_moderation_queue').throwOnError()).data as Record<string, unknown>[];

  test('lists safety reports, hidden content, users and other reports, in this order', async () => {
    // The expected result below is the full queue, not a filtered one, so reports, snapshots and
    // hidden flags left by other tests have to go first.
    await backend.sql(
      'delete from reports; delete from reel_reports; delete from app.reported_content_snapshots',
    );
    await backend.sql('update events set auto_hidden = false; update reels set auto_hidden = false');
    const [thief, bea, cee] = await backend.people('thief', 'bea', 'cee');
    // Hidden without a single report, so it appears with 0 reports and null reasons. It still
    // stands before 'Later', which has one report: among hidden events, the number of reports
    // doesn't decide.
    const soonEvent = await addFutureEvent(thief, {
      title: 'Soon',
      auto_hidden: true,
      event_date: '2098-01-01',
    });
    const later = await addFutureEvent(thief, { title: 'Later', auto_hidden: true });
    const sold = await addFutureEvent(thief, { title: 'Sold twice' });
    // Both hidden and reported for safety. It has to appear once, in the group of safety reports,
    // and not again among the hidden events.
    const dark = await addFutureEvent(thief, {
      title: 'Dark gate',
      auto_hidden: true,
      event_date: '2098-01-01',
    });
    await report(bea, 'event', dark, 'Safety concern');
    const echo = await backend.insert('echoes', { user_id: thief.id, body: 'Rude' });
    await Promise.all([ada, bea, cee].map((user) => report(user, 'event', sold, 'Spam or fake event')));
    await report(ada, 'echo', echo, 'Hate speech');
    await report(ada, 'user', thief.id, 'Safety concern', 'He followed me home.');
    // The line break inside this text becomes a space in the queue. Since `details` puts each
    // reporter on a line of their own, one reporter could otherwise pass for two.
    await report(cee, 'user', thief.id, 'Safety concern', 'Owes me\nR 20');
    await report(bea, 'user', thief.id, 'Other', 'Bad taste');
    const bully = await backend.person('bully');
    await report(bea, 'user', bully.id, 'Hate speech');
    await report(bea, 'event', later, 'Other');
    // Deleting or editing reported content doesn't close the report.
    await thief.client.from('events').update({ status: 'deleted', deleted_at: new Date() }).eq('id', sold);
    // An edited event keeps its reported title with "(changed since)" added, and a deleted one
    // gets "(deleted since)", so moderators can tell that the content differs from what was
    // reported.
    await thief.client.from('events').update({ description: 'All is well' }).eq('id', later);
    // The expected groups are safety reports (the thief and 'Dark gate'), hidden events ('Soon'
    // and 'Later'), reported users (the bully), then other content by number of reports. The
    // bully's single report outranks the three about 'Sold twice', because users come before other
    // content. The thief's third report has another reason, but still counts in the total of 3.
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
    expect((await queue())[0].details).toBe('Bad taste\nOwes me R 20\nHe followed me home.');
  });

  test('rejects decisions about closed or unknown cases', async () => {
    const [second, vandal] = await backend.people('second', 'vandal');
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [second.id]);
    await report(ada, 'user', vandal.id);
    // Two moderators decide the same case at the same time. Exactly one call may succeed; the
    // other must find the case closed instead of deciding it twice.
    const responses = await Promise.all([
      moderate('user', vandal.id, 'remove'),
      moderate('user', vandal.id, 'remove', second),
    ]);
    expect(responses.filter(({ error }) => !error)).toHaveLength(1);
    const unknown = crypto.randomUUID();
    // These stand for a case just closed, a user without a waiting report, an id that doesn't
    // exist and an unknown type. All must fail with the same code and message.
    for (const [kind, id] of [
      ['user', vandal.id],
      ['user', ada.id],
      ['event', unknown],
      ['secret', unknown],
    ]) {
      const { error } = await moderate(kind, id, 'restore', second);
      // Putting `kind` on both sides changes nothing in the comparison, but shows which case of
      // the loop failed.
      expect({ kind, code: error?.code, message: error?.message }).toEqual({
        kind,
        code: '22023',
        message: expect.stringMatching(/does not wait/),
      });
    }
    // The rejected attempts to restore the vandal must not have undone the removal.
    expect(await areVisible('profiles', [vandal.id])).toEqual([false]);
    // Code 42501 is the one Postgres uses for insufficient privilege. Ordinary users and guests
    // must get it from each of these functions, whatever the arguments.
    for (const [name, args] of [
      ['get_moderation_queue', {}],
      ['moderate_content', { p_type: 'user', p_id: ada.id, p_action: 'remove' }],
      ['reported_content', { p_type: 'echo', p_id: unknown }],
    ] as const)
      for (const client of [ada.client, backend.guest()])
        expect({ name, code: (await client.rpc(name, args)).error?.code }).toEqual({ name, code: '42501' });
  });

  test('hides reports about a moderator from them, unless no other can decide', async () => {
    const judge = await backend.person('judge');
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [judge.id]);
    await report(ada, 'user', judge.id, 'Safety concern', 'This moderator waits outside my house.');
    // A report can concern a moderator without naming their account. This message and the reel
    // below are theirs too, so both must be kept from them like the report about the profile.
    const message = await backend.insert('messages', {
      sender_id: judge.id,
      recipient_id: ada.id,
      body: 'Open up',
    });
    await report(ada, 'message', message, 'Safety concern', 'He stands at my gate.');
    const clip = await addReel(judge);
    await ada.client.from('reel_reports').insert({ reel_id: clip, reason: 'inappropriate' }).throwOnError();
    const own = [judge.id, message, clip];
    const reads = (client: Person['client'], p_type: string, p_id: string) =>
      client.rpc('reported_content', { p_type, p_id }).throwOnError();
    // Returns four numbers for one moderator: own cases in the queue, rows readable for the
    // reported message, and rows visible in each of the two report tables.
    const waits = async ({ client }: Person) => [
      (await client.rpc('get_moderation_queue')).data.filter((row: any) => own.includes(row.content_id))
        .length,
      (await reads(client, 'message', message)).data.length,
      // Moderators can't see who reported something, whatever the report is about.
      (await client.from('reports').select('id')).data!.length,
      (await client.from('reel_reports').select('id')).data!.length,
    ];
    // The judge sees none of the three cases, while the other admin sees all of them and can read
    // the message. The last two numbers are 0 for both, because the report tables would show who
    // reported.
    expect([await waits(judge), await waits(admin)]).toEqual([
      [0, 0, 0, 0],
      [3, 1, 0, 0],
    ]);
    expect((await moderate('user', judge.id, 'restore', judge)).error?.code).toBe('22023');
    // Takes the role from every other admin, including the one that the previous test appointed.
    // If a single one remained, the judge's cases would still be hidden from the judge.
    await backend.sql(`update profiles set role = 'user' where role = 'admin' and id <> $1`, [judge.id]);
    expect(await waits(judge)).toEqual([3, 1, 0, 0]);
    // The remaining tests read the queue through this admin, so the role has to come back.
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
    await applyModeration('user', judge.id, 'remove');
  });

  test('lists a safety report above hundreds of pending events', async () => {
    const flooder = await backend.person('flooder');
    await report(ada, 'user', flooder.id, 'Safety concern');
    // The events are inserted as hidden already, so 400 cases wait without any report being filed.
    await backend.sql(
      `insert into events (author_id, title, event_date, auto_hidden) select $1, 'Launch', '2099-01-01', true from generate_series(1, 400)`,
      [ada.id],
    );
    const order = (await queue()).map(({ label }) => label);
    // Needed before the comparison of positions: `indexOf` gives -1 for a missing entry, which is
    // less than any position, so a lost report would pass the next check.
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
    // Ada's thirty new reports could crowd out her own earlier one about the flooder, which is
    // checked next.
    await backend.sql(
      `insert into reports (reporter_id, target_id, target_type, reason) select $1, id, 'echo', 'Threat' from echoes where user_id = $2`,
      [ada.id, flooder.id],
    );
    expect((await queue()).map((row) => row.content_id)).toContain(flooder.id);
    // Deletes the 310 accounts and then the reports left over, so that later tests don't find
    // hundreds of open cases.
    await backend.sql(`delete from auth.users where email like 'crowd%'`);
    await backend.sql(`delete from reports where reporter_id = $1 or reason = 'Threat'`, [flooder.id]);
    await applyModeration('user', flooder.id, 'remove');
  });

  test('rejects a decision if a newer report arrived in the meantime', async () => {
    const [coach, girl, second] = await backend.people('coach', 'girl', 'at_lunch');
    await backend.sql(`update profiles set role = 'admin' where id = $1`, [second.id]);
    const findQueueEntry = async () => (await queue()).find((row) => row.content_id === coach.id)!;
    // Decides with the time of the latest report that the moderator has seen. It returns the
    // error's details, or undefined if the decision was accepted.
    const restore = async (p_seen: unknown, by = second) => {
      const decision = { p_type: 'user', p_id: coach.id, p_action: 'restore', p_seen };
      return (await by.client.rpc('moderate_content', decision)).error?.details;
    };
    await report(ada, 'user', coach.id, 'Other', 'Owes me R 20');
    // Both moderators are taken to have read the queue at this point. The admin decides at once;
    // the second one still holds this time when the girl's report arrives.
    const before = (await findQueueEntry()).last_reported;
    expect(await restore(before, admin)).toBeUndefined();
    await report(girl, 'user', coach.id, 'Safety concern', 'He waits outside my school.');
    expect(await restore(before)).toBe('complained since');
    const now = await findQueueEntry();
    // Only the new report is listed. The one about the R 20 was closed by the first decision and
    // doesn't come back with the reopened case.
    expect(now.details).toBe('He waits outside my school.');
    expect(await restore(now.last_reported)).toBeUndefined();
  });

  test('names the author of a threat who has blocked the reporter', async () => {
    const rude = await backend.person('rude_blocker');
    const message = await backend.insert('messages', {
      sender_id: rude.id,
      recipient_id: ada.id,
      body: 'You will regret this',
    });
    await rude.client.from('user_blocks').insert({ blocker_id: rude.id, blocked_id: ada.id }).throwOnError();
    // Shadows the imported helper within this test and inserts the row directly with a fixed
    // reason. An insert refused because of the block would therefore throw.
    const report = (by: Person, target_type: string, target_id: string) =>
      by.client
        .from('reports')
        .insert({ reporter_id: by.id, target_id, target_type, reason: 'Safety concern' })
        .throwOnError();
    await report(ada, 'message', message);
    const reported = await admin.client.rpc('reported_content', { p_type: 'message', p_id: message });
    expect(reported.data).toMatchObject([{ author_id: rude.id, author_name: 'rude_blocker' }]);
    // The report so far is about the message, not the user. A decision about a user without a
    // waiting report is rejected, so this opens the case that the next line closes.
    await report(admin, 'user', rude.id);
    await applyModeration('user', rude.id, 'remove');
  });

  test('accepts a new report from the same user after a decision', async () => {
    const rude = await backend.person('rude_again');
    // `ignoreDuplicates` makes a second report by the same user on the same target do nothing
    // where they conflict. The test makes sure that such a repeated report still reaches the
    // moderators after a decision.
    const report = (reason: string, details: string) =>
      ada.client
        .from('reports')
        .upsert(
          { reporter_id: ada.id, target_id: rude.id, target_type: 'user', reason, details },
          { onConflict: 'reporter_id,target_id,target_type', ignoreDuplicates: true },
        )
        .throwOnError();
    await report('Other', 'Rude');
    await applyModeration('user', rude.id, 'restore');
    await rude.client.from('profiles').update({ bio: 'I know where Ada lives' }).eq('id', rude.id);
    await report('Safety concern', 'He followed me home.');
    await rude.client.from('profiles').update({ bio: 'And where she works' }).eq('id', rude.id);
    await report('Safety concern', 'He followed me home.');
    await rude.client.from('profiles').update({ bio: 'Nice guy' }).eq('id', rude.id);
    await report('Other', 'He is at my door.');
    // Three reports since the decision become one entry. The safety reason stays although the
    // latest report says 'Other', which moves into the details as a prefix. The text sent twice
    // appears once, and 'Rude' from the closed case is gone.
    expect((await queue()).find((row) => row.content_id === rude.id)).toMatchObject({
      reasons: 'Safety concern (1)',
      details: 'Other: He is at my door. · He followed me home.',
    });
    const { data } = await admin.client.rpc('reported_content', { p_type: 'user', p_id: rude.id });
    // Each report keeps the bio as it was at that time, so both earlier versions are found
    // although the bio now reads 'Nice guy'. The `s` flag lets the dot match line breaks between
    // them.
    expect(data[0].words).toMatch(/I know where Ada lives.*And where she works/s);
    // After a dismissed report about the user, the same reporter's next reports don't hide the profile by
    // themselves.
    expect(await backend.sql('select counts from reports where target_id = $1', [rude.id])).toEqual([
      { counts: false },
    ]);

    const reel_id = await addReel(rude, { caption: 'Nice' });
    // Unlike the reports above, this upsert overwrites the existing row of the same user and reel,
    // so the case has to open again through an update.
    const flag = (flagged: string) =>
      ada.client
        .from('reel_reports')
        .upsert({ reel_id, reporter_id: ada.id, reason: flagged }, { onConflict: 'reel_id,reporter_id' })
        .throwOnError();
    await flag('spam');
    await applyModeration('reel', reel_id, 'restore');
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
    // This caption was online only between two edits. It is kept because the reel was flagged a
    // second time while it was shown.
    expect(reportedContent.data[0].words).toContain('At number 7');
  });

  test.each<[string, unknown]>([
    ['title', 'Pay now, party later'],
    ['contact_phone', '082 555 0100'],
    ['schedule', [{ time: '20:00', title: 'Pay 082 555 0100 first' }]],
  ])('keeps an approved event visible until its %s changes', async (column, words) => {
    // Reports alone hide at most ten items a day, so reset that limit.
    await backend.sql(`delete from app.quotas where user_key = 'everybody'`);
    const host = await addEstablishedUser(`again_host_${column}`);
    // Only the capacity varies between calls, so the update below changes nothing else in the tier
    // but the sold-out mark.
    const tiers = (capacity: number) => [{ id: 'vip', name: 'VIP', price: 100, capacity }];
    const id = await addFutureEvent(host, { rsvp_tiers: JSON.stringify(tiers(10)) });
    const critics = await Promise.all(
      [0, 1, 2, 3, 4, 5].map((at) => backend.person(`again_${at}_${column}`)),
    );
    await backend.sql(
      `update profiles set created_at = now() - interval '4 days' where username like 'again%'`,
    );
    // The first critic's report leads to the approval. The other five report afterwards, and the
    // queue counts just those: 5, not 6.
    await report(critics[0], 'event', id);
    await applyModeration('event', id, 'restore');
    // Changing the capacity or marking a tier as sold out doesn't require a new review.
    await host.client
      .from('events')
      .update({ rsvp_tiers: tiers(20).map((tier) => ({ ...tier, sold_out: true })) })
      .eq('id', id)
      .throwOnError();
    for (const critic of critics.slice(1)) await report(critic, 'event', id);
    expect(await areVisible('events', [id])).toEqual([true]);
    // The host isn't notified of a report, only of its result.
    const readNotifications = () =>
      backend.sql('select title, body from notifications where recipient_id = $1', [host.id]);
    expect(await readNotifications()).toEqual([]);
    expect((await queue()).find((row) => row.content_id === id)).toMatchObject({ reports: 5 });
    // Changed content that no moderator has reviewed can be hidden by reports again.
    await host.client
      .from('events')
      .update({ [column]: words })
      .eq('id', id)
      .throwOnError();
    for (const name of ['last', 'later'])
      await report(await addEstablishedUser(`again_${name}_${column}`), 'event', id);
    expect(await areVisible('events', [id])).toEqual([false]);
    // The notices name the event by its current title, which is the new one only in the round that
    // changes the title.
    const title = column === 'title' ? words : 'Jazz';
    const reviewNotice = `"${title}" is hidden from others for now: our team is looking at it. Guests keep their tickets.`;
    expect(await readNotifications()).toEqual([{ title: 'Your Yolv is being checked', body: reviewNotice }]);
    await applyModeration('event', id, 'restore');
    const back = `Our team has looked at "${title}". Everybody can see it.`;
    // The list still has a single entry: the result has replaced the earlier notice instead of
    // being added to it.
    expect(await readNotifications()).toEqual([{ title: 'Your Yolv has been checked', body: back }]);
  });

  test('keeps reported texts and files, even if their author replaces them', async () => {
    const [sly, pal, honest] = await backend.people('sly', 'pal', 'honest');
    const event_id = await addFutureEvent(ada);
    const business_id = await backend.insert('business_profiles', { user_id: sly.id, business_name: 'Sly' });
    // The id is chosen here, not by the database, so that the same echo can be inserted again
    // after its deletion.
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
    await report(pal, 'echo', echo.id);
    await report(pal, 'mission', mission.id);

    await sly.client.from('echoes').delete().eq('id', echo.id).throwOnError();
    // Reusing the id of a reported echo would put other words under the existing report, so the
    // insert must fail.
    const secondEcho = await sly.client.from('echoes').insert({ ...echo, body: 'Vile words' });
    expect(secondEcho.error?.message).toMatch(/invalid input/);
    await sly.client
      .from('ad_campaigns')
      .update({ headline: 'Vile words' })
      .eq('id', mission.id)
      .throwOnError();
    // A second report after the edit adds the new headline to the evidence. The pattern below
    // expects the first headline at the start and the later one after it.
    await report(honest, 'mission', mission.id);
    const reported = await admin.client.rpc('reported_content', { p_type: 'mission', p_id: mission.id });
    expect(reported.data[0].words).toMatch(/^Free wors.*Vile words/s);

    const files = sly.client.storage.from('event-media');
    const picture = new Blob([Uint8Array.from([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' });
    // The first three files will belong to a reported photo, event and reel. The fourth isn't used
    // anywhere and shows that the lock covers reported files only, not the whole folder.
    const shots = ['photo', 'cover', 'clip', 'other'].map((name) => `${sly.folder}/${name}.jpg`);
    // Uploads with `upsert`, so a second call for the same path tries to overwrite the file. It
    // gives true if that was allowed.
    const store = async (path: string) =>
      (await files.upload(path, picture, { upsert: true })).error === null;
    for (const path of shots) expect(await store(path)).toBe(true);
    await report(
      pal,
      'photo',
      await backend.insert('event_gallery', { event_id, user_id: sly.id, url: sly.file('photo.jpg') }),
    );
    await report(pal, 'event', await addFutureEvent(sly, { cover_url: sly.file('cover.jpg') }));
    const reel_id = await addReel(sly, { media_url: sly.file('clip.jpg') });
    await pal.client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();
    expect(await Promise.all(shots.map(store))).toEqual([false, false, false, true]);
    // `remove` returns the files it deleted, so a list with the unused one alone means that the
    // three reported files were kept.
    expect((await files.remove(shots)).data?.map(({ name }) => name)).toEqual([shots[3]]);
  });

  test('keeps reported content until the decision, then deletes the copy', async () => {
    const [sly, pal] = await backend.people('changer', 'witness');
    const fileNames = { 'event-media': ['event', 'profile'], avatars: ['avatar'], reels: ['reel'] };
    for (const [bucket_id, names] of Object.entries(fileNames))
      for (const name of names)
        await backend.insert('storage.objects', {
          bucket_id,
          name: `${sly.folder}/${name}.jpg`,
          owner_id: sly.id,
          created_at: '2020-01-01',
        });
    // `sly.file` builds addresses in the `event-media` bucket, so the bucket name is swapped for
    // files stored elsewhere.
    const file = (bucket: string, name: string) => sly.file(`${name}.jpg`).replace('event-media', bucket);
    const [poster, snap] = [file('event-media', 'event'), file('event-media', 'profile')];
    const [face, clip] = [file('avatars', 'avatar'), file('reels', 'reel')];

    // The poster is both the cover and part of the media, yet `reported_content` is expected to
    // list it once.
    const party = await addFutureEvent(sly, {
      description: 'Vile',
      cover_url: poster,
      media: JSON.stringify([{ url: poster }]),
    });
    const reel_id = await addReel(sly, { caption: 'Vile', media_url: clip });
    const own = sly.client.from('profiles');
    await own
      .update({ bio: 'Vile', avatar_url: face, profile_gallery: [snap] })
      .eq('id', sly.id)
      .throwOnError();
    await report(pal, 'event', party);
    await report(pal, 'user', sly.id);
    await pal.client.from('reel_reports').insert({ reel_id, reason: 'spam' }).throwOnError();

    const events = sly.client.from('events');
    // From here on, the author has replaced the reported words and no longer refers to the files.
    // What moderators read below can therefore only come from the copy made at the time of the
    // report.
    await events.update({ description: 'Kind', cover_url: null, media: [] }).eq('id', party).throwOnError();
    await own.update({ bio: 'Kind', avatar_url: null, profile_gallery: [] }).eq('id', sly.id).throwOnError();
    await sly.client.from('reels').update({ is_deleted: true }).eq('id', reel_id).throwOnError();
    // Authors can't delete the reported rows, which would delete the reports too.
    await events.delete().eq('id', party);
    await sly.client.from('reels').delete().eq('id', reel_id);

    // Collects this author's files from the two lists of files due for deletion and returns the
    // bare file names. Files of other users are left out.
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
    // In each round, the files are held back and the old words readable until the decision.
    // Afterwards the copy is gone and exactly the files of that case are due for deletion.
    for (const [p_type, p_id, shots] of cases) {
      const read = () => admin.client.rpc('reported_content', { p_type, p_id }).throwOnError();
      expect(await going()).toEqual([]);
      const [{ words, pictures }] = (await read()).data;
      // An entry such as 'event-media/event' becomes the full path by putting the author's folder
      // after the bucket and '.jpg' at the end. The pictures are sorted first, so the entries in
      // `cases` have to be in alphabetical order.
      expect([words, pictures.sort()]).toEqual([
        expect.stringContaining('Vile'),
        shots.map((shot) => `${shot.replace('/', `/${sly.folder}/`)}.jpg`),
      ]);
      await applyModeration(p_type, p_id, 'restore');
      expect((await read()).data).toEqual([]);
      expect((await going()).sort()).toEqual(shots.map((shot) => `${shot.split('/')[1]}.jpg`));
      // Removes the files of the decided case. They would otherwise still be listed in the next
      // round, which starts by expecting an empty list.
      await backend.sql('delete from storage.objects where owner_id = $1 and name like any ($2)', [
        sly.id,
        shots.map((shot) => `%/${shot.split('/')[1]}.jpg`),
      ]);
    }
  });
});

test('lists events and reels with flagged words until a moderator decides', async () => {
  const host = await backend.person('flagged_host');
  const event = { author_id: host.id, event_date: '2099-01-01' };
  // The database rates them itself: another client could leave out the flag.
  const post = async (title: string) =>
    (
      await host.client
        .from('events')
        .insert({ ...event, title })
        .select('id')
        .single()
        .throwOnError()
    ).data!.id as string;
  // Both titles contain the word "kill", but only the first is a threat. The second makes sure
  // that the word alone doesn't open a case.
  const [flagged, harmless] = [await post('Kill all of them'), await post('Dressed to kill')];
  const reel = { user_id: host.id, media_url: host.file('reel.mp4'), caption: 'Selling cocaine' };
  const clip = (await host.client.from('reels').insert(reel).select('id').single().throwOnError()).data!.id;
  const ids = [flagged, harmless, clip];
  // Reads `ids` at the time of each call, so an id pushed later is included without a new
  // function.
  const readCases = async () =>
    ((await admin.client.rpc('get_moderation_queue').throwOnError()).data as QueueRow[])
      .map(({ content_id }) => content_id)
      .filter((id) => ids.includes(id));
  expect((await readCases()).sort()).toEqual([flagged, clip].sort());
  const content = { p_type: 'event', p_id: flagged };
  // Flagged content can be read by moderators although nobody has reported it.
  expect((await admin.client.rpc('reported_content', content)).data).toMatchObject([{ author_id: host.id }]);
  await applyModeration('event', flagged, 'restore');
  await applyModeration('reel', clip, 'remove');
  expect(await readCases()).toEqual([]);
  // Another date of an approved event isn't a new case, but a changed text is.
  ids.push(await post('Kill all of them'));
  expect(await readCases()).toEqual([]);
  ids.pop();
  // The client tries to clear the flag together with the new title. The event must be listed all
  // the same, because the database sets the flag from the text.
  const changed = { title: 'Kill all of them now', auto_flagged: false };
  await host.client.from('events').update(changed).eq('id', flagged).throwOnError();
  expect(await readCases()).toEqual([flagged]);
  await applyModeration('event', flagged, 'remove');
});

test('notifies moderators of new cases, at most once in ten minutes', async () => {
  const [host, second] = [await backend.person('noticed_host'), await backend.person('second_moderator')];
  await backend.sql(`update profiles set role = 'admin', push_token = 'phone' where id = $1`, [second.id]);
  const notice = { type: 'moderation_case', recipient_id: second.id };
  const received = async (user = second) =>
    (
      await backend.sql('select title from notifications where type = $1 and recipient_id = $2', [
        notice.type,
        user.id,
      ])
    ).length;
  // Moves the recorded time of the last notice back instead of waiting. Eleven minutes is just
  // past the limit of ten.
  const passTenMinutes = () =>
    backend.sql(
      `update app.job_runs set ran_at = now() - interval '11 minutes' where name = 'notify_moderators'`,
    );
  // The order matters: this run uses up the open cases of other tests, the shift then ends the
  // wait it may have started, and only then is the starting count taken.
  await backend.runJobs(); // for the cases of other tests
  await passTenMinutes();
  const before = await received();

  await report(host, 'event', await addFutureEvent(ada), 'Safety concern');
  await backend.runJobs();
  expect(await received()).toBe(before + 1);
  const { data: pushes } = await (await backend.service()).rpc('claim_pushes').throwOnError();
  // Other pushes may be waiting as well, so one match is enough. `asymmetricMatch` applies Jest's
  // partial comparison outside of `expect`, ignoring additional fields.
  expect(
    pushes.some(({ data }: { data: object }) => expect.objectContaining(notice).asymmetricMatch(data)),
  ).toBe(true);

  // A second case within the ten minutes must not notify at once, but must not be lost either: the
  // count stays at +1 and rises to +2 once the time has passed.
  await report(host, 'event', await addFutureEvent(ada));
  await backend.runJobs();
  expect(await received()).toBe(before + 1);
  await passTenMinutes();
  await backend.runJobs();
  expect(await received()).toBe(before + 2);
  await passTenMinutes();
  await backend.runJobs(); // nothing new
  expect(await received()).toBe(before + 2);

  // Moderators don't hear of reports about themselves, and users can't send these notifications.
  await report(host, 'user', second.id);
  const others = await received(admin);
  await backend.runJobs();
  // The other admin is notified without another shift of the clock, so the run before, which found
  // nothing new, didn't start another wait. The moderator concerned stays at +2.
  expect([await received(), await received(admin)]).toEqual([before + 2, others + 1]);
  const forged = { p_type: notice.type, p_subject_id: host.id, p_chosen: [second.id] };
  // The result 0 means that nobody was notified. The count is checked again to make sure that
  // nothing was stored either.
  expect((await host.client.rpc('send_notification', forged)).data).toBe(0);
  expect(await received()).toBe(before + 2);
  await backend.sql('update profiles set role = null where id = $1', [second.id]);
});
