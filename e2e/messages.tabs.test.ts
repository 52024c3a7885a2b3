/*
 * Checks the list of conversations and the notifications tab while data changes underneath them.
 * The tests write messages and notifications through a user's client or directly in SQL, then
 * watch one open page for new rows, badges, toasts and read marks. Tab labels carry the unread
 * counts, so waiting for a label also checks the number. Several tests go on to a second visit of
 * a tab, since what a page shows may depend on what was seen the first time.
 */
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, journey } from './journey';

const app = journey();

test('updates conversations and badges live, with one toast outside of the chat', async () => {
  const [lebo, thabo, naledi] = await Promise.all(
    ['lebo', 'thabo', 'naledi'].map((name) => app.backend.person(name)),
  );
  // Inserts with the sender's own client, as that person's app would, and always addresses the
  // user whose page is open.
  const write = (from: typeof lebo, body: string) =>
    from.client.from('messages').insert({ sender_id: from.id, recipient_id: lebo.id, body });
  await write(thabo, 'Braai on Sunday?');
  await write(naledi, 'Hello there');
  const page = await app.open({ as: lebo, at: '/chats', device: DESKTOP });
  const rows = page.getByRole('button', { name: /^@/ });
  const names = () =>
    rows.evaluateAll((all) => all.map((row) => row.getAttribute('aria-label')?.split(',')[0]));
  // `evaluateAll` doesn't wait for elements, so the second row must exist before the names are
  // read.
  await rows.nth(1).waitFor();
  // The later writer comes first.
  expect(await names()).toEqual(['@naledi', '@thabo']);
  await page.getByText('2 requests').waitFor();

  // Sent through the client and not typed into the page, so the open page has to learn of the
  // user's own message as if it came from another device.
  await lebo.client.from('messages').insert({ sender_id: lebo.id, recipient_id: thabo.id, body: 'Yes!' });
  // The user's reply accepts the message request, but doesn't mark the question as read.
  await page.getByRole('button', { name: /^@thabo, unread, You: Yes!/ }).waitFor();
  await page.getByText('1 request', { exact: true }).waitFor();
  await write(thabo, 'Bring the speaker');
  await page.getByRole('button', { name: /^@thabo, unread, Bring the speaker, now/ }).waitFor();
  // One message from naledi and two from thabo: his question still counts, as the reply didn't
  // mark it as read.
  await page.getByRole('tab', { name: 'Rezuva Vo, 3 unread messages' }).waitFor();
  await waitUntil(names, ([first]) => first === '@thabo');
  const toast = page.getByText('💬 New message in Rezuva Vo');
  // By now the badge has counted the new message, so a toast for it would have had its cue. None
  // may appear while the conversations are open.
  expect(await toast.count()).toBe(0);
  await page.getByRole('tab', { name: 'Explore' }).click();
  // The same kind of message now arrives with another tab open, and has to cause exactly one
  // toast.
  await write(thabo, 'And the cables');
  await toast.waitFor();
  expect(await toast.count()).toBe(1);
  await toast.waitFor({ state: 'detached' });
  await page.getByRole('tab', { name: /^Rezuva Vo/ }).click();

  // Capital letters check that the search ignores case.
  await page.getByRole('searchbox').fill('NAL');
  await waitUntil(names, (visibleNames) => visibleNames.join() === '@naledi');
  await page.getByRole('searchbox').fill('nobody');
  await page.getByText('No chats match that name').waitFor();
});

test("finds the oldest of hundreds of conversations, and last week's notifications", async () => {
  const { backend } = app;
  const star = await backend.person('star');
  // Creates 210 accounts in one statement, which is much quicker than going through `person` for
  // each of them.
  await backend.sql(
    `insert into auth.users (id, email, raw_user_meta_data)
     select gen_random_uuid(), 'fan' || n || '@example.com', jsonb_build_object('username', 'fan_' || n)
     from generate_series(1, 210) n`,
  );
  // The number in the address sets the age: fan1 wrote one minute ago and fan210 wrote 210 minutes
  // ago, so high numbers are at the old end of the list. Only number 205 stays unread. The
  // messages count as accepted, which keeps them out of the requests.
  await backend.sql(
    `insert into messages (sender_id, recipient_id, body, created_at, read_at, is_request, request_accepted)
     select id, $1, 'Hi', now() - n * interval '1 minute', case when n <> 205 then now() end, false, true
     from (select id, substring(email from '[0-9]+')::int as n from auth.users where email like 'fan%') fans`,
    [star.id],
  );
  // The 120 recent notifications lie within 120 milliseconds, and the one from three days ago is
  // older than all of them. A page that loads just the newest ones would not have it yet.
  await backend.sql(
    `insert into notifications (recipient_id, type, title, created_at)
     select $1::uuid, 'level_up', 'Today ' || n, now() - n * interval '1 ms' from generate_series(1, 120) n
     union all select $1::uuid, 'level_up', 'Three days ago', now() - interval '3 days'`,
    [star.id],
  );
  const page = await app.open({ as: star, at: '/chats' });
  // The comma ends the name, so `fan_1` doesn't also match `fan_10` or `fan_100`.
  const row = (name: string) => page.getByRole('button', { name: new RegExp(`^@${name},`) });
  await row('fan_1').waitFor();
  await page.getByRole('checkbox', { name: 'Unread' }).click();
  // This conversation has 204 newer ones before it. The filter has to find it there and also drop
  // the newest one, which is read.
  await row('fan_205').waitFor();
  await row('fan_1').waitFor({ state: 'detached' });
  // The filter is switched off again because the conversation searched for next is already read.
  await page.getByRole('checkbox', { name: 'Unread' }).click();
  await page.getByRole('searchbox').fill('@FAN_208');
  await row('fan_208').waitFor();

  await page.getByRole('tab', { name: /^Pings/ }).click();
  // Without `exact`, this would also match "Today 10" and "Today 100".
  await page.getByText('Today 1', { exact: true }).waitFor();
  await page.getByRole('tab', { name: 'This Week' }).click();
  await page.getByText('Three days ago').waitFor();
});

test('keeps notifications unread until they are seen, despite a lost connection', async () => {
  const [palesa, sizwe] = await Promise.all(['palesa', 'sizwe'].map((name) => app.backend.person(name)));
  // The cast makes the count an integer. Postgres counts in bigint, which a driver may return as a
  // string, and that would fail the comparison with a number.
  const unread = async () =>
    (
      await app.backend.sql('select count(*)::int from notifications where recipient_id = $1 and not read', [
        palesa.id,
      ])
    )[0].count;
  await sizwe.client.rpc('send_notification', { p_type: 'profile_view', p_subject_id: palesa.id });
  const page = await app.open({ as: palesa });
  await page.getByRole('tab', { name: 'Pings, 1 unread notification' }).waitFor();
  // Nothing should happen here, so there is no change to wait for. The pause gives the app time to
  // mark the notification as read by mistake while another tab is open.
  await page.waitForTimeout(3000);
  expect(await unread()).toBe(1);
  await page.getByRole('tab', { name: /^Pings/ }).click();
  const notice = page.getByRole('button', { name: /^sizwe viewed your profile/ });
  await notice.waitFor();
  await waitUntil(unread, (count) => count === 0);
  await page.getByRole('tab', { name: 'Pings', exact: true }).waitFor();

  // Only requests for notifications fail from here on. The conversations still load, which the
  // empty list below confirms before the user returns.
  await page.route('**/rest/v1/notifications*', (route) => route.abort());
  await page.getByRole('tab', { name: 'Rezuva Vo' }).click();
  await page.getByText('No conversations yet').waitFor();
  await page.getByRole('tab', { name: /^Pings/ }).click();
  await page.getByText('Could not check for new Pings').waitFor();
  // The notification loaded earlier has to remain usable below the error message, and still lead
  // to the sender's profile.
  await notice.click();
  await page.getByRole('dialog').getByText('@sizwe').first().waitFor();
});

test("shows last night's notifications while new ones arrive", async () => {
  const nia = await app.backend.person('nia');
  const notify = (title: string, ago: string) =>
    app.backend.sql(
      `insert into notifications (recipient_id, type, title, created_at) values ($1, 'level_up', $2, now() - $3::interval)`,
      [nia.id, title, ago],
    );
  await notify('Late last night', '1 day');
  const page = await app.open({ as: nia });
  await page.getByRole('tab', { name: 'Pings, 1 unread notification' }).click();
  await page.getByText('Late last night').waitFor();
  // The badge has to be cleared first. Otherwise the count of 1 awaited below could still belong
  // to the old notification.
  await page.getByRole('tab', { name: 'Pings', exact: true }).waitFor();
  await notify('Good morning', '0');
  await page.getByRole('tab', { name: 'Pings, 1 unread notification' }).waitFor();
  // Gives the page time to replace its list after the new notification. The one being read must
  // still be there afterwards.
  await page.waitForTimeout(1000);
  await page.getByText('Late last night').waitFor();
  await page.getByRole('tab', { name: 'Explore' }).click();
  await page.getByRole('tab', { name: /^Pings/ }).click();
  await page.getByText('Good morning').first().waitFor();
});

test('keeps notifications from before midnight unread while newer ones are seen', async () => {
  const owl = await app.backend.person('owl');
  // Both are stored before the page opens, so the badge starts at 2 and each visit has to lower it
  // by what was really shown.
  for (const [title, ago] of [
    ['Before midnight', '1 day'],
    ['After midnight', '0'],
  ])
    await app.backend.sql(
      `insert into notifications (recipient_id, type, title, created_at) values ($1, 'level_up', $2, now() - $3::interval)`,
      [owl.id, title, ago],
    );
  const page = await app.open({ as: owl });
  await page.getByRole('tab', { name: 'Pings, 2 unread notifications' }).click();
  await page.getByText('After midnight').waitFor();
  await page.getByRole('tab', { name: 'Pings, 1 unread notification' }).waitFor();
  // The older notification isn't on the page yet, which is why one has to stay unread.
  expect(await page.getByText('Before midnight').count()).toBe(0);
  await page.getByRole('tab', { name: 'Explore' }).click();
  await page.getByRole('tab', { name: /^Pings/ }).click();
  // The second visit shows the older notification, and only then may the badge disappear.
  await page.getByText('Before midnight').waitFor();
  await page.getByRole('tab', { name: 'Pings', exact: true }).waitFor();
});
