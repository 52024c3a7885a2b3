/*
 * Checks the scheduled side of the backend: handing out push notifications, running the background
 * jobs and reporting their health. The tests share one database and move stored timestamps into
 * the past instead of waiting. The job test replaces a database function and leaves it replaced,
 * so the order of the tests matters to any new one that runs the jobs.
 */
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
  // Claiming changes state: what was handed out is no longer due. The order of the calls inside
  // the expectations below therefore matters.
  const claim = async () => (await backend.sql('select claim_pushes() as pushes'))[0].pushes.length;

  await notify();
  expect([await hasPushes(), await claim()]).toEqual([false, 0]); // no push token
  await backend.sql(`update profiles set push_token = 'phone' where id = $1`, [lebo.id]);
  await notify();
  // Two pushes, because the notification from before the phone had a token was kept and is now due
  // along with the new one.
  expect([await hasPushes(), await claim(), await hasPushes()]).toEqual([true, 2, false]);
  // The function was stopped before it confirmed the push.
  await backend.sql(`update app.push_deliveries set since = now() - interval '3 minutes'`);
  // After three minutes without confirmation, the same two pushes are due again.
  expect([await hasPushes(), await claim(), await hasPushes()]).toEqual([true, 2, false]);
  await backend.sql('insert into user_blocks (blocker_id, blocked_id) values ($1, $2)', [lebo.id, sender.id]);
  await notify();
  // Both earlier pushes are freshly claimed, so zero shows that a notification from a blocked
  // sender yields no push.
  expect([await hasPushes(), await claim()]).toEqual([false, 0]);
});

test('clients can’t call functions as the scheduler', async () => {
  const [privileges] = await backend.sql(
    `select has_function_privilege('authenticated', 'app.call_function(text)', 'execute') as call,
      has_function_privilege('anon', 'app.has_due_pushes()', 'execute') as pushes`,
  );
  expect(privileges).toEqual({ call: false, pushes: false });
});

test('a failing job stops no reminder, is logged once and raises an alarm', async () => {
  const lebo = await backend.person('lebo_m');
  const checkHealth = async () => {
    const response = await fetch(`${backend.url}/functions/v1/health`);
    return [response.status, (await response.json()).problem];
  };
  const addReminder = async () => {
    const event_id = await backend.insert('events', {
      author_id: lebo.id,
      title: 'Jazz',
      event_date: new Date(),
    });
    // One minute in the past, so the next run of the jobs finds the reminder due.
    const remind_at = new Date(Date.now() - 60_000);
    return backend.insert('event_reminders', { event_id, user_id: lebo.id, remind_at });
  };
  await backend.runJobs();
  expect(await checkHealth()).toEqual([200, null]);

  // The first job, with an error that is longer than the log's limit.
  await backend.sql(
    `create or replace function app.send_late_notifications() returns void language plpgsql as $$
     begin raise exception '%', repeat('too late ', 100); end $$`,
  );
  const reminder = await addReminder();
  await backend.runJobs();
  // The second run fails in the same way, yet the log below must hold a single row.
  await backend.runJobs();
  expect(await backend.sql('select sent from event_reminders where id = $1', [reminder])).toEqual([
    { sent: true },
  ]);
  expect(await backend.sql(`select label, left(message, 8) as message from client_errors`)).toEqual([
    { label: 'job app.send_late_notifications', message: 'too late' },
  ]);
  expect(await checkHealth()).toEqual([503, 'job app.send_late_notifications failed.']);

  // Without the logged failure, the health check can only complain about the age of the last run,
  // set to six minutes here.
  await backend.sql(`delete from client_errors`);
  await backend.sql(`update app.job_runs set ran_at = now() - interval '6 minutes'`);
  expect(await checkHealth()).toEqual([503, 'The background jobs have not run for five minutes.']);
});

test('clients can neither raise an alarm nor read the reason', async () => {
  const { client } = await backend.person('mallory');
  for (const user of [backend.guest(), client]) {
    // The label looks like that of a real job failure, which would make the health check report a
    // problem if the insert went through.
    const forged = await user.from('client_errors').insert({ label: 'job app.end_beacons' });
    expect(forged.error?.code).toBe('42501');
    expect((await user.rpc('find_job_problem')).error?.code).toBe('42501');
  }
});
