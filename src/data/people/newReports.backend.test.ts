import { setTimeout as pause } from 'node:timers/promises';
import { backAgain } from '../../core/backend/backAgain';
import { hush, testBackend, until } from '../../core/backend/testing';

const world = testBackend();

test('a report without a connection says so, and leaves by itself though its sheet is closed', async () => {
  const { sendReport } = await import('./newReports');
  const { backend, app } = world;
  const [me, other] = [await backend.person('lebo'), await backend.person('pest')];
  await app.signIn(me);
  hush();
  const dead = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  const news: unknown[] = [];
  const report = { targetId: other.id, targetType: 'user', reason: 'Safety concern' } as const;
  const close = sendReport(me.id, { ...report, details: 'He follows me home' }, (one) => news.push(one));
  await until(() => news.length);
  expect(news).toEqual(['waiting']);
  close();
  dead.mockRestore();
  backAgain.tell();
  const stored = () => backend.sql('select reason, details from reports where reporter_id = $1', [me.id]);
  expect(await until(stored, (rows) => rows.length)).toEqual([
    { reason: 'Safety concern', details: 'He follows me home' },
  ]);
});

test.each([
  ['both wait for the line', true],
  ['the line is back before anybody says so', false],
])(
  'a complaint about a photo reaches the moderators though whoever posted it was blocked: %s',
  async (_, isTold) => {
    const { newReports, sendReport } = await import('./newReports');
    const { newBlocks } = await import('./newBlocks');
    const { backend, app } = world;
    const [me, pest] = [await backend.person(`zinzi_${isTold}`), await backend.person(`lurker_${isTold}`)];
    const event_id = await backend.insert('events', { author_id: pest.id, title: 'Kwela night' });
    const url = 'https://x.test/1.jpg';
    const targetId = await backend.insert('event_gallery', { event_id, user_id: pest.id, url });
    await app.signIn(me);
    hush();
    const real = globalThis.fetch;
    const line = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
    sendReport(me.id, { targetId, targetType: 'photo', reason: 'Safety concern' }, () => {})();
    await until(() => newReports.all()[0]?.reason);
    if (isTold) {
      newBlocks.post(me.id, { id: pest.id });
      await until(() => newBlocks.all()[0]?.reason);
    }
    // Of two that leave together, either may arrive first.
    line.mockImplementation(async (...request) => {
      if (String(request[0]).includes('report')) await pause(300);
      return real(...request);
    });
    if (isTold) backAgain.tell();
    else newBlocks.post(me.id, { id: pest.id });
    await until(
      () => backend.sql('select from user_blocks where blocker_id = $1', [me.id]),
      (rows) => rows.length,
    );
    await until(() => !newReports.all().length);
    expect(await backend.sql('select target_id from reports where reporter_id = $1', [me.id])).toHaveLength(
      1,
    );
  },
);
afterEach(() => jest.restoreAllMocks());
