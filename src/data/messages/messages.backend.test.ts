import { muteConsoleErrors, notificationsOf, testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

beforeAll(async () => {
  const { backend, app } = world;
  me = await backend.person('thandi');
  other = await backend.person('sipho');
  [{ id: event }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Kwela night', app.today()) returning id`,
    [other.id],
  );
  await app.signIn(me);
});
afterEach(() => jest.restoreAllMocks());

describe('MessageManager', () => {
  const from = (sender: Person, recipient: Person, body: string) =>
    sender.client
      .from('messages')
      .insert({ sender_id: sender.id, recipient_id: recipient.id, body })
      .select()
      .single();

  test('stores a first message once as a request and notifies the recipient', async () => {
    const { MessageManager } = await import('./messageManager');
    const id = '0b9ad0a8-6d0c-4a5c-9e37-000000000001';
    const options = { _pregenId: id, event_id: event };
    const results = await MessageManager.send(me.id, other.id, ' I learn JavaScript: <b>fun</b> ', options);
    expect(results).toMatchObject({
      body: 'I learn JavaScript: <b>fun</b>',
      id,
      is_request: true,
      request_accepted: false,
      event_id: event,
    });
    expect(await MessageManager.send(me.id, other.id, 'again', options)).toEqual(results);
    const notices = await waitUntil(
      () => notificationsOf(world.backend, other, 'message'),
      (rows) => rows.length,
    );
    expect(notices).toMatchObject([{ title: 'New Message', actor_id: me.id, data: { sender_id: me.id } }]);
    expect(await MessageManager.getConversations(me.id)).toMatchObject([
      { id, partnerId: other.id, partner: { username: 'sipho' } },
    ]);
  });

  test('delivers the reply live and accepts the request', async () => {
    const { MessageManager } = await import('./messageManager');
    const { ownMessages } = await import('./ownMessages');
    const rows: any[] = [];
    const copies: unknown[] = [];
    const typing: unknown[] = [];
    const end = ownMessages.watch(me.id, { onRow: (row, isNew) => rows.push({ ...row, isNew }) });
    await world.app.listening();
    const { data: sentMessage } = await from(other, me, 'Yebo');
    await waitUntil(() => rows.some(({ id, isNew }) => id === sentMessage.id && isNew));
    // Answering a message request accepts it.
    await waitUntil(() =>
      rows.some(({ sender_id, request_accepted }) => sender_id === me.id && request_accepted),
    );
    expect(await MessageManager.getUnreadCount(me.id)).toBe(1);

    const { openDirectChannel } = await import('./directChannel');
    const road = openDirectChannel(me.id, other.id, {
      onMessage: (copy) => copies.push(copy),
      onTyping: (isTyping) => typing.push(isTyping),
    });
    await world.app.listening();

    const otherChannel = other.client.channel(`dm_fast_${[me.id, other.id].sort().join('_')}`, {
      config: { private: true },
    });
    const received: any[] = [];
    otherChannel.on('broadcast', { event: 'msg' }, ({ payload }) => received.push(payload));
    await new Promise<void>((resolve) =>
      otherChannel.subscribe((status) => status === 'SUBSCRIBED' && resolve()),
    );
    const fast = (payload: object) => otherChannel.send({ type: 'broadcast', event: 'msg', payload });
    const [forged, copied] = [sentMessage.id.replace(/^.{8}/, '00000000'), sentMessage.id];
    // Copies must come from the partner and contain text.
    await fast({ ...sentMessage, id: forged, body: { not: 'a text' } });
    await fast({ ...sentMessage, sender_id: me.id });
    await fast({ ...sentMessage, media_url: 'https://evil.example/1.gif', created_at: '2400-01-01' });
    await waitUntil(() => copies.length);
    expect(copies).toMatchObject([{ id: copied, sender_id: other.id, body: 'Yebo', media_url: null }]);
    expect(Date.parse((copies[0] as typeof sentMessage).created_at)).toBeLessThan(Date.now() + 1000);
    road.send({ ...sentMessage, message_type: 'image', media_url: me.file('x.jpg') });
    road.send(sentMessage);
    await waitUntil(() => received.length);
    expect(received).toMatchObject([{ id: copied, sender_id: other.id, body: 'Yebo' }]);
    for (const senderId of [me.id, other.id])
      await otherChannel.send({ type: 'broadcast', event: 'typing', payload: { senderId, isTyping: true } });
    await waitUntil(() => typing.length);
    expect(typing).toEqual([true]);
    road.close();

    expect(await MessageManager.markRead(other.id, me.id)).toBe(true);
    await waitUntil(() => rows.some(({ id, read_at }) => id === sentMessage.id && read_at));
    expect(await MessageManager.getUnreadCount(me.id)).toBe(0);
    end();

    expect(
      await MessageManager.send(me.id, other.id, '', { type: 'image', mediaUrl: me.file('x.jpg') }),
    ).toMatchObject({
      request_accepted: true,
      is_request: false,
      body: null,
    });
    await waitUntil(
      async () => (await notificationsOf(world.backend, other, 'message')).at(-1)?.body === 'Sent a photo',
    );
    const newest = await MessageManager.fetchThread(other.id, me.id, 2);
    expect(newest?.map(({ body }) => body)).toEqual(['Yebo', null]);
    const older = await MessageManager.fetchThread(other.id, me.id, 2, newest?.[0]);
    expect(older?.map(({ body }) => body)).toEqual(['I learn JavaScript: <b>fun</b>']);
    muteConsoleErrors();
    expect(await MessageManager.deleteMessage(sentMessage.id, me.id)).toBe(false);
    expect(await MessageManager.reactToMessage(sentMessage.id, '🔥')).toBe(true);
  });

  test('stores quick messages in order and skips a rejected one', async () => {
    const { MessageManager } = await import('./messageManager');
    muteConsoleErrors();
    const texts = ['one', 'x'.repeat(4001), 'two', 'three'];
    const results = await Promise.allSettled(texts.map((text) => MessageManager.send(me.id, other.id, text)));
    expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled', 'fulfilled']);
    const stored = await MessageManager.fetchThread(me.id, other.id, 3);
    expect(stored?.map(({ body }) => body)).toEqual(['one', 'two', 'three']);
    expect(await MessageManager.find(stored![0].id)).toEqual(stored![0]);
    expect(await MessageManager.find(event)).toBeNull();
  });

  test('returns undefined offline and keeps the cached conversation', async () => {
    const { MessageManager } = await import('./messageManager');
    const thread = await MessageManager.fetchThread(me.id, other.id);
    await MessageManager.cacheThread(me.id, other.id, thread!);
    muteConsoleErrors();
    const fetchMock = jest.spyOn(globalThis, 'fetch');
    // A single failed request doesn't mean that the connection is lost.
    for (const read of [
      () => MessageManager.fetchThread(me.id, other.id),
      () => MessageManager.getConversations(me.id),
    ]) {
      fetchMock.mockRejectedValueOnce(new Error('lost'));
      expect(await read()).not.toHaveLength(0);
    }
    fetchMock.mockRejectedValue(new Error('offline'));
    expect(await MessageManager.fetchThread(other.id, me.id)).toBeUndefined();
    expect(await MessageManager.readCachedThread(other.id, me.id)).toEqual(thread);
    expect(await MessageManager.getConversations(me.id)).toBeUndefined();
    expect(await MessageManager.getUnreadCount(me.id)).toBeUndefined();
    expect(await MessageManager.find(event)).toBeUndefined();
    await expect(MessageManager.send(me.id, other.id, 'Hi')).rejects.toThrow(
      'Message send exhausted all tiers',
    );
  });

  test('hides messages of a blocked user and rejects new ones', async () => {
    const { MessageManager } = await import('./messageManager');
    const { BlockManager } = await import('../people/blockManager');
    const stranger = await world.backend.person('stranger');
    await from(stranger, me, 'Hey you');
    expect(await MessageManager.getUnreadCount(me.id)).toBe(1);
    await BlockManager.block(me.id, stranger.id);
    expect(await MessageManager.getUnreadCount(me.id)).toBe(0);
    expect((await MessageManager.getConversations(me.id))?.map(({ partnerId }) => partnerId)).toEqual([
      other.id,
    ]);
    muteConsoleErrors();
    // Shows the same error as without a connection, so that a block isn't revealed.
    await expect(MessageManager.send(me.id, stranger.id, 'Go away')).rejects.toThrow(
      'Message send exhausted all tiers',
    );
  });
});

test('broadcasts messages, pins and deletions without revealing the author', async () => {
  const { ChatManager } = await import('./chatManager');
  const received: any[] = [];
  const onJoin = jest.fn();
  let people = 0;
  const leave = ChatManager.subscribe(
    event,
    {
      onMessage: (fetchMock) => received.push(fetchMock),
      onChange: (change) => received.push(change),
      onPeople: (count) => {
        people = count;
      },
      onJoin,
    },
    true,
  );
  await waitUntil(() => people === 1);
  expect(onJoin).toHaveBeenCalledTimes(1);

  const { id, writer } = await ChatManager.send(event, me.id, ' Who is in? ');
  await waitUntil(() => received.length);
  expect(received).toEqual([
    {
      id,
      writer,
      message: 'Who is in?',
      reply_to: null,
      pinned: false,
      created_at: expect.any(String),
    },
  ]);
  expect(JSON.stringify(received)).not.toContain(me.id);
  expect(await ChatManager.readWriters(event, [writer, event])).toMatchObject([
    { writer, profiles: { username: 'thandi', is_mine: true, is_moderator: false } },
  ]);
  await expect(ChatManager.send(event, me.id, '  ')).rejects.toThrow('Message is too short (min 1 chars).');
  await expect(ChatManager.send(event, me.id, 'x'.repeat(501))).rejects.toThrow('is too');
  await expect(ChatManager.setPinned(id, true)).rejects.toThrow('You may not change this message.');

  await other.client.from('event_chat_messages').update({ pinned: true }).eq('id', id);
  await waitUntil(() => received.length === 2);
  const banner = { id, message: 'Who is in?' };
  expect(received[1]).toEqual({ id, pinned: true, deleted: false, banner });
  expect(await ChatManager.readPinned(event)).toEqual(banner);
  const [fetchMock] = (await ChatManager.fetchMessages(event))!;
  // Live and fetched messages must be equal, to avoid a re-render.
  expect(fetchMock).toEqual({
    ...received[0],
    pinned: true,
    profiles: expect.objectContaining({ is_mine: true }),
  });

  await ChatManager.deleteMessage(id);
  await waitUntil(() => received.length === 3);
  expect(received[2]).toEqual({ id, pinned: false, deleted: true, banner: null });
  expect(await ChatManager.fetchMessages(event)).toEqual([]);
  expect(await ChatManager.readPinned(event)).toBeNull();

  await other.client.from('user_blocks').insert({ blocker_id: other.id, blocked_id: me.id });
  await expect(ChatManager.send(event, me.id, 'Hello?')).rejects.toThrow(
    'You are not allowed to chat in this event.',
  );
  await other.client.from('user_blocks').delete().eq('blocked_id', me.id);
  // Every reason except a block is shown.
  await world.backend.sql('update events set age_restriction = 18 where id = $1', [event]);
  await expect(ChatManager.send(event, me.id, 'Hello?')).rejects.toThrow('Add your birthday on your profile');
  await world.backend.sql('update events set age_restriction = null where id = $1', [event]);
  for (let attempts = 5; attempts < 20; attempts++) await ChatManager.send(event, me.id, '').catch(() => {});
  await expect(ChatManager.send(event, me.id, 'More')).rejects.toThrow('Too many requests. Wait');
  leave();
  await waitUntil(() => world.app.services.getChannels().length === 0);
});

test('loads older messages without gaps, even with equal timestamps', async () => {
  const { ChatManager } = await import('./chatManager');
  const eventId = await world.backend.insert('events', { author_id: other.id, title: 'Full house' });
  await world.backend.sql(
    `insert into event_chat_messages (event_id, user_id, message, created_at)
     select $1, $2, 'Line ' || n, now() - n / 3 * interval '1 second' from generate_series(1, 9) n`,
    [eventId, other.id],
  );
  const read: string[] = [];
  let last: { id: string; created_at: string } | undefined;
  for (let page = 0; page < 3; page++) {
    const rows = (await ChatManager.fetchMessages(eventId, 4, last))!;
    read.push(...rows.map(({ id }) => id));
    last = rows.at(-1);
  }
  expect(new Set(read).size).toBe(9);
});
