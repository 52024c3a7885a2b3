import { startBackend, type TestBackend } from './testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
}, 60_000);
afterAll(() => backend.stop());

test('a browser on another port may send every header of the client', async () => {
  const answer = await fetch(`${backend.url}/rest/v1/events`, {
    method: 'OPTIONS',
    headers: {
      origin: 'http://localhost:8081',
      'access-control-request-method': 'PATCH',
      'access-control-request-headers': 'x-retry-count,prefer',
    },
  });
  expect(answer.status).toBe(204);
  expect(answer.headers.get('access-control-allow-headers')).toContain('x-retry-count');
  expect(answer.headers.get('access-control-allow-methods')).toContain('PATCH');
});
