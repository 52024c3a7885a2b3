import { testBackend, until } from '../../core/backend/testing';

const world = testBackend();
type Person = Awaited<ReturnType<typeof world.backend.person>>;

let me: Person;
let other: Person;
let event: string;

const hush = () => jest.spyOn(console, 'error').mockImplementation(() => {});
const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const noticesTo = ({ id }: Person, type: string) =>
  world.backend.sql('select * from notifications where recipient_id = $1 and type = $2 order by created_at', [
    id,
    type,
  ]);

beforeAll(async () => {
  const { backend, app } = world;
  me = await backend.person('thandi');
  other = await backend.person('sipho');
  [{ id: event }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Kwela night', current_date) returning id`,
    [other.id],
  );
  await app.signIn(me);
});
afterEach(() => jest.restoreAllMocks());

describe('messages between two people', () => {
  const from = (sender: Person, recipient: Person, body: string) =>
    sender.client
      .from('messages')
      .insert({ sender_id: sender.id, recipient_id: recipient.id, body })
      .select()
      .single();

  test('a first message is a request, tells the other person, and stays one row however often it is sent', async () => {
    const { MessageManager } = await import('../messages/messageManager');
    const id = '0b9ad0a8-6d0c-4a5c-9e37-000000000001';
    const options = { _pregenId: id, event_id: event };
    const sending = MessageManager.send(me.id, other.id, ' Sawubona <b>Sipho</b> ', options);
    await expect(MessageManager.send(me.id, other.id, 'Too quick')).rejects.toThrow('Please wait a moment');
    const sent = await sending;
    expect(sent).toMatchObject({ id, is_request: true, request_accepted: false, event_id: event });
    await later(510);
    expect(await MessageManager.send(me.id, other.id, 'again', options)).toEqual(sent);
    const notices = await until(
      () => noticesTo(other, 'message'),
      (rows) => rows.length,
    );
    expect(notices).toMatchObject([{ title: 'New Message', actor_id: me.id, data: { sender_id: me.id } }]);
    expect(await MessageManager.getConversations(me.id)).toMatchObject([
      { id, partnerId: other.id, partner: { username: 'sipho' } },
    ]);
  });

  test('the answer arrives live, is counted until it is read, and acceptance opens the way both ways', async () => {
    const { MessageManager } = await import('../messages/messageManager');
    const counts: number[] = [];
    const copies: unknown[] = [];
    const typing: unknown[] = [];
    const road = MessageManager.openFastCopies(me.id, other.id, (copy) => copies.push(copy));
    const ends = [
      MessageManager.subscribeUnreadCount(me.id, (count) => counts.push(count)),
      MessageManager.subscribeToTyping(me.id, (report) => typing.push(report)),
      road.close,
    ];
    await world.app.listening();

    const hers = other.client.channel(`dm_fast_${[me.id, other.id].sort().join('_')}`, {
      config: { private: true },
    });
    const heard: any[] = [];
    hers.on('broadcast', { event: 'msg' }, ({ payload }) => heard.push(payload));
    await new Promise<void>((resolve) => hers.subscribe((status) => status === 'SUBSCRIBED' && resolve()));
    const fast = (payload: object) => hers.send({ type: 'broadcast', event: 'msg', payload });
    await fast({ id: 'forged', sender_id: me.id, recipient_id: other.id });
    await fast({ id: 'real', sender_id: other.id, recipient_id: me.id });
    await until(() => copies.length);
    expect(copies).toMatchObject([{ id: 'real' }]);
    road.send({ id: 'mine', sender_id: me.id, recipient_id: other.id });
    await until(() => heard.length);

    const { data: answer } = await from(other, me, 'Yebo');
    await until(() => counts.includes(1));
    await other.client.channel(`typing_${me.id}`, { config: { private: true } }).httpSend('typing', {
      senderId: other.id,
      isTyping: true,
    });
    await until(() => typing.length);
    expect(await MessageManager.markRead(other.id, me.id)).toBe(true);
    await until(() => counts.at(-1) === 0);
    for (const end of ends) end();

    expect(await MessageManager.acceptRequest(other.id, me.id)).toBe(true);
    await later(510);
    expect(
      await MessageManager.send(me.id, other.id, '', { type: 'image', mediaUrl: me.file('x.jpg') }),
    ).toMatchObject({
      request_accepted: true,
      is_request: false,
      body: null,
    });
    await until(async () => (await noticesTo(other, 'message')).at(-1)?.body === 'Sent a photo');
    expect((await MessageManager.fetchThread(other.id, me.id, 2)).map(({ body }) => body)).toEqual([
      'Yebo',
      null,
    ]);
    hush();
    expect(await MessageManager.deleteMessage(answer.id, me.id)).toBe(false);
    expect(await MessageManager.reactToMessage(answer.id, '🔥')).toBe(true);
  });

  test('an offline thread is the one read last', async () => {
    const { MessageManager } = await import('../messages/messageManager');
    const thread = await MessageManager.fetchThread(me.id, other.id);
    hush();
    jest.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('offline'));
    expect(await MessageManager.fetchThread(other.id, me.id)).toEqual(thread);
    expect(await MessageManager.getUnreadCount(me.id)).toBe(0);
    await later(510);
    await expect(MessageManager.send(me.id, other.id, 'Hi')).rejects.toThrow(
      'Message send exhausted all tiers',
    );
  });

  test('a block ends it: nothing is sent, listed or counted', async () => {
    const { MessageManager } = await import('../messages/messageManager');
    const { BlockManager } = await import('./blockManager');
    const { QueryCache } = await import('../kit/queryCache');
    const stranger = await world.backend.person('stranger');
    await from(stranger, me, 'Hey you');
    QueryCache.invalidate('dm_unread:');
    expect(await MessageManager.getUnreadCount(me.id)).toBe(1);
    await BlockManager.block(me.id, stranger.id);
    QueryCache.invalidate('dm_unread:');
    expect(await MessageManager.getUnreadCount(me.id)).toBe(0);
    expect((await MessageManager.getConversations(me.id)).map(({ partnerId }) => partnerId)).toEqual([
      other.id,
    ]);
    hush();
    // The second try at once hears the reason again, not that it came too soon.
    for (const text of ['Go away', 'Please'])
      await expect(MessageManager.send(me.id, stranger.id, text)).rejects.toThrow(
        'Not possible with this person.',
      );
  });
});

test('an event room: live messages, who is there, limits and pins', async () => {
  const { ChatManager } = await import('../messages/chatManager');
  const changes: any[] = [];
  let people: any[] = [];
  ChatManager.subscribe(event, () => changes.push('replaced'));
  const leave = ChatManager.subscribe(
    event,
    (change) => changes.push(change),
    (present) => {
      people = present;
    },
  );
  ChatManager.joinPresence(event, me.id, 'thandi', null);
  await world.app.listening();
  await until(() => people.length === 1);
  expect(people[0]).toMatchObject({ user_id: me.id, username: 'thandi' });

  const { id } = await ChatManager.send(event, me.id, ' Who is in? ');
  await until(() => changes.length);
  expect(changes).toMatchObject([{ type: 'new', message: { id, message: 'Who is in?' } }]);
  await expect(ChatManager.send(event, me.id, '  ')).rejects.toThrow('Message is too short (min 1 chars).');
  await expect(ChatManager.send(event, me.id, 'x'.repeat(501))).rejects.toThrow('is too');
  await expect(ChatManager.setPinned(id, true, me.id)).rejects.toThrow('You may not change this message.');
  await other.client.from('event_chat_messages').update({ pinned: true }).eq('id', id);
  await until(() => changes.at(-1).message.pinned);
  expect(await ChatManager.fetchMessages(event)).toMatchObject([
    { pinned: true, pinned_by: other.id, profiles: { username: 'thandi' } },
  ]);
  await ChatManager.deleteMessage(id);
  expect(await ChatManager.fetchMessages(event)).toEqual([]);

  await other.client.from('user_blocks').insert({ blocker_id: other.id, blocked_id: me.id });
  await expect(ChatManager.send(event, me.id, 'Hello?')).rejects.toThrow(
    'You are not allowed to chat in this event.',
  );
  await other.client.from('user_blocks').delete().eq('blocked_id', me.id);
  for (let attempts = 4; attempts < 20; attempts++) await ChatManager.send(event, me.id, '').catch(() => {});
  await expect(ChatManager.send(event, me.id, 'More')).rejects.toThrow('Too many requests. Wait');
  leave();
  await until(() => world.app.services.getChannels().length === 0);
});

describe('notices', () => {
  test('today is announced once for what one goes to or may go to', async () => {
    const { NotificationService } = await import('../notifications/notificationService');
    await world.backend.sql('update events set event_date = app.today() where id = $1', [event]);
    await me.client.from('event_rsvps').insert({ event_id: event, user_id: me.id, status: 'maybe' });
    await NotificationService.sendEventDayNotifications(me.id);
    await NotificationService.sendEventDayNotifications(me.id);
    expect(await noticesTo(me, 'event_day')).toMatchObject([
      { body: 'Kwela night is happening today. Check in when you arrive!', event_id: event, actor_id: null },
    ]);
  });

  test('the list, its live feed, marks and count', async () => {
    const { NotificationManager } = await import('../notifications/notificationManager');
    const heard: any[] = [];
    const end = NotificationManager.subscribe(me.id, (notice) => heard.push(notice));
    await world.app.listening();
    await other.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: me.id });
    const told = await until(() => heard.find(({ type }) => type === 'profile_view'));
    end();
    const [newest] = await NotificationManager.fetch(me.id, 1);
    expect(newest).toMatchObject({ id: told.id, read: false });
    const unread = await NotificationManager.getUnreadCount(me.id);
    expect(await NotificationManager.markRead(newest.id)).toBe(true);
    expect(await NotificationManager.getUnreadCount(me.id)).toBe((unread ?? 0) - 1);
    expect(await NotificationManager.markAllRead(me.id)).toBe(true);
    expect(await NotificationManager.getUnreadCount(me.id)).toBe(0);
    hush();
    await me.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: other.id });
    const [foreign] = await noticesTo(other, 'profile_view');
    expect(await NotificationManager.markRead(foreign.id)).toBe(false);
  });

  test('once a week one hears what happened nearby', async () => {
    const { maybeSendMissedDigest } = await import('../notifications/missedDigest');
    const { LocationService } = await import('../../device/locationService');
    const post = (title: string, lon: number, vibes: number) =>
      world.backend.sql(
        `insert into events (author_id, title, event_date, lat, lon, vibe_count)
         values ($1, $2, current_date - 2, -26.2, $3, $4) returning id`,
        [other.id, title, lon, vibes],
      );
    await post('Far away', 28.4, 9);
    await post('Braai', 28.05, 1);
    await post('Jazz', 28.06, 5);
    const [{ id: been }] = await post('Been there', 28.05, 7);
    await world.backend.sql('insert into event_stamps (event_id, user_id) values ($1, $2)', [been, me.id]);
    const position = jest.spyOn(LocationService, 'requestAndGet').mockResolvedValue(null);
    await maybeSendMissedDigest(me);
    position.mockResolvedValue({ lat: -26.2, lon: 28.05 });
    await maybeSendMissedDigest(me);
    await maybeSendMissedDigest(me);
    expect(await noticesTo(me, 'missed_digest')).toMatchObject([
      { title: 'You missed 2 yolvs near you', body: expect.stringMatching(/^Including Jazz\. Check/) },
    ]);
  });
});

describe('reels', () => {
  const post = async (author: Person, caption: string, values: object = {}) => {
    const { data, error } = await author.client
      .from('reels')
      .insert({ user_id: author.id, caption, media_url: author.file('r.mp4'), ...values })
      .select('id')
      .single();
    expect(error).toBeNull();
    return data!.id as string;
  };

  test('the feed shows what the viewer may see, with own likes, saves and follows, kept up to date', async () => {
    const { ReelsRepository } = await import('../reels/reelsRepository');
    const { ReelsObservers } = await import('../reels/reelsObservers');
    const stranger = await world.backend.person('dancer');
    const party = await post(other, 'Best #Party_night', { metadata: JSON.stringify({ filter: 'sepia' }) });
    await post(stranger, 'Steps');
    await post(stranger, 'Secret', { visibility: 'private' });
    await post(me, 'Mine alone', { visibility: 'private' });
    const captions = async (request: object) =>
      (await ReelsRepository.getReelsFeed({ userId: me.id, ...request })).map(({ caption }) => caption);

    expect(await captions({})).toEqual(['Mine alone', 'Steps', 'Best #Party_night']);
    expect(await captions({ tab: 'following' })).toEqual(['Mine alone', 'Steps', 'Best #Party_night']);
    expect(await captions({ hashtag: '#party_' })).toEqual(['Best #Party_night']);
    await me.client.from('follows').insert({ follower_id: me.id, following_id: other.id });
    expect(await captions({ tab: 'following', force: true })).toEqual(['Best #Party_night']);

    const told: boolean[] = [];
    ReelsObservers.subscribe('reel_liked_changed', ({ isLiked }) => told.push(isLiked));
    const like = { reelId: party, userId: me.id };
    expect(await ReelsRepository.toggleLike({ ...like, isLiked: true })).toBe(true);
    expect(await ReelsRepository.toggleLike({ ...like, isLiked: true })).toBe(true);
    expect(await ReelsRepository.toggleSave({ ...like, isSaved: true })).toBe(true);
    const seen = { id: party, like_count: 1, _liked: true, _saved: true, _following: true };
    expect(await ReelsRepository.getReelsFeed({ userId: me.id, tab: 'following' })).toMatchObject([seen]);
    const [stored] = await ReelsRepository.getReelsFeed({ userId: me.id, tab: 'trending' });
    expect(stored).toMatchObject({ ...seen, profiles: { username: 'sipho' }, metadata: { filter: 'sepia' } });
    expect(stored.metadata.trim).toEqual({ start: 0, end: 60 });

    hush();
    const foreign = { reelId: party, userId: other.id, isLiked: true };
    expect(await ReelsRepository.toggleLike(foreign)).toBe(false);
    expect(told).toEqual([true, true, true, false]);
  });

  test('when the whole feed cannot be read, the newest reels come alone', async () => {
    const { ReelsRepository } = await import('../reels/reelsRepository');
    const real = globalThis.fetch;
    jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      if (String(input).includes('saved_reels')) throw new TypeError('fetch failed');
      return real(input, init);
    });
    const reels = await ReelsRepository.getReelsFeed({ userId: me.id, hashtag: '#party_', force: true });
    expect(reels.map(({ caption }) => caption)).toContain('Steps');
    expect(reels[0]).toMatchObject({ profiles: null, _liked: false, metadata: { filter: 'none' } });
  });

  test('views leave together, each once, and a reel that is gone costs no others', async () => {
    const { ReelsAnalytics } = await import('../reels/reelsAnalytics');
    const [one, two] = [await post(other, 'One'), await post(other, 'Two')];
    jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
    for (const reel of [one, one, '00000000-0000-4000-8000-000000000000', two, 'mock-1'])
      ReelsAnalytics.queueView(reel, me.id);
    jest.advanceTimersByTime(10_000);
    jest.useRealTimers();
    hush();
    await until(
      () => world.backend.sql('select id from reels where view_count = 1 and id = any ($1)', [[one, two]]),
      (rows) => rows.length === 2,
    );
  });
});
