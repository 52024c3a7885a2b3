import { dropResponses, muteConsoleErrors, testBackend, waitUntil } from '../../../core/backend/testing';

const world = testBackend();

test('shows an alias for a moment posted in ghost mode', async () => {
  const { watchEventBroadcasts } = await import('../eventBroadcasts');
  const { Moments } = await import('./moments');
  const { readEventTonight } = await import('../feeds/eventTonight');
  const { UserContent } = await import('../userContent');
  const { newId } = await import('../../../core/text/ids');
  const { backend, app } = world;
  const [host, ghost, fan] = await Promise.all(['host', 'ghost', 'fan'].map((name) => backend.person(name)));
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  let updateCount = 0;
  const end = watchEventBroadcasts(event, { kind: 'moments', read: () => updateCount++ });
  await app.listening();

  await app.signIn(ghost);
  const read = (userId: string | null) => readEventTonight(event, userId, 'moments');
  const id = newId();
  const media_url = ghost.file('bar.jpg');
  const moment = { id, event_id: event, media_url, media_type: 'image', caption: null } as const;
  expect([await Moments.post(moment), await Moments.post(moment)]).toMatchObject([
    { isStored: true },
    { isStored: true },
  ]);
  expect(await read(ghost.id)).toMatchObject([{ id, profiles: { username: 'ghost', is_mine: true } }]);
  await waitUntil(() => updateCount === 1);

  for (const reader of [fan, null]) {
    await (reader ? app.signIn(reader) : app.removeSession());
    const [moment] = (await read(reader?.id ?? null))!;
    expect(moment.profiles).toMatchObject({ identity_mode: 'ghost', avatar_url: null, is_mine: false });
    expect([moment.profiles!.id, moment.profiles!.username]).not.toEqual(
      expect.arrayContaining([expect.stringMatching(`^(ghost|${ghost.id})$`)]),
    );
  }
  await app.signIn(fan);
  await Moments.see([id, id]);
  expect(await Moments.react(id, '🔥')).toBe(true);
  expect(await UserContent.remove('moment', id)).toBe(false);
  await app.signIn(ghost);
  await Moments.see([id]);
  expect(await read(ghost.id)).toMatchObject([{ view_count: 2 }]);
  expect(await UserContent.remove('moment', id)).toBe(true);
  expect(await read(ghost.id)).toEqual([]);
  expect(await backend.sql('select name from app.file_deletion_queue where row_id = $1', [id])).toHaveLength(
    1,
  );
  end();
});

test('keeps the photo of a moment that is sent again', async () => {
  const { Moments } = await import('./moments');
  const { newId } = await import('../../../core/text/ids');
  const { backend, app } = world;
  const author = await backend.person('author');
  const event_id = await backend.insert('events', { author_id: author.id, title: 'Yard night' });
  const name = `${author.folder}/yard.jpg`;
  await backend.insert('storage.objects', { bucket_id: 'event-media', name, owner_id: author.id });
  await app.signIn(author);
  const moment = { id: newId(), event_id, media_url: author.file('yard.jpg'), media_type: 'image' } as const;
  muteConsoleErrors();
  dropResponses('event_moments', 3);
  expect(await Moments.post({ ...moment, caption: 'Frist!' })).toMatchObject({ isStored: undefined });
  expect(await Moments.post({ ...moment, caption: 'First!' })).toMatchObject({ isStored: true });
  const readDroppedFiles = async () =>
    (await (await backend.service()).rpc('dropped_files', { p_limit: 9 })).data;
  expect(await readDroppedFiles()).toEqual([]);
  await author.client.from('event_moments').delete().eq('id', moment.id);
  expect(await readDroppedFiles()).toEqual([{ bucket_id: 'event-media', name }]);
});
