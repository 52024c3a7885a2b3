/*
 * Drives a browser through the ways of finding other people: a search by past event, a directory
 * by name, and lists that load in parts. Each test first creates its people and writes events and
 * check-ins through `app.backend`, then opens the page as one of them. The expected texts contain
 * counts, so they hold only for exactly the rows that the test inserted. Where the page can show a
 * change before it is stored, the test also polls the database.
 */
import { waitUntil } from '../src/core/backend/testing';
import { MONTHS } from '../src/core/time/dates';
import { addDays, HOUR_MS, localDay } from '../src/core/time/time';
import { journey } from './journey';

const app = journey();

/**
 * Counts backwards from now, so a larger number is an earlier moment: 29 hours ago lies before 25
 * hours ago.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS);

test("finds last night's stranger by place, time and appearance, but no hidden users", async () => {
  const { backend } = app;
  // The order of the names decides who is who, because the result is taken apart by position. The
  // last four people are decoys, and each should be left out of the results for a different
  // reason.
  const [me, host, stranger, ...otherPeople] = await Promise.all(
    ['me_again', 'host', 'the_one', 'too_early', 'elsewhere', 'shaved', 'unseen'].map((name) =>
      backend.person(name),
    ),
  );
  const [early, elsewhere, shaved, unseen] = otherPeople;
  // The decoys in this list look just like the stranger, so only the time, the venue or the hidden
  // profile can exclude them.
  await backend.sql(`update profiles set hair_style = 'Braids', gender = 'Woman' where id = any ($1)`, [
    [stranger, early, elsewhere, unseen].map(({ id }) => id),
  ]);
  await backend.sql(`update profiles set hair_style = 'Bald' where id = $1`, [shaved.id]);
  // Both events get the day of 30 hours ago, which is before the earliest check-in at 29 hours.
  const [foundry, roof] = await Promise.all(
    ['Old Foundry', 'Roof'].map((venue_name) =>
      backend.insert('events', {
        author_id: host.id,
        title: 'Night',
        event_date: localDay(hoursAgo(30)),
        venue_name,
      }),
    ),
  );
  // The search below starts 26 hours ago. A check-in 25 hours ago is inside that range, and one 29
  // hours ago is too early. The user was at both venues, so the person at the Roof can be excluded
  // only by the venue field.
  for (const [{ id }, event_id, hours] of [
    [stranger, foundry, 25],
    [early, foundry, 29],
    [elsewhere, roof, 25],
    [shaved, foundry, 25],
    [unseen, foundry, 25],
    // The search finds only people at events that the user attended.
    [me, foundry, 28],
    [me, roof, 27],
  ] as const)
    await backend.insert('live_checkins', { event_id, user_id: id, checked_in_at: hoursAgo(hours) });
  // The person hides after checking in, so the check-in exists and the profile setting alone must
  // keep it out of the results.
  await unseen.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', unseen.id);

  const page = await app.open({ at: '/profile', as: me });
  await page.getByRole('button', { name: /^History/ }).click();
  const search = page.getByRole('dialog', { name: 'Who Was There?' });
  // A part of the name in lower case must be enough to match "Old Foundry".
  await search.getByRole('searchbox', { name: 'Venue' }).fill('old found');
  // Search from the same time on the previous day.
  await search.getByRole('button', { name: /^From: / }).click();
  const calendar = page.getByRole('dialog', { name: 'Pick a date' });
  // Turns a day such as 2031-03-09 into the numbers 3 and 9. `Number` drops the leading zeros,
  // which the calendar's labels don't have, and `MONTHS` counts from 0, so March is `MONTHS[2]`.
  const [month, day] = localDay(hoursAgo(26)).split('-').slice(1).map(Number);
  // The calendar opens at the month of the default start, about 2 hours ago. If that is the 1st of
  // a month, the day before is on the previous page of the calendar.
  if (localDay(hoursAgo(2)).slice(5, 7) !== localDay(hoursAgo(26)).slice(5, 7))
    await calendar.getByRole('button', { name: 'Previous month' }).click();
  // The anchor and the space after the number keep day 1 from matching 11 or 21.
  await calendar.getByRole('button', { name: new RegExp(`^${day} ${MONTHS[month - 1]}`) }).click();
  await calendar.getByRole('button').last().click();
  await page.getByRole('button', { name: 'Confirm Time' }).press('Enter');
  // The focus returns to the button that opened the calendar.
  await search.locator('[aria-label^="From: "]:focus').waitFor();
  await search.getByRole('button', { name: 'Filters' }).click();
  await search.getByRole('button', { name: 'Describe' }).click();
  await search.getByRole('button', { name: 'Braids', exact: true }).click();
  // The button counts the active filters, so this label also proves that hair is the only one set.
  await search.getByRole('button', { name: 'Search with 1 filter' }).click();
  await search.getByText('1 Raroz').waitFor();
  // Counts the rows as well, because the total above them could be right while the list shows
  // somebody else too.
  expect(await search.getByRole('button', { name: /^Message / }).allInnerTexts()).toHaveLength(1);

  await search.getByRole('button', { name: 'Message @the_one' }).click();
  const chat = page.getByRole('dialog', { name: /the_one/ });
  await chat.getByRole('textbox').fill('Was it you by the left speaker?');
  await chat.getByRole('button', { name: 'Send' }).click();
  await page.getByText('Was it you by the left speaker?').first().waitFor();
  // The chat can show the message before it is stored. Until then the query returns no row, hence
  // the `?.`.
  await waitUntil(
    () => backend.sql('select body from messages where recipient_id = $1', [stranger.id]),
    ([message]) => message?.body === 'Was it you by the left speaker?',
  );
});

test('finds and follows people by name, and drops users who hide', async () => {
  const { backend } = app;
  const [me, lindiwe, linda] = await Promise.all(
    ['seeks_all', 'lindiwe', 'linda'].map((name) => backend.person(name)),
  );
  // Without friends, the highest score is suggested first.
  await backend.sql('update profiles set vibe_score = 900 where id = $1', [lindiwe.id]);
  const page = await app.open({ at: '/profile', as: me });
  await page.getByRole('button', { name: 'Find Them' }).click();
  const directory = page.getByRole('dialog', { name: 'Find Ravazu' });
  await directory.getByText('Where are you?').waitFor();
  // The directory finds people by name without a location, too.
  const box = directory.getByRole('searchbox');
  // "linda" is no part of "lindiwe", so just one of the two similar names may match.
  await box.fill('linda');
  await directory.getByText('1 Raroz in the kingdom').waitFor();
  await box.fill('');

  // A second tap during the request must not undo the first one.
  await directory.getByRole('button', { name: 'Follow @lindiwe' }).dblclick();
  // The label shows only what the page believes, so the stored row is checked next. A second tap
  // that unfollowed would have removed it.
  await directory.getByRole('button', { name: 'Following @lindiwe' }).waitFor();
  await waitUntil(
    () => backend.sql('select following_id from follows where follower_id = $1', [me.id]),
    ([follow]) => follow?.following_id === lindiwe.id,
  );

  // Neither the @ nor the capitals may matter: both names start with "lind".
  await box.fill('@LIND');
  await directory.getByText('2 Rarozs in the kingdom').waitFor();
  // In an SQL pattern, an underscore stands for any one character, so "lind_" would find linda. No
  // match proves that it is searched for literally.
  await box.fill('lind_');
  await directory.getByText('No Ravazu matching "lind_"').waitFor();

  // With linda hidden, the prefix that found two people before must find only lindiwe.
  await linda.client.from('profiles').update({ identity_mode: 'ghost' }).eq('id', linda.id);
  await box.fill('lind');
  await directory.getByText('1 Raroz in the kingdom').waitFor();
  await directory.getByRole('button', { name: 'Message @lindiwe' }).waitFor();
});

test('counts a large crowd and loads it while scrolling', async () => {
  const { backend } = app;
  const me = await backend.person('in_the_crowd');
  const event_id = await backend.insert('events', {
    author_id: me.id,
    title: 'Night',
    event_date: localDay(),
  });
  await backend.insert('live_checkins', { event_id, user_id: me.id });
  // One statement creates all 130 users, which is much faster than a call for each.
  await backend.sql(
    `insert into auth.users (id, email, raw_user_meta_data)
     select gen_random_uuid(), 'crowd' || n || '@example.com', jsonb_build_object('username', 'crowd_' || n, 'birth_year', 1990)
     from generate_series(1, 130) n`,
  );
  // Exactly 70 of them check in, which is more than the 50 that the list counts at first. The
  // addresses sort as text, so these aren't simply numbers 1 to 70, but only the amount matters.
  await backend.sql(
    `insert into live_checkins (event_id, user_id) select $1, id from auth.users where email like 'crowd%'
     order by email limit 70`,
    [event_id],
  );
  const page = await app.open({ as: me, at: '/profile' });
  const scroll = (to: string) => page.getByRole('button', { name: to }).last().scrollIntoViewIfNeeded();
  await page.getByRole('button', { name: /^Crossed/ }).click();
  const crossed = page.getByRole('dialog', { name: 'Crossed Paths' });
  await crossed.getByText('50+ Ravazu cross your path').waitFor();
  // Bringing row 50 into view makes the list load the rest, and the count changes from "50+" to
  // the exact 70.
  await scroll('50. ');
  await crossed.getByText('70 Ravazu cross your path').waitFor();
  await crossed.getByRole('button', { name: 'Back' }).click();

  await page.getByRole('button', { name: 'Find Them' }).click();
  const directory = page.getByRole('dialog', { name: 'Find Ravazu' });
  await directory.getByRole('radio', { name: 'All Ravazu' }).click();
  await directory.getByText('100+ Rarozs in the kingdom').waitFor();
  // Matches totals from 130 to 199, but not the earlier "100+", whose second digit is 0.
  const totalCount = directory.getByText(/^1[3-9]\d Rarozs in the kingdom/);
  // Every attempt scrolls further, because the total is known only after the last part has loaded.
  await waitUntil(
    async () => {
      await page.mouse.wheel(0, 3000);
      return totalCount.count();
    },
    (count) => count > 0,
  );
  await directory.getByRole('button', { name: 'Back' }).click();

  await page.getByRole('button', { name: /^History/ }).click();
  const search = page.getByRole('dialog', { name: 'Who Was There?' });
  await search.getByText('within the last 30 days').waitFor();
  await search.getByRole('button', { name: /^From: / }).click();
  const calendar = page.getByRole('dialog', { name: 'Pick a date' });
  // One day more than the 30 days that the search allows.
  const [month, day] = addDays(localDay(), -31).split('-').slice(1).map(Number);
  const tooEarly = calendar.getByRole('button', { name: `${day} ${MONTHS[month - 1]}` });
  // This can take two steps: 31 days before 1 March is in January.
  while (!(await tooEarly.count())) await calendar.getByRole('button', { name: 'Previous month' }).click();
  expect(await tooEarly.isDisabled()).toBe(true);
});
