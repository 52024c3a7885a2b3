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
