/*
 * Edits and cancels an event as its host, and checks that the stored row, the guest's open pages
 * and the notifications agree. The first test keeps a guest's event page and ticket wallet open
 * next to the host's page, so changes have to arrive there without a reload. The second lets the
 * server carry out an update and a cancellation but drops the responses, and expects the app to
 * report both as done. Both tests share the title, by which cards and dialogs are found.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, daysAhead, journey, reload } from './journey';

const app = journey();
const TITLE = 'Piano on the Roof';
/**
 * The file name has no extension, so the type has to come from the MIME type or the content.
 */
const COVER = {
  name: 'poster',
  mimeType: 'image/png',
  buffer: readFileSync(join(__dirname, '../assets/icon.png')),
};

/**
 * Other text on a card may mention the title, so a card is recognised by its button with exactly
 * this name.
 */
const card = (page: Page) =>
  page.getByRole('article').filter({ has: page.getByRole('button', { name: TITLE, exact: true }) });
/**
 * Returns the first row, or undefined if no event has this id.
 */
const stored = async (id: string) => (await app.backend.sql('select * from events where id = $1', [id]))[0];

test('shows guests a changed venue and a cancellation live, with one notification each', async () => {
  const [host, guest] = await Promise.all([app.backend.person('host'), app.backend.person('guest')]);
  // The existing tier has an id and a capacity, which must come through the edit unchanged.
  const tiers = [{ id: 'table', name: 'Table', price: 3200, capacity: 4 }];
  // The two pictures differ by "?2". The first is also the cover, so a new cover must replace it
  // and leave the second in place. The price with its "Phase 2" key is there to show that an edit
  // of other fields keeps it.
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: TITLE,
    event_date: daysAhead(1),
    event_time: '19:00',
    address: 'Sky Deck',
    city: 'Johannesburg',
    lat: -26.1,
    lon: 28.1,
    price: '{"general":"150","Phase 2":"90"}',
    rsvp_tiers: JSON.stringify(tiers),
    media: JSON.stringify([app.picture, `${app.picture}?2`].map((url) => ({ url, type: 'image' }))),
    cover_url: app.picture,
  });
  // This reply gives the guest a ticket in the wallet and makes them the one to notify.
  await app.backend.insert('event_rsvps', { event_id: id, user_id: guest.id, status: 'going' });

  const phone = await app.open({ as: guest });
  await card(phone).getByRole('button', { name: TITLE, exact: true }).click();
  const eventPage = phone.getByRole('dialog', { name: `Event details: ${TITLE}` });
  await eventPage
    .getByText(/Sky Deck/)
    .first()
    .waitFor();

  const wallet = await app.open({ at: '/profile', as: guest });
  await wallet.getByRole('button', { name: /My Tickets/i }).click();
  await wallet.getByText('Confirmed').waitFor();

  const page = await app.open({ as: host, device: DESKTOP });
  // The sheet is opened twice, and the test needs a fresh click on the card's button each time.
  const edit = async () => {
    await card(page).getByRole('button', { name: 'Edit this event' }).click();
    return page.getByRole('dialog', { name: 'Edit Event' });
  };
  let sheet = await edit();
  // Listening starts before the click; a chooser that opened earlier would be missed and the wait
  // would time out.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    sheet.getByRole('button', { name: 'Change cover photo' }).click(),
  ]);
  await chooser.setFiles(COVER);
  // A blob address shows that the picked file is in the form as a preview, before it is uploaded.
  await sheet.locator('img[src^="blob:"]').waitFor();
  await sheet.getByLabel('Venue', { exact: true }).fill('The Glasshouse');
  // Entered text stays when another tier is added, and is saved with the rest.
  const addTier = async (name: string) => {
    await sheet.getByRole('button', { name: 'Add Tier', exact: true }).click();
    await sheet.getByLabel('Tier name').fill(name);
  };
  await addTier('Lounge');
  await addTier('Booth');
  // The capacity goes to Booth, the tier added last. It has no price, so it is stored with price 0
  // and capacity 2.
  await sheet.getByLabel('Tier capacity').fill('2');
  // Removing a tier while its form is open must not add it again.
  await sheet.getByRole('button', { name: 'Edit Lounge' }).click();
  await sheet.getByRole('button', { name: 'Remove Lounge' }).click();
  await sheet.getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Event updated!').waitFor();
  await sheet.waitFor({ state: 'detached' });

  await eventPage
    .getByText(/The Glasshouse/)
    .first()
    .waitFor();
  // The notification above the tickets shows the new venue as well.
  await wallet
    .getByRole('dialog', { name: 'My Tickets' })
    .getByText('The Glasshouse, Johannesburg', { exact: true })
    .waitFor();
  const changed = await stored(id);
  // A new venue must also move the map position away from the old latitude.
  expect(changed.lat).not.toBe(-26.1);
  // Arrays have to match in length too: the tiers are the old Table and Booth, so a Lounge left
  // behind would fail the test. The new cover takes the first place in the media, and the second
  // picture stays.
  expect(changed).toMatchObject({
    address: 'The Glasshouse',
    price: '{"general":"150","Phase 2":"90"}',
    rsvp_tiers: [...tiers, { name: 'Booth', price: 0, capacity: 2 }],
    media: [
      { url: changed.cover_url, type: 'image' },
      { url: `${app.picture}?2`, type: 'image' },
    ],
  });
  expect(changed.cover_url).toMatch(/\/event-media\/[\da-f]{40}\/event\.full\.(png|jpg)$/);
  await phone.goBack();
  await card(phone)
    .getByText(/The Glasshouse/)
    .first()
    .waitFor();

  sheet = await edit();
  await sheet.getByRole('button', { name: 'Cancel Event' }).click();
  await page.getByRole('button', { name: 'Keep Event' }).click();
  // Backing out of the question must leave the event published.
  expect(await stored(id)).toMatchObject({ status: 'published' });
  await sheet.getByRole('button', { name: 'Cancel Event' }).click();
  // The question may be an alert dialog or a plain dialog, and either is accepted. Searching
  // inside it avoids the sheet's own button of the same name.
  const question = page.getByRole('alertdialog').or(page.getByRole('dialog', { name: 'Cancel Event' }));
  await question.getByRole('button', { name: 'Cancel Event' }).click();
  await page.getByText('Event cancelled — attendees notified').waitFor();
  // The message may appear before the change is stored, so the status is polled.
  await waitUntil(async () => (await stored(id)).status === 'cancelled');
  await wallet.getByText('Cancelled', { exact: true }).waitFor();
  const notifications = await app.backend.sql(
    `select recipient_id from notifications where type = 'event_cancelled' and event_id = $1`,
    [id],
  );
  // A single row is expected: one notification for the guest, none for the host and no duplicates.
  expect(notifications).toEqual([{ recipient_id: guest.id }]);
  await card(page).waitFor({ state: 'detached' });
  await reload(phone);
  await card(phone).waitFor({ state: 'detached' });
});

test('shows a change and a cancellation as saved after lost responses', async () => {
  const host = await app.backend.person('owner');
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: TITLE,
    event_date: daysAhead(1),
  });
  const page = await app.open({ as: host, at: `/event/${id}` });
  const eventPage = page.getByRole('dialog', { name: `Event details: ${TITLE}` });
  await eventPage.getByRole('button', { name: 'Edit this event' }).click();
  // The route stays active for the whole test, so the update and the cancellation both lose their
  // responses. Waiting for route.fetch before the abort ensures that the server has finished its
  // work.
  await page.route(/rpc\/(update|cancel)_event/, async (route) => {
    await route.fetch();
    await route.abort();
  });
  const sheet = page.getByRole('dialog', { name: 'Edit Event' });
  await sheet.getByLabel('Capacity', { exact: true }).fill('80');
  // Closing the sheet with unsaved changes asks for confirmation.
  await sheet.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Keep', exact: true }).click();
  await sheet.getByRole('button', { name: 'Add Tier' }).click();
  await sheet.getByLabel('Tier name').fill('Booth');
  await sheet.getByRole('button', { name: 'Save Changes' }).click();
  await page.getByText('Event updated!').waitFor();
  // A failed request alone says nothing about the row. The success message is right here because
  // both changes are stored.
  expect(await stored(id)).toMatchObject({ capacity: 80, rsvp_tiers: [{ name: 'Booth' }] });
  await eventPage.getByRole('button', { name: 'Edit this event' }).click();
  await sheet.getByRole('button', { name: 'Cancel Event' }).click();
  const question = page.getByRole('alertdialog').or(page.getByRole('dialog', { name: 'Cancel Event' }));
  await question.getByRole('button', { name: 'Cancel Event' }).click();
  // Nobody has replied to this event, so the message does not mention attendees. The exact match
  // would refuse the longer text.
  await page.getByText('Event cancelled', { exact: true }).waitFor();
  await sheet.waitFor({ state: 'detached' });
  expect(await stored(id)).toMatchObject({ status: 'cancelled' });
  await eventPage.getByRole('button', { name: 'Edit this event' }).click();
  await sheet.getByText('This event is cancelled.').waitFor();
});
