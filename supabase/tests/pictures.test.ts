/*
 * Checks which picture addresses the backend accepts in its columns, and which stored files it
 * lists for deletion or moving once they are no longer shown. The first tests write addresses
 * through a member's client and expect either no error or `REFUSED`. The later ones register files
 * in the storage table, change the rows that show them, and read the lists after each step. Two
 * persons, one event and the growing lists are shared by the whole file, so file names carry a
 * prefix or name part that a test filters by.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';

let backend: TestBackend;
let ada: Person;
let ben: Person;
let event: string;

/**
 * Expected from every column and function alike, whatever is wrong with the address. 22023 is
 * Postgres's code for an invalid parameter value.
 */
const REFUSED = { code: '22023', message: 'invalid input: pictures come from your own uploads' };
/**
 * Accepted as the thumbnail of a requested song but refused as a profile picture, so the exception
 * belongs to the column and not to the host.
 */
const SONG_COVER = 'https://i.scdn.co/image/ab67616d0000b273';

beforeAll(async () => {
  backend = await startBackend();
  [ada, ben] = await backend.people('ada', 'ben');
  event = await backend.insert('events', { author_id: ada.id, title: 'Jazz' });
}, 60_000);
afterAll(() => backend?.stop());

/**
 * The addresses are functions because `test.each` reads this table before `beforeAll` has set
 * `ada`, `ben` and `backend`. In the username case the part before `@` is no longer the host, so
 * the browser would ask `who-looks.example`, although the text still begins with the backend's
 * address. `%2e%2e` is an encoded `..`, which URL parsers resolve like the plain one.
 */
const addresses: [what: string, address: () => string, isTaken: boolean][] = [
  ['an upload of the user', () => ada.file('events/1.jpg'), true],
  ['an upload with a version parameter', () => ada.file('1.jpg?v=2'), true],
  ['nothing', () => '', true],
  ['an upload of another user', () => ben.file('1.jpg'), false],
  ['an external URL', () => 'https://who-looks.example/1.gif', false],
  [
    'an external host with an uploaded path',
    () => ada.file('1.jpg').replace(backend.url, 'https://who-looks.example'),
    false,
  ],
  [
    'the backend host as URL username',
    () => ada.file('1.jpg').replace('/storage', '@who-looks.example/storage'),
    false,
  ],
  ['a path traversal', () => ada.file('../../../../../rest/v1/'), false],
  ['an encoded path traversal', () => ada.file('%2e%2e/%2e%2e/x'), false],
  ['a URL without a scheme', () => '//who-looks.example/1.gif', false],
  ["a song's cover", () => SONG_COVER, false],
];
test.each(addresses)('checks %s as profile picture: %#', async (_, address, isTaken) => {
  const { error } = await ada.client.from('profiles').update({ avatar_url: address() }).eq('id', ada.id);
  if (isTaken) expect(error).toBeNull();
  else expect(error).toMatchObject(REFUSED);
});

// The gallery puts the tested address after a valid one, so checking just the first entry would
// not be enough to pass.
test.each([
  ['cover_url', (url: string) => url],
  ['profile_gallery', (url: string) => [ada.file('1.jpg'), url]],
])("a profile accepts only its owner's upload as %s", async (column, valueWith) => {
  const store = (url: string) =>
    ada.client
      .from('profiles')
      .update({ [column]: valueWith(url) })
      .eq('id', ada.id);
  expect((await store(ben.file('1.jpg'))).error).toMatchObject(REFUSED);
  expect((await store('https://who-looks.example/1.gif')).error).toMatchObject(REFUSED);
  expect((await store(ada.file('2.jpg'))).error).toBeNull();
});

test('limits a gallery to 500 photos', async () => {
  // Builds addresses that differ by their index, so the entries are counted without any
  // duplicates. 500 is the last accepted length, and 501 fails with a message of its own instead
  // of `REFUSED`.
  const store = (count: number) =>
    ada.client
      .from('profiles')
      .update({
        profile_gallery: Array.from({ length: count }, (_, index) =>
          ada.file(`gallery_${index}_0a1b2c3d4e.jpg`),
        ),
      })
      .eq('id', ada.id);
  expect((await store(500)).error).toBeNull();
  expect((await store(501)).error?.message).toBe('invalid input: profile gallery has at most 500 entries');
});

/** All other columns with pictures, each with a row that a member may insert. */
const rows: [table: string, rowWith: (url: string) => object][] = [
  ['events', (url) => ({ title: 'Jazz', media: [{ url, type: 'image' }] })],
  ['events', (url) => ({ title: 'Jazz', media_urls: [url] })],
  ['events', (url) => ({ title: 'Jazz', cover_url: url })],
  ['event_gallery', (url) => ({ event_id: event, user_id: ada.id, url })],
  ['event_updates', (url) => ({ event_id: event, author_id: ada.id, body: 'Soon', media_url: url })],
  ['messages', (url) => ({ sender_id: ada.id, recipient_id: ben.id, message_type: 'image', media_url: url })],
  ['reels', (url) => ({ user_id: ada.id, media_url: url })],
  ['clubs', (url) => ({ owner_id: ada.id, name: 'Stars', logo_url: url })],
  ['players', (url) => ({ created_by: ada.id, full_name: 'Thabo', own_photo_url: url })],
];
// Every attempt inserts a new row, so the refused ones can't affect the accepted one. The cast is
// needed because `table` is a plain string here, from which the client can't derive the type of a
// row.
test.each(rows)("%s accepts only the user's own pictures: %#", async (table, valueWith) => {
  const store = (url: string) => ada.client.from(table).insert(valueWith(url) as never);
  expect((await store('https://who-looks.example/1.gif')).error).toMatchObject(REFUSED);
  // Browsers resolve the URL to the same file, but the storage has no file of that name.
  expect((await store(ada.file('./1.jpg'))).error).toMatchObject(REFUSED);
  expect((await store(ada.file('1.jpg'))).error).toBeNull();
});

test('functions that store pictures apply the same check', async () => {
  // Stores the picture through a database function instead of a direct insert, a path on which the
  // check has to hold as well.
  const add = (p_url: string) =>
    ada.client.rpc('add_gallery_item', { p_event_id: event, p_user_id: ada.id, p_url });
  expect((await add('https://who-looks.example/1.gif')).error).toMatchObject(REFUSED);
  expect((await add(ada.file('2.jpg'))).error).toBeNull();
});

test('a stored picture can be saved again in any column', async () => {
  const url = 'https://older.example/poster.jpg';
  const media = [{ url, type: 'image' }];
  // Inserted through `backend`, because a member's client would be refused this external address.
  const id = await backend.insert('events', {
    author_id: ada.id,
    title: 'Older',
    media: JSON.stringify(media),
  });
  const save = (p_payload: object) => ada.client.rpc('update_event', { p_event_id: id, p_payload });
  const added = { url: ada.file('2.jpg'), type: 'image' };
  // The stored address moves into `cover_url`, where it wasn't before, and stays in `media` beside
  // a new upload. Being in the event already is what makes it acceptable.
  expect((await save({ media: [added, ...media], cover_url: url })).error).toBeNull();
  // Differs from the stored address only by `?2`. The comparison is exact, so a known picture
  // doesn't open up its host or path.
  expect((await save({ media: [{ ...added, url: `${url}?2` }] })).error).toMatchObject(REFUSED);
  // Postgres begins an upsert as an insert, even if the row exists and ends up updated. The stored
  // picture therefore has to be recognised on this path too, not only in a plain update.
  const saveAgain = (cover_url: string) =>
    ada.client.from('events').upsert({ id, title: 'Older still', author_id: ada.id, media, cover_url });
  expect((await saveAgain(url)).error).toBeNull();
  expect((await saveAgain(`${url}?2`)).error).toMatchObject(REFUSED);
});

test("a song request shows the catalogue's cover", async () => {
  const playlist = await backend.insert('event_playlists', { event_id: event });
  // The address doubles as `track_id`, so the two calls request different tracks and the second
  // can't fail as a duplicate.
  const add = (thumbnail: string) =>
    ada.client.from('event_playlist_tracks').insert({
      playlist_id: playlist,
      added_by: ada.id,
      track_id: thumbnail,
      platform: 'spotify',
      title: 'Jerusalema',
      thumbnail,
    });
  expect((await add(SONG_COVER)).error).toBeNull();
  expect((await add('https://who-looks.example/1.gif')).error).toMatchObject(REFUSED);
});

/**
 * Registers a file without uploading any bytes; the row in `storage.objects` is enough for the
 * lists that the tests read. Returns the address under which the person's rows can show it.
 */
async function store({ id, folder, file }: Person, name: string) {
  await backend.sql(
    `insert into storage.objects (bucket_id, name, owner_id) values ('event-media', $1, $2)`,
    [`${folder}/${name}`, id],
  );
  return file(name);
}
/** Returns the deleted files whose names start with `prefix`. */
const readDeletedFiles = async (prefix: string) =>
  (await (await backend.service()).rpc('dropped_files', { p_limit: 99 }).throwOnError()).data
    .map(({ name }: { name: string }) => name.split('/').pop())
    .filter((name: string) => name.startsWith(prefix))
    .sort();

test("deletes a photo's file with the gallery entry, unless it is added again", async () => {
  const photo = await store(ada, 'profile.jpg');
  const show = (profile_gallery: string[]) =>
    ada.client.from('profiles').update({ profile_gallery }).eq('id', ada.id).throwOnError();
  await show([photo]);
  expect(await readDeletedFiles('profile')).toEqual([]);
  await show([]);
  expect(await readDeletedFiles('profile')).toEqual(['profile.jpg']);
  // Showing the photo again before the file is deleted must take it off the list, otherwise the
  // profile would lose a picture in use.
  await show([photo]);
  expect(await readDeletedFiles('profile')).toEqual([]);
});

test('deletes files of replaced event pictures, unless another date uses them', async () => {
  // `Promise.all` keeps the order of the names, so each variable gets the address of the name at
  // its position.
  const [flyer, inside, newer, poster] = await Promise.all(
    ['party_address.jpg', 'party_inside.jpg', 'party_newer.jpg', 'party_poster.jpg'].map((name) =>
      store(ada, name),
    ),
  );
  // Writes the same addresses to all three picture columns, with the first as cover. A file is
  // unused only when none of them has it any more.
  const post = (urls: string[]) =>
    backend.insert('events', {
      author_id: ada.id,
      title: 'House party',
      event_date: '2090-05-05',
      cover_url: urls[0],
      media: JSON.stringify(urls.map((url) => ({ url, type: 'image' }))),
      media_urls: JSON.stringify(urls),
    });
  // `first` and `second` share the poster, as two dates of one event would.
  const [party, first, second] = [await post([flyer, inside]), await post([poster]), await post([poster])];
  // This file belongs to another user, yet it has to go when the event with its gallery is
  // deleted.
  await backend.insert('event_gallery', {
    event_id: party,
    user_id: ben.id,
    url: await store(ben, 'party_guest.jpg'),
  });

  // The edit exchanges the flyer for `newer` and keeps `inside`, so only `party_address.jpg` may
  // appear on the list.
  const media_urls = [newer, inside];
  const media = media_urls.map((url) => ({ url, type: 'image' }));
  const edited = { title: 'My house', cover_url: newer, media, media_urls };
  await ada.client.rpc('update_event', { p_event_id: party, p_payload: edited }).throwOnError();
  expect(await readDeletedFiles('party')).toEqual(['party_address.jpg']);

  const remove = (p_event_id: string) => ada.client.rpc('delete_event', { p_event_id }).throwOnError();
  // The poster is still shown by `second`, so the list must stay as it was.
  await remove(first);
  expect(await readDeletedFiles('party')).toEqual(['party_address.jpg']);
  // Adds the pictures of the event's columns and of its gallery. The file dropped by the earlier
  // edit is still listed, since nothing here empties the list.
  await remove(party);
  const all = ['party_address.jpg', 'party_guest.jpg', 'party_inside.jpg', 'party_newer.jpg'];
  expect(await readDeletedFiles('party')).toEqual(all);
  // With its last event gone, the poster is unused as well.
  await remove(second);
  expect(await readDeletedFiles('party')).toEqual([...all, 'party_poster.jpg']);
});

test('keeps a file that another event uses by the time of its deletion', async () => {
  const [flyer, crowd, old, next] = await Promise.all(
    ['again_flyer.jpg', 'again_crowd.jpg', 'tour_old.jpg', 'tour_next.jpg'].map((name) => store(ada, name)),
  );
  const post = (fields: object) =>
    backend.insert('events', { author_id: ada.id, title: 'Once more', event_date: '2090-05-05', ...fields });
  // Only `typo` shows the flyer, whereas both events have the crowd photo in their gallery.
  const [typo, otherEvent] = [await post({ cover_url: flyer }), await post({})];
  for (const event_id of [typo, otherEvent])
    await backend.insert('event_gallery', { event_id, user_id: ada.id, url: crowd });
  // Lists the flyer alone: the crowd photo is held by the other event.
  await ada.client.rpc('delete_event', { p_event_id: typo }).throwOnError();
  expect(await readDeletedFiles('again')).toEqual(['again_flyer.jpg']);
  // The event is posted again from its draft, which still uses the flyer.
  const repostedEvent = await post({ media: JSON.stringify([{ url: flyer, type: 'image' }]) });
  // The flyer was a cover before and is now in `media`. Use in either column takes the file off
  // the list.
  expect(await readDeletedFiles('again')).toEqual([]);
  // A single report doesn't remove the flyer.
  const complaint = { target_type: 'event', target_id: repostedEvent, reason: 'Other' };
  await ben.client.from('reports').insert(complaint).throwOnError();
  expect(await backend.sql(`select name from files_to_move(99) where name like '%again%'`)).toEqual([]);

  // Removes the last entry with the crowd photo. The flyer must stay off the list because of the
  // new event.
  await ada.client.from('event_gallery').delete().eq('event_id', otherEvent).throwOnError();
  expect(await readDeletedFiles('again')).toEqual(['again_crowd.jpg']);

  const series_id = await backend.insert('event_series', {
    creator_id: ada.id,
    name: 'Tour',
    cover_url: old,
  });
  const stop = await post({ series_id, cover_url: old });
  await ada.client.rpc('update_event', { p_event_id: stop, p_payload: { cover_url: next } }).throwOnError();
  // The file is listed although the series was created with the same cover, so that cover doesn't
  // hold it back once the event has a new one.
  expect(await readDeletedFiles('tour')).toEqual(['tour_old.jpg']);
});

test("deletes a player card's old picture, whoever created the card", async () => {
  const [first, second] = await Promise.all(['face_1.jpg', 'face_2.jpg'].map((name) => store(ada, name)));
  // The file and the card come from one user while the card is linked to another, so neither role
  // may decide whether the file is dropped.
  const card = await backend.insert('players', {
    full_name: 'Ben',
    created_by: ada.id,
    user_id: ben.id,
    own_photo_url: first,
  });
  // Changes the card directly in SQL, so the old file has to be noticed by the database itself and
  // not by a function that members call. Deleting the card then adds its current picture.
  await backend.sql('update players set own_photo_url = $1 where id = $2', [second, card]);
  expect(await readDeletedFiles('face')).toEqual(['face_1.jpg']);
  await backend.sql('delete from players where id = $1', [card]);
  expect(await readDeletedFiles('face')).toEqual(['face_1.jpg', 'face_2.jpg']);
});

test('the smaller copies of a photo are kept, moved and deleted with it', async () => {
  // In alphabetical order, because `sizesIn` sorts by name and its result is compared with this
  // list directly.
  const SIZES = ['card', 'full', 'icon'];
  // Dates the files two days back, so that none passes for a fresh upload.
  const storeSizes = async (bucket: string, name: string) => {
    for (const size of SIZES)
      await backend.sql(
        `insert into storage.objects (bucket_id, name, owner_id, created_at) values ($1, $2, $3, now() - interval '2 days')`,
        [bucket, `${ada.folder}/${name}.${size}.jpg`, ada.id],
      );
    // Only the address of the `full` copy is returned and saved in a row. The other two must be
    // recognised as belonging to it by their names. `file` gives addresses in `event-media`, so
    // the bucket is exchanged.
    return ada.file(`${name}.full.jpg`).replace('event-media', bucket);
  };
  // `list` is the name of a database function and is spliced in, since a parameter can't stand for
  // it. The size is the second last part of the name: `face.card.jpg` gives `card`.
  const sizesIn = async (list: string, namePart: string) =>
    (
      await backend.sql(`select name from ${list}(99) where name like '%' || $1 || '%' order by name`, [
        namePart,
      ])
    ).map(({ name }) => name.split('.').at(-2));

  const avatar_url = await storeSizes('avatars', 'face');
  const show = (url: string | null) =>
    ada.client.from('profiles').update({ avatar_url: url }).eq('id', ada.id).throwOnError();
  await show(avatar_url);
  // The profile names just one of the three copies, but all of them count as shown. Once the
  // avatar is null, all three are listed together.
  expect(await sizesIn('unshown_files', 'face')).toEqual([]);
  await show(null);
  expect(await sizesIn('unshown_files', 'face')).toEqual(SIZES);

  const url = await storeSizes('event-media', 'sized');
  const photo = await backend.insert('event_gallery', { event_id: event, user_id: ada.id, url });
  const complaint = { target_type: 'photo', target_id: photo, reason: 'Other' };
  // The report has to come before the owner deletes the entry, because it is what keeps the files
  // from being dropped with it.
  await ben.client.from('reports').insert(complaint).throwOnError();
  await ada.client.from('event_gallery').delete().eq('id', photo).throwOnError();
  // Storage answers with the files it removed and leaves out those it may not touch, without an
  // error. An empty array therefore means that the owner can't delete reported files herself.
  const { data: removed } = await ada.client.storage
    .from('event-media')
    .remove(SIZES.map((size) => `${ada.folder}/sized.${size}.jpg`));
  expect([removed, await sizesIn('dropped_files', 'sized')]).toEqual([[], []]);
  // All sizes wait to be moved instead of deleted, so the reported photo stays complete.
  expect(await sizesIn('files_to_move', 'sized')).toEqual(SIZES);
});
