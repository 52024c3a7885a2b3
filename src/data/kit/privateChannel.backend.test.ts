/*
 * Takes a running subscription to an event's broadcasts through a loss and return of access. The
 * fan listens while SQL sets and clears the event's hold, and a reaction from the host must then
 * arrive over the rejoined channel.
 */
import { testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

test('rejoins the channel when a suspended event is restored', async () => {
  const { watchEventBroadcasts } = await import('../events/eventBroadcasts');
  const { backend, app } = world;
  const [host, fan] = await Promise.all(['host', 'fan'].map((name) => backend.person(name)));
  const night = { author_id: host.id, title: 'Yard night', event_date: '2099-01-01' };
  const event_id = await backend.insert('events', night);
  await app.signIn(fan);
  const payloads: unknown[] = [];
  const take = (counts: unknown) => !!payloads.push(counts);
  const end = watchEventBroadcasts(event_id, { kind: 'reactions', read() {}, applyUpdate: take });
  await app.listening();
  const hold = (isHeld: boolean) =>
    backend.sql('update events set auto_hidden = $2 where id = $1', [event_id, isHeld]);
  await hold(true);
  // The backend checks permissions again with each new token.
  await app.signIn({ id: fan.id, token: (await backend.signIn(fan.id)).token });
  // Without this wait, the next one could pass at once on the channel joined before the hold.
  await waitUntil(() => !app.services.getChannels().some(({ state }) => state === 'joined'));
  await hold(false);
  await waitUntil(() => app.services.getChannels().some(({ state }) => state === 'joined'));
  await backend.insert('event_reactions', { event_id, user_id: host.id, reaction_key: 'fire' });
  await waitUntil(() => payloads.length);
  expect(payloads.at(-1)).toEqual({ fire: 1 });
  end();
  // A closed channel must not be joined again.
  await new Promise((resolve) => setTimeout(resolve, 4000));
  // Waiting 4000 ms outlasts the 3000 ms rejoin delay, so a join still scheduled at closing would
  // have run by now.
  expect(app.services.getChannels()).toEqual([]);
});
