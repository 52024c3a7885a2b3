/*
 * Follows what happens to a profile when its owner or another user acts on it: following, changing
 * the visibility, signing out, blocking and unblocking. The tests press the real buttons and then
 * compare the page with the stored rows, since either could be wrong alone. Blocking gets the most
 * room, because it reaches many places at once: feed cards, event pages, open sheets and
 * conversations, follows and notifications. Most steps depend on the dialog that the previous step
 * left open, so their order matters.
 */
import { blockOpenProfile, daysAhead, JOIN_BUTTON_LABEL, journey, pressEach, visit } from './journey';

const app = journey();

test('stores every action on own and other profiles', async () => {
  const [host, lebo] = await Promise.all(['host', 'lebo'].map((name) => app.backend.person(name)));
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(2),
  });
  // This RSVP gives the user the ticket that is opened and shared further down.
  await app.backend.insert('event_rsvps', { event_id, user_id: lebo.id, status: 'going' });
  // Reads everything that the buttons can change in one row, with short names that match the
  // expected values below. PostgreSQL counts in bigint, which drivers often return as text, so the
  // cast makes the count comparable with 1 and 0.
  const readStored = async () => {
    const [row] = await app.backend.sql(
      `select identity_mode as mode, is_beacon_active as beacon,
        (select count(*)::int from follows where follower_id = $1) as follows
       from profiles where id = $1`,
      [lebo.id],
    );
    return row;
  };
  const page = await app.open({ at: '/profile/host', as: lebo });
  // Each step names a button, the stored values expected after it and, in some steps, a text to
  // appear. The order is fixed: "Following" exists only after "Follow" was pressed.
  await pressEach(page.getByRole('dialog'), readStored, [
    ['Follow', { follows: 1 }],
    ['Following', { follows: 0 }],
    ['Close', {}],
  ]);
  await pressEach(page.locator('body'), readStored, [[/^Settings/, {}]]);
  // The label and the stored value can differ: "Incognito" is stored as `celebrity`. The beacon
  // button keeps its name, so its two presses are told apart by the stored value and the message.
  await pressEach(page.getByRole('dialog'), readStored, [
    ['Ghost', { mode: 'ghost' }],
    ['Incognito', { mode: 'celebrity' }],
    ['Drop a Beacon', { beacon: true }, 'Others see you now'],
    ['Drop a Beacon', { beacon: false }, 'Nobody sees you now'],
    ['Public', { mode: 'public' }],
    ['Back', {}],
  ]);
  // Signing out is cancelled once and then started again, so the dialog is open when this list
  // ends.
  await pressEach(page.locator('body'), readStored, [
    [/^My Tickets/, {}, 'Confirmed'],
    ['Share Ticket', {}, /^Copied/],
    ['Back', {}],
    [/^Settings/, {}],
    ['Sign out', {}, 'Sign out?'],
    ['Cancel', {}],
    ['Sign out', {}, 'Sign out?'],
  ]);
  // The button behind the dialog has the same name, so the search is limited to the dialog.
  await pressEach(page.getByRole('dialog', { name: 'Sign out?' }), readStored, [['Sign out', {}]]);
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).waitFor();
});

test("follows a host from the feed, and removes a blocked host's card", async () => {
  const { backend } = app;
  const [host, me] = await Promise.all(['kopano', 'neo'].map((name) => backend.person(name)));
  // The event is 24 hours ahead, so it is still to come when the feed loads.
  await backend.insert('events', {
    author_id: host.id,
    title: 'Roof',
    event_date: new Date(Date.now() + 86_400_000),
  });
  const page = await app.open({ as: me });
  // A locator is looked up again at each use, so `card` can be used both for the updated card and
  // for its disappearance.
  const card = page.getByRole('article').filter({ hasText: 'Roof' });
  await card.getByRole('button', { name: 'Follow kopano', exact: true }).waitFor();
  await card.getByRole('button', { name: 'Open profile of kopano' }).click();
  const sheet = page.getByRole('dialog', { name: '@kopano' });
  // Without `exact`, "Follow" would also match "Following" and "1 Followers".
  await sheet.getByRole('button', { name: 'Follow', exact: true }).click();
  await sheet.getByRole('button', { name: '1 Followers' }).click();
  await page.getByRole('dialog', { name: 'Followers' }).getByRole('button', { name: /neo/ }).waitFor();
  await page.getByRole('dialog', { name: 'Followers' }).getByRole('button', { name: 'Close' }).click();
  await sheet.getByRole('button', { name: 'Close' }).click();
  // The card behind the sheet must take over the follow without a reload.
  await card.getByRole('button', { name: 'Following kopano', exact: true }).waitFor();

  await card.getByRole('button', { name: 'Open profile of kopano' }).click();
  await blockOpenProfile(page, sheet);
  await card.waitFor({ state: 'detached' });

  // A blocked stranger isn't notified of the profile view.
  const pest = await backend.person('pest_seen');
  await visit(page, '/profile/pest_seen');
  await blockOpenProfile(page, page.getByRole('dialog', { name: '@pest_seen' }));
  await page.getByText('@pest_seen blocked').waitFor();
  // Includes dismissed notifications, so that one which was already put away still counts. `union
  // all` keeps duplicates: the host's profile was opened twice, and a second notification would
  // show up here.
  const readViewNotifications = ({ id }: { id: string }) =>
    backend.sql(
      `select title from notifications where recipient_id = $1 and type = 'profile_view'
       union all select title from app.dismissed_notifications where recipient_id = $1`,
      [id],
    );
  // The host's row proves that views do cause notifications, which gives the empty list for the
  // blocked person its meaning.
  expect([await readViewNotifications(host), await readViewNotifications(pest)]).toEqual([
    [{ title: 'neo viewed your profile' }],
    [],
  ]);
});

test('hides the event of a blocked host, and the host from the blocked user', async () => {
  const { backend } = app;
  const [me, pest] = await Promise.all(['lindi', 'kobus'].map((name) => backend.person(name)));
  await backend.insert('user_blocks', { blocker_id: me.id, blocked_id: pest.id });
  // The same block is seen from both sides. The one who blocked is told the reason, while the
  // blocked person sees only an unknown organizer.
  for (const [as, host, expectedText] of [
    [me, pest, 'Somebody you blocked'],
    [pest, me, 'Unknown Organizer'],
  ] as const) {
    const event = await backend.insert('events', { author_id: host.id, title: 'Braai' });
    const page = await app.open({ at: `/event/${event}`, as });
    await page.getByText(expectedText).waitFor();
  }
});

test('unblocks a person who was blocked by mistake', async () => {
  const { backend } = app;
  const [me, friend] = await Promise.all(['zola', 'amahle'].map((name) => backend.person(name)));
  // The follow is there to be lost: at the end the sheet must offer "Follow" again, so blocking
  // has removed it and unblocking doesn't bring it back.
  await backend.insert('follows', { follower_id: me.id, following_id: friend.id });
  const page = await app.open({ at: '/profile/amahle', as: me });
  const sheet = page.getByRole('dialog', { name: '@amahle' });
  await sheet.getByRole('button', { name: 'Message' }).click();
  await page.getByRole('button', { name: /^@amahle, / }).click();
  // Two sheets for the same person are open now, one below the conversation and one above it. The
  // handle holds on to the upper element, whereas `sheet.last()` would find the lower one as soon
  // as the upper is gone.
  const second = await sheet.last().elementHandle();
  await blockOpenProfile(page, sheet.last());
  await page.getByText('@amahle blocked').waitFor();
  // The conversation closes as well, and the profile sheet offers "Unblock".
  await second!.waitForElementState('hidden');
  await page.getByRole('button', { name: /^@amahle, / }).waitFor({ state: 'detached' });
  await sheet.getByRole('button', { name: 'Unblock @amahle' }).waitFor();
  await sheet.getByRole('button', { name: 'Close' }).click();

  await page
    .getByRole('button', { name: /^Settings/ })
    .first()
    .click();
  await page.getByRole('button', { name: 'Blocked people' }).click();
  const list = page.getByRole('dialog', { name: 'Blocked people' });
  await list.getByRole('button', { name: /^amahle/ }).click();
  await sheet.getByRole('button', { name: 'Unblock @amahle' }).click();
  // The sheet's own button also contains "Unblock", so the confirmation is looked up by its
  // dialog.
  await page
    .getByRole('dialog', { name: 'Unblock @amahle?' })
    .getByRole('button', { name: 'Unblock' })
    .click();
  await sheet.getByRole('button', { name: 'Follow', exact: true }).waitFor();
  await sheet.getByRole('button', { name: 'Close' }).click();
  // The list was open all the time and must empty itself without being opened again.
  await list.getByText('Nobody is blocked').waitFor();
  // A `select` without columns still returns one empty object per row, so an empty array means
  // that no block is left.
  expect(await backend.sql('select from user_blocks where blocker_id = $1', [me.id])).toEqual([]);
});

test("blocks a hidden friend from the user's own following list", async () => {
  const { backend } = app;
  const [me, ex] = await Promise.all(['open_book', 'unseen_ex'].map((name) => backend.person(name)));
  // They follow each other, so that the last check can show that a block removes both directions.
  for (const [follower, following] of [
    [me, ex],
    [ex, me],
  ])
    await backend.insert('follows', { follower_id: follower.id, following_id: following.id });
  await ex.client.from('profiles').update({ identity_mode: 'celebrity' }).eq('id', ex.id);
  const page = await app.open({ at: '/profile', as: me });
  await page.getByRole('button', { name: 'See following list, 1' }).click();
  await page.getByRole('dialog', { name: 'Following' }).getByText('@unseen_ex').click();
  await blockOpenProfile(page, page.getByRole('dialog', { name: 'Profile' }));
  await page.getByText('@user blocked').waitFor();
  // Reads as the blocked friend, whose view must contain neither of the two follows.
  expect((await ex.client.from('follows').select('id')).data).toEqual([]);
});
