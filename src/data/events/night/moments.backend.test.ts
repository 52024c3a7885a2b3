import { hush, loseAnswers, testBackend, until } from '../../../core/backend/testing';

const world = testBackend();

test('a moment posted in hiding has an alias, is stored once, counts its showings, and its owner takes it back', async () => {
  const { watchEventNews } = await import('../eventNews');
  const { Moments } = await import('./moments');
  const { readTonight } = await import('../feeds/tonight');
  const { Written } = await import('../written');
  const { newId } = await import('../../../core/text/ids');
  const { backend, app } = world;
  const [host, ghost, fan] = await Promise.all(['host', 'ghost', 'fan'].map((name) => backend.person(name)));
  const event = await backend.insert('events', { author_id: host.id, title: 'Kwela night' });
  await backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  let heard = 0;
  const end = watchEventNews(event, { kind: 'moments', read: () => heard++ });
  await app.listening();

  await app.signIn(ghost);
  const read = (userId: string | null) => readTonight(event, userId, 'moments');
  const id = newId();
  const media_url = ghost.file('bar.jpg');
  const moment = { id, event_id: event, media_url, media_type: 'image', caption: null } as const;
  expect([await Moments.post(moment), await Moments.post(moment)]).toEqual([true, true]);
  expect(await read(ghost.id)).toMatchObject([{ id, profiles: { username: 'ghost', is_mine: true } }]);
  await until(() => heard === 1);

  for (const reader of [fan, null]) {
    await (reader ? app.signIn(reader) : app.becomeGuest());
    const [seen] = (await read(reader?.id ?? null))!;
    expect(seen.profiles).toMatchObject({ identity_mode: 'ghost', avatar_url: null, is_mine: false });
    expect([seen.profiles!.id, seen.profiles!.username]).not.toEqual(
      expect.arrayContaining([expect.stringMatching(`^(ghost|${ghost.id})$`)]),
    );
  }
  await app.signIn(fan);
  await Moments.see([id, id]);
  expect(await Moments.react(id, '🔥')).toBe(true);
  expect(await Written.remove('moment', id)).toBe(false);
  await app.signIn(ghost);
  await Moments.see([id]);
  expect(await read(ghost.id)).toMatchObject([{ view_count: 2 }]);
  expect(await Written.remove('moment', id)).toBe(true);
  expect(await read(ghost.id)).toEqual([]);
  expect(await backend.sql('select name from app.file_deletion_queue where row_id = $1', [id])).toHaveLength(
    1,
  );
  end();
});

test('a moment whose answer got lost keeps its picture when it goes out again with other words', async () => {
  const { Moments } = await import('./moments');
  const { newId } = await import('../../../core/text/ids');
  const { backend, app } = world;
  const author = await backend.person('author');
  const event_id = await backend.insert('events', { author_id: author.id, title: 'Yard night' });
  const name = `${author.folder}/yard.jpg`;
  await backend.insert('storage.objects', { bucket_id: 'event-media', name, owner_id: author.id });
  await app.signIn(author);
  const moment = { id: newId(), event_id, media_url: author.file('yard.jpg'), media_type: 'image' } as const;
  hush();
  loseAnswers('event_moments', 2);
  expect(await Moments.post({ ...moment, caption: 'Frist!' })).toBe(false);
  expect(await Moments.post({ ...moment, caption: 'First!' })).toBe(true);
  const dropped = async () => (await (await backend.service()).rpc('dropped_files', { p_limit: 9 })).data;
  expect(await dropped()).toEqual([]);
  await author.client.from('event_moments').delete().eq('id', moment.id);
  expect(await dropped()).toEqual([{ bucket_id: 'event-media', name }]);
});
