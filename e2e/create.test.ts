/*
 * Creates events through the posting form and checks drafts, uploads, pasted text and retries
 * against the stored rows. The helpers lead through the form's steps, and each test leaves the
 * path at a different point: a reload, a second tab or a lost connection. Drafts are kept in
 * localStorage under the host's id, so a test has to wait until a draft is written before it
 * reloads or opens another tab. The expected numbers of rows and uploads show whether a retry
 * repeated work that was already done.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { DESKTOP, journey, reload, visit } from './journey';

const app = journey();

const PICTURE = readFileSync(join(__dirname, '../assets/icon.png'));
/**
 * The content is the same for each name, which suits tests that just count pictures or tell them
 * apart by name.
 */
const picture = (name: string) => ({ name, mimeType: 'image/png', buffer: PICTURE });
/** Creates a photo like those of a phone's camera: large, with GPS coordinates in its metadata. */
const photo = async (name: string) => ({
  name,
  mimeType: 'image/jpeg',
  buffer: await sharp({ create: { width: 2000, height: 1000, channels: 3, background: '#808' } })
    .withExif({ IFD3: { GPSLatitudeRef: 'S', GPSLatitude: '26/1 12/1 0/1' } })
    .jpeg()
    .toBuffer(),
});
const card = (page: Page, title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('button', { name: title, exact: true }) });
/**
 * A string has to match the whole name, so "Next" does not press "Next month". Patterns decide for
 * themselves how much they match.
 */
const press = (sheet: Locator, name: string | RegExp) =>
  sheet.getByRole('button', { name, exact: typeof name === 'string' }).click();

async function openSheet(page: Page) {
  await page.getByRole('button', { name: 'Post a Yolv' }).first().click();
  const sheet = page.getByRole('dialog', { name: 'New Royal Vibe' });
  await sheet.waitFor();
  return sheet;
}

/**
 * Fills the fields needed to leave the first step. The form has to be on that step when this is
 * called.
 */
async function fillDetails(page: Page, sheet: Locator, title: string) {
  await sheet.getByLabel('Event Title *').fill(title);
  await sheet.getByLabel("What's the vibe? *").fill('Vinyl, wine and a warm roof.');
  await sheet.getByLabel('Venue / Address *').fill('Sky Deck, Braamfontein');
  await press(sheet, /^Date:/);
  const calendar = page.getByRole('dialog', { name: 'Pick a date' });
  await press(calendar, 'Next month');
  // The space after the digit and the anchor before it keep 19 and 29 out. The pattern below finds
  // the button that confirms the picked date by its year at the end.
  await press(calendar, /^9 /);
  await press(calendar, /0?9 .* 20\d\d$/);
  // While the calendar is open it lies above the form, so the caller gets control back once it has
  // gone.
  await calendar.waitFor({ state: 'detached' });
}

async function addPictures(page: Page, sheet: Locator, ...files: Awaited<ReturnType<typeof photo>>[]) {
  // The wait for the chooser has to start before the press that opens it, or the event could be
  // missed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(sheet, /^Add Photos/)]);
  await chooser.setFiles(files);
}

test("restores an organiser's draft, and shows the new event to others live", async () => {
  const [host, fan] = await Promise.all([app.backend.person('host'), app.backend.person('fan')]);
  // Old enough for 18+ events.
  await app.backend.sql('update profiles set birth_year = 1995 where id = $1', [fan.id]);
  const fanPage = await app.open({ as: fan, device: DESKTOP });
  const page = await app.open({ as: host });

  let sheet = await openSheet(page);
  // An empty form must not reach the second step, but name the missing title.
  await press(sheet, 'Next');
  await sheet.getByText(/Event title is required/).waitFor();
  await fillDetails(page, sheet, 'Sunset Sessions');
  // The function runs in the browser, so the key is passed as an argument. The date is filled in
  // last; once its value starts with the 2 of the year, the draft is complete enough for a reload.
  await page.waitForFunction(
    (key) => localStorage.getItem(key)?.includes('pickedDate":"2'),
    `draft:event:${host.id}`,
  );
  await reload(page);
  sheet = await openSheet(page);
  await sheet.getByText('Your draft is back, as you left it.').waitFor();
  // Moving on works without entering anything again, which shows that the required fields came
  // back too.
  await press(sheet, 'Next');

  // The large photo comes first and so becomes the cover, whose file is examined below.
  await addPictures(page, sheet, await photo('roof.jpg'), picture('bar.png'));
  await press(sheet, /^Pick from/);
  const picker = page.getByRole('dialog', { name: 'Event Categories' });
  await picker.getByRole('searchbox').fill('jazz');
  await picker.getByRole('checkbox', { name: 'Jazz', exact: true }).click();
  await press(picker, 'Confirm (1)');
  await picker.waitFor({ state: 'detached' });
  await press(sheet, 'Next');

  await sheet.getByRole('radio', { name: '18+', exact: true }).click();
  // Prices are cleaned before they are stored: "1,500" becomes "1500" and "R90" becomes "90".
  await sheet.getByLabel('Entry / Gen (R)').fill('1,500');
  await press(sheet, 'Add Early Bird');
  await sheet.getByLabel('Price of Early Bird').fill('R90');
  await press(sheet, 'Announce event');
  await sheet.waitFor({ state: 'detached' });

  await card(page, 'Sunset Sessions').waitFor();
  // The fan's page was open before the event existed and is not reloaded. It shows the lowest
  // price, 90 rather than 1500.
  await card(fanPage, 'Sunset Sessions').getByText('From R 90').waitFor();
  const events = await app.backend.sql(`select * from events where title = 'Sunset Sessions'`);
  // The array has one element, so a second event with this title would fail the test.
  expect(events).toMatchObject([
    {
      author_id: host.id,
      category: 'music',
      categories: ['jazz'],
      age_restriction: 18,
      price: '{"general":"1500","Early Bird":"90"}',
      media: [{ type: 'image' }, { type: 'image' }],
      audience: { age_min: 18, match_mode: 'any' },
    },
  ]);
  // No position was entered, so it has to come from the address.
  expect(events[0].lat).not.toBeNull();
  // The uploaded file itself is measured. The photo of 2000 by 1000 is scaled by 0.8 to 1600 by
  // 800, and its metadata with the GPS position has to be gone.
  const coverFile = await (await fetch(events[0].cover_url)).arrayBuffer();
  const { format, width, height, exif } = await sharp(Buffer.from(coverFile)).metadata();
  expect({ format, width, height, exif }).toEqual({
    format: 'jpeg',
    width: 1600,
    height: 800,
    exif: undefined,
  });
  // Announcing the event has deleted its draft, so the form is empty.
  sheet = await openSheet(page);
  expect(await sheet.getByLabel('Event Title *').inputValue()).toBe('');
});

test("asks again for a draft's lost photos, and keeps newly picked ones", async () => {
  const host = await app.backend.person('patient');
  const page = await app.open({ as: host });
  let sheet = await openSheet(page);
  await fillDetails(page, sheet, 'Slow Sunday');
  await press(sheet, 'Next');
  await addPictures(page, sheet, picture('roof.png'));
  // The draft holds the picture as a blob address. Such an address ends with the page that made
  // it, so after the reload the draft points to a picture that no longer exists.
  await page.waitForFunction((key) => localStorage.getItem(key)?.includes('blob:'), `draft:event:${host.id}`);
  await reload(page);
  // The promise's function runs at once and replaces this placeholder, so the request below is
  // held until the test calls sendResponse.
  let sendResponse = () => {};
  const isPicked = new Promise<void>((resolve) => {
    sendResponse = resolve;
  });
  const responseReceived = page.waitForResponse(/\/events\?.*&id=eq/);
  // Holds back the lookup of the event by id until a new picture is picked. Its late answer then
  // meets a changed form, which it must not reset.
  await page.route(/\/events\?.*&id=eq/, async (route) => {
    await isPicked;
    await route.continue();
  });
  sheet = await openSheet(page);
  await page.getByText('Your draft is back, but its photos have to be picked again.').waitFor();
  await press(sheet, 'Next');
  await addPictures(page, sheet, picture('bar.png'));
  // The count is 1, so the new picture is in and the lost one is no longer counted.
  await sheet.getByText(/^media \(1\/30\)/i).waitFor();
  sendResponse();
  await responseReceived;
  // The form gets time to react to the answer. Without the pause, the next check could pass before
  // a late change removed the picture.
  await page.waitForTimeout(500);
  await sheet.getByText(/^media \(1\/30\)/i).waitFor();
});

test('creates an event from a pasted chat message', async () => {
  const host = await app.backend.person('pasting');
  // A hidden host is needed for the note about the visible name before posting.
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [host.id]);
  const page = await app.open({ as: host });
  const sheet = await openSheet(page);
  await press(sheet, 'or paste the event text instead');
  // The message mixes emoji, bold marks and several prices. The cooler box fee must not end up
  // among the ticket prices, and the phone number follows a word that is not a contact label.
  await sheet.getByLabel('Event text').fill(`🔥🔥 *ROOFTOP VINYL* 🔥🔥
Family! We are back 💃🏽
🗓 9 January
⏰ 2pm - 10pm
📍 Sky Deck, 22 Juta Street, Braamfontein, Joburg
🎟 Early bird R120 | General R180 | VIP R400
🧊 Cooler box R100
🔞 Strictly 18+
Tables: 082 555 0101
We have a generator`);
  await press(sheet, 'Auto-fill from text');
  // The number of filled fields is left open, while the names at the start have to appear in this
  // order.
  await sheet
    .getByText(/^Filled \d+: title, description, venue, city, date, time, end time, price/)
    .waitFor();
  // The pasted title is in capitals; replacing it shows that filled fields can still be edited.
  await sheet.getByLabel('Event Title *').fill('Rooftop Vinyl');
  await press(sheet, 'Next');
  await press(sheet, 'Next');
  // Before posting, the form mentions the pasted phone number, whose field is in a collapsed section two
  // steps back.
  await sheet.getByText('Everybody can find it, with its address and contacts.').waitFor();
  // Events show their host's name, even if the host is a ghost.
  await sheet.getByText('You are hidden, but everybody reads your name as the host.').waitFor();
  await press(sheet, 'Announce event');
  await sheet.waitFor({ state: 'detached' });
  const events = await app.backend.sql(`select * from events where author_id = $1`, [host.id]);
  // The text is brought into the form's own terms: "Joburg" becomes Johannesburg, "2pm" 14:00, and
  // the phone number loses its spaces.
  expect(events).toMatchObject([
    {
      title: 'Rooftop Vinyl',
      description: 'Family! We are back 💃🏽',
      address: 'Sky Deck, 22 Juta Street, Braamfontein, Joburg',
      city: 'Johannesburg',
      event_time: expect.stringMatching(/^14:00/),
      end_time: expect.stringMatching(/^22:00/),
      price: '{"general":"180","vip":"400","Early Bird":"120"}',
      age_restriction: 18,
      power_backup: 'generator',
      contact_phone: '0825550101',
    },
  ]);
});

test('creates two events when a draft was open in two tabs', async () => {
  const host = await app.backend.person('two_tabs');
  const page = await app.open({ as: host });
  const sheet = await openSheet(page);
  await fillDetails(page, sheet, 'Friday Party');
  await page.waitForFunction(
    (key) => localStorage.getItem(key)?.includes('pickedDate":"2'),
    `draft:event:${host.id}`,
  );
  // A page in the same context shares localStorage with the first one, so it finds the same draft.
  const later = await page.context().newPage();
  // The address is the root of the first page's origin, as localStorage is separate for each
  // origin.
  await visit(later, new URL('/', page.url()).href);
  const copy = await openSheet(later);
  await copy.getByText('Your draft is back, as you left it.').waitFor();
  // Both forms are open before either is posted. The first goes out unchanged, then the copy gets
  // another title. If the second post were taken for a retry of the first, one event would be
  // missing.
  for (const form of [sheet, copy]) {
    if (form === copy) await copy.getByLabel('Event Title *').fill('Saturday Party');
    await press(form, 'Next');
    await press(form, 'Next');
    await press(form, 'Announce event');
    await form.waitFor({ state: 'detached' });
  }
  const events = await app.backend.sql('select title from events where author_id = $1 order by title', [
    host.id,
  ]);
  expect(events).toEqual([{ title: 'Friday Party' }, { title: 'Saturday Party' }]);
});

test('keeps pictures and text after a lost connection, without a duplicate event', async () => {
  const host = await app.backend.person('host2');
  const page = await app.open({ as: host });
  const sheet = await openSheet(page);
  await fillDetails(page, sheet, 'Cellar Jazz');
  await press(sheet, 'Next');
  await addPictures(page, sheet, picture('one.png'), picture('two.png'));
  await press(sheet, 'Next');

  let uploads = 0;
  // Just POST requests are counted, because the && skips the counter for others. The first upload
  // passes, the second is aborted, and later ones pass again.
  await page.route('**/storage/v1/object/event-media/**/event.full.*', (route) =>
    route.request().method() === 'POST' && ++uploads === 2 ? route.abort() : route.continue(),
  );
  await press(sheet, 'Announce event');
  await sheet.getByText(/1 of 2 files failed to upload/).waitFor();

  // Each request stores the event, but its response is lost.
  let isBroken = true;
  // The route stays in place, and isBroken decides at each request whether the response is lost.
  // Requests other than POST pass, so the page can still load events.
  await page.route('**/rest/v1/events?*', async (route) => {
    if (route.request().method() !== 'POST' || !isBroken) return route.continue();
    await route.fetch();
    await route.abort();
  });
  await press(sheet, 'Announce event');
  await sheet.getByText(/^⚠️ No connection/).waitFor();
  // The second attempt uploads just the picture that failed, which makes 2 + 1 = 3. Sending both
  // again would give 4.
  expect(uploads).toBe(3);
  isBroken = false;
  // The event is already stored by the previous attempt, so this one has to end in success without
  // a second row.
  await press(sheet, 'Announce event');
  await sheet.waitFor({ state: 'detached' });
  await card(page, 'Cellar Jazz').waitFor();
  const events = await app.backend.sql(`select media from events where author_id = $1`, [host.id]);
  // An empty object matches any picture, but the lengths have to agree: one event with two
  // pictures.
  expect(events).toMatchObject([{ media: [{}, {}] }]);
  // The last attempt must not upload anything again, so the counter stays at 3.
  expect(uploads).toBe(3);
});
