/*
 * Runs the outboxes for messages, blocks and deletions against a test backend and compares what
 * ends up in its tables. Where a test needs a lost connection, it lets `fetch` reject, waits for
 * the failure, restores `fetch` and emits `backendReconnected` to start the next attempt.
 */
import { muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';
import { formatTimeOfDay, HOUR_MS } from '../../core/time/time';

// This module depends on native app state.
jest.mock('../../shell/visibleScreen', () => ({ isViewingConversation: () => true }));

const world = testBackend();

test('adds the time to a location that was sent late', async () => {
  const { queueMessage } = await import('./messageOutbox');
  const [me, friend] = await Promise.all(['naledi', 'sipho'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  const locationFields = { message_type: 'location', latitude: -26.2, longitude: 28.04 };
  // Only the first message is written two hours ago. The clock is put back before the second,
  // which therefore gets the present time and keeps its text. Apart from their time both are the
  // same, so age alone explains the different bodies.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 2 * HOUR_MS);
  const { created_at } = queueMessage(me.id, friend.id, { ...locationFields, body: 'Shared location' });
  clock.mockRestore();
  queueMessage(me.id, friend.id, { ...locationFields, body: 'Shared location' });
  const storedRows = await waitUntil(
    () => world.backend.sql('select body from messages order by created_at'),
    (rows) => rows.length === 2,
  );
  expect(storedRows.map(({ body }) => body)).toEqual([
    `My location at ${formatTimeOfDay(created_at)}`,
    'Shared location',
  ]);
});

test('sends a message with refused words once, and shows the reason', async () => {
  const { messageOutbox, queueMessage } = await import('./messageOutbox');
  const { backendReconnected } = await import('../../core/backend/connectionSignals');
  const [me, friend] = await Promise.all(['angry', 'afraid'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  muteConsoleErrors();
  const { id } = queueMessage(me.id, friend.id, { body: 'I will kill you' });
  const find = () => messageOutbox.all().find((message) => message.id === id);
  await waitUntil(() => find()?.reason);
  // The spy only records, and requests still go out. It starts after the refusal, so the first
  // attempt with these words isn't among its calls.
  const sent = jest.spyOn(globalThis, 'fetch');
  backendReconnected.emit();
  queueMessage(me.id, friend.id, { body: 'Sorry' }); // isn't blocked by it
  // Waiting until the second message is stored shows that sending went on after the reconnect.
  // Without it, the check for a repeated request could pass just because nothing had been sent
  // yet.
  await waitUntil(
    () => world.backend.sql('select body from messages where sender_id = $1', [me.id]),
    (rows) => rows.length === 1,
  );
  expect(find()).toMatchObject({
    sending: 'failed',
    reason: "This contains words that aren't allowed here.",
  });
  expect(sent.mock.calls.some(([, options]) => String(options?.body).includes('kill'))).toBe(false);
  sent.mockRestore();
  // A refused message stays in the outbox. The next test reads the first entry and waits for an
  // empty list, so nothing may be left behind.
  messageOutbox.drop(id);
});

test('never sends queued messages to a person blocked meanwhile', async () => {
  const { messageOutbox, queueMessage } = await import('./messageOutbox');
  const { blockOutbox } = await import('../../data/people/blockOutbox');
  const { backendReconnected } = await import('../../core/backend/connectionSignals');
  const [me, pest] = await Promise.all(['lebo', 'pest'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  muteConsoleErrors();
  const failingFetch = jest
    .spyOn(globalThis, 'fetch')
    .mockRejectedValue(new TypeError('Network request failed'));
  queueMessage(me.id, pest.id, { body: 'I am at the corner of Vilakazi' });
  await waitUntil(() => messageOutbox.all()[0]?.reason);
  blockOutbox.post(me.id, { id: pest.id });
  // Message and block must both have failed before the connection returns; otherwise they would
  // not be waiting at the same time.
  await waitUntil(() => blockOutbox.all()[0]?.reason);
  failingFetch.mockRestore();
  backendReconnected.emit();
  // An empty message outbox alone could also mean that the message was delivered, so the table is
  // read afterwards.
  await waitUntil(() => !blockOutbox.all().length && !messageOutbox.all().length);
  expect(await world.backend.sql('select body from messages where sender_id = $1', [me.id])).toEqual([]);
});

test('retries a message deletion when back online', async () => {
  const { deleteMessage } = await import('./deletionOutbox');
  const { backendReconnected } = await import('../../core/backend/connectionSignals');
  const [me, friend] = await Promise.all(['thabo', 'zinzi'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  muteConsoleErrors();
  const id = await world.backend.insert('messages', {
    sender_id: me.id,
    recipient_id: friend.id,
    body: 'I am here',
  });
  const failingFetch = jest
    .spyOn(globalThis, 'fetch')
    .mockRejectedValue(new TypeError('Network request failed'));
  // False means not deleted yet, but the deletion stays queued: the row gets its `deleted_at`
  // below without a second call.
  expect(await deleteMessage(me.id, id)).toBe(false);
  failingFetch.mockRestore();
  backendReconnected.emit();
  await waitUntil(
    () => world.backend.sql('select deleted_at from messages where id = $1', [id]),
    ([{ deleted_at }]) => deleted_at,
  );
});
