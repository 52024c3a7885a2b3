import { startBackend, type TestBackend } from '../../server/testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
}, 60_000);
afterAll(() => backend.stop());

test('the push function is called exactly while claim_pushes returns something', async () => {
  const [lebo, sender] = [await backend.person('lebo'), await backend.person('sender')];
  const hasPushes = async () => (await backend.sql('select app.has_due_pushes() as found'))[0].found;
  const notify = () =>
    backend.insert('notifications', {
      recipient_id: lebo.id,
      actor_id: sender.id,
      type: 'message',
      body: 'Hi',
    });
  const claim = async () => (await backend.sql('select claim_pushes() as pushes'))[0].pushes.length;

  await notify();
  expect([await hasPushes(), await claim()]).toEqual([false, 0]); // no push token
  await backend.sql(`update profiles set push_token = 'phone' where id = $1`, [lebo.id]);
  await notify();
  expect([await hasPushes(), await claim(), await hasPushes()]).toEqual([true, 2, false]);
  // The function was stopped before it confirmed the push.
  await backend.sql(`update app.push_deliveries set since = now() - interval '3 minutes'`);
  expect([await hasPushes(), await claim(), await hasPushes()]).toEqual([true, 2, false]);
  await backend.sql('insert into user_blocks (blocker_id, blocked_id) values ($1, $2)', [lebo.id, sender.id]);
  await notify();
  expect([await hasPushes(), await claim()]).toEqual([false, 0]);
});

test('clients can’t call functions as the scheduler', async () => {
  const [privileges] = await backend.sql(
    `select has_function_privilege('authenticated', 'app.call_function(text)', 'execute') as call,
      has_function_privilege('anon', 'app.has_due_pushes()', 'execute') as pushes`,
  );
  expect(privileges).toEqual({ call: false, pushes: false });
});
