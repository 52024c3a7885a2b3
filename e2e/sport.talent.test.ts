import { DESKTOP, daysAhead, journey } from './journey';

const app = journey();

test('lets a tagged comedian claim a talent card and get ranked, despite lost responses', async () => {
  const { backend } = app;
  const [host, tumi, fan] = await Promise.all(['host', 'tumi', 'fan'].map((name) => backend.person(name)));
  const event = await backend.insert('events', {
    author_id: host.id,
    title: 'The Late Jokes',
    category: 'art',
    categories: ['comedy'],
    event_date: daysAhead(0),
    event_time: '00:00',
  });
  const readCounts = () =>
    backend.sql(
      `select (select count(*)::int from players) as cards, (select count(*)::int from event_guests) as guests`,
    );

  // The first response is lost; the second tap must not store anything twice.
  const stage = await app.open({ as: host, at: `/event/${event}` });
  const manage = stage.getByRole('button', { name: 'Manage, Guests & Lineup' });
  while (!(await manage.isVisible())) {
    await stage.mouse.wheel(0, 500);
    await stage.waitForTimeout(100);
  }
  await manage.click();
  await stage.getByRole('searchbox').fill('Tumi M');
  const create = stage.getByRole('button', { name: /^Create “Tumi M”/ });
  await create.waitFor();
  await stage.route('**/rpc/tag_guest', async (route) => {
    await route.fetch();
    await route.abort();
  });
  await create.click();
  await stage.getByText('Could not add guest').waitFor();
  await stage.unroute('**/rpc/tag_guest');
  await create.click();
  await stage.getByRole('button', { name: 'Score Tumi M' }).waitFor();
  expect(await readCounts()).toEqual([{ cards: 1, guests: 1 }]);

  const theirs = await app.open({ as: tumi, at: `/event/${event}`, device: DESKTOP });
  const chip = theirs.getByRole('button', { name: 'Tumi M, Performer', exact: true });
  while (!(await chip.isVisible())) {
    await theirs.mouse.move(900, 500);
    await theirs.mouse.wheel(0, 500);
    await theirs.waitForTimeout(100);
  }
  await chip.click();
  await theirs.getByRole('button', { name: 'This is me' }).click();
  await theirs.getByRole('button', { name: 'Claim this card' }).click();
  await theirs.getByRole('button', { name: 'Edit', exact: true }).waitFor();

  const board = await app.open({ as: fan, at: '/explore' });
  await board.getByRole('button', { name: 'Open Talent Rovor leaderboard' }).click();
  await board.getByRole('radio', { name: 'Comedy' }).click();
  await board.getByRole('button', { name: /^#1, Tumi M/ }).click();
  await board.getByRole('button', { name: 'Rate' }).click();
  await board.getByLabel('Rating, 0 to 10').fill('9,5');
  await board.getByLabel('Note').fill('My whole row cried');
  await board.getByRole('button', { name: 'Submit rating' }).click();
  await board.getByText('@fan').waitFor();
  await board.getByRole('img', { name: /9\.5 RATING/ }).waitFor();
  // Rating again edits the existing rating and keeps its note.
  await board.getByRole('button', { name: 'Rate' }).click();
  expect(await board.getByLabel('Note').inputValue()).toBe('My whole row cried');
  // The performer's open card updates.
  await theirs.getByRole('img', { name: /9\.5 RATING/ }).waitFor({ timeout: 8000 });
});
