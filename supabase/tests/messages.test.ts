/*
 * Runs the messaging rules of a Supabase backend end to end: requests, temporary chats, blocks,
 * notifications, event chat and unread counts. One backend, with five named people and one event,
 * is started once and shared by the tests, while newcomers give most tests people with no history.
 * Signed-in clients attempt writes and remote calls, then the returned row or error is checked,
 * often together with the stored row read through direct SQL. Direct SQL also ages rows and
 * runJobs then applies what depends on time, so waiting periods pass at once. Those updates often
 * touch whole tables, so the tests can't safely run side by side.
 */
import { randomUUID } from 'node:crypto';
import { type Person, startBackend, type TestBackend } from '../../server/testing';

let backend: TestBackend;
let thandi: Person;
let sipho: Person;
let lerato: Person; // blocked Sipho
let organiser: Person;
let cohost: Person;
let event: string;

/**
 * The table and condition become part of the SQL text, so they must be fixed strings from the
 * tests; changing values go through the placeholders. Number() is there because Postgres counts
 * are bigints, which drivers commonly return as text.
 */
const count = async (table: string, where: string, values: unknown[]) =>
  Number((await backend.sql(`select count(*) from ${table} where ${where}`, values))[0].count);
/**
 * The counter is shared by all tests and rises as soon as newcomer is called, before anything is
 * awaited, so people created in parallel still get different names.
 */
let people = 0;
const newcomer = () => backend.person(`newcomer${people++}`);
/**
 * The row is spread last, so a test can override the defaults or add columns that a sender
 * shouldn't control. Selecting the inserted row shows what the database stored rather than what
 * was sent. A refusal comes back in error and isn't thrown, so a caller that ignores the result
 * won't notice it.
 */
const write = (from: Person, to: Person, row: Record<string, unknown> = {}) =>
  from.client
    .from('messages')
    .insert({ sender_id: from.id, recipient_id: to.id, body: 'Hi', ...row })
    .select()
    .single();
const notify = (from: Person, type: string, subject: string, recipientIds?: string[]) =>
  from.client.rpc('send_notification', { p_type: type, p_subject_id: subject, p_chosen: recipientIds });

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
  // The block goes in one direction, yet later tests expect it to stop messages both ways.
  await backend.insert('user_blocks', { blocker_id: lerato.id, blocked_id: sipho.id });
}, 120_000);
// If startBackend fails, backend is still undefined here. Without the optional call, a second
// error would appear beside the real one.
afterAll(() => backend?.stop());

describe('direct messages', () => {
  test('an access token of an ended session receives no messages or typing signals', async () => {
    const [recipient, friend] = [await newcomer(), await newcomer()];
    // The answer from the recipient accepts the first message, so the later ones belong to an open
    // conversation and aren't held back as requests.
    await write(friend, recipient);
    await write(recipient, friend);
    // This is a second session of the same person. Both clients share one user id, so any
    // difference below comes from the session alone.
    const ex = await backend.signIn(recipient.id);
    // Resolves with the first status reported, whether it is a success or a failure. Later calls
    // to resolve have no effect, so a failed join becomes a value to compare and not a rejection.
    const waitForJoin = (channel: ReturnType<Person['client']['channel']>) =>
      new Promise((resolve) => channel.subscribe((status) => resolve(status)));
    // Returns the array that the handler keeps filling, so callers see new messages arrive in it.
    // The join is awaited first because changes made before the subscription wouldn't be
    // delivered.
    const listen = async ({ client }: Pick<Person, 'client'>) => {
      const received: string[] = [];
      const added = { event: 'INSERT', schema: 'public', table: 'messages' } as const;
      await waitForJoin(
        client.channel('inbox').on('postgres_changes', added, (row) => received.push(row.new.body)),
      );
      return received;
    };
    const [hers, theirs] = [await listen(recipient), await listen(ex)];
    await write(friend, recipient, { body: 'Where?' });
    // Both sessions must get the first message before one is ended; otherwise the later silence of
    // the second would prove nothing. The loop has no limit of its own, so a missing message shows
    // up as a test timeout.
    while (!hers.length || !theirs.length) await new Promise((next) => setTimeout(next, 20));
    // The middle part of a JWT is its base64url payload, and session_id there names the row to
    // delete. The token itself stays unexpired, and the other session is untouched.
    const { session_id } = JSON.parse(Buffer.from(ex.token.split('.')[1], 'base64url').toString());
    await backend.sql('delete from auth.sessions where id = $1', [session_id]); // as a password change does
    await write(recipient, friend, { body: 'At Neo’s' });
    // Waiting for the live session to receive the second message shows that it was broadcast, so
    // checking the ended session afterwards isn't merely too early.
    while (hers.length < 2) await new Promise((next) => setTimeout(next, 20));
    expect(theirs).toEqual(['Where?']);
    // Sorting the ids gives both partners the same channel name, whoever computes it.
    const typing = `dm_fast_${[recipient.id, friend.id].sort().join('_')}`;
    const roads = [recipient, ex].map(({ client }) =>
      waitForJoin(client.channel(typing, { config: { private: true } })),
    );
    expect(await Promise.all(roads)).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR']);
  });

  test('allows three unanswered requests, without counting retries', async () => {
    const [from, to] = [await newcomer(), await newcomer()];
    const ids = Array.from({ length: 6 }, () => randomUUID());
    // The six inserts run at the same time, so the limit must also hold when requests race each
    // other. Each one claims to be accepted already, but the three that get through are stored as
    // pending.
    const answers = await Promise.all(ids.map((id) => write(from, to, { id, request_accepted: true })));
    expect(
      answers.filter(({ error }) => error?.message === 'permission denied: wait for them to accept'),
    ).toHaveLength(3);
    // Refused inserts have null data, which flatMap turns into nothing, leaving the three stored
    // rows.
    const stored = answers.flatMap(({ data }) => data ?? []);
    expect(stored.map(({ is_request, request_accepted }) => [is_request, request_accepted])).toEqual(
      Array(3).fill([true, false]),
    );
    // A plain insert with a used id reports a duplicate key, even though the request limit is
    // reached as well. The send_message call below treats the same id as a retry and returns the
    // stored row, so the count stays at three.
    expect((await write(from, to, { id: stored[2].id })).error?.code).toBe('23505');
    const retry = await from.client.rpc('send_message', {
      p_sender: from.id,
      p_recipient: to.id,
      p_body: 'Hi',
      p_id: stored[2].id,
    });
    expect(retry.data).toMatchObject({ id: stored[2].id });
    expect(await count('messages', 'sender_id = $1', [from.id])).toBe(3);

    // The recipient accepts all three requests at once. After that, new messages in both
    // directions are stored as accepted and no longer as requests.
    await to.client
      .from('messages')
      .update({ request_accepted: true, is_request: false })
      .eq('sender_id', from.id);
    expect((await write(from, to)).data).toMatchObject({ is_request: false, request_accepted: true });
    expect((await write(to, from)).data).toMatchObject({ is_request: false, request_accepted: true });
  });

  test('limits messages to a hundred new contacts a day, excluding previous ones', async () => {
    const [swindler, first, last] = [await newcomer(), await newcomer(), await newcomer()];
    // This first message must come before the update below, which changes an existing quota row
    // and would match nothing without one.
    expect((await write(swindler, first)).error).toBeNull();
    // Sets the counter to its limit directly, which saves creating a hundred people.
    await backend.sql(
      `update app.quotas set amount = 100 where user_key = $1 and resource = 'people written to'`,
      [swindler.id],
    );
    expect((await write(swindler, last)).error?.message).toMatch(/100 new people today/);
    const plain = {
      p_id: randomUUID(),
      p_sender: swindler.id,
      p_recipient: last.id,
      p_body: 'Hi',
      p_type: 'text',
    };
    expect((await swindler.client.rpc('send_message', plain)).error?.message).toMatch(/100 new people today/);
    // Someone already written to doesn't count as new, so this passes with the quota used up. The
    // same holds for the other person once they have written first.
    expect((await write(swindler, first)).error).toBeNull();
    await write(last, swindler);
    expect((await write(swindler, last)).error).toBeNull();
  });

  test('a reply or mutual stars accept pending requests', async () => {
    const [from, to, match] = [await newcomer(), await newcomer(), await newcomer()];
    const countPending = () =>
      count('messages', 'sender_id = $1 and is_request and not request_accepted', [from.id]);
    await write(from, to);
    await write(from, match);
    expect(await countPending()).toBe(2);
    // A pending request doesn't reveal the online status of an undiscoverable user.
    await backend.sql('update profiles set is_discoverable = false, is_online = true where id = $1', [to.id]);
    // True if any partner in the list appears online, so it covers both pending conversations at
    // once.
    const seesOnline = async () =>
      (await from.client.rpc('get_conversations')).data.some((row: any) => row.partner.is_online);
    expect(await seesOnline()).toBe(false);
    // The reply accepts the request from the other side. It reveals the online status and lowers
    // the pending count from two to one, leaving the request to the third person alone.
    expect((await write(to, from)).data).toMatchObject({ is_request: false, request_accepted: true });
    expect(await seesOnline()).toBe(true);
    expect(await countPending()).toBe(1);
    await backend.insert('path_stars', { from_user_id: from.id, to_user_id: match.id });
    await backend.insert('path_stars', { from_user_id: match.id, to_user_id: from.id });
    await from.client.rpc('create_dm_room', { p_user_a: from.id, p_user_b: match.id });
    expect(await countPending()).toBe(0);
    // Four messages without an answer are one more than the request limit allows, so they show
    // that the limit no longer applies to this pair.
    for (let more = 0; more < 4; more++) expect((await write(from, match)).error).toBeNull();
  });

  test('notifies once per message and updates the notification when read or deleted', async () => {
    const [from, to] = [await newcomer(), await newcomer()];
    // Reads with the recipient's own client, so the result holds what that person is allowed to
    // see, oldest first.
    const notices = async () =>
      (await to.client.from('notifications').select('body, read').order('created_at')).data;
    // The text of a request stays hidden until it is accepted, as in Chats.
    const { data: first } = await write(from, to, { body: 'Taxi at five?' });
    // Accepting comes between the two messages: the notice of the first keeps its neutral text,
    // while that of the second shows the message itself.
    await to.client.from('messages').update({ request_accepted: true }).eq('id', first.id);
    const { data: second } = await write(from, to, { body: 'Or six' });
    // The sender can't trigger a message notification by hand. The list below still has one notice
    // for each message.
    expect((await notify(from, 'message', first.id)).error?.code).toBe('22023');
    expect(await notices()).toEqual([
      { body: 'Wants to link up', read: false },
      { body: 'Or six', read: false },
    ]);
    // Reading the first message marks its notice as read. Deleting the second empties its notice
    // and marks that as read too, so the removed text doesn't live on there.
    await to.client.from('messages').update({ read_at: new Date().toISOString() }).eq('id', first.id);
    await from.client.from('messages').update({ deleted_at: new Date().toISOString() }).eq('id', second.id);
    expect(await notices()).toEqual([
      { body: 'Wants to link up', read: true },
      { body: '', read: true },
    ]);
  });

  test('rejects forged senders and images from other servers', async () => {
    const [from, to] = [await newcomer(), await newcomer()];
    // Uses up the three requests between these two. A forged fourth could run into that limit, but
    // the expected error is the row-level security one, so it says nothing about the state of
    // their conversation.
    for (let lines = 0; lines < 3; lines++) await write(from, to);
    const forged = await sipho.client
      .from('messages')
      .insert({ sender_id: from.id, recipient_id: to.id, body: 'x' });
    expect(forged.error?.message).toMatch('row-level security');
    const foreign = 'https://elsewhere.example/pixel.png';
    expect((await write(thandi, from, { message_type: 'image', media_url: foreign })).error?.message).toBe(
      'invalid input: pictures come from your own uploads',
    );
  });

  test('sender and recipient can change only their own columns', async () => {
    const { data: message } = await write(thandi, lerato);
    const everything = {
      body: 'Forged',
      read_at: '2026-01-01T00:00:00Z',
      deleted_at: '2026-01-02T00:00:00Z',
      reaction: '🔥',
      request_accepted: true,
      is_request: false,
      sender_id: sipho.id,
      created_at: '2020-01-01T00:00:00Z',
    };
    // Tries to change every listed column and returns those whose stored value differs from the
    // original. The error is ignored because the stored row is what counts, and String() lets
    // dates and other values be compared in the same way.
    const change = async (who: Person) => {
      await who.client.from('messages').update(everything).eq('id', message.id);
      const [stored] = await backend.sql('select * from messages where id = $1', [message.id]);
      return Object.keys(everything).filter((key) => String(stored[key]) !== String(original[key]));
    };
    // Has to be read before the first call of change, which compares against it. It is never
    // refreshed, so each result also includes what earlier people changed.
    const [original] = await backend.sql('select * from messages where id = $1', [message.id]);
    expect(await change(sipho)).toEqual([]);
    expect(await change(lerato)).toEqual(['read_at', 'reaction', 'request_accepted', 'is_request']);
    // Deleting a message clears its text.
    expect(await change(thandi)).toEqual(['body', 'read_at', 'deleted_at', 'request_accepted', 'is_request']);
    expect((await backend.sql('select body from messages where id = $1', [message.id]))[0].body).toBeNull();
    // A real delete by the sender leaves the row in place; messages are removed by setting
    // deleted_at.
    await thandi.client.from('messages').delete().eq('id', message.id);
    expect(await count('messages', 'id = $1', [message.id])).toBe(1);
  });

  test('lists the latest message of each partner, without blocked ones', async () => {
    const [me, first, second] = [await newcomer(), await newcomer(), await newcomer()];
    await write(first, me, { body: 'old' });
    await write(me, first, { body: 'new' });
    // The deleted message is the newest in this conversation, so the list must fall back to the
    // one before it and show "new".
    const { data: deleted } = await write(me, first, { body: 'taken back' });
    await me.client.from('messages').update({ deleted_at: new Date().toISOString() }).eq('id', deleted.id);
    await write(second, me, { body: 'latest' });
    const list = async () =>
      (await me.client.rpc('get_conversations')).data.map((row: any) => [
        row.partner_id,
        row.partner.id,
        row.body,
      ]);
    expect(await list()).toEqual([
      [second.id, second.id, 'latest'],
      [first.id, first.id, 'new'],
    ]);
    await backend.insert('user_blocks', { blocker_id: me.id, blocked_id: second.id });
    expect(await list()).toEqual([[first.id, first.id, 'new']]);
    // A blocked user keeps the conversation, but the partner appears offline.
    await backend.sql('update profiles set is_online = true, last_seen = now() where id = $1', [me.id]);
    expect((await second.client.rpc('get_conversations')).data).toMatchObject([
      { partner_id: me.id, partner: { is_online: false, last_seen: null } },
    ]);
  });

  test('searches many conversations by name and unread status', async () => {
    const me = await newcomer();
    const partners = await Promise.all([newcomer(), newcomer(), newcomer()]);
    // Written one after another, not in parallel, so that the order is known: third, second, first
    // from newest to oldest. Skipping one and taking two therefore gives second and first.
    for (const partner of partners) await write(partner, me, { body: 'Sawubona' });
    const [first, second, third] = partners;
    await me.client.from('messages').update({ read_at: new Date().toISOString() }).eq('sender_id', second.id);
    const { username } = (await backend.sql('select username from profiles where id = $1', [first.id]))[0];
    const ids = async (filters: object) =>
      (await me.client.rpc('get_conversations', filters)).data.map((row: any) => row.partner_id);
    expect(await ids({ p_limit: 2, p_offset: 1 })).toEqual([second.id, first.id]);
    // The name search ignores case. It also takes a percent sign literally: as a wildcard it would
    // match all three partners, but the expected result is empty.
    expect(await ids({ p_name: username.toUpperCase() })).toEqual([first.id]);
    expect(await ids({ p_name: '%' })).toEqual([]);
    expect(await ids({ p_unread: true })).toEqual([third.id, first.id]);
    // Sending a message without opening the conversation doesn't mark it as read.
    await write(me, first, { body: 'Look at this' });
    // The reply moves the first conversation to the top, ahead of the third, but it still counts
    // as unread.
    expect(await ids({ p_unread: true })).toEqual([first.id, third.id]);
  });

  test('a temporary chat requires mutual stars', async () => {
    const open = () => thandi.client.rpc('create_dm_room', { p_user_a: thandi.id, p_user_b: lerato.id });
    await backend.insert('path_stars', { from_user_id: thandi.id, to_user_id: lerato.id });
    expect((await open()).error?.code).toBe('42501');
    await backend.insert('path_stars', { from_user_id: lerato.id, to_user_id: thandi.id });
    // Opening the same chat twice succeeds both times, so a client may repeat the call.
    expect([(await open()).data, (await open()).data]).toEqual([true, true]);
    expect(
      (await sipho.client.rpc('create_dm_room', { p_user_a: thandi.id, p_user_b: lerato.id })).error,
    ).toBeTruthy();
    // Row-level security hides rooms of other people by returning no rows, not an error.
    expect((await sipho.client.from('dm_rooms').select()).data).toEqual([]);
  });

  test("an unanswered temporary chat closes after two days and can't be reopened", async () => {
    const [me, answers, silent] = [await newcomer(), await newcomer(), await newcomer()];
    const open = (to: Person) => me.client.rpc('create_dm_room', { p_user_a: me.id, p_user_b: to.id });
    for (const to of [answers, silent]) {
      await write(me, to); // a request sent before they met
      await backend.insert('path_stars', { from_user_id: me.id, to_user_id: to.id });
      await backend.insert('path_stars', { from_user_id: to.id, to_user_id: me.id });
      expect((await open(to)).data).toBe(true);
      // With the earlier request this makes five unanswered messages, which pass because the
      // temporary chat is open.
      for (let attempt = 0; attempt < 4; attempt++) expect((await write(me, to)).error).toBeNull();
    }
    await write(answers, me);
    // A participant tries to move the start of the chat far into the future. If that worked,
    // taking off 49 hours below would still leave the date in 2099 and the chat wouldn't close.
    await me.client.from('dm_rooms').update({ created_at: '2099-01-01' }).eq('participant_1', me.id);
    await backend.runJobs();
    expect((await write(me, silent)).data).toMatchObject({ is_request: false });

    // Moves rooms, stars and messages back together, which keeps their order in time. 49 hours is
    // just past the two-day limit.
    for (const table of ['dm_rooms', 'path_stars', 'messages'])
      await backend.sql(`update ${table} set created_at = created_at - interval '49 hours'`);
    await backend.runJobs();
    // A new star from one side doesn't reopen the chat.
    await me.client.from('path_stars').delete().eq('from_user_id', me.id);
    // Throws on failure, because the refusal below means something only if the new star was really
    // stored.
    await me.client.from('path_stars').insert({ from_user_id: me.id, to_user_id: silent.id }).throwOnError();
    expect((await open(silent)).error?.code).toBe('42501');
    // With the chat closed, the request limit applies again, and the messages sent while it was
    // open count as unanswered.
    expect((await write(me, silent)).error?.message).toBe('permission denied: wait for them to accept');
    expect((await write(me, answers)).data).toMatchObject({ is_request: false });
    // Accepting by hand still works after the chat has closed, and the next run of the jobs
    // doesn't undo it.
    await silent.client.from('messages').update({ request_accepted: true }).eq('sender_id', me.id);
    await backend.runJobs();
    expect((await write(me, silent)).data).toMatchObject({ is_request: false });
  });

  test('an accepted contact stays accepted when the temporary chat closes', async () => {
    const [me, silent] = [await newcomer(), await newcomer()];
    await write(me, silent);
    await silent.client.from('messages').update({ request_accepted: true }).eq('sender_id', me.id);
    await backend.insert('path_stars', { from_user_id: me.id, to_user_id: silent.id });
    await backend.insert('path_stars', { from_user_id: silent.id, to_user_id: me.id });
    const chatResponse = await me.client.rpc('create_dm_room', { p_user_a: me.id, p_user_b: silent.id });
    expect(chatResponse.data).toBe(true);
    // With the first message this makes four without a reply. If closing the chat also withdrew
    // the acceptance, the last write would be refused.
    for (let attempt = 0; attempt < 3; attempt++) await write(me, silent);
    await backend.sql(`update dm_rooms set created_at = created_at - interval '49 hours'`);
    await backend.runJobs();
    expect((await write(me, silent)).data).toMatchObject({ is_request: false });
  });

  test('carpool partners can message each other freely until they are home', async () => {
    const [rider, driver] = [await newcomer(), await newcomer()];
    // Keeps just the date part of the ISO string. A week ahead leaves the event in the future for
    // the first run of the jobs.
    const in_a_week = new Date(Date.now() + 7 * 86_400_000).toISOString().slice(0, 10);
    const party = { author_id: thandi.id, title: 'Party', event_date: in_a_week };
    const event_id = await backend.insert('events', party);
    const offer = { event_id, driver_id: driver.id, seats_available: 2, departure_area: 'CBD' };
    const carpool_id = await backend.insert('event_carpools', offer);
    const seatRequest = { event_id, carpool_id, rider_id: rider.id };
    const p_request_id = await backend.insert('event_carpool_requests', seatRequest);
    // Sends the given number of messages in turn and returns the refusals alone. For a new pair,
    // four attempts give one entry: three pass as requests and the fourth is refused.
    const lines = async (times: number) => {
      const refusals = [];
      for (let attempt = 0; attempt < times; attempt++)
        refusals.push((await write(rider, driver)).error?.message);
      return refusals.filter(Boolean);
    };
    const star = (from: Person, to: Person) =>
      backend.insert('path_stars', { from_user_id: from.id, to_user_id: to.id, event_id });
    // A star from one side doesn't open a chat, so the request limit still applies until the
    // driver accepts the seat request.
    await star(rider, driver);
    const waits = ['permission denied: wait for them to accept'];
    expect(await lines(4)).toEqual(waits);
    await driver.client
      .rpc('accept_carpool_request', { p_request_id, p_driver_id: driver.id })
      .throwOnError();
    expect(await lines(4)).toEqual([]);
    // Six days would be far too old for an ordinary temporary chat, but this one stays open
    // because the event is still to come.
    await backend.sql(`update dm_rooms set created_at = created_at - interval '6 days'`);
    await backend.runJobs();
    expect(await lines(1)).toEqual([]);
    // Moves the event to three days ago. The next run of the jobs then closes the chat, and the
    // rider is back to waiting.
    await backend.sql('update events set event_date = app.today() - 3 where id = $1', [event_id]);
    await backend.runJobs();
    expect(await lines(1)).toEqual(waits);
    // A new star from the driver matches the rider's earlier one, so a new chat can be opened.
    await star(driver, rider);
    const pair = { p_user_a: rider.id, p_user_b: driver.id };
    expect((await rider.client.rpc('create_dm_room', pair)).data).toBe(true);
  });

  test('meeting again opens a new temporary chat after the current one', async () => {
    const [me, chatPartner] = [await newcomer(), await newcomer()];
    const open = () => me.client.rpc('create_dm_room', { p_user_a: me.id, p_user_b: chatPartner.id });
    // The stars belong to an event, so the same two people can star each other again after another
    // one.
    const star = async (event_id: string) => {
      await backend.insert('path_stars', { from_user_id: me.id, to_user_id: chatPartner.id, event_id });
      await backend.insert('path_stars', { from_user_id: chatPartner.id, to_user_id: me.id, event_id });
    };
    const host = { author_id: thandi.id };
    await star(await backend.insert('events', { ...host, title: 'Friday' }));
    expect((await open()).data).toBe(true);
    for (const table of ['dm_rooms', 'path_stars'])
      await backend.sql(`update ${table} set created_at = created_at - interval '49 hours'`);
    // The new stars are added after the ageing, so they are recent, but before the jobs run.
    // Closing the old chat must therefore leave them usable for the next one.
    await star(await backend.insert('events', { ...host, title: 'Sunday' }));
    await backend.runJobs();
    expect((await open()).data).toBe(true);
  });
});

test("blocked users can't message each other in either direction", async () => {
  // Inserted through the backend because the block would refuse it from either client.
  const old = await backend.insert('messages', {
    sender_id: sipho.id,
    recipient_id: lerato.id,
    body: 'Before the block',
  });
  // Both are checked in at the same event, so a missing check-in can't be the reason for the zero
  // counts below.
  for (const { id } of [sipho, lerato])
    await backend.insert('live_checkins', { event_id: event, user_id: id });
  for (const [from, to] of [
    [sipho, lerato],
    [lerato, sipho],
  ]) {
    // The generic RLS error doesn't reveal the block.
    const refusal = {
      code: '42501',
      message: 'new row violates row-level security policy for table "messages"',
    };
    expect((await write(from, to)).error).toMatchObject(refusal);
    expect(
      (await from.client.rpc('send_message', { p_sender: from.id, p_recipient: to.id, p_body: 'x' })).error,
    ).toMatchObject(refusal);
    expect(
      (await from.client.from('messages').update({ reaction: 'Answer me' }).eq('id', old)).error,
    ).toMatchObject({ code: '42501', message: 'permission denied' });
    expect((await notify(from, 'profile_view', to.id)).data).toBe(0);
  }
  const spark = await sipho.client.rpc('send_spark_notifications', {
    p_sender_id: sipho.id,
    p_recipient_ids: [lerato.id],
  });
  expect(spark.data).toBe(0);
  expect(
    await count('messages', 'sender_id in ($1, $2) and recipient_id in ($1, $2)', [sipho.id, lerato.id]),
  ).toBe(1);
  // Counts over the whole run, so an earlier test that leaves a notification caused by either
  // person would break this.
  expect(await count('notifications', 'actor_id in ($1, $2)', [sipho.id, lerato.id])).toBe(0);
  // Unlike a reaction, marking as read gives no error after a block. The check covers the missing
  // error, not whether the value was stored.
  expect((await sipho.client.from('messages').update({ read_at: 'now' }).eq('id', old)).error).toBeNull();
});

describe('event chat', () => {
  const say = (who: Person, row: Record<string, unknown> = {}) =>
    who.client
      .from('event_chat_messages')
      .insert({ event_id: event, user_id: who.id, message: 'Yebo', ...row })
      .select('id, pinned')
      .single();
  // Takes just a client, so that a guest without an account can be passed too. An error from the
  // update is ignored, and the row is read back with SQL to show its real effect.
  const change = async (who: { client: Person['client'] }, id: string, row: Record<string, unknown>) => {
    await who.client.from('event_chat_messages').update(row).eq('id', id);
    return (await backend.sql('select * from event_chat_messages where id = $1', [id]))[0];
  };

  test('closes for users blocked by the host, and rejects forged authors', async () => {
    const blockedUser = await newcomer();
    await backend.insert('user_blocks', { blocker_id: organiser.id, blocked_id: blockedUser.id });
    // Asks about the caller unless another person is given. Asking about someone else is answered
    // with false, even for people who may write.
    const may = async (who: Person, about = who) =>
      (await who.client.rpc('can_send_chat', { p_user_id: about.id, p_event_id: event })).data;
    expect([await may(thandi), await may(blockedUser), await may(thandi, sipho)]).toEqual([
      true,
      false,
      false,
    ]);
    expect((await say(blockedUser)).error).toBeTruthy();
    expect((await say(thandi, { user_id: sipho.id })).error).toBeTruthy();
    // The message is accepted, but the author's attempt to pin it on sending is dropped.
    expect((await say(thandi, { pinned: true })).data).toMatchObject({ pinned: false });
  });

  test('lets authors delete, moderators delete and pin, and nobody edit messages', async () => {
    const { data } = await say(thandi).throwOnError();
    const attack = { message: 'Forged', pinned: true, pinned_by: sipho.id, deleted: true };
    expect(await change({ client: backend.guest() }, data.id, attack)).toMatchObject({
      message: 'Yebo',
      deleted: false,
    });
    expect(await change(sipho, data.id, attack)).toMatchObject({
      message: 'Yebo',
      pinned: false,
      deleted: false,
    });
    // Leaves out the deletion, which the author is allowed to make and which would clear the text,
    // so that editing and pinning are tested alone.
    expect(await change(thandi, data.id, { ...attack, deleted: false })).toMatchObject({
      message: 'Yebo',
      pinned: false,
    });
    // The co-host may pin, but pinned_by records who really did it, not the id sent along.
    expect(await change(cohost, data.id, { ...attack, deleted: false })).toMatchObject({
      message: 'Yebo',
      pinned: true,
      pinned_by: cohost.id,
    });
    const clearedMessage = { message: '', pinned: false, deleted: true };
    // Deleting wins over the other columns in the same update: the text is cleared and the pin
    // removed although the update asks for a pin. The author can't bring the message back
    // afterwards.
    expect(await change(cohost, data.id, attack)).toMatchObject(clearedMessage);
    expect(await change(thandi, data.id, { ...attack, deleted: false })).toMatchObject(clearedMessage);
  });
});

test('unread counts include only readable messages, and none for guests', async () => {
  const [reader, friend, pest] = [await newcomer(), await newcomer(), await newcomer()];
  await write(friend, reader);
  await write(pest, reader);
  const counts = async (who: Person) => (await who.client.rpc('unread_counts').single()).data;
  // Two messages from different senders give the reader two notices and two unread messages. The
  // friend's own sent message doesn't count for the friend.
  expect([await counts(reader), await counts(friend)]).toEqual([
    { notices: 2, messages: 2 },
    { notices: 0, messages: 0 },
  ]);
  await reader.client.from('user_blocks').insert({ blocker_id: reader.id, blocked_id: pest.id });
  expect(await counts(reader)).toMatchObject({ messages: 1 });
  await friend.client.rpc('request_deletion', { p_user_id: friend.id });
  expect(await counts(reader)).toMatchObject({ messages: 1 }); // still readable, as from "Deleted account"
  // A message to a partner with a pending deletion is refused, even if the chat is still open.
  const lateMessage = { sender_id: reader.id, recipient_id: friend.id, body: 'Still there?' };
  expect((await reader.client.from('messages').insert(lateMessage)).error?.code).toBe('42501');
  expect((await backend.guest().rpc('unread_counts')).error?.code).toBe('42501');
});

test.each([
  ['send_message', { p_sender: 'other', p_recipient: 'me', p_body: 'x' }],
  ['notify_cohost_invite', { p_event_id: 'event', p_invitee_id: 'me', p_inviter_id: 'other' }],
  ['send_spark_notifications', { p_sender_id: 'other', p_recipient_ids: [] }],
  ['mark_activity_read', { p_user_id: 'other' }],
])('%s refuses to act for another user', async (name, args) => {
  // The table of cases is built before beforeAll has created anyone, so it holds placeholder words
  // that are replaced with real ids here. Other values, such as the message text or the empty
  // list, pass through unchanged.
  const real: Record<string, string> = { me: thandi.id, other: organiser.id, event };
  const callArgs = Object.fromEntries(
    Object.entries(args).map(([key, value]) => [key, real[value as string] ?? value]),
  );
  expect((await thandi.client.rpc(name, callArgs)).error?.message).toBe(
    'permission denied: not your account',
  );
  // Guests are refused by an error code for missing permission; the message isn't compared, since
  // it may differ from the one for signed-in users.
  expect((await backend.guest().rpc(name, callArgs)).error?.code).toBe('42501');
});
