import { testBackend, waitUntil } from '../../core/backend/testing';

const world = testBackend();

afterEach(() => jest.restoreAllMocks());

test('posts a waiting moment only after ghost mode is confirmed', async () => {
  const { momentOutbox } = await import('./momentOutbox');
  const { PanicMode } = await import('../../data/people/panicMode');
  const [me, host] = await Promise.all(['thandi', 'host'].map((name) => world.backend.person(name)));
  const event_id = await world.backend.insert('events', { author_id: host.id, title: 'Late Show' });
  const stored = () => world.backend.sql('select identity_mode from event_moments');
  await world.app.signIn(me);
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const send = globalThis.fetch;
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation((input, init) => {
    if (String(input).includes('panic_disappear')) throw new TypeError('Failed to fetch');
    return send(input, init);
  });

  expect(await PanicMode.disappear(me.id)).toEqual({ ok: false });
  const moment = { event_id, caption: null, url: me.file('moment.jpg') };
  const { id } = momentOutbox.post(me.id, moment);
  await waitUntil(async () => momentOutbox.all()[0]?.reason || (await stored()).length);
  expect(await stored()).toEqual([]);

  line.mockRestore();
  expect(await PanicMode.disappear(me.id)).toEqual({ ok: true });
  momentOutbox.retry(id);
  await waitUntil(async () => (await stored()).length);
  expect(await stored()).toEqual([{ identity_mode: 'ghost' }]);
});
