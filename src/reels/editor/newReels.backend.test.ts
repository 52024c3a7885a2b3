import { testBackend, until } from '../../core/backend/testing';

const world = testBackend();

test('a reel on its way when somebody disappears goes out once they are hidden, and doesn’t name them', async () => {
  const { newReels } = await import('./newReels');
  const { hiding } = await import('../../core/store/hiding');
  const { PanicMode } = await import('../../data/people/panicMode');
  const { OPENING } = await import('./form');
  const me = await world.backend.person('thandi');
  const stored = () => world.backend.sql('select identity_mode from reels');
  await world.app.signIn(me);

  // As long as the backend hasn't confirmed it.
  await hiding.begin(me.id);
  const form = { ...OPENING, caption: 'What a night' };
  const { id } = newReels.post(me.id, { form, url: me.file('night.jpg') } as { form: typeof form });
  await until(async () => newReels.all()[0]?.reason || (await stored()).length);
  expect(await stored()).toEqual([]);

  expect(await PanicMode.disappear(me.id)).toEqual({ ok: true });
  newReels.retry(id);
  await until(async () => (await stored()).length);
  expect(await stored()).toEqual([{ identity_mode: 'ghost' }]);
});
