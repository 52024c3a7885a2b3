import sharp from 'sharp';
import { startBackend, type TestBackend } from '../testing';

const JOBS_SECRET = 'shown by the scheduler';
let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend('schema', { JOBS_SECRET });
}, 60_000);
afterAll(() => backend.stop());

const picture = (width = 60, height = 40) =>
  sharp({ create: { width, height, channels: 3, background: '#ff8800' } })
    .png()
    .toBuffer();

test('people write into their own folder only, and what they send is what it says', async () => {
  const owner = await backend.person('owner');
  const stranger = await backend.person('stranger');
  const png = await picture();
  const send = (
    who: typeof owner,
    name: string,
    file: Buffer | string,
    contentType: string,
    upsert = false,
  ) => who.client.storage.from('avatars').upload(name, file, { contentType, upsert });

  expect((await send(owner, `${owner.id}/avatar_1.png`, png, 'image/png')).error).toBeNull();
  const refused: [string, Promise<{ error: { message: string } | null }>][] = [
    ['foreign folder', send(stranger, `${owner.id}/avatar_2.png`, png, 'image/png')],
    ['foreign overwrite', send(stranger, `${owner.id}/avatar_1.png`, png, 'image/png', true)],
    ['second of the same name', send(owner, `${owner.id}/avatar_1.png`, png, 'image/png')],
    ['page dressed as a picture', send(owner, `${owner.id}/a.png`, '<script>alert(1)</script>', 'image/png')],
    ['drawing with scripts', send(owner, `${owner.id}/a.svg`, '<svg/>', 'image/svg+xml')],
    ['way out of the folder', send(owner, `${owner.id}/../${stranger.id}/a.png`, png, 'image/png')],
    [
      'guest',
      backend.guest().storage.from('avatars').upload(`${owner.id}/g.png`, png, { contentType: 'image/png' }),
    ],
  ];
  for (const [name, attempt] of refused)
    expect([name, (await attempt).error === null]).toEqual([name, false]);
  expect(await backend.sql('select name from storage.objects')).toEqual([
    { name: `${owner.id}/avatar_1.png` },
  ]);

  expect((await send(owner, `${owner.id}/avatar_1.png`, png, 'image/png', true)).error).toBeNull();
  const address = owner.client.storage.from('avatars').getPublicUrl(`${owner.id}/avatar_1.png`)
    .data.publicUrl;
  const part = await fetch(address, { headers: { range: 'bytes=0-7' } });
  expect([part.status, part.headers.get('content-range')]).toEqual([206, `bytes 0-7/${png.length}`]);
  expect(Buffer.from(await part.arrayBuffer())).toEqual(png.subarray(0, 8));

  await stranger.client.storage.from('avatars').remove([`${owner.id}/avatar_1.png`]);
  expect((await fetch(address)).status).toBe(200);
  await owner.client.storage.from('avatars').remove([`${owner.id}/avatar_1.png`]);
  expect((await fetch(address)).status).toBe(404);
});

test('files are kept as long as their sender says', async () => {
  const owner = await backend.person('keeper');
  const files = owner.client.storage.from('avatars');
  const png = await picture();
  const lasting = { contentType: 'image/png', cacheControl: '31536000' };
  await files.upload(`${owner.id}/plain.png`, png, lasting);
  await files.upload(`${owner.id}/form.png`, new Blob([new Uint8Array(png)], { type: 'image/png' }), lasting);
  await files.upload(`${owner.id}/unsaid.png`, png, { contentType: 'image/png' });
  const kept = async (name: string) =>
    (await fetch(files.getPublicUrl(`${owner.id}/${name}.png`).data.publicUrl)).headers.get('cache-control');
  expect(await Promise.all(['plain', 'form', 'unsaid'].map(kept))).toEqual([
    'max-age=31536000',
    'max-age=31536000',
    'max-age=3600',
  ]);
});

test('pictures are resized for the app alone', async () => {
  const owner = await backend.person('resizer');
  const resized = async (name: string, size: string) => {
    const source = `127.0.0.1/storage/v1/object/public/avatars/${owner.id}/${name}.png`;
    return fetch(
      `${backend.url}/images/?url=${encodeURIComponent(source)}${size}&fit=cover&output=webp&we=1`,
    );
  };
  for (const [name, png] of Object.entries({ a: await picture(600, 400), vast: await picture(7100, 7100) })) {
    await owner.client.storage
      .from('avatars')
      .upload(`${owner.id}/${name}.png`, png, { contentType: 'image/png' });
  }
  for (const [size, expected] of [
    ['&w=80&h=80&q=70', [80, 80]],
    // No size of the app's own: the next one, so that nobody fills the disk with thousands of them.
    ['&w=77&h=201&q=63', [80, 210]],
  ] as const) {
    const answer = await resized('a', size);
    const { width, height, format } = await sharp(Buffer.from(await answer.arrayBuffer())).metadata();
    expect([width, height, format]).toEqual([...expected, 'webp']);
  }
  expect((await resized('vast', '&w=80')).status).toBe(415);
  for (const url of [
    'example.com/a.png',
    'file:///etc/passwd',
    'x/storage/v1/object/public/avatars/../../secrets.json',
  ]) {
    expect((await fetch(`${backend.url}/images/?url=${encodeURIComponent(url)}`)).status).toBe(404);
  }
});

test('a story’s file goes with the last row that shows it', async () => {
  const { id, client } = await backend.person('teller');
  const files = ['story_1.png', 'story_2.png', 'story_3.png', 'poster.png'].map((name) => `${id}/${name}`);
  const body = await picture();
  for (const file of files)
    await client.storage.from('event-media').upload(file, body, { contentType: 'image/png' });
  const media_url = client.storage.from('event-media').getPublicUrl(files[0]).data.publicUrl;
  await client.from('stories').insert({ user_id: id, media_url });
  // The third is on its way to its row.
  await backend.sql(`update storage.objects set created_at = now() - interval '2 hours' where name <> $1`, [
    files[2],
  ]);
  const clear = async () => {
    const headers = { 'x-jobs-secret': JOBS_SECRET };
    await fetch(`${backend.url}/functions/v1/clear-stories`, { method: 'POST', headers });
    const left = await backend.sql('select name from storage.objects where name = any ($1) order by name', [
      files,
    ]);
    return left.map(({ name }) => name.split('/')[1]);
  };
  expect(await clear()).toEqual(['poster.png', 'story_1.png', 'story_3.png']);
  await backend.sql('delete from stories where user_id = $1', [id]);
  expect(await clear()).toEqual(['poster.png', 'story_3.png']);
  expect((await client.rpc('story_files_left', { p_limit: 9 })).error?.code).toBe('42501');
});

test('leaving removes the files and everything else', async () => {
  const client = backend.guest();
  const { data } = await client.auth.signUp({ email: 'leaving@example.com', password: 'first-light' });
  const id = data.user!.id;
  await client.storage.from('avatars').upload(`${id}/a.png`, await picture(), { contentType: 'image/png' });
  expect((await client.functions.invoke('delete-account')).data).toEqual({ deleted: true });
  const left = await backend.sql(
    `select (select count(*) from auth.users where id = $1) + (select count(*) from public.profiles where id = $1)
          + (select count(*) from storage.objects where name like $1 || '/%') as rows`.replaceAll(
      '$1',
      `'${id}'`,
    ),
  );
  expect(Number(left[0].rows)).toBe(0);
  expect((await backend.guest().functions.invoke('delete-account')).error).not.toBeNull();
});

test('an account that could not be erased keeps its files, and files never outlive their account for long', async () => {
  const client = backend.guest();
  const { data } = await client.auth.signUp({ email: 'half_gone@example.com', password: 'first-light' });
  const id = data.user!.id;
  const files = async () =>
    (await backend.sql('select from storage.objects where starts_with(name, $1)', [id])).length;
  const upload = async () =>
    client.storage.from('avatars').upload(`${id}/a.png`, await picture(), { contentType: 'image/png' });
  await upload();
  await backend.sql('create table holding (user_id uuid references auth.users)');
  await backend.sql('insert into holding values ($1)', [id]);
  expect((await client.functions.invoke('delete-account')).error).not.toBeNull();
  expect(await files()).toBe(1);
  await backend.sql('drop table holding');

  await backend.sql('delete from auth.users where id = $1', [id]);
  const headers = { 'x-jobs-secret': JOBS_SECRET };
  await fetch(`${backend.url}/functions/v1/delete-account`, { method: 'POST', headers });
  expect(await files()).toBe(0);
});
