import { backendReconnected } from '../../core/backend/connectionSignals';
import { muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

test('shows a cancellation after reconnecting if its response was lost', async () => {
  const { cancelEvent } = await import('./eventWrites');
  const { hasEventStatus } = await import('../../eventkit/deleteEvent');
  const { eventStore } = await import('../../eventkit/eventStore');
  const { backend, app } = world;
  const host = await backend.person('host');
  const [{ id }] = await backend.sql(
    `insert into events (author_id, title, event_date) values ($1, 'Off', app.today() + 1) returning id`,
    [host.id],
  );
  await app.signIn(host);
  muteConsoleErrors();
  const { fetch } = globalThis;
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...args) => {
    await fetch(...args);
    throw new TypeError('Failed to fetch');
  });
  expect([await cancelEvent(id, host.id, 'all'), await hasEventStatus(id, 'cancelled')]).toEqual([
    null,
    undefined,
  ]);
  // The connection returns briefly and drops again.
  backendReconnected.emit();
  await new Promise((resolve) => setTimeout(resolve, 3000));
  fetchSpy.mockRestore();
  backendReconnected.emit();
  await waitUntil(() => eventStore.event(id)?.status === 'cancelled');
}, 20_000);
