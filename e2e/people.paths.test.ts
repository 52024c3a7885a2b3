/*
 * Checks how the app turns shared events into crossed paths, and planned events into a route on a
 * map. The single test first builds past meetings, a route of four stops and two events on a
 * Saturday, all around one point. It then walks through the list of people, the map and the Lineup
 * in one session, where later steps rely on earlier ones: the star and the planned event must
 * still be there when the map is opened again.
 */
import { localDay, weekdayOf } from '../src/core/time/time';
import { daysAhead, journey } from './journey';

const app = journey();

const HERE = { lat: -26.2, lon: 28.04 };
/**
 * Seven days in a row contain exactly one Saturday, so `find` has a result. If today is a
 * Saturday, the result is the one a week from now.
 */
const nextSaturday = [1, 2, 3, 4, 5, 6, 7].map(daysAhead).find((day) => weekdayOf(day) === 6)!;

test('sorts people by shared events, and plans the weekend on the path map', async () => {
  const { backend } = app;
  const [me, host, frequentPath, singlePath, hidden] = await Promise.all(
    ['naledi', 'zanele', 'lerato', 'bongani', 'shy'].map((name) => backend.person(name)),
  );
  // The title is also the venue name, so the labels in the list of people can be checked against
  // it.
  const post = (title: string, event_date: string, location = HERE) =>
    backend.insert('events', { author_id: host.id, title, event_date, venue_name: title, ...location });
  // Lerato shares two events with the user and Bongani one, which fixes their order. The hidden
  // person shares two as well, and would appear near the top if the setting below were ignored.
  for (const [title, people] of [
    ['The Basement', [me, frequentPath, singlePath, hidden]],
    ['Old Foundry', [me, frequentPath, hidden]],
  ] as const) {
    const event_id = await post(title, localDay());
    for (const { id } of people) await backend.insert('live_checkins', { event_id, user_id: id });
  }
  await backend.sql('update profiles set is_discoverable = false where id = $1', [hidden.id]);
  // The path from the third to the fourth point crosses the first segment, 3 km from where the others were.
  const corners = [
    [0, 0],
    [0.04, 0.04],
    [0, 0.04],
    [0.04, 0],
  ];
  // The first segment runs north-east and the last one north-west. They cross halfway, at 0.02
  // degrees north and east of `HERE`, which is about 2.2 km north and 2 km east.
  for (const [at, [north, east]] of corners.entries()) {
    const location = { lat: HERE.lat + north, lon: HERE.lon + east };
    const event_id = await post(`Stop ${at + 1}`, daysAhead(at + 1), location);
    // Stops 1 and 3 are "going", 2 and 4 are "maybe". Without the "maybe" stops, only one segment
    // would remain and nothing could cross.
    await backend.insert('event_rsvps', { event_id, user_id: me.id, status: at % 2 ? 'maybe' : 'going' });
  }
  await post('Saturday in the Yard', nextSaturday);
  // This event is on the same day but roughly 500 km away, so only its distance can exclude it.
  await post('Saturday by the Sea', nextSaturday, { lat: -29.85, lon: 31.02 });
  // Without a location permission, the profile's city is used.
  await backend.sql(`update profiles set city = 'Johannesburg' where id = $1`, [me.id]);

  const page = await app.open({ as: me, at: '/profile' });
  await page.getByRole('button', { name: /^Crossed/ }).click();
  const crossed = page.getByRole('dialog', { name: 'Crossed Paths' });
  await crossed.getByText('2 Ravazu cross your path').waitFor();
  const people = crossed.getByRole('list').getByRole('button', { name: /^\d\. / });
  // The labels are read in the order of the page, so the comparison checks the ranking as well as
  // the texts.
  expect(await people.evaluateAll((rows) => rows.map((row) => row.ariaLabel))).toEqual([
    expect.stringMatching(/^1\. @lerato, crossed 2 times, .*Old Foundry/),
    expect.stringMatching(/^2\. @bongani, crossed 1 time, The Basement/),
  ]);
  await people.first().click();
  await page.getByRole('dialog', { name: '@lerato' }).getByRole('button', { name: 'Close' }).click();
  await crossed.getByRole('button', { name: 'Back' }).click();

  await page.getByRole('button', { name: /^My Path Map/ }).click();
  const map = page.getByRole('dialog', { name: 'Path Map' });
  await map.getByRole('button', { name: 'Meeting spot 1' }).click();
  const spot = page.getByRole('dialog', { name: 'Intersection Point' });
  await spot.getByRole('button', { name: '@lerato' }).waitFor();
  await spot.getByRole('button', { name: 'Send a Spark' }).click();
  await page.getByText('Spark sent to Ravazu you crossed paths with!').waitFor();

  const nearby = map.getByRole('button', { name: 'Plan it, Saturday in the Yard' });
  await nearby.waitFor();
  // `count` doesn't wait, so this check makes sense only once the nearby event is visible.
  expect(await map.getByRole('button', { name: 'Plan it, Saturday by the Sea' }).count()).toBe(0);
  await nearby.click();
  // After planning, the button's name no longer starts with "Plan it", which shows that the map
  // has taken up the event.
  await map.getByRole('button', { name: /^Saturday in the Yard, \d/ }).waitFor();
  await map.getByRole('tab', { name: 'Crossings' }).click();
  await map.getByRole('button', { name: 'Give lerato a star' }).click();
  await map.getByRole('button', { name: 'Star sent to lerato' }).waitFor();
  await map.getByRole('button', { name: 'Back' }).click();

  // After reopening, the map still marks the sent star. The planned event is in the Lineup.
  await page.getByRole('button', { name: /^My Path Map/ }).click();
  await map.getByRole('tab', { name: 'Crossings' }).click();
  await map.getByRole('button', { name: 'Star sent to lerato' }).waitFor();
  await map.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('tab', { name: 'Lineup' }).click();
  await page.getByRole('radio', { name: '⚡ Locked In' }).click();
  // `Number` turns the day "08" into 8, as it is written in the label.
  await page
    .getByRole('button', { name: new RegExp(`^Saturday, ${Number(nextSaturday.slice(8))} `) })
    .first()
    .click();
  await page
    .getByRole('button', { name: /^Saturday in the Yard, .*Maybe/ })
    .first()
    .waitFor();
  // The Spark must reach both people from the crossed paths once, and not the hidden one. Both
  // sides are sorted because the query promises no order.
  const sparks = await backend.sql(`select recipient_id from notifications where type = 'spark'`);
  expect(sparks.map(({ recipient_id }) => recipient_id).sort()).toEqual(
    [frequentPath.id, singlePath.id].sort(),
  );
});
