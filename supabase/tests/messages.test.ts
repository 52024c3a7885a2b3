import { randomUUID } from 'node:crypto';
import { startBackend, type TestBackend } from '../../server/testing';

type Person = Awaited<ReturnType<TestBackend['person']>>;

let backend: TestBackend;
let thandi: Person;
let sipho: Person;
let lerato: Person; // has blocked sipho
let organiser: Person;
let cohost: Person;
let event: string;

const count = async (table: string, where: string, values: unknown[]) =>
  Number((await backend.sql(`select count(*) from ${table} where ${where}`, values))[0].count);
let people = 0;
const newcomer = () => backend.person(`newcomer${people++}`);
const write = (from: Person, to: Person, row: Record<string, unknown> = {}) =>
  from.client
    .from('messages')
    .insert({ sender_id: from.id, recipient_id: to.id, body: 'Hi', ...row })
    .select()
    .single();
const notify = (from: Person, to: Person, args: Record<string, unknown> = {}) =>
  from.client.rpc('send_notification', {
    p_recipient_id: to.id,
    p_type: 'follow',
    p_title: 'Hello',
    ...args,
  });

beforeAll(async () => {
  backend = await startBackend();
  [thandi, sipho, lerato, organiser, cohost] = await Promise.all(
    ['thandi', 'sipho', 'lerato', 'organiser', 'cohost'].map((name) => backend.person(name)),
  );
  event = await backend.insert('events', { author_id: organiser.id, title: 'Kwela night' });
  await backend.insert('event_roles', { event_id: event, user_id: cohost.id, role: 'co_host' });
  await backend.insert('user_blocks', { blocker_id: lerato.id, blocked_id: sipho.id });
}, 120_000);
afterAll(() => backend?.stop());

describe('direct messages', () => {
  test('three may wait for an answer, also when sent together; repeating one is no fourth', async () => {
    const [from, to] = [await newcomer(), await newcomer()];
    const ids = Array.from({ length: 6 }, () => randomUUID());
    const answers = await Promise.all(ids.map((id) => write(from, to, { id, request_accepted: true })));
    expect(
      answers.filter(({ error }) => error?.message === 'permission denied: wait for them to accept'),
    ).toHaveLength(3);
    const stored = answers.flatMap(({ data }) => data ?? []);
    expect(stored.map(({ is_request, request_accepted }) => [is_request, request_accepted])).toEqual(
      Array(3).fill([true, false]),
    );
    expect((await write(from, to, { id: stored[2].id })).error?.code).toBe('23505');
    const again = await from.client.rpc('send_message', {
      p_sender: from.id,
      p_recipient: to.id,
      p_body: 'Hi',
      p_id: stored[2].id,
    });
    expect(again.data).toMatchObject({ id: stored[2].id });
    expect(await count('messages', 'sender_id = $1', [from.id])).toBe(3);

    await to.client
      .from('messages')
      .update({ request_accepted: true, is_request: false })
      .eq('sender_id', from.id);
    expect((await write(from, to)).data).toMatchObject({ is_request: false, request_accepted: true });
    expect((await write(to, from)).data).toMatchObject({ is_request: false, request_accepted: true });
  });

  test('each side changes only what is its own', async () => {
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
    const change = async (who: Person) => {
      await who.client.from('messages').update(everything).eq('id', message.id);
      const [stored] = await backend.sql('select * from messages where id = $1', [message.id]);
      return Object.keys(everything).filter((key) => String(stored[key]) !== String(original[key]));
    };
    const [original] = await backend.sql('select * from messages where id = $1', [message.id]);
    expect(await change(sipho)).toEqual([]);
    expect(await change(thandi)).toEqual(['deleted_at', 'reaction']);
    expect(await change(lerato)).toEqual([
      'read_at',
      'deleted_at',
      'reaction',
      'request_accepted',
      'is_request',
    ]);
    await thandi.client.from('messages').delete().eq('id', message.id);
    expect(await count('messages', 'id = $1', [message.id])).toBe(1);
  });

  test('the list holds the newest message of each partner and nobody across a block', async () => {
    const [me, first, second] = [await newcomer(), await newcomer(), await newcomer()];
    await write(first, me, { body: 'old' });
    await write(me, first, { body: 'new' });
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
    await backend.insert('user_blocks', { blocker_id: second.id, blocked_id: me.id });
    expect(await list()).toEqual([[first.id, first.id, 'new']]);
  });

  test('a room needs a star each way', async () => {
    const open = () => thandi.client.rpc('create_dm_room', { p_user_a: thandi.id, p_user_b: lerato.id });
    await backend.insert('path_stars', { from_user_id: thandi.id, to_user_id: lerato.id });
    expect((await open()).error?.code).toBe('42501');
    await backend.insert('path_stars', { from_user_id: lerato.id, to_user_id: thandi.id });
    expect([(await open()).data, (await open()).data]).toEqual([true, true]);
    expect(
      (await sipho.client.rpc('create_dm_room', { p_user_a: thandi.id, p_user_b: lerato.id })).error,
    ).toBeTruthy();
    expect((await sipho.client.from('dm_rooms').select()).data).toEqual([]);
  });
});

test('a blocked pair exchanges nothing, whichever side tries', async () => {
  const old = await backend.insert('messages', {
    sender_id: sipho.id,
    recipient_id: lerato.id,
    body: 'Before the block',
  });
  await backend.insert('path_crossings', { user_id: sipho.id, other_user_id: lerato.id });
  for (const [from, to] of [
    [sipho, lerato],
    [lerato, sipho],
  ]) {
    const refusal = { code: '42501', message: 'permission denied: not possible with this person' };
    expect((await write(from, to)).error).toMatchObject(refusal);
    expect(
      (await from.client.rpc('send_message', { p_sender: from.id, p_recipient: to.id, p_body: 'x' })).error,
    ).toMatchObject(refusal);
    expect(
      (await from.client.from('messages').update({ reaction: 'Answer me' }).eq('id', old)).error,
    ).toMatchObject(refusal);
    expect((await notify(from, to)).data).toBe(false);
  }
  const spark = await sipho.client.rpc('send_spark_notifications', {
    p_sender_id: sipho.id,
    p_recipient_ids: [lerato.id],
  });
  expect(spark.data).toBe(0);
  expect(
    await count('messages', 'sender_id in ($1, $2) and recipient_id in ($1, $2)', [sipho.id, lerato.id]),
  ).toBe(1);
  expect(await count('notifications', 'actor_id in ($1, $2)', [sipho.id, lerato.id])).toBe(0);
  expect((await sipho.client.from('messages').update({ read_at: 'now' }).eq('id', old)).error).toBeNull();
});

describe('event chat', () => {
  const say = (who: Person, row: Record<string, unknown> = {}) =>
    who.client
      .from('event_chat_messages')
      .insert({ event_id: event, user_id: who.id, message: 'Yebo', ...row })
      .select()
      .single();
  const change = async (who: { client: Person['client'] }, id: string, row: Record<string, unknown>) => {
    await who.client.from('event_chat_messages').update(row).eq('id', id);
    return (await backend.sql('select * from event_chat_messages where id = $1', [id]))[0];
  };

  test('the organiser’s block closes the room; nobody speaks for others', async () => {
    const shut = await newcomer();
    await backend.insert('user_blocks', { blocker_id: organiser.id, blocked_id: shut.id });
    const may = async (who: Person, about = who) =>
      (await who.client.rpc('can_send_chat', { p_user_id: about.id, p_event_id: event })).data;
    expect([await may(thandi), await may(shut), await may(thandi, sipho)]).toEqual([true, false, false]);
    expect((await say(shut)).error).toBeTruthy();
    expect((await say(thandi, { user_id: sipho.id })).error).toBeTruthy();
    expect((await say(thandi, { pinned: true })).data).toMatchObject({ pinned: false });
  });

  test('authors delete, moderators delete and pin, the words stay', async () => {
    const { data } = await say(thandi);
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
    expect(await change(thandi, data.id, { ...attack, deleted: false })).toMatchObject({
      message: 'Yebo',
      pinned: false,
    });
    expect(await change(cohost, data.id, attack)).toMatchObject({
      message: 'Yebo',
      pinned: true,
      pinned_by: cohost.id,
      deleted: true,
    });
    expect(await change(thandi, data.id, { deleted: false })).toMatchObject({ deleted: true });
  });
});

describe('notices', () => {
  test('the recipient alone reads, marks and deletes; nobody inserts', async () => {
    await notify(thandi, sipho, { p_title: 'For Sipho' });
    const [notice] = await backend.sql(`select * from notifications where title = 'For Sipho'`);
    expect((await thandi.client.from('notifications').select()).data).not.toContainEqual(
      expect.objectContaining({ id: notice.id }),
    );
    await thandi.client.from('notifications').update({ read: true }).eq('id', notice.id);
    await thandi.client.from('notifications').delete().eq('id', notice.id);
    await sipho.client.from('notifications').update({ title: 'Forged' }).eq('id', notice.id);
    await thandi.client
      .from('notifications')
      .insert({ recipient_id: sipho.id, type: 'vibe', title: 'Direct' });
    expect(await backend.sql('select * from notifications where recipient_id = $1', [sipho.id])).toEqual([
      notice,
    ]);
    const marked = await sipho.client
      .from('notifications')
      .update({ read: true })
      .eq('id', notice.id)
      .select('id');
    expect(marked.data).toEqual([{ id: notice.id }]);
  });

  test.each<[string, () => Person, Record<string, unknown>, unknown]>([
    ['without a name to others', () => thandi, { p_with_actor: false }, 'refused'],
    ['the team’s news by a stranger', () => thandi, { p_type: 'event_cancelled', event: true }, 'refused'],
    ['the team’s news without an event', () => cohost, { p_type: 'now_playing' }, 'refused'],
    ['the team’s news by a co-host', () => cohost, { p_type: 'now_playing', event: true }, true],
    ['a like of the event', () => thandi, { p_type: 'vibe', event: true }, true],
  ])('%s', async (_, who, { event: aboutEvent, ...args }, expected) => {
    const to = await newcomer();
    const { data, error } = await notify(who(), to, {
      ...args,
      ...(aboutEvent ? { p_event_id: event } : {}),
    });
    expect(error ? 'refused' : data).toBe(expected);
    expect(await count('notifications', 'recipient_id = $1', [to.id])).toBe(expected === true ? 1 : 0);
  });

  test('ten a minute, one profile view an hour, one day-of-event notice a day, also at the same moment', async () => {
    const written = async (args: Record<string, unknown>, from: Person, to: Person, times: number) =>
      (await Promise.all(Array.from({ length: times }, () => notify(from, to, args)))).filter(
        ({ data }) => data === true,
      ).length;
    expect(await written({}, await newcomer(), thandi, 14)).toBe(10);
    expect(await written({ p_type: 'profile_view' }, await newcomer(), thandi, 3)).toBe(1);
    const guest = await newcomer();
    const day = { p_type: 'event_day', p_event_id: event };
    expect(await written({ ...day, p_with_actor: false }, guest, guest, 3)).toBe(1);
    expect(await written(day, organiser, guest, 1)).toBe(0);
  });

  test('long texts are cut, and the person named in the data is the sender', async () => {
    const to = await newcomer();
    await notify(thandi, to, {
      p_title: 'x'.repeat(500),
      p_body: 'y'.repeat(500),
      p_data: { sender_id: sipho.id, kind: 'a' },
    });
    await notify(thandi, to, { p_data: { blob: 'z'.repeat(5000) } });
    const stored = await backend.sql(
      'select length(title) as title, length(body) as body, data from notifications where recipient_id = $1 order by created_at',
      [to.id],
    );
    expect(stored).toEqual([
      { title: 120, body: 300, data: { sender_id: thandi.id, kind: 'a' } },
      { title: 5, body: 0, data: {} },
    ]);
  });

  test('followers hear what they left switched on, ten times a minute at most', async () => {
    const [on, off, fan] = [await newcomer(), await newcomer(), await newcomer()];
    await backend.insert('event_followers', { event_id: event, user_id: on.id });
    await backend.insert('event_followers', { event_id: event, user_id: off.id, notify_lineup: false });
    await backend.insert('sport_event_followers', { event_id: event, user_id: fan.id });
    const tell = (who: Person, kind: string) =>
      who.client.rpc('notify_event_followers', { p_event_id: event, p_kind: kind, p_title: 'News' });
    expect([(await tell(cohost, 'lineup_change')).data, (await tell(organiser, 'sport_goal')).data]).toEqual([
      1, 1,
    ]);
    expect((await tell(thandi, 'lineup_change')).error?.code).toBe('42501');
    expect((await tell(cohost, 'event_cancelled')).error?.code).toBe('22023');
    const more = await Promise.all(Array.from({ length: 12 }, () => tell(cohost, 'lineup_change')));
    expect(more.filter(({ data }) => data === 1)).toHaveLength(8);
    expect(await count('notifications', 'recipient_id = $1', [off.id])).toBe(0);
  });

  test('a role notice goes to somebody who holds the role, in the event’s own words', async () => {
    const tell = (who: Person, to: Person) =>
      who.client.rpc('notify_cohost_invite', {
        p_event_id: event,
        p_invitee_id: to.id,
        p_inviter_id: who.id,
        p_event_title: 'Win a prize',
      });
    expect((await tell(organiser, thandi)).error?.code).toBe('42501');
    expect((await tell(cohost, cohost)).error?.code).toBe('42501');
    expect((await tell(organiser, cohost)).data).toBe(true);
    const [{ body }] = await backend.sql(`select body from notifications where type = 'event_role'`);
    expect(body).toBe('You are now Co-Host at "Kwela night".');
  });

  test('sparks reach three people whose path was crossed, and no others', async () => {
    const [me, ...met] = await Promise.all(Array.from({ length: 6 }, newcomer));
    for (const person of met.slice(1))
      await backend.insert('path_crossings', { user_id: me.id, other_user_id: person.id });
    const { data } = await me.client.rpc('send_spark_notifications', {
      p_sender_id: me.id,
      p_recipient_ids: met.map(({ id }) => id),
    });
    expect(data).toBe(3);
    const told = await backend.sql(
      'select recipient_id, title, data from notifications where actor_id = $1',
      [me.id],
    );
    expect(told.map(({ recipient_id }) => recipient_id).sort()).toEqual(
      met
        .slice(1, 4)
        .map(({ id }) => id)
        .sort(),
    );
    expect(told[0]).toMatchObject({ title: 'Someone sent you a Spark!', data: { sender_id: me.id } });
  });

  test('each notice is pushed once, to whoever has a phone registered', async () => {
    const [withPhone, without] = [await newcomer(), await newcomer()];
    await backend.sql(`update profiles set push_token = 'phone-1' where id = $1`, [withPhone.id]);
    for (const to of [withPhone, without]) await notify(thandi, to, { p_type: 'message', p_body: 'Hi' });
    const service = await backend.service();
    const claims = await Promise.all([1, 2, 3].map(() => service.rpc('claim_pushes')));
    expect(claims.flatMap(({ data }) => data)).toEqual([
      {
        id: expect.any(String),
        push_token: 'phone-1',
        title: 'Hello',
        body: 'Hi',
        category: 'message_reply',
        data: {
          type: 'message',
          sender_id: thandi.id,
          dm_conversation_id: [thandi.id, withPhone.id].sort().join('_'),
        },
      },
    ]);
    expect((await thandi.client.rpc('claim_pushes')).error?.code).toBe('42501');
  });
});

test.each([
  ['send_message', { p_sender: 'other', p_recipient: 'me', p_body: 'x' }],
  ['notify_cohost_invite', { p_event_id: 'event', p_invitee_id: 'me', p_inviter_id: 'other' }],
  ['send_spark_notifications', { p_sender_id: 'other', p_recipient_ids: [] }],
  ['mark_activity_read', { p_user_id: 'other' }],
])('%s refuses to act for somebody else', async (name, args) => {
  const real: Record<string, string> = { me: thandi.id, other: organiser.id, event };
  const given = Object.fromEntries(
    Object.entries(args).map(([key, value]) => [key, real[value as string] ?? value]),
  );
  expect((await thandi.client.rpc(name, given)).error?.message).toBe('permission denied: not your account');
  expect((await backend.guest().rpc(name, given)).error?.code).toBe('42501');
});
