/*
 * Works through the buttons of one event's card in a browser page, then reads the database to see
 * what the taps have stored. Each test starts with openCard, which inserts the host and the event
 * by SQL before it opens the page, so the event is there when the feed loads. The hook after each
 * test empties the events table, so the buttons found by name belong to the event of the current
 * test.
 */
import { journey } from './journey';

const app = journey();

/**
 * Leaving out `as` opens the page for a guest. The hook below removes events but not people, so
 * each call adds a random suffix of up to six characters to the host's name.
 */
async function openCard(as?: { id: string; token: string }) {
  const host = await app.backend.person(`host${Math.random().toString(36).slice(2, 8)}`);
  // The database works out the date, so the event is one day after its own today, whatever the
  // clock of the test process says.
  const [{ id }] = await app.backend.sql(
    `insert into events (title, author_id, event_date, event_time, media)
     values ('Deep End', $1, app.today() + 1, '19:00', $2) returning id`,
    [host.id, JSON.stringify([{ url: app.picture, type: 'image' }])],
  );
  const page = await app.open({ as });
  const press = (name: string | RegExp) => page.getByRole('button', { name }).first().click();
  return { id, page, press };
}

afterEach(() => app.backend.sql('delete from events'));

test('stores a like, a reaction and one report of a member', async () => {
  const fan = await app.backend.person('fan1');
  const { id, page, press } = await openCard(fan);

  await press('Like this image');
  await page.getByRole('button', { name: 'Unlike this image' }).waitFor();
  const react = page.getByRole('button', { name: 'React to this event' });
  // Puts the button at the bottom edge, so the reactions have to open outside the visible area.
  await react.evaluate((button) => button.scrollIntoView({ block: 'end' }));
  // A tap on a list that is still scrolling only stops it.
  await page.waitForTimeout(200);
  await react.click();
  const fire = page.getByRole('button', { name: 'Fire' });
  await fire.waitFor();
  // The reactions open below the visible area and scroll into view.
  await page.waitForFunction(
    (button) => {
      // Looks up the element at the centre of the button, for example x 120 for a box at 100 that
      // is 40 wide. Outside the viewport or under something else the check is false and runs
      // again.
      const { x, y, width, height } = button!.getBoundingClientRect();
      return button!.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    },
    await fire.elementHandle(),
  );
  await press('Crown');
  await press('React to this event');
  await press(/^See who reacted/);
  const reactors = page.getByRole('dialog', { name: 'Reactions' });
  await reactors.getByText('@fan1').waitFor();
  await reactors.getByText('👑').waitFor();
  await reactors.getByRole('button', { name: 'Close' }).click();

  // The same event is reported twice, but one row is expected: it keeps the first reason, puts the
  // later one before the details and drops the outer spaces, which gives 'Other · No exits'.
  for (const [reason, details] of [
    ['Safety concern', '  No exits  '],
    ['Other', ''],
  ]) {
    await press('Report this event');
    const sheet = page.getByRole('dialog', { name: 'Report Event' });
    await sheet.getByRole('radio', { name: reason }).click();
    await sheet.getByRole('textbox').fill(details);
    await sheet.getByRole('button', { name: 'Submit Report' }).click();
    await sheet.getByText('Report Submitted').waitFor();
    await sheet.getByRole('button', { name: 'Done' }).click();
    await sheet.waitFor({ state: 'detached' });
  }

  // json_agg returns null when there are no rows and lists duplicates, so a missing like or a
  // second report would both show.
  const storedInteractions = await app.backend.sql(
    `select (select json_agg(media_url) from media_likes where user_id = $1 and event_id = $2) as likes,
      (select json_agg(reaction_key) from event_reactions where user_id = $1 and event_id = $2) as reactions,
      (select json_agg(json_build_array(reason, details)) from reports where reporter_id = $1 and target_id = $2) as reports`,
    [fan.id, id],
  );
  expect(storedInteractions).toEqual([
    { likes: [app.picture], reactions: ['crown'], reports: [['Safety concern', 'Other · No exits']] },
  ]);

  const elsewhere = await app.open({ as: fan });
  await elsewhere.getByRole('button', { name: 'Unlike this image' }).click();
  // Names match as case-insensitive substrings by default, so without `exact` this would also find
  // 'Unlike this image'.
  await elsewhere.getByRole('button', { name: 'Like this image', exact: true }).waitFor();
});

test('opens the sign-in sheet when a guest likes or reports', async () => {
  const { page, press } = await openCard();
  for (const name of ['Like this image', 'Report this event']) {
    await press(name);
    const sheet = page.getByRole('dialog');
    await sheet.getByLabel('Email', { exact: true }).waitFor();
    await sheet.getByRole('button', { name: 'Close' }).click();
    await sheet.waitFor({ state: 'detached' });
  }
});
