/*
 * Tests storage end to end: clients upload, list, fetch, resize and delete files on a running
 * backend, while direct SQL changes ages, sessions and roles or checks what is left. The tests
 * share one backend and its database, so they work with different people and folders. The first
 * test compares the whole storage.objects table and therefore has to run before others store
 * files. Cleaning jobs are started over HTTP with the scheduler's secret, so that their effect can
 * be checked at once.
 */
import sharp from 'sharp';
import { startBackend, type TestBackend } from '../testing';

/**
 * The backend starts with this value, and the tests send the same one in the x-jobs-secret header.
 */
const JOBS_SECRET = 'shown by the scheduler';
let backend: TestBackend;
// Starting a whole backend may take up to 60 seconds.
beforeAll(async () => {
  backend = await startBackend('schema', { JOBS_SECRET });
}, 60_000);
afterAll(() => backend.stop());

/**
 * Makes a real PNG of one colour, because uploads are checked by their first bytes.
 */
const picture = (width = 60, height = 40) =>
  sharp({ create: { width, height, channels: 3, background: '#ff8800' } })
    .png()
    .toBuffer();

test('lets users write only to their own folders, and checks the file type', async () => {
  const [owner, stranger] = await Promise.all(['owner', 'stranger'].map((name) => backend.person(name)));
  const png = await picture();
  const send = (
    who: Pick<typeof owner, 'client'>,
    name: string,
    file: Buffer | string = png,
    contentType = 'image/png',
    upsert = false,
  ) => who.client.storage.from('avatars').upload(name, file, { contentType, upsert });
  // Folder names come from the server; one that a client makes up is refused, as the list below
  // shows.
  const { data: folder } = await owner.client.rpc('new_folder');
  const name = `${folder}/avatar.png`;

  expect((await send(owner, name)).error).toBeNull();
  // The attempts start together, right after the owner's first upload has succeeded. The client
  // reports a refusal as an error in its result instead of rejecting, so they can be awaited one
  // by one.
  const refused: [string, Promise<{ error: { message: string } | null }>][] = [
    ['foreign folder', send(stranger, `${folder}/other.png`)],
    ['foreign overwrite', send(stranger, name, png, 'image/png', true)],
    ['made-up folder', send(stranger, `${'0'.repeat(40)}/a.png`)],
    ['no folder', send(stranger, 'a.png')],
    ['folder that names them', send(stranger, `${stranger.id}/a.png`)],
    ['second of the same name', send(owner, name)],
    ['page dressed as a picture', send(owner, `${folder}/a.png`, '<script>alert(1)</script>')],
    ['drawing with scripts', send(owner, `${folder}/a.svg`, '<svg/>', 'image/svg+xml')],
    ['way out of the folder', send(owner, `${folder}/../${stranger.folder}/a.png`)],
    ['guest', send({ client: backend.guest() }, `${folder}/g.png`)],
  ];
  // The label is compared along with the result, so that a failure names the attempt.
  for (const [what, attempt] of refused)
    expect([what, (await attempt).error === null]).toEqual([what, false]);
  // One row with the first owner shows that the refused attempts left nothing behind and that the
  // foreign overwrite didn't take the file over.
  expect(await backend.sql('select name, owner_id from storage.objects')).toEqual([
    { name, owner_id: owner.id },
  ]);
  // For people without access the list is empty, so the lengths are compared rather than errors.
  const listed = async ({ client }: Pick<typeof owner, 'client'>) =>
    (await client.storage.from('avatars').list(folder)).data?.length ?? 0;
  expect(await Promise.all([owner, stranger, { client: backend.guest() }].map(listed))).toEqual([1, 0, 0]);

  // The owner may do what was refused to the stranger above: overwrite the same name.
  expect((await send(owner, name, png, 'image/png', true)).error).toBeNull();
  const address = owner.client.storage.from('avatars').getPublicUrl(name).data.publicUrl;
  // Both ends of a range count, so 0-7 asks for 8 bytes.
  const part = await fetch(address, { headers: { range: 'bytes=0-7' } });
  expect([part.status, part.headers.get('content-range')]).toEqual([206, `bytes 0-7/${png.length}`]);
  expect(Buffer.from(await part.arrayBuffer())).toEqual(png.subarray(0, 8));

  // Deleting a foreign file matches no row and needn't return an error, so the test checks whether
  // the file still opens.
  await stranger.client.storage.from('avatars').remove([name]);
  expect((await fetch(address)).status).toBe(200);
  await owner.client.storage.from('avatars').remove([name]);
  expect((await fetch(address)).status).toBe(404);
  // The URL of a deleted file may still be stored in a row, so its name can't be reused.
  expect((await send(stranger, name)).error).not.toBeNull();
});

test('gives each file of a user a separate folder, and guests none', async () => {
  const { client, id } = await backend.person('sealed');
  const folders = await Promise.all([1, 2, 3].map(async () => (await client.rpc('new_folder')).data));
  const [first] = folders;
  // Cuts each of the three names after 16 characters. Six different pieces mean that neither half
  // repeats between folders of the same user, so the names don't show that they belong together.
  expect(new Set(folders.flatMap((folderName) => [folderName.slice(0, 16), folderName.slice(16)])).size).toBe(
    6,
  );
  // The name must not give away its user's ID either.
  expect(first).not.toContain(id.slice(0, 8));
  expect((await backend.guest().rpc('new_folder')).error?.code).toBe('42501');

  const body = await picture();
  // Covers each public bucket in the database, including ones added later. A folder from the
  // server is accepted, while the user's own ID as a folder is refused.
  for (const { id: bucket } of await backend.sql('select id from storage.buckets where public')) {
    const upload = async (folder: string) =>
      (await client.storage.from(bucket).upload(`${folder}/a.png`, body, { contentType: 'image/png' })).error;
    expect([bucket, await upload(first), (await upload(id)) === null]).toEqual([bucket, null, false]);
  }
});

test('refuses storage access after the session has ended', async () => {
  const { client, id, folder, file } = await backend.person('signed_out');
  const [files, body] = [client.storage.from('event-media'), await picture()];
  const send = (name: string) => files.upload(`${folder}/${name}`, body, { contentType: 'image/png' });
  expect((await send('a.png')).error).toBeNull();
  // Without a folder, the list shows the top level, where the user's folder is the single entry.
  expect((await files.list()).data).toHaveLength(1);
  // The client still holds its token, so the refusals below must come from the missing session and
  // not from the token's signature or expiry.
  await backend.sql('delete from auth.sessions where user_id = $1', [id]);
  // Listing turns out empty, whereas deleting returns an error that tells the user why.
  expect((await files.list()).data).toEqual([]);
  expect((await files.remove([`${folder}/a.png`])).error?.message).toMatch('you were signed out');
  expect((await send('b.png')).error).not.toBeNull();
  // Public addresses need no session. This also shows that the refused deletion left the file
  // alone.
  expect((await fetch(file('a.png'))).status).toBe(200);
});

test('returns the cache duration that the uploader has set', async () => {
  const owner = await backend.person('keeper');
  const files = owner.client.storage.from('avatars');
  const png = await picture();
  const lasting = { contentType: 'image/png', cacheControl: '31536000' };
  await files.upload(`${owner.folder}/plain.png`, png, lasting);
  // The client sends a Buffer as the plain body with a cache-control header, but a Blob as a form
  // with a cacheControl field, so both ways of reading an upload are covered.
  await files.upload(
    `${owner.folder}/form.png`,
    new Blob([new Uint8Array(png)], { type: 'image/png' }),
    lasting,
  );
  await files.upload(`${owner.folder}/unsaid.png`, png, { contentType: 'image/png' });
  const readCacheControl = async (name: string) =>
    (await fetch(files.getPublicUrl(`${owner.folder}/${name}.png`).data.publicUrl)).headers.get(
      'cache-control',
    );
  expect(await Promise.all(['plain', 'form', 'unsaid'].map(readCacheControl))).toEqual([
    'max-age=31536000',
    'max-age=31536000',
    'max-age=3600',
  ]);
});

test('resizes only stored pictures, to known sizes', async () => {
  const owner = await backend.person('resizer');
  // The source is given without a scheme, and the size is a ready piece of the query string.
  const resized = async (name: string, size: string) => {
    const source = `127.0.0.1/storage/v1/object/public/avatars/${owner.folder}/${name}.png`;
    return fetch(
      `${backend.url}/images/?url=${encodeURIComponent(source)}${size}&fit=cover&output=webp&we=1`,
    );
  };
  // The vast picture has 7100 × 7100, or 50.41 million, pixels, but one colour compresses into a
  // small file. It can therefore be stored, and it is the resizing that refuses it with 415.
  for (const [name, png] of Object.entries({ a: await picture(600, 400), vast: await picture(7100, 7100) })) {
    await owner.client.storage
      .from('avatars')
      .upload(`${owner.folder}/${name}.png`, png, { contentType: 'image/png' });
  }
  for (const [size, expected] of [
    ['&w=80&h=80&q=70', [80, 80]],
    // Unknown sizes are rounded up to the next one, so that requests can't fill the disk with variants.
    ['&w=77&h=201&q=63', [80, 210]],
  ] as const) {
    const response = await resized('a', size);
    const { width, height, format } = await sharp(Buffer.from(await response.arrayBuffer())).metadata();
    expect([width, height, format]).toEqual([...expected, 'webp']);
  }
  expect((await resized('vast', '&w=80')).status).toBe(415);
  // Another host, a local file and a path that climbs out of its bucket are all answered like a
  // picture that doesn't exist.
  for (const url of [
    'example.com/a.png',
    'file:///etc/passwd',
    'x/storage/v1/object/public/avatars/../../secrets.json',
  ]) {
    expect((await fetch(`${backend.url}/images/?url=${encodeURIComponent(url)}`)).status).toBe(404);
  }
});

test("deletes a story's or profile picture's file with its last reference", async () => {
  const { id, folder, client } = await backend.person('teller');
  const body = await picture();
  const store = async (bucket: string, name: string) => {
    await client.storage.from(bucket).upload(`${folder}/${name}`, body, { contentType: 'image/png' });
    return client.storage.from(bucket).getPublicUrl(`${folder}/${name}`).data.publicUrl;
  };
  // Only the first address is used in a story; the other three files stay without a reference from
  // this test.
  const [media_url] = await Promise.all(
    ['story.png', 'story_2.png', 'story_3.png', 'poster.png'].map((name) => store('event-media', name)),
  );
  // The profile refers to the first two pictures, while old.png and new.png stay unreferenced.
  const [avatar_url, cover_url] = await Promise.all(
    ['face.png', 'cover.png', 'old.png', 'new.png'].map((name) => store('avatars', name)),
  );
  await client.from('stories').insert({ user_id: id, media_url });
  expect((await client.from('profiles').update({ avatar_url, cover_url }).eq('id', id)).error).toBeNull();
  // The third file isn't referenced yet, and neither is a profile picture whose upload was interrupted.
  await backend.sql(
    `update storage.objects set created_at = now() - case when name like '%new%' then interval '9 hours' else '2 days' end
     where name not like '%story_3%'`,
  );
  // Runs the cleaning job and returns the names that are left, without their folder. The query
  // sorts them, so the expected lists are in alphabetical order.
  const clear = async () => {
    const headers = { 'x-jobs-secret': JOBS_SECRET };
    await fetch(`${backend.url}/functions/v1/clear-stories`, { method: 'POST', headers });
    const left = await backend.sql('select name from storage.objects where owner_id = $1 order by name', [
      id,
    ]);
    return left.map(({ name }) => name.split('/')[1]);
  };
  // Of the unreferenced files, story_2.png and old.png are two days old and go. The job leaves
  // new.png at 9 hours, story_3.png, which was just stored, and poster.png.
  expect(await clear()).toEqual([
    'cover.png',
    'face.png',
    'new.png',
    'poster.png',
    'story.png',
    'story_3.png',
  ]);
  // Removes the last references to story.png and face.png, so the next run deletes these two. The
  // cover stays because the profile still refers to it.
  await backend.sql('delete from stories where user_id = $1', [id]);
  await client.from('profiles').update({ avatar_url: null }).eq('id', id);
  expect(await clear()).toEqual(['cover.png', 'new.png', 'poster.png', 'story_3.png']);
  // The functions that list files for cleaning are closed to signed-in users: 42501 is
  // PostgreSQL's code for missing rights.
  for (const list of ['unshown_files', 'ownerless_files'])
    expect((await client.rpc(list, { p_limit: 9 })).error?.code).toBe('42501');
});

test("hides a suspended user's files, but keeps reported ones for moderators", async () => {
  const [admin, owner, partner] = await Promise.all(
    ['admin', 'vile', 'partner'].map((name) => backend.person(name)),
  );
  await backend.sql(`update profiles set role = 'admin' where id = $1`, [admin.id]);
  const body = await picture();
  // The names tell what happens to the files later: the first one's message stays, the second
  // one's is deleted, and the third one's is reported and then deleted. The order matters, since
  // messages are picked by index below.
  const addresses = await Promise.all(
    ['kept', 'sent', 'reported'].map(async (name) => {
      const chat = owner.client.storage.from('chat_media');
      const { data: folder } = await owner.client.rpc('new_folder');
      await chat.upload(`${folder}/${name}.png`, body, { contentType: 'image/png' });
      return chat.getPublicUrl(`${folder}/${name}.png`).data.publicUrl;
    }),
  );
  // Runs the job before fetching, so that the answers show the state after cleaning. Some calls
  // below ignore the result and just need the job to run.
  const opens = async () => {
    const headers = { 'x-jobs-secret': JOBS_SECRET };
    await fetch(`${backend.url}/functions/v1/clear-stories`, { method: 'POST', headers });
    return Promise.all(addresses.map(async (address) => (await fetch(address)).ok));
  };
  expect(await opens()).toEqual([true, true, true]);
  await backend.sql('select app.remove_person($1)', [owner.id]);
  expect(await opens()).toEqual([false, false, false]);
  // The files open again after the suspension ends, so the job must have kept them instead of
  // deleting them.
  await backend.sql('select app.restore_person($1)', [owner.id]);
  expect(await opens()).toEqual([true, true, true]);
  const { client: back } = await backend.signIn(owner.id);

  const messages = await Promise.all(
    addresses.map((media_url) =>
      backend.insert('messages', { sender_id: owner.id, recipient_id: partner.id, media_url }),
    ),
  );
  const complaint = { target_id: messages[2], target_type: 'message', reason: 'Other' };
  // The report comes before the deletion, while the message is still there for the partner.
  await partner.client.from('reports').insert(complaint).throwOnError();
  for (const id of messages.slice(1))
    await back.from('messages').update({ deleted_at: new Date() }).eq('id', id).throwOnError();
  // Both deleted messages lose their public file, whether reported or not; the reported one is
  // then read with an admin's rights.
  expect(await opens()).toEqual([true, false, false]);
  // Downloads with the person's own rights. The path starts with the bucket, so
  // "chat_media/f/a.png" is split into "chat_media" and "f/a.png". A refused or missing file
  // counts as 0 bytes.
  const read = async ({ client }: typeof admin, path: string) => {
    const [bucket, ...name] = path.split('/');
    return (await client.storage.from(bucket).download(name.join('/'))).data?.size ?? 0;
  };
  const reported = { p_type: 'message', p_id: messages[2] };
  const [
    {
      pictures: [path],
    },
  ] = (await admin.client.rpc('reported_content', reported)).data!;
  // The full size for the admin shows that the file still exists, although neither the sender nor
  // the recipient can read it.
  expect([await read(admin, path), await read(partner, path), await read(owner, path)]).toEqual([
    body.length,
    0,
    0,
  ]);
  // Removing the content as a moderator doesn't end the admin's access to the file.
  await admin.client.rpc('moderate_content', { ...reported, p_action: 'remove' }).throwOnError();
  await opens();
  expect([await read(admin, path), await read(partner, path)]).toEqual([body.length, 0]);
  // Moves the removal 91 days into the past instead of waiting. After the jobs, not even the admin
  // can read the file.
  await backend.sql(`update app.removed_content set removed_at = now() - interval '91 days'`);
  await backend.runJobs();
  await opens();
  expect(await read(admin, path)).toBe(0);
});

test('deletes all files and data with the account', async () => {
  const client = backend.guest();
  const { data } = await client.auth.signUp({ email: 'leaving@example.com', password: 'first-light' });
  const id = data.user!.id;
  const { data: folder } = await client.rpc('new_folder');
  const files = client.storage.from('avatars');
  expect(
    (await files.upload(`${folder}/a.png`, await picture(), { contentType: 'image/png' })).error,
  ).toBeNull();
  const end = async () => (await client.functions.invoke('delete-account')).data;
  // An older session may belong to a stolen phone, even if its owner has just signed in elsewhere.
  await backend.sql(
    `update auth.sessions set created_at = now() - interval '11 minutes' where user_id = $1`,
    [id],
  );
  // Signs in with a separate client, so the first one keeps its session, which is now 11 minutes
  // old. Its request marks the account but doesn't delete it.
  await backend.guest().auth.signInWithPassword({ email: 'leaving@example.com', password: 'first-light' });
  expect(await end()).toEqual({ deleted: false, marked: true });
  expect((await client.rpc('keep_account', { p_user_id: id })).data).toBe(true);
  // The same client now has a new session, so the same request deletes the account at once.
  await client.auth.signInWithPassword({ email: 'leaving@example.com', password: 'first-light' });
  expect(await end()).toEqual({ deleted: true });
  // Adds up three counts, none of which can be negative, so a sum of 0 means that the user, the
  // profile and the file rows are all gone. The ID is put into the text in quotes, as it is
  // compared both as a UUID and as text.
  const left = await backend.sql(
    `select (select count(*) from auth.users where id = $1) + (select count(*) from public.profiles where id = $1)
          + (select count(*) from storage.objects where owner_id = $1::text) as rows`.replaceAll(
      '$1',
      `'${id}'`,
    ),
  );
  expect(Number(left[0].rows)).toBe(0);
  expect((await backend.guest().functions.invoke('delete-account')).error).not.toBeNull();
});

test('keeps the files when deleting an account fails, and deletes orphaned ones', async () => {
  const client = backend.guest();
  const { data } = await client.auth.signUp({ email: 'half_gone@example.com', password: 'first-light' });
  const id = data.user!.id;
  // A select without columns still returns one empty object per row, so the length counts the
  // files.
  const files = async () =>
    (await backend.sql('select from storage.objects where owner_id = $1', [id])).length;
  const { data: folder } = await client.rpc('new_folder');
  await client.storage
    .from('avatars')
    .upload(`${folder}/a.png`, await picture(), { contentType: 'image/png' });
  // This foreign key has no delete rule, so its row blocks deleting the user and makes the
  // function fail partway.
  await backend.sql('create table holding (user_id uuid references auth.users)');
  await backend.sql('insert into holding values ($1)', [id]);
  expect((await client.functions.invoke('delete-account')).error).not.toBeNull();
  // The row must survive the failure, so files may go only once the account itself can be deleted.
  expect(await files()).toBe(1);
  await backend.sql('drop table holding');

  // Deletes the user past the function, which leaves a file whose owner no longer exists. Called
  // with the scheduler's secret instead of a session, the same function clears such files.
  await backend.sql('delete from auth.users where id = $1', [id]);
  const headers = { 'x-jobs-secret': JOBS_SECRET };
  await fetch(`${backend.url}/functions/v1/delete-account`, { method: 'POST', headers });
  expect(await files()).toBe(0);
});
