/*
 * Calls the music search function over HTTP as a signed-out caller, as a member and as a second
 * member, and checks the status each one gets. One backend serves the whole run, and the search
 * quota is counted per member in it, so the order of the calls matters.
 */
import { startBackend, type TestBackend } from '../../server/testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
});
afterAll(() => backend?.stop());

const search = async (token: string, body: object = { query: 'moon', limit: 2 }) => {
  const response = await fetch(`${backend.url}/functions/v1/spotify-token`, {
    method: 'POST',
    headers: {
      apikey: backend.anonKey,
      authorization: `Bearer ${token}`,
      'content-type': 'application/json',
    },
    body: JSON.stringify(body),
  });
  return { status: response.status, body: await response.json() };
};

test("the music catalogue is for members, and one can't use up its limit", async () => {
  const [eager, otherUser] = await backend.people('eager', 'other');
  expect((await search(backend.anonKey)).status).toBe(401);
  expect((await search(eager.token, { query: ' ' })).status).toBe(400);

  const response = await search(eager.token);
  expect(response).toMatchObject({ status: 200, body: { tracks: [{ title: expect.any(String) }, {}] } });
  // The catalogue's token never leaves the server.
  expect(JSON.stringify(response.body)).not.toContain('stand-in');

  // The successful search above already used one of the member's thirty. Of these 40 parallel
  // calls, 29 therefore succeed and 11 get 429, even though they arrive together.
  const more = await Promise.all(Array.from({ length: 40 }, () => search(eager.token)));
  expect(more.filter(({ status }) => status === 200)).toHaveLength(29);
  expect(more.filter(({ status }) => status === 429)).toHaveLength(11);
  expect((await search(otherUser.token)).status).toBe(200);
  // Signed-out users can't use up a member's quota: the function counts only the caller's own searches.
  expect((await backend.guest().rpc('count_music_search')).error?.code).toBe('42501');
});
