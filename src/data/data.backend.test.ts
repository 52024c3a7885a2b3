import { testBackend, until } from './testing';

const world = testBackend();

test('live channels tell of the event they were opened for, once a name, until they are closed', async () => {
  const { RealtimeManager } = await import('./realtimeManager');
  const { QueryCache } = await import('./queryCache');
  const { backend, app } = world;
  const [host, fan] = [await backend.person('host'), await backend.person('fan')];
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Amapiano night', current_date) returning id`,
    [host.id],
  );
  await app.signIn(fan);

  const counts: number[] = [];
  const replaced: number[] = [];
  const titles: string[] = [];
  const endFirst = RealtimeManager.subscribeToVibeCount(id, (count) => replaced.push(count));
  RealtimeManager.subscribeToVibeCount(id, (count) => counts.push(count));
  endFirst();
  RealtimeManager.subscribeToEvent(id, (event) => titles.push(event.title));
  await until(() => {
    const open = app.backendClient.getChannels();
    return open.length === 2 && open.every((channel) => channel.state === 'joined');
  });
  await new Promise((resolve) => setTimeout(resolve, 200));

  QueryCache.set(`event:${id}`, 'old');
  const vibe = { event_id: id, user_id: fan.id };
  await fan.client.from('event_vibes').insert(vibe);
  await until(() => counts.includes(1));
  await fan.client.from('event_vibes').delete().match(vibe);
  await until(() => counts.at(-1) === 0);
  await host.client.from('events').update({ title: 'Gqom night' }).eq('id', id);
  await until(() => titles.includes('Gqom night'));
  expect(QueryCache.getStale(`event:${id}`)).toBeNull();
  expect(replaced).toEqual([]);

  RealtimeManager.removeAll();
  await until(() => app.backendClient.getChannels().length === 0);
});
