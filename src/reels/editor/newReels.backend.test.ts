import { testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

test('posts a pending reel only after ghost mode is confirmed', async () => {
  const { reelOutbox } = await import('./reelOutbox');
  const { pendingPrivacyChange } = await import('../../core/store/pendingPrivacyChange');
  const { PanicMode } = await import('../../data/people/panicMode');
  const { EMPTY_REEL_FORM } = await import('./reelForm');
  const me = await world.backend.person('thandi');
  const readReels = () => world.backend.sql('select identity_mode from reels');
  await world.app.signIn(me);

  // Simulates a switch to ghost mode that the backend hasn't confirmed yet.
  await pendingPrivacyChange.begin(me.id);
  const form = { ...EMPTY_REEL_FORM, caption: 'What a night' };
  const { id } = reelOutbox.post(me.id, { form, url: me.file('night.jpg') } as { form: typeof form });
  await waitUntil(async () => reelOutbox.all()[0]?.reason || (await readReels()).length);
  expect(await readReels()).toEqual([]);

  expect(await PanicMode.disappear(me.id)).toEqual({ ok: true });
  reelOutbox.retry(id);
  await waitUntil(async () => (await readReels()).length);
  expect(await readReels()).toEqual([{ identity_mode: 'ghost' }]);
});
