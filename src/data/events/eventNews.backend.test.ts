import { testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();
const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('applies broadcasts without a request and refetches missed ones', async () => {
  const { watchEventBroadcasts } = await import('./eventBroadcasts');
  const { backend, app } = world;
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
  await app.listening();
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
  await app.listening();
  expect(reads).toEqual([]);
  await app.services.realtime.disconnect();
  app.services.realtime.connect();
  await waitUntil(() => reads.length);
  end();
});

test('refetches everything when a suspended event is restored', async () => {
  const { watchEventBroadcasts } = await import('./eventBroadcasts');
  const { backend, app } = world;
  const host = await backend.person('held_host');
  const event = await backend.insert('events', { author_id: host.id, title: 'Held back' });
  const reads: string[] = [];
  const unsubscribers = (['updates', 'requests', 'guests'] as const).map((kind) =>
    watchEventBroadcasts(event, { kind, read: () => reads.push(kind), applyUpdate: () => true }),
  );
  await app.listening();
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
