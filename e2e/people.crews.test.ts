/*
 * Plays one long story between two users on two devices: a crew is created, joined, left and
 * deleted, followed by check-ins and a block. The steps build on each other, because the same two
 * pages stay open from start to end and each part relies on the state the previous one left. An
 * action on one page is mostly checked on the other, which has to change without a reload.
 * Identity modes are switched directly through the second user's client and set back to public
 * before the story goes on.
 */
import { waitUntil } from '../src/core/backend/testing';
import { blockOpenProfile, DESKTOP, journey } from './journey';

const app = journey();

test('creates a crew across two devices and shows when a member is out', async () => {
  const { backend } = app;
  const [thandi, sipho] = await Promise.all(['thandi', 'sipho'].map((name) => backend.person(name)));
  await backend.insert('follows', { follower_id: thandi.id, following_id: sipho.id });
  await backend.insert('follows', { follower_id: sipho.id, following_id: thandi.id });
  const [thandiPage, siphoPage] = await Promise.all([
    app.open({ as: thandi, at: '/chats' }),
    app.open({ as: sipho, at: '/chats', device: DESKTOP }),
  ]);
  for (const page of [thandiPage, siphoPage]) {
    // Uses only the keyboard: the arrow key goes from "Chats" to the next tab and Enter opens it.
    // The "New Crew" button shows that the switch worked on both devices.
    await page.getByRole('tab', { name: 'Chats', exact: true }).focus();
    await page.keyboard.press('ArrowRight');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'New Crew', exact: true }).waitFor();
  }

  await thandiPage.getByRole('button', { name: 'New Crew', exact: true }).click();
  const form = thandiPage.getByRole('dialog', { name: 'New Crew' });
  // A name made only of spaces must count as empty. The description is filled in as well, to show
  // that a refused form keeps its other input.
  await form.getByLabel('Crew name').fill('   ');
  await form.getByLabel('What it is about').fill('Whoever is awake');
  await form.getByRole('button', { name: 'Create Crew' }).click();
  await thandiPage.getByText('Give your crew a name.').waitFor();
  expect(await form.getByLabel('What it is about').inputValue()).toBe('Whoever is awake');
  // The spaces around the name are deliberate. All later steps look for "Night Shift" without
  // them.
  await form.getByLabel('Crew name').fill(' Night Shift ');
  await form.getByRole('radio', { name: 'fire' }).click();
  await form.getByRole('radio', { name: 'Pink' }).click();
  await form.getByRole('button', { name: 'Create Crew' }).click();
  // This dialog stays open on the first page until the crew is deleted, so the member counts below
  // must change in place.
  const crew = thandiPage.getByRole('dialog', { name: 'Night Shift' });
  await crew.getByText('1 member', { exact: true }).waitFor();
  await crew.getByRole('button', { name: 'Invite @sipho' }).click();
  await crew.getByRole('button', { name: 'Invited @sipho' }).waitFor();

  await siphoPage.getByText('@thandi invited you').waitFor();
  await siphoPage.getByRole('tab', { name: /^Pings/ }).click();
  await siphoPage.getByRole('button', { name: /^Crew invite/ }).click();
  await siphoPage.getByRole('button', { name: 'Join Night Shift' }).click();
  // Finds the crew's tile on either page. It is used both to wait for the tile and to prove that
  // it is gone.
  const tile = (page: typeof thandiPage) =>
    page.getByRole('button', { name: 'Crew Night Shift', exact: true });
  await tile(siphoPage).click();
  await siphoPage.getByRole('dialog', { name: 'Night Shift' }).getByText('2 members').waitFor();
  await crew.getByText('2 members').waitFor();
  await siphoPage.getByRole('button', { name: 'Leave crew' }).click();
  // The crew and the confirmation both have a "Leave crew" button, so the second click is limited
  // to the dialog that asks.
  await siphoPage
    .getByRole('dialog', { name: 'Leave Night Shift?' })
    .getByRole('button', { name: 'Leave crew' })
    .click();
  await tile(siphoPage).waitFor({ state: 'detached' });
  // A second invitation on the same day sends no notification, but is still stored.
  await crew.getByRole('button', { name: 'Invite @sipho' }).click();
  await siphoPage.getByRole('button', { name: 'Join Night Shift' }).click();
  await tile(siphoPage).waitFor();

  // Leaving was the member's choice, whereas this time the owner removes them. In both cases a new
  // invitation must let them join again.
  await crew.getByRole('button', { name: 'Remove @sipho' }).click();
  await thandiPage
    .getByRole('dialog', { name: 'Remove member' })
    .getByRole('button', { name: 'Remove', exact: true })
    .click();
  await tile(siphoPage).waitFor({ state: 'detached' });
  await crew.getByRole('button', { name: 'Invite @sipho' }).click();
  await siphoPage.getByRole('button', { name: 'Join Night Shift' }).click();
  await tile(siphoPage).waitFor();

  // A member who enters ghost mode disappears from an open list of members.
  await crew.getByText('2 members').waitFor();
  // Runs as the user themselves. The filter on the id limits the update to their own profile, and
  // throwOnError stops the test if the change is refused.
  const setIdentityMode = (identity_mode: string) =>
    sipho.client.from('profiles').update({ identity_mode }).eq('id', sipho.id).throwOnError();
  await setIdentityMode('ghost');
  // The membership itself is untouched: the count falls from 2 to 1 only because the hidden member
  // is no longer shown.
  await crew.getByText('1 member', { exact: true }).waitFor();
  await setIdentityMode('public');

  await crew.getByRole('button', { name: 'Delete crew' }).click();
  await thandiPage
    .getByRole('dialog', { name: 'Delete Night Shift?' })
    .getByRole('button', { name: 'Delete crew' })
    .click();
  await tile(thandiPage).waitFor({ state: 'detached' });
  await tile(siphoPage).waitFor({ state: 'detached' });
  // Missing tiles only tell what the pages show, so the table is checked too. It can be expected
  // to become empty because this test creates the only crew.
  await waitUntil(
    () => backend.sql('select id from crews'),
    (rows) => rows.length === 0,
  );

  const event = await backend.insert('events', {
    author_id: sipho.id,
    title: 'Rooftop Piano',
    event_date: new Date(),
    venue_name: 'Sky Deck',
  });
  // The check-in is written by the second user, and the first user's page must then show it in two
  // places: the live list and an announcement that leads to the event.
  await sipho.client.from('live_checkins').insert({ event_id: event, user_id: sipho.id });
  await thandiPage.getByRole('button', { name: 'sipho is live at Rooftop Piano' }).waitFor();
  await thandiPage
    .getByRole('button', { name: '@sipho just touched down at Rooftop Piano, just now' })
    .click();
  await thandiPage.getByRole('heading', { name: 'Rooftop Piano', level: 1 }).waitFor();
  await thandiPage.getByRole('button', { name: 'Close event details' }).click();

  // Celebrity mode also hides the user's check-in, even on a friend's open page.
  const live = thandiPage.getByRole('button', { name: /^sipho is live/ });
  await setIdentityMode('celebrity');
  await live.waitFor({ state: 'detached' });
  await setIdentityMode('public');
  // Leaves the list and comes back to it after the user has become public again.
  await thandiPage.getByRole('tab', { name: /^Pings/ }).click();
  await thandiPage.getByRole('tab', { name: /^Rezuva Vo/ }).click();

  // Blocking from the live list removes both users from each other's list.
  const thandiLiveButton = siphoPage.getByRole('button', { name: /^thandi is live/ });
  // The first user checks in at the same event, so that both pages have an entry to lose when the
  // block happens.
  await thandi.client.from('live_checkins').insert({ event_id: event, user_id: thandi.id });
  // The entry has to appear before the block. Otherwise the final wait for its removal would
  // succeed at once and prove nothing.
  await thandiLiveButton.waitFor();
  await thandiPage.getByRole('button', { name: 'Open profile of sipho' }).click();
  await blockOpenProfile(thandiPage, thandiPage.getByRole('dialog', { name: '@sipho' }));
  await live.waitFor({ state: 'detached' });
  await thandiLiveButton.waitFor({ state: 'detached' });
});
