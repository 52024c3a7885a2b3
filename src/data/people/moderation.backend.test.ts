import { testBackend, twoAtDerby } from '../../core/backend/testing';

const world = testBackend();

test('moderators load the list size of a reported picture first, and the full size on demand', async () => {
  const { readReported } = await import('./moderation');
  const { me, other } = await twoAtDerby(world.backend);
  const { data: folder } = await other.client.rpc('new_folder');
  const chat = other.client.storage.from('chat_media');
  const picture = new Blob([Uint8Array.from([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' });
  for (const size of ['full', 'card'])
    expect((await chat.upload(`${folder}/chat.${size}.jpg`, picture)).error).toBeNull();
  const target_id = await world.backend.insert('messages', {
    sender_id: other.id,
    recipient_id: me.id,
    media_url: chat.getPublicUrl(`${folder}/chat.full.jpg`).data.publicUrl,
  });
  await me.client
    .from('reports')
    .insert({ target_id, target_type: 'message', reason: 'Other' })
    .throwOnError();
  await world.backend.sql(`update profiles set role = 'admin' where id = $1`, [me.id]);
  await world.app.signIn(me);
  const { files, author } = (await readReported('message', target_id))!;
  expect([files.length, files[0].isVideo, author?.id]).toEqual([1, false, other.id]);
  const fullSize = await files[0].readFullSize!();
  expect([files[0].uri, fullSize.uri]).toEqual([
    expect.stringContaining('chat.card.jpg'),
    expect.stringContaining('chat.full.jpg'),
  ]);
  expect((await fetch(files[0].uri)).ok).toBe(true);
});
