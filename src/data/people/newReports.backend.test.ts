import { setTimeout as pause } from 'node:timers/promises';
import { backendReconnected } from '../../core/backend/connectionSignals';
import { muteConsoleErrors, testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

test('sends a report after a reconnect, even if the sheet is closed', async () => {
  const { sendReport } = await import('./reportOutbox');
  const { backend, app } = world;
  const [me, other] = [await backend.person('lebo'), await backend.person('pest')];
  await app.signIn(me);
  muteConsoleErrors();
  const failingFetch = jest
    .spyOn(globalThis, 'fetch')
    .mockRejectedValue(new TypeError('Network request failed'));
  const statuses: unknown[] = [];
  const report = { targetId: other.id, targetType: 'user', reason: 'Safety concern' } as const;
  const close = sendReport(me.id, { ...report, details: 'He follows me home' }, (status) =>
    statuses.push(status),
  );
  await waitUntil(() => statuses.length);
  expect(statuses).toEqual(['waiting']);
  close();
  failingFetch.mockRestore();
  backendReconnected.emit();
  const stored = () => backend.sql('select reason, details from reports where reporter_id = $1', [me.id]);
  expect(await waitUntil(stored, (rows) => rows.length)).toEqual([
    { reason: 'Safety concern', details: 'He follows me home' },
  ]);
});

test.each([
  ['report and block both queued offline', true],
  ['block sent before the reconnect event', false],
])('sends a report although its author is blocked: %s', async (_, isTold) => {
  const { reportOutbox, sendReport } = await import('./reportOutbox');
  const { blockOutbox } = await import('./blockOutbox');
  const { backend, app } = world;
  const [me, pest] = [await backend.person(`zinzi_${isTold}`), await backend.person(`lurker_${isTold}`)];
  const event_id = await backend.insert('events', { author_id: pest.id, title: 'Kwela night' });
  const url = 'https://x.test/1.jpg';
  const targetId = await backend.insert('event_gallery', { event_id, user_id: pest.id, url });
  await app.signIn(me);
  muteConsoleErrors();
  const real = globalThis.fetch;
  const fetchMock = jest
    .spyOn(globalThis, 'fetch')
    .mockRejectedValue(new TypeError('Network request failed'));
  sendReport(me.id, { targetId, targetType: 'photo', reason: 'Safety concern' }, () => {})();
  await waitUntil(() => reportOutbox.all()[0]?.reason);
  if (isTold) {
    blockOutbox.post(me.id, { id: pest.id });
    await waitUntil(() => blockOutbox.all()[0]?.reason);
  }
  // Simultaneous requests may arrive in any order.
  fetchMock.mockImplementation(async (...request) => {
    if (String(request[0]).includes('report')) await pause(300);
    return real(...request);
  });
  if (isTold) backendReconnected.emit();
  else blockOutbox.post(me.id, { id: pest.id });
  await waitUntil(
    () => backend.sql('select from user_blocks where blocker_id = $1', [me.id]),
    (rows) => rows.length,
  );
  await waitUntil(() => !reportOutbox.all().length);
  expect(await backend.sql('select target_id from reports where reporter_id = $1', [me.id])).toHaveLength(1);
});
afterEach(() => jest.restoreAllMocks());
