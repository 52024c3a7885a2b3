import { createServer } from 'node:net';
import { startBackend } from './testing';

test('uses another port if the previous one was taken between two files', async () => {
  const first = await startBackend();
  await first.stop();
  const blocker = createServer();
  await new Promise<void>((resolve) => blocker.listen(Number(new URL(first.url).port), resolve));
  const second = await startBackend();
  blocker.close();
  expect(second.url).not.toBe(first.url);
  expect((await fetch(`${second.url}/rest/v1/`, { method: 'HEAD' })).status).toBeLessThan(500);
  await second.stop();
}, 60_000);
