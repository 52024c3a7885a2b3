import { backAgain } from '../core/backend/backAgain';
import { hush, testBackend, until } from '../core/backend/testing';

const world = testBackend();

afterEach(() => jest.restoreAllMocks());

test('what joins a known list in the middle is read too', async () => {
  const { eventStore } = await import('./eventStore');
  const { createMarksReader } = await import('./reads');
  const { backend, app } = world;
  const me = await backend.person('me');
  const post = async (title: string) => {
    const [row] = await backend.sql(
      'insert into events (author_id, title, event_date) values ($1, $2, app.today()) returning id',
      [(await backend.person(title)).id, title],
    );
    await me.client.from('event_vibes').insert({ event_id: row.id, user_id: me.id });
    return row as { id: string };
  };
  const [first, joined, last] = [await post('first'), await post('joined'), await post('last')];
  await app.signIn(me);

  const reader = createMarksReader();
  // One lost request hides nothing that the reader has done.
  jest.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  reader.read([first, last], 0, me.id);
  await until(() => eventStore.marks(last.id).isVibed);
  reader.read([first, joined, last], 0, me.id);
  await until(() => eventStore.marks(joined.id).isVibed);
});

test('an event that was called off while no answer came shows so once there is one', async () => {
  const { cancelEvent } = await import('../create/edit/eventWrites');
  const { isEnded } = await import('./deleteEvent');
  const { eventStore } = await import('./eventStore');
  const { backend, app } = world;
  const host = await backend.person('host');
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Off', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(host);
  hush();
  const { fetch } = globalThis;
  const losing = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...asked) => {
    await fetch(...asked);
    throw new TypeError('Failed to fetch');
  });
  expect([await cancelEvent(id, host.id, 'all'), await isEnded(id, 'cancelled')]).toEqual([null, false]);
  // The line comes and goes.
  backAgain.tell();
  await new Promise((resolve) => setTimeout(resolve, 3000));
  losing.mockRestore();
  backAgain.tell();
  await until(() => eventStore.event(id)?.status === 'cancelled');
}, 20_000);
