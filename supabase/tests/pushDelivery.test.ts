/*
 * These tests follow an event change from the host's request to the guests' phones. For large
 * events the change is first queued, catch_up() turns the queue into notification rows, and
 * sendPushes then passes unpushed rows to a simulated push service. pushBehaviour controls how
 * that service responds, and receivedPushes holds what the latest sendPushes call delivered. The
 * database is shared, so tests that check pushes first mark older notifications as pushed. Time is
 * simulated by moving timestamps back, and overlaps are forced with locks and pg_sleep.
 */
import {
  addRsvp,
  anna,
  backend,
  ben,
  host,
  notificationsOf,
  postEvent,
  pushBehaviour,
  receivedPushes,
  sendPushes,
  setUpEventChanges,
  stranger,
  team,
} from './eventChangeSetup';

setUpEventChanges();

test('large events notify guests in the background, without delaying the host', async () => {
  const event = await postEvent();
  await addRsvp(event, anna);
  // A high vibe_count is enough to make the event count as large, so one real guest suffices to
  // test the background path.
  await backend.sql('update events set vibe_count = 5000 where id = $1', [event]);
  // The guest's profile is locked in the meantime; the notification must not get lost.
  await backend.transaction(async (sql) => {
    await sql('select from profiles where id = $1 for update', [anna.id]);
    await host.client.rpc('update_event', { p_event_id: event, p_payload: { venue_name: 'The Yard' } });
    const cancellation = await host.client.rpc('cancel_event', { p_event_id: event, p_caller_id: host.id });
    // The host gets this answer while anna's row is still locked, which shows that the request
    // didn't wait for her.
    expect(cancellation.data).toBe(1);
    // This runs outside the locking transaction, so it meets the lock like any other session.
    // Returning true means that work is left: the locked guest is postponed instead of blocking
    // the job.
    expect(await backend.sql('select catch_up() as more')).toEqual([{ more: true }]);
    expect(await notificationsOf(event, anna)).toEqual([]);
  });
  // The loop needs no body: each call does some of the work and reports whether more is left. It
  // has to come after the transaction, because while the lock is held the answer stays true.
  while ((await backend.sql('select catch_up() as more'))[0].more);
  // Two changes were made, but the new venue no longer matters once the event is cancelled. The
  // exact list also rules out a duplicate.
  expect((await notificationsOf(event, anna)).map(({ title }) => title)).toEqual(['🚫 Event Cancelled']);
});

test('notifies thousands while one of their accounts is being erased', async () => {
  const event = await postEvent();
  const erasedGuest = await backend.person('erased_meanwhile');
  for (const who of [anna, erasedGuest]) await addRsvp(event, who);
  await backend.sql('update events set vibe_count = 5000 where id = $1', [event]);
  await host.client.rpc('cancel_event', { p_event_id: event, p_caller_id: host.id }).throwOnError();
  // The trigger holds the job's insert open for a second, so the erasure falls between choosing
  // the recipients and writing their rows. It fires per statement, so the delay doesn't grow with
  // the number of guests, and its null result is ignored.
  await backend.sql(`
    create function takes_long() returns trigger language plpgsql as 'begin perform pg_sleep(1); return null; end';
    create trigger takes_long before insert on notifications for each statement execute function takes_long()`);
  // Not awaited here, because the job has to overlap with the erasure below.
  const notificationJob = backend.sql('select catch_up()');
  // After 0.3 seconds the job should be inside the trigger's one-second sleep, leaving about 0.7
  // seconds for the erasure to begin.
  await backend.sql('select pg_sleep(0.3)');
  await backend.sql('select erase_account($1)', [erasedGuest.id]);
  await notificationJob;
  // Cascade removes the trigger along with its function. Otherwise every later insert into
  // notifications would take a second longer.
  await backend.sql('drop function takes_long cascade');
  while ((await backend.sql('select catch_up() as more'))[0].more);
  expect((await notificationsOf(event, anna)).map(({ title }) => title)).toEqual(['🚫 Event Cancelled']);
});

test('sends a safety update at once to any number of guests', async () => {
  const event = await postEvent();
  await addRsvp(event, anna);
  await backend.sql('update events set vibe_count = 5000 where id = $1', [event]);
  const update = {
    event_id: event,
    author_id: host.id,
    update_type: 'safety',
    message: 'Leave by the north gate',
  };
  // A lock on a guest's profile doesn't delay the update.
  await backend.transaction(async (sql) => {
    await sql('select from profiles where id = $1 for update', [anna.id]);
    await host.client.from('event_updates').insert(update).throwOnError();
    // Guests who open the event can read the update immediately, even though the notification
    // about it is still waiting for the lock.
    expect((await host.client.rpc('updates_at', { p_event_id: event })).data).toMatchObject([
      { message: update.message },
    ]);
    expect(await notificationsOf(event, anna)).toEqual([]);
  });
  while ((await backend.sql('select catch_up() as more'))[0].more);
  expect((await notificationsOf(event, anna)).map(({ body }) => body)).toEqual([update.message]);
});

test('sends safety updates before others, and allows deleting them in time', async () => {
  const event = await postEvent();
  await addRsvp(event, anna);
  await backend.sql('update events set vibe_count = 5000 where id = $1', [event]);
  // Inserts all updates in one request but returns the id of the first one, which is enough for
  // the call below that deletes a single update.
  const say = async (...sentPushes: [update_type: string, message: string][]) => {
    const all = sentPushes.map(([update_type, message]) => ({
      event_id: event,
      author_id: host.id,
      update_type,
      message,
    }));
    return (await host.client.from('event_updates').insert(all).select('id').throwOnError()).data![0].id;
  };
  const readBodies = async () => (await notificationsOf(event, anna)).map(({ body }) => body);
  // Insert both at once, because the server sends queued notifications every second.
  await say(['change', 'The bar is upstairs'], ['safety', 'Leave by the north gate']);
  await backend.sql(`update app.notification_fanout_queue set since = since - interval '2 minutes'`);
  await backend.runJobs();
  // Checking just the first body keeps the test independent of whether the less urgent update has
  // been delivered yet.
  expect((await readBodies())[0]).toBe('Leave by the north gate');
  // Drops whatever is left of the first two updates, so the next job has just the mistaken one to
  // handle.
  await backend.sql('delete from app.notification_fanout_queue');
  const mistakenUpdate = await say(['safety', 'Leave by the south gate']);
  // Both calls share one statement and therefore one transaction, so notifications written by
  // catch_up() stay uncommitted for another second. The deletion after 0.5 seconds comes in that
  // gap, when other sessions can't see those rows yet.
  const notificationJob = backend.sql('select catch_up(), pg_sleep(1)');
  await backend.sql('select pg_sleep(0.5)');
  await host.client.from('event_updates').delete().eq('id', mistakenUpdate).throwOnError();
  await notificationJob;
  expect(await readBodies()).not.toContain('Leave by the south gate');
});

test('pushes team updates first, starting with safety updates', async () => {
  const event = await postEvent();
  // Without this, notifications left by other tests could take up places in the claims below.
  await backend.sql('update notifications set pushed_at = now()');
  await backend.sql(`update profiles set push_token = 'phone of anna' where id = $1`, [anna.id]);
  const ring = (type: string, title: string, subject_id?: string) =>
    backend.insert('notifications', {
      recipient_id: anna.id,
      type,
      title,
      ...(subject_id && { subject_id }),
    });
  const say = async (update_type: string, message: string) => {
    const update = { event_id: event, author_id: host.id, update_type, message };
    // Both kinds of update produce the same notification type, so the urgency has to come from the
    // event_updates row that subject_id points to.
    await ring('event_update', message, await backend.insert('event_updates', update));
  };
  await ring('event_changed', 'Another party is moved');
  await say('change', 'The bar is upstairs');
  await say('safety', 'Leave by the north gate');
  const service = await backend.service();
  const claimed = async () => {
    const { data } = await service.rpc('claim_pushes', { p_limit: 2 }).throwOnError();
    return data.map(({ title }: { title: string }) => title);
  };
  // The least urgent notification was created first but comes last. With a limit of 2, three
  // notifications make claims of two and one, and the second claim doesn't repeat what the first
  // one took.
  expect([await claimed(), await claimed()]).toEqual([
    ['Leave by the north gate', 'The bar is upstairs'],
    ['Another party is moved'],
  ]);
});

test('retries a cancellation when the push service is down, skipping invalid tokens', async () => {
  const event = await postEvent();
  // The simulated service rejects the token 'spoiled' as invalid; the other three are valid.
  const phones = [
    [anna, 'phone of anna'],
    [ben, 'spoiled'],
    [team, 'phone of team'],
    [stranger, 'phone of stranger'],
  ] as const;
  for (const [who] of phones) await addRsvp(event, who);
  await backend.sql('update notifications set pushed_at = now()');
  for (const [who, address] of phones)
    await backend.sql('update profiles set push_token = $1 where id = $2', [address, who.id]);
  pushBehaviour.acceptedRequests = 0;
  await host.client.rpc('cancel_event', { p_event_id: event, p_caller_id: host.id });
  // This attempt fails completely, and the cancellation has to remain pending for the next ones.
  await sendPushes();
  const pushAndReadRecipients = async () => {
    await sendPushes();
    return receivedPushes.filter(({ tag }) => tag === event).map(({ to }) => to);
  };
  // The service fails again after one request. Notifications that were delivered aren't sent again.
  pushBehaviour.acceptedRequests = 1;
  const first = await pushAndReadRecipients();
  pushBehaviour.acceptedRequests = Number.POSITIVE_INFINITY;
  // Which phones the first run reaches is left open, so both runs are joined and sorted. A phone
  // that was notified twice would appear twice and fail the comparison.
  expect([...first, ...(await pushAndReadRecipients())].sort()).toEqual([
    'phone of anna',
    'phone of stranger',
    'phone of team',
  ]);
  expect(await pushAndReadRecipients()).toEqual([]);
  // The invalid push token was deleted and can't delay later notifications.
  const tokens = await backend.sql('select push_token from profiles where id = any ($1)', [
    phones.map(([who]) => who.id),
  ]);
  // The default sort compares values as text, so null counts as 'null' and comes before 'phone'.
  expect(tokens.map(({ push_token }) => push_token).sort()).toEqual([
    null,
    'phone of anna',
    'phone of stranger',
    'phone of team',
  ]);
});

test('tokens of another app delay notifications by one request', async () => {
  await backend.sql('update notifications set pushed_at = now()');
  const people = [anna, ben, team, stranger];
  for (const [index, { id }] of people.entries()) {
    // Odd positions belong to the other app: ben and stranger get its tokens, anna and team keep
    // ordinary ones.
    const token = index % 2 ? `other app ${index}` : `phone ${index}`;
    await backend.sql('update profiles set push_token = $1 where id = $2', [token, id]);
  }
  await backend.sql(
    `insert into notifications (recipient_id, type, body)
     select id, 'event_update', 'Word ' || n from unnest($1::uuid[]) id, generate_series(1, 10) n`,
    [people.map(({ id }) => id)],
  );
  pushBehaviour.receivedRequests = 0;
  await sendPushes();
  // Four people with ten notifications each make 40 pushes. Three requests fit one refused request
  // with mixed tokens, followed by one for each app's 20 pushes.
  expect([receivedPushes.length, pushBehaviour.receivedRequests]).toEqual([40, 3]);
});

test('retries rate-limited notifications after a second and returns failed ones separately', async () => {
  await backend.sql('update notifications set pushed_at = now()');
  await backend.sql(`update profiles set push_token = 'phone of anna' where id = $1`, [anna.id]);
  // Timestamps one second apart give the rows a definite order, with 'Word 1' as the oldest.
  await backend.sql(
    `insert into notifications (recipient_id, type, body, created_at)
     select $1, 'event_update', 'Word ' || n, now() - interval '1 minute' + n * interval '1 second' from generate_series(1, 201) n`,
    [anna.id],
  );
  // Makes it impossible to set pushed_at of 'Word 1' back to null, so returning it after a failed
  // push fails. The row already breaks this rule, and "not valid" lets the constraint be added
  // anyway while still applying it to later updates.
  await backend.sql(
    `alter table notifications add constraint busy check (body <> 'Word 1' or pushed_at is not null) not valid`,
  );
  pushBehaviour.acceptedRequests = 0;
  await sendPushes();
  pushBehaviour.acceptedRequests = Number.POSITIVE_INFINITY;
  pushBehaviour.isRateLimited = true;
  // A single call has to get past the rate limit, so the retry happens within it.
  await sendPushes();
  // This fits groups of 100: the group with 'Word 1' can't be returned, and the other 201 - 100 =
  // 101 notifications are sent. Returning all of them in one statement would have lost them
  // together.
  expect(receivedPushes).toHaveLength(101);
  await backend.sql('alter table notifications drop constraint busy');
});

test('retries unconfirmed notifications after two minutes, but not confirmed ones', async () => {
  await backend.sql('update notifications set pushed_at = now()');
  await backend.sql('delete from app.push_deliveries');
  await backend.sql(`update profiles set push_token = 'phone of anna' where id = $1`, [anna.id]);
  const notice = (title: string) =>
    backend.insert('notifications', { recipient_id: anna.id, type: 'event_update', title });
  const service = await backend.service();
  // Claims notifications without sending or confirming them, like a sender that stops halfway.
  const take = async () => (await service.rpc('claim_pushes').throwOnError()).data.length;
  const later = () => backend.sql(`update app.push_deliveries set since = since - interval '2 minutes'`);
  const pushAndReadTitles = async () => {
    await sendPushes();
    return receivedPushes.map(({ title }) => title);
  };
  await notice('Rung');
  expect(await pushAndReadTitles()).toEqual(['Rung']);
  const lost = await notice('Lost');
  // The properties are evaluated in order, so the claim comes first and hides 'Lost' from the push
  // that follows.
  expect({ take: await take(), rung: await pushAndReadTitles() }).toEqual({ take: 1, rung: [] });
  await later();
  // 'Rung' is just as old by now, but its delivery was confirmed, so it isn't repeated.
  expect(await pushAndReadTitles()).toEqual(['Lost']);
  // The tag stays the same, so Android shows a notification delivered twice only once.
  expect(receivedPushes[0].tag).toBe(lost);
  await later();
  expect(await pushAndReadTitles()).toEqual([]);

  // Without confirmations, a notification is retried only a limited number of times.
  await notice('Again');
  const claimed: number[] = [];
  for (let time = 0; time < 5; time++) {
    claimed.push(await take());
    await later();
  }
  // Three claims are allowed. Since later() runs after each one, the zeros come from that limit
  // and not from the waiting time.
  expect(claimed).toEqual([1, 1, 1, 0, 0]);
});

test('audible notifications have high priority, and current ones expire', async () => {
  await backend.sql('update notifications set pushed_at = now()');
  await backend.sql(`update profiles set push_token = 'phone of anna' where id = $1`, [anna.id]);
  // The place in the array becomes the age in seconds, so profile_view is the oldest and is
  // expected first below. Using the type as the title makes the pushes easy to tell apart.
  await backend.sql(
    `insert into notifications (recipient_id, actor_id, type, title, created_at)
     select $1, $2, type, type, now() - place * interval '1 second'
     from unnest(array['session_starting', 'message', 'profile_view']) with ordinality named (type, place)`,
    [anna.id, ben.id],
  );
  await sendPushes();
  // Android: the app finds the notifications of a read conversation by this tag.
  expect(receivedPushes[1].tag).toContain(`message-${ben.id}-`);
  expect(receivedPushes.map(({ title, priority, ttl }) => [title.split(' ')[0], priority, ttl])).toEqual([
    ['profile_view', undefined, undefined],
    ['message', 'high', undefined],
    ['session_starting', 'high', 1800],
  ]);
});
