import { testBackend, until } from '../../core/backend/testing';

const world = testBackend();
const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('a rush of reactions is read at most once a second, its last one too, and nobody else speaks there', async () => {
  const { watchEventNews } = await import('./eventNews');
  const { backend, app } = world;
  const host = await backend.person('host');
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  const fans = await Promise.all(Array.from({ length: 20 }, (_, fan) => backend.person(`fan${fan}`)));

  const reads: number[] = [];
  const others: string[] = [];
  const ends = [
    watchEventNews(event, { kind: 'reactions', read: () => reads.push(Date.now()) }),
    watchEventNews(event, { kind: 'crowd', read: () => others.push('crowd') }),
  ];
  await app.listening();
  for (const { id } of fans) {
    await backend.insert('event_reactions', { event_id: event, user_id: id, reaction_key: 'fire' });
    await later(100);
  }
  const last = Date.now();
  await until(() => reads.at(-1)! > last);
  await later(1800);
  const pauses = reads.slice(1).map((at, index) => at - reads[index]);
  expect(Math.min(...pauses)).toBeGreaterThan(1000);
  expect(reads.length).toBeLessThanOrEqual(5);
  expect(others).toEqual([]);

  const topic = fans[0].client.channel(`event:${event}`, { config: { private: true } });
  expect(await new Promise((resolve) => topic.subscribe(resolve))).toBe('SUBSCRIBED');
  await expect(topic.httpSend('reactions', {})).rejects.toThrow('Unauthorized');
  for (const end of ends) end();
});

test('whoever may not see an event hears nothing of it', async () => {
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
