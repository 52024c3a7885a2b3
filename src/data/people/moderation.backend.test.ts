import { addMatchWithTwoUsers, testBackend } from '../../core/backend/testing';

const world = testBackend();

test('shows moderators a reported photo that is still published', async () => {
  const { readReportedContent } = await import('./moderation');
  const { me, other } = await addMatchWithTwoUsers(world.backend);
  const { data: folder } = await other.client.rpc('new_folder');
  const chat = other.client.storage.from('chat_media');
  const picture = new Blob([Uint8Array.from([0xff, 0xd8, 0xff, 0xe0])], { type: 'image/jpeg' });
  expect((await chat.upload(`${folder}/chat.jpg`, picture)).error).toBeNull();
  const target_id = await world.backend.insert('messages', {
    sender_id: other.id,
    recipient_id: me.id,
    media_url: chat.getPublicUrl(`${folder}/chat.jpg`).data.publicUrl,
  });
  await me.client
    .from('reports')
    .insert({ target_id, target_type: 'message', reason: 'Other' })
    .throwOnError();
  await world.backend.sql(`update profiles set role = 'admin' where id = $1`, [me.id]);
  await world.app.signIn(me);
  const { files, author } = (await readReportedContent('message', target_id))!;
  expect([files.length, files[0].isVideo, author?.id]).toEqual([1, false, other.id]);
  expect((await fetch(files[0].uri)).ok).toBe(true);
});
