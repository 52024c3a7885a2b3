import { startBackend, type TestBackend } from '../../../server/testing';
import { useAppBackend } from '../../core/backend/testing';

let backend: TestBackend;
let app: Awaited<ReturnType<typeof useAppBackend>>;

beforeAll(async () => {
  backend = await startBackend();
  app = await useAppBackend(backend);
}, 60_000);

afterAll(async () => {
  await app.close();
  await backend.stop();
});

test('a picture is liked once a person, whatever its address holds, and counted for everybody', async () => {
  const { getMediaLikes, toggleMediaLike } = await import('./mediaLikes');
  const [thandi, sipho] = [await backend.person('thandi'), await backend.person('sipho')];
  const picture = 'https://a.example/p.png?crop=(1,2)&name="x"';
  const other = 'https://a.example/q.png';

  await app.signIn(thandi);
  expect(await toggleMediaLike(picture, thandi.id, { like: true })).toBe(true);
  expect(await toggleMediaLike(picture, thandi.id, { like: true })).toBe(true);
  expect(await toggleMediaLike(other, thandi.id, { like: false })).toBe(true);
  expect(await toggleMediaLike(picture, sipho.id, { like: true })).toBe(false);
  expect(await toggleMediaLike(picture, null, { like: true })).toBe(false);

  await app.signIn(sipho);
  expect(await toggleMediaLike(picture, sipho.id, { like: true })).toBe(true);
  expect(await getMediaLikes([picture, '', other], thandi.id)).toEqual({
    [picture]: { count: 2, mine: true },
    [other]: { count: 0, mine: false },
  });
  expect(await toggleMediaLike(picture, sipho.id, { like: false })).toBe(true);
  expect(await getMediaLikes([picture], sipho.id)).toEqual({ [picture]: { count: 1, mine: false } });
  expect(await getMediaLikes([null, ''])).toEqual({});
});

test('pictures that come into view share a request, and those to come are read along', async () => {
  const { forgetLikes, readLikes, setComingPictures } = await import('./gatheredLikes');
  const lerato = await backend.person('lerato');
  const [a, b, c] = ['a', 'b', 'c'].map((name) => `https://pictures.example.com/${name}.jpg`);
  await lerato.client.from('media_likes').insert({ media_url: c, user_id: lerato.id });
  const fetched = jest.spyOn(globalThis, 'fetch');
  setComingPictures((eventId) => (eventId === 'first' ? [c] : []));

  await Promise.all([readLikes([a], null, 'first'), readLikes([b], null, 'second')]);
  expect(await readLikes([c], null, 'third')).toMatchObject({ [c]: { count: 1, mine: false } });
  expect(fetched).toHaveBeenCalledTimes(1);

  await app.signIn(lerato);
  expect(await readLikes([c], lerato.id)).toEqual({ [c]: { count: 1, mine: true } });
  await lerato.client.from('media_likes').delete().eq('media_url', c);
  forgetLikes([c]);
  expect(await readLikes([c], lerato.id)).toEqual({ [c]: { count: 0, mine: false } });
  fetched.mockRestore();
});
