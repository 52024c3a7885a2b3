import { journey, pressEach } from './journey';

const app = journey();

test('a member presses everything on their own profile and on another, and what it promises is stored', async () => {
  const [host, lebo] = await Promise.all(['host', 'lebo'].map((name) => app.backend.person(name)));
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: new Date(Date.now() + 2 * 86_400_000).toISOString().slice(0, 10),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: lebo.id, status: 'going' });
  const stored = async () => {
    const [row] = await app.backend.sql(
      `select identity_mode as mode, is_beacon_active as beacon,
        (select count(*)::int from follows where follower_id = $1) as follows
       from profiles where id = $1`,
      [lebo.id],
    );
    return row;
  };
  const page = await app.open({ at: '/profile/host', as: lebo });
  await pressEach(page.getByRole('dialog'), stored, [
    ['Follow', { follows: 1 }],
    ['Following', { follows: 0 }],
    ['Close', {}],
  ]);
  await pressEach(page.locator('body'), stored, [[/^Settings/, {}]]);
  await pressEach(page.getByRole('dialog'), stored, [
    ['Ghost', { mode: 'ghost' }],
    ['Incognito', { mode: 'celebrity' }],
    ['Drop a Beacon', { beacon: true }, 'Others see you now'],
    ['Drop a Beacon', { beacon: false }, 'Nobody sees you now'],
    ['Public', { mode: 'public' }],
    ['Back', {}],
  ]);
  await pressEach(page.locator('body'), stored, [
    ['My Tickets', {}, 'Confirmed'],
    ['Share Ticket', {}, /^Copied/],
    ['Back', {}],
    ['Sign out', {}, 'Sign out?'],
    ['Cancel', {}],
    ['Sign out', {}, 'Sign out?'],
  ]);
  await pressEach(page.getByRole('dialog'), stored, [['Sign out', {}]]);
  await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor();
});
