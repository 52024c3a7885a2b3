import { startBackend, type TestBackend } from '../../../server/testing';
import { connectApp } from '../../core/backend/testing';

let backend: TestBackend;
let app: Awaited<ReturnType<typeof connectApp>>;

beforeAll(async () => {
  backend = await startBackend();
  app = await connectApp(backend);
}, 60_000);

afterAll(async () => {
  await app.close();
  await backend.stop();
});

test('stores one like per person and picture, whatever its URL contains', async () => {
  const { getMediaLikes, toggleMediaLike } = await import('./mediaLikes');
  const [thandi, sipho] = [await backend.person('thandi'), await backend.person('sipho')];
  const picture = 'https://a.example/p.png?crop=(1,2)&name="x"';
  const otherUrl = 'https://a.example/q.png';

  await app.signIn(thandi);
  expect(await toggleMediaLike(picture, thandi.id, { like: true })).toMatchObject({ isStored: true });
  expect(await toggleMediaLike(picture, thandi.id, { like: true })).toMatchObject({ isStored: true });
  expect(await toggleMediaLike(otherUrl, thandi.id, { like: false })).toMatchObject({ isStored: true });
  expect(await toggleMediaLike(picture, sipho.id, { like: true })).toMatchObject({ isStored: false });
  expect(await toggleMediaLike(picture, null, { like: true })).toMatchObject({ isStored: false });

  await app.signIn(sipho);
  expect(await toggleMediaLike(picture, sipho.id, { like: true })).toMatchObject({ isStored: true });
  expect(await getMediaLikes([picture, '', otherUrl], thandi.id)).toEqual({
    [picture]: { count: 2, mine: true },
    [otherUrl]: { count: 0, mine: false },
  });
  expect(await toggleMediaLike(picture, sipho.id, { like: false })).toMatchObject({ isStored: true });
  expect(await getMediaLikes([picture], sipho.id)).toEqual({ [picture]: { count: 1, mine: false } });
  expect(await getMediaLikes([null, ''])).toEqual({});
});

test('loads the likes of visible and upcoming pictures in one request', async () => {
  const { clearCachedLikes, readBatchedLikes, setUpcomingMediaSource } = await import('./batchedLikes');
  const lerato = await backend.person('lerato');
  const [a, b, c] = ['a', 'b', 'c'].map((name) => `https://pictures.example.com/${name}.jpg`);
  await lerato.client.from('media_likes').insert({ media_url: c, user_id: lerato.id });
  const fetched = jest.spyOn(globalThis, 'fetch');
  setUpcomingMediaSource((eventId) => (eventId === 'first' ? [c] : []));

  await Promise.all([readBatchedLikes([a], null, 'first'), readBatchedLikes([b], null, 'second')]);
  expect(await readBatchedLikes([c], null, 'third')).toMatchObject({ [c]: { count: 1, mine: false } });
  expect(fetched).toHaveBeenCalledTimes(1);

  await app.signIn(lerato);
  expect(await readBatchedLikes([c], lerato.id)).toEqual({ [c]: { count: 1, mine: true } });
  await lerato.client.from('media_likes').delete().eq('media_url', c);
  clearCachedLikes([c]);
  expect(await readBatchedLikes([c], lerato.id)).toEqual({ [c]: { count: 0, mine: false } });
  fetched.mockRestore();
});
