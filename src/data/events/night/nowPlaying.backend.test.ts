import { testBackend, waitUntil } from '../../../core/backend/testing';
import type { NowPlayingEntry } from './nowPlaying';

const world = testBackend();

test('broadcasts the current act, which only the team can set', async () => {
  const { watchEventBroadcasts } = await import('../eventBroadcasts');
  const { NowPlaying } = await import('./nowPlaying');
  const { backend, app } = world;
  const [host, fan] = await Promise.all([backend.person('host'), backend.person('fan')]);
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  const heard: (NowPlayingEntry | null)[] = [];
  const end = watchEventBroadcasts(event, {
    kind: 'playing',
    read: () => heard.push({ artist_name: 'read' } as NowPlayingEntry),
    applyUpdate: ({ entry }) => heard.push(entry) > 0,
  });
  await app.listening();

  await app.signIn(fan);
  expect(await NowPlaying.set(event, { artist_name: 'Me' })).toBeNull();
  await app.signIn(host);
  await NowPlaying.set(event, { artist_name: 'Brenda' });
  await waitUntil(() => heard.length === 1);
  const next = await NowPlaying.set(event, { artist_name: 'Oskido', song_title: 'Tsa ma ndebele' });
  await waitUntil(() => heard.length === 2);
  expect(await NowPlaying.read(event)).toEqual(heard[1]);
  expect(heard.map((entry) => entry?.artist_name)).toEqual(['Brenda', 'Oskido']);

  // Correct the act's name while it is playing.
  const lineup_id = await backend.insert('event_lineup', { event_id: event, name: 'Oskido' });
  await backend.sql('update event_now_playing set lineup_id = $1 where id = $2', [lineup_id, next]);
  await host.client.from('event_lineup').update({ name: 'OSKIDO' }).eq('id', lineup_id);
  await waitUntil(() => heard.at(-1)?.artist_name === 'OSKIDO');

  await app.signIn(fan);
  expect(await NowPlaying.end(next!)).toBe(false);
  await app.signIn(host);
  expect(await NowPlaying.end(next!)).toBe(true);
  await waitUntil(() => heard.at(-1) === null);
  expect([heard.at(-1), await NowPlaying.read(event)]).toEqual([null, null]);
  end();
});

test('offers newly tagged performers as the next act', async () => {
  const { watchEventBroadcasts } = await import('../eventBroadcasts');
  const { NowPlaying } = await import('./nowPlaying');
  const { backend, app } = world;
  const dj = await backend.person('dj_host');
  const event = await backend.insert('events', { author_id: dj.id, title: 'Open decks' });
  await backend.insert('event_lineup', { event_id: event, name: 'Oskido' });
  await backend.insert('event_lineup', { event_id: event, name: 'Sunset set', social_handle: '@dj_host' });
  let heard = 0;
  const end = watchEventBroadcasts(event, { kind: 'tagged', read: () => heard++ });
  await app.listening();
  await app.signIn(dj);
  const tag = (guest_name: string, role: string, who = {}) =>
    dj.client
      .from('event_guests')
      .insert({ event_id: event, guest_name, role, ...who })
      .throwOnError();
  // Uses a name that differs from the one in the line-up.
  const player_id = await backend.insert('players', { full_name: 'Oscar Mdlongwa', known_as: 'Oscar' });
  await Promise.all([
    tag('oskido', 'dj', { player_id }),
    backend.insert('event_guests', { event_id: event, user_id: dj.id, guest_name: 'Thabo', role: 'dj' }),
    tag('Lerato', 'dj'),
    tag('Ma Dlamini', 'judge'),
  ]);
  await waitUntil(() => heard > 0);
  end();
  const next = (await NowPlaying.choices({ id: event } as never))!;
  expect(next.map(({ name, role }) => [name, role])).toEqual([
    ['Oskido', null],
    ['Sunset set', null],
    ['Lerato', 'DJ'],
  ]);
  const { name, lineup_id } = next[2];
  expect(await NowPlaying.set(event, { artist_name: name, lineup_id })).toBeTruthy();
});
