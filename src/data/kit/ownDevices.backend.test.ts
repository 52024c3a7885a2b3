import { testBackend, until } from '../../core/backend/testing';

const world = testBackend();

test('what somebody does on one device is told to their others, once, and to nobody else', async () => {
  const [me, stranger] = await Promise.all(['me', 'stranger'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  const { OwnDevices } = await import('./ownDevices');
  const { ReelsObservers } = await import('./observers');
  const { outdated } = await import('./outdated');
  const { QueryCache } = await import('./queryCache');
  const road = (who: typeof me) =>
    who.client.channel(`own:${me.id}`, { config: { private: true, broadcast: { ack: true } } });

  const deeds: unknown[] = [];
  const follows: unknown[] = [];
  const renewed: unknown[] = [];
  const ends = [
    OwnDevices.watch((deed) => deeds.push(deed)),
    ReelsObservers.subscribe('user_follow_changed', (change) => follows.push(change)),
    QueryCache.watch(`saved:${me.id}`, () => renewed.push('saved')),
    OwnDevices.join(me.id),
  ];
  const other = road(me);
  const heard: string[] = [];
  other.on('broadcast', { event: '*' }, ({ event }) => heard.push(event));
  expect(await new Promise((resolve) => other.subscribe(resolve))).toBe('SUBSCRIBED');
  await world.app.listening();

  const send = (event: string, payload: object) => other.send({ type: 'broadcast', event, payload });
  const [vote, follow] = [
    { about: 'songs', id: 'a', isOn: true, count: 2 },
    { userId: stranger.id, isFollowing: true },
  ];
  await send('user_follow_changed', follow);
  await send('outdated', { write: 'saved', about: [{ userId: me.id }] });
  await send('deed', vote);
  await until(() => deeds.length);
  expect([deeds, follows, renewed]).toEqual([[vote], [follow], ['saved']]);

  OwnDevices.tell(vote);
  outdated('follow', { followerId: me.id, followingId: stranger.id });
  // Heard live by every device by itself.
  outdated('event', {});
  ReelsObservers.notify('user_follow_changed', follow);
  await until(() => heard.length > 2);
  expect(heard).toEqual(['deed', 'outdated', 'user_follow_changed']);

  // What waited for a connection is stored before the live line is back.
  await world.app.services.realtime.disconnect();
  OwnDevices.tell(vote);
  await until(() => heard.length > 3);
  expect(heard.at(-1)).toBe('deed');

  expect(await new Promise((resolve) => road(stranger).subscribe(resolve))).toBe('CHANNEL_ERROR');
  await expect(road(stranger).httpSend('deed', vote)).rejects.toThrow('Unauthorized');
  for (const end of ends) end();
});
