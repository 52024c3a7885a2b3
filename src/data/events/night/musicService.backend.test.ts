import { testBackend } from '../../../core/backend/testing';

const world = testBackend();

const music = async () => (await import('./musicService')).MusicService;

test('searches songs for signed-in users without exposing the API key', async () => {
  const MusicService = await music();
  await expect(MusicService.search('moon')).rejects.toBeTruthy();
  const account = { email: 'thandi@example.com', password: 'city-lights' };
  const { session } = (await world.backend.guest().auth.signUp(account)).data;
  await world.app.signIn({ id: session!.user.id, token: session!.access_token });
  const tracks = await MusicService.search(' moon yusuf ');
  expect(tracks).toMatchObject([
    {
      id: 'mielie-moon',
      title: 'Mielie Moon',
      artist: 'Yusuf, Sons',
      durationFmt: '5:02',
      platform: 'spotify',
      thumbnail: null,
    },
  ]);
  expect(await MusicService.search('moon', 'spotify', 2)).toHaveLength(2);
  expect(await MusicService.search('no such song')).toEqual([]);
  expect(await MusicService.search('  ')).toEqual([]);
  await expect(MusicService.search('moon', 'youtube')).rejects.toBeTruthy();
});

test('formats durations and builds track URLs', async () => {
  const { formatDuration, MusicService } = await import('./musicService');
  expect([0, null, 59_999, 60_000, 185_000].map(formatDuration)).toEqual(['', '', '0:59', '1:00', '3:05']);
  expect(MusicService.getOpenUrl({ id: 'a/b', platform: 'spotify' })).toBe(
    'https://open.spotify.com/track/a%2Fb',
  );
  expect(MusicService.getOpenUrl({ id: 'x', platform: 'youtube' })).toBe('https://www.youtube.com/watch?v=x');
  expect(MusicService.getOpenUrl({ id: 'x', platform: 'youtube', externalUrl: 'https://e.example/x' })).toBe(
    'https://e.example/x',
  );
});
