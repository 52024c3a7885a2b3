/*
 * Checks how one user's devices tell each other about changes over a private realtime channel. The
 * app under test joins the channel, and a second client of the same user plays the other device.
 * Messages first go from that client to the app, then from the app to the client, and finally a
 * stranger tries to join and send.
 */
import { testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

test("broadcasts changes once to the user's other devices only", async () => {
  const [me, stranger] = await Promise.all(['me', 'stranger'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  const { DeviceSync } = await import('./deviceSync');
  const { ReelsObservers } = await import('./observers');
  const { invalidate } = await import('./invalidate');
  const { QueryCache } = await import('./queryCache');
  const road = (who: typeof me) =>
    who.client.channel(`own:${me.id}`, { config: { private: true, broadcast: { ack: true } } });

  const actions: unknown[] = [];
  const follows: unknown[] = [];
  const renewed: unknown[] = [];
  const unsubscribers = [
    DeviceSync.watch((action) => actions.push(action)),
    ReelsObservers.subscribe('user_follow_changed', (change) => follows.push(change)),
    QueryCache.watch(`saved:${me.id}`, () => renewed.push('saved')),
    DeviceSync.join(me.id),
  ];
  const channel = road(me);
  const events: string[] = [];
  // A channel doesn't receive its own broadcasts by default, so this list holds only what the app
  // sends.
  channel.on('broadcast', { event: '*' }, ({ event }) => events.push(event));
  expect(await new Promise((resolve) => channel.subscribe(resolve))).toBe('SUBSCRIBED');
  await world.app.listening();

  const send = (event: string, payload: object) => channel.send({ type: 'broadcast', event, payload });
  const [vote, follow] = [
    { about: 'songs', id: 'a', isOn: true, count: 2 },
    { userId: stranger.id, isFollowing: true },
  ];
  await send('user_follow_changed', follow);
  await send('outdated', { write: 'saved', about: [{ userId: me.id }] });
  // Sent last, so once this action arrives, the two messages before it have been handled too.
  await send('deed', vote);
  await waitUntil(() => actions.length);
  expect([actions, follows, renewed]).toEqual([[vote], [follow], ['saved']]);

  DeviceSync.send(vote);
  invalidate('follow', { followerId: me.id, followingId: stranger.id });
  // Not broadcast here, because every device receives changes of events live.
  invalidate('event', {});
  ReelsObservers.notify('user_follow_changed', follow);
  await waitUntil(() => events.length > 2);
  // Exactly three events also show that the app doesn't send back the changes it received above.
  expect(events).toEqual(['deed', 'outdated', 'user_follow_changed']);

  // After a reconnect, queued changes are stored before the realtime connection is back. They must be
  // broadcast anyway.
  await world.app.services.realtime.disconnect();
  DeviceSync.send(vote);
  await waitUntil(() => events.length > 3);
  expect(events.at(-1)).toBe('deed');

  expect(await new Promise((resolve) => road(stranger).subscribe(resolve))).toBe('CHANNEL_ERROR');
  // Sending over HTTP needs no subscription, so it has to be refused separately.
  await expect(road(stranger).httpSend('deed', vote)).rejects.toThrow('Unauthorized');
  for (const end of unsubscribers) end();
});
