import { testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();
const requests = jest.spyOn(globalThis, 'fetch');
/** Waits until the channel has joined and the app knows which broadcasts it missed. */
async function joined() {
  await world.app.listening();
  const isQuestion = ([to]: Parameters<typeof fetch>) =>
    String(to instanceof Request ? to.url : to).includes('recent_broadcasts');
  const count = await waitUntil(() => requests.mock.calls.findIndex(isQuestion) + 1);
  await requests.mock.results[count - 1].value;
  requests.mockClear();
}
const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('applies broadcasts without a request and refetches missed ones', async () => {
  const { watchEventBroadcasts } = await import('./eventBroadcasts');
  const { backend } = world;
  const host = await backend.person('host');
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  const fans = await Promise.all(Array.from({ length: 20 }, (_, fan) => backend.person(`fan${fan}`)));
  const react = (fan: number) =>
    backend.insert('event_reactions', { event_id: event, user_id: fans[fan].id, reaction_key: 'fire' });

  const counts: number[] = [];
  const reads: string[] = [];
  let missed = 0;
  const unsubscribers = [
    watchEventBroadcasts(event, {
      kind: 'reactions',
      read: () => reads.push('reactions'),
      applyUpdate: ({ fire }, isNext) => {
        if (!isNext) missed++;
        counts.push(fire);
        return isNext;
      },
    }),
    watchEventBroadcasts(event, { kind: 'echoes', read: () => reads.push('echoes') }),
    watchEventBroadcasts(event, {
      kind: 'echoes',
      read: () => reads.push('patient'),
      getRefetchDelay: () => 1e8,
    }),
    watchEventBroadcasts(event, { kind: 'crowd', read: () => reads.push('crowd') }),
  ];
  await joined();
  for (let fan = 0; fan < 19; fan++) {
    await react(fan);
    await later(100);
  }
  await waitUntil(() => counts.at(-1) === 19);
  expect(counts.length).toBeLessThanOrEqual(5);
  expect([reads, missed]).toEqual([[], 0]);

  await backend.insert('echoes', { event_id: event, user_id: host.id, body: 'Louder' });
  await waitUntil(() => reads.length);
  expect(reads).toEqual(['echoes']);
  // Skip one broadcast: clients that rely on a complete sequence must refetch.
  await backend.sql(`update app.broadcast_log set number = number + 1 where kind = 'reactions'`);
  await react(19);
  await waitUntil(() => reads.length === 2);
  expect([reads[1], missed]).toEqual(['reactions', 1]);

  const topic = fans[0].client.channel(`event:${event}`, { config: { private: true } });
  expect(await new Promise((resolve) => topic.subscribe(resolve))).toBe('SUBSCRIBED');
  await expect(topic.httpSend('reactions', {})).rejects.toThrow('Unauthorized');
  for (const end of unsubscribers) end();
});

test('refetches what changed between the first read and joining the channel', async () => {
  const { watchEventBroadcasts } = await import('./eventBroadcasts');
  const { backend, app } = world;
  const host = await backend.person('early_host');
  const event = await backend.insert('events', { author_id: host.id, title: 'Early doors' });
  const sent = () => backend.sql(`select from app.broadcast_log where topic = $1`, [`event:${event}`]);
  const createChannel = app.services.channel.bind(app.services);
  jest.spyOn(app.services, 'channel').mockImplementationOnce((...args) => {
    const channel = createChannel(...args);
    const subscribe = channel.subscribe.bind(channel);
    // Join only after the change has been broadcast.
    channel.subscribe = (onStatus) => {
      void waitUntil(sent, (rows) => rows.length).then(() => subscribe(onStatus));
      return channel;
    };
    return channel;
  });
  const reads: string[] = [];
  const unsubscribers = (['updates', 'crowd'] as const).map((kind) =>
    watchEventBroadcasts(event, { kind, read: () => reads.push(kind), applyUpdate: () => true }),
  );
  const update = {
    event_id: event,
    author_id: host.id,
    update_type: 'safety',
    message: 'Use the north gate',
  };
  await host.client.from('event_updates').insert(update).throwOnError();
  await waitUntil(() => reads.length);
  expect(reads).toEqual(['updates']);
  for (const end of unsubscribers) end();
});

test('refetches after a lost connection', async () => {
  const { watchEventBroadcasts } = await import('./eventBroadcasts');
  const { backend, app } = world;
  const host = await backend.person('far_host');
  const event = await backend.insert('events', { author_id: host.id, title: 'Far out' });
  const reads: string[] = [];
  const end = watchEventBroadcasts(event, {
    kind: 'crowd',
    read: () => reads.push('crowd'),
    applyUpdate: () => true,
  });
  await joined();
  expect(reads).toEqual([]);
  await app.services.realtime.disconnect();
  app.services.realtime.connect();
  await waitUntil(() => reads.length);
  end();
});

test('refetches everything when a suspended event is restored', async () => {
  const { watchEventBroadcasts } = await import('./eventBroadcasts');
  const { backend } = world;
  const host = await backend.person('held_host');
  const event = await backend.insert('events', { author_id: host.id, title: 'Held back' });
  const reads: string[] = [];
  const unsubscribers = (['updates', 'requests', 'guests'] as const).map((kind) =>
    watchEventBroadcasts(event, { kind, read: () => reads.push(kind), applyUpdate: () => true }),
  );
  await joined();
  for (const isSuspended of [true, false])
    await backend.sql('update events set auto_hidden = $2 where id = $1', [event, isSuspended]);
  await waitUntil(() => reads.length === 3);
  expect(reads.sort()).toEqual(['guests', 'requests', 'updates']);
  for (const end of unsubscribers) end();
});

test("rejects subscribers who can't see the event", async () => {
  const { backend } = world;
  const host = await backend.person('hidden_host');
  const hidden = await backend.insert('events', {
    author_id: host.id,
    title: 'Gone',
    deleted_at: new Date().toISOString(),
  });
  const topic = backend.guest().channel(`event:${hidden}`, { config: { private: true } });
  expect(await new Promise((resolve) => topic.subscribe(resolve))).toBe('CHANNEL_ERROR');
});
