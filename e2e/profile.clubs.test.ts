/*
 * Covers two features in which several sessions act on the same data: clubs with invitations, and
 * votes in the council. In the first test, two people have their pages open at once, and an action
 * of one must reach the other without a reload. In the second, one person has two pages open, and
 * the outdated one must not be able to add a vote. The stored rows decide in the end, because a
 * page could show a result that was never saved.
 */
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, journey } from './journey';

const app = journey();

test('creates a club and invites a member, who decides', async () => {
  const { backend } = app;
  const [zanele, bongani] = await Promise.all(['zanele', 'bongani'].map((name) => backend.person(name)));
  // Both pages are open before the club exists, so the invitation has to arrive while the second
  // page is in use.
  const [zanelePage, bonganiPage] = await Promise.all([
    app.open({ as: zanele, at: '/profile' }),
    app.open({ as: bongani, at: '/profile', device: DESKTOP }),
  ]);

  await zanelePage.getByRole('button', { name: 'Clubs', exact: true }).click();
  const clubs = zanelePage.getByRole('dialog', { name: 'My Clubs' });
  await clubs.getByText('No clubs yet').waitFor();
  await clubs.getByRole('tab', { name: '+ Create' }).click();
  const create = clubs.getByRole('button', { name: 'Create Club' });
  const name = clubs.getByLabel('Club name *');
  // A name made only of spaces counts as empty, so the button stays disabled.
  await name.fill('   ');
  expect(await create.isDisabled()).toBe(true);
  // The spaces around the name must be gone in the stored row.
  await name.fill(' Kasi Striders ');
  // Types key by key, as a user would, so that the limit of the field applies: the eight letters
  // of STRIDERS end as the six of STRIDE.
  await clubs.getByLabel('Abbreviation').pressSequentially('STRIDERS');
  await clubs.getByRole('button', { name: 'rugby' }).click();
  // The second press takes the choice back, which is why `sport_type` is null below.
  await clubs.getByRole('button', { name: 'rugby' }).click();
  await create.click();
  await clubs.getByRole('tab', { name: 'My Clubs (1)' }).waitFor();
  expect(await backend.sql('select owner_id, name, short_name, sport_type, city, bio from clubs')).toEqual([
    {
      owner_id: zanele.id,
      name: 'Kasi Striders',
      short_name: 'STRIDE',
      sport_type: null,
      city: null,
      bio: null,
    },
  ]);

  // Waits until the sheet is gone, so that the function can be called a second time from the same
  // state.
  const invite = async () => {
    await clubs.getByRole('button', { name: 'Invite to Kasi Striders' }).click();
    const sheet = zanelePage.getByRole('dialog', { name: 'Invite a Player' });
    await sheet.getByRole('searchbox').fill('bong');
    await sheet.getByRole('button', { name: 'Invite @bongani' }).click();
    await sheet.waitFor({ state: 'detached' });
  };
  // Contains only active memberships. An open invitation isn't one, so the owner stays alone until
  // the other person accepts.
  const roster = () =>
    backend.sql('select user_id, role from club_memberships where is_active order by joined_at');
  await invite();

  // Bongani gets the invitation live, declines, and is invited again.
  await bonganiPage.getByRole('button', { name: 'Clubs, 1 waiting for an answer' }).click();
  const ownClubs = bonganiPage.getByRole('dialog', { name: 'My Clubs' });
  await ownClubs.getByRole('tab', { name: 'Invites (1)' }).click();
  await ownClubs.getByText('from @zanele').waitFor();
  expect(await roster()).toEqual([{ user_id: zanele.id, role: 'owner' }]);
  await ownClubs.getByRole('button', { name: 'Decline Kasi Striders' }).click();
  await ownClubs.getByText('No pending invitations').waitFor();
  await ownClubs.getByRole('button', { name: 'Close' }).click();
  expect(await roster()).toHaveLength(1);

  // Declining doesn't rule out a new invitation. This one is answered by way of its notification
  // instead of the Clubs button.
  await invite();
  await bonganiPage.getByRole('tab', { name: /^Pings/ }).click();
  await bonganiPage
    .getByRole('button', { name: /Kasi Striders invited you to join/ })
    .first()
    .click();
  await ownClubs.getByRole('button', { name: 'Accept Kasi Striders' }).click();
  await ownClubs.getByRole('tab', { name: 'My Clubs (1)' }).click();
  await ownClubs.getByText('player').waitFor();
  // The page may show the membership before the query sees it, so the roster is read until it has
  // two rows.
  expect(await waitUntil(roster, (rows) => rows.length === 2)).toContainEqual({
    user_id: bongani.id,
    role: 'player',
  });
});

test('accepts one vote per council member', async () => {
  const { backend } = app;
  const nomsa = await backend.person('nomsa');
  // The score becomes the weight of the vote, as the last check shows.
  await backend.sql('update profiles set vibe_score = 500 where id = $1', [nomsa.id]);
  await backend.insert('governance_proposals', { title: 'Safe ride fund' });
  await backend.insert('governance_proposals', { title: 'Old matter', status: 'closed' });
  // The same person opens two pages before voting, so the second one still offers both answers
  // later.
  const [first, second] = await Promise.all([1, 2].map(() => app.open({ as: nomsa, at: '/profile' })));
  const council = async (page: typeof first) => {
    await page.getByRole('button', { name: 'Council', exact: true }).click();
    const decree = page.getByRole('group', { name: 'Safe ride fund' });
    await decree.waitFor();
    return decree;
  };
  // Both pages must show the open decree before the first vote. Loaded later, the second page
  // would already know the answer.
  const [here, there] = [await council(first), await council(second)];
  await first.getByText('at 2,100,000').waitFor();
  // The closed proposal is looked for only after the open one has appeared, because `count`
  // doesn't wait.
  expect(await first.getByText('Old matter').count()).toBe(0);
  await here.getByRole('button', { name: 'DECREE YES' }).click();
  await first.getByText('Your decree has been recorded, Royal Raroz.').waitFor();
  await here.getByText('You voted yes').waitFor();

  // The second page still offers a vote, so the refusal can come only on pressing. The page then
  // corrects itself to the earlier "yes" and not to the answer just pressed.
  await there.getByRole('button', { name: 'DECREE NO' }).click();
  await second.getByText('You have already voted on this decree.').waitFor();
  await there.getByText('You voted yes').waitFor();
  expect(await backend.sql('select vote, weight::integer from governance_votes')).toEqual([
    { vote: 'yes', weight: 500 },
  ]);
});
