/*
 * Tests how guests are admitted at the door of an event, by scanned ticket, by typed name and
 * across two devices. `createEvent` prepares a host, guests and their tickets; `startCamera`
 * replaces the camera with a canvas, and `showQrCode` then holds a ticket in front of it. The code
 * stays in view until the next one is shown, and several tests rely on that to scan a ticket
 * again. Routes lose, hang or delay requests, and the results are checked on the card in the
 * dialog and among the stored check-ins.
 */
import type { Page } from 'playwright-core';
import QRCode from 'qrcode';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, daysAhead, journey, reload } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });
/** Returns the first of two buttons: one is in the host's panel, the other at the bottom of the page. */
const scanButton = (page: Page) => button(page, 'Scan tickets').first();
const card = (page: Page) => page.getByRole('dialog').getByRole('alert');

type Guest = Awaited<ReturnType<typeof app.backend.person>>;

/** Script that replaces the camera with a canvas. Its function `hold` draws a QR code on the canvas. */
const FAKE_CAMERA = `{
  const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
  const pen = canvas.getContext('2d');
  let held = new Image();
  const draw = () => {
    pen.fillStyle = '#303030';
    pen.fillRect(0, 0, 1280, 720);
    if (held.src) pen.drawImage(held, 440, 160, 400, 400);
  };
  window.hold = async (src) => { const code = new Image(); code.src = src; await code.decode(); held = code; };
  navigator.mediaDevices.getUserMedia = async () => {
    setInterval(draw, 100);
    return (window.camera = canvas.captureStream(10));
  };
}`;

/** Opens the scanner with a running camera. */
async function openScanner(as: Guest, eventId: string) {
  const page = await app.open({ as, at: `/event/${eventId}` });
  await startCamera(page);
  return page;
}
/**
 * The replacement lives in the loaded page, so it must be installed before the scanner asks for
 * the camera, and again after a reload.
 */
async function startCamera(page: Page) {
  await page.evaluate(FAKE_CAMERA);
  await scanButton(page).click();
  await button(page, 'Open Camera Scanner').click();
}

/** Shows a QR code to the camera and waits until it can be scanned. */
async function showQrCode(page: Page, text: string) {
  const code = await QRCode.toDataURL(text, { errorCorrectionLevel: 'L', scale: 8 });
  // The data URL contains no quotes, so it fits into the script as it is. `hold` resolves once the
  // image is decoded, which means that the next drawing already has the new code.
  await page.evaluate(`hold('${code}')`);
  // The canvas is redrawn every 100 ms and the stream runs at 10 frames per second, so about four
  // frames with the new code pass before this returns.
  await page.waitForTimeout(400);
}

/** Stores check-ins without returning the responses. */
const loseResponses = (page: Page) =>
  page.route(/secure_check_in/, async (route) => {
    // Waits for the server's answer before dropping the connection, so the check-in has already
    // been handled when the page sees an error.
    await route.fetch();
    await route.abort('connectionreset');
  });

/**
 * `Promise.all` keeps the order, so `tickets[1]` belongs to `names[1]`. The host is named after
 * the first guest, which gives each test its own host. Starting today at 00:00 means that the
 * event has already begun.
 */
async function createEvent(names: string[]) {
  const host = await app.backend.person(`host_${names[0]}`);
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Piano on the Roof',
    event_date: daysAhead(0),
    event_time: '00:00',
  });
  const guests = await Promise.all(names.map((name) => app.backend.person(name)));
  const tickets = await Promise.all(
    guests.map(async ({ id, client }) => {
      // The RSVP has to exist first, since the guest's client requests the ticket for its id.
      const p_rsvp_id = await app.backend.insert('event_rsvps', { event_id, user_id: id, status: 'going' });
      return (await client.rpc('generate_ticket_token', { p_rsvp_id })).data as string;
    }),
  );
  return { host, event_id, guests, tickets };
}
/**
 * Sorted by name and not by time, so expectations are alphabetical regardless of who was admitted
 * first.
 */
const readAdmittedGuests = () =>
  app.backend
    .sql(`select p.username from event_checkins c join profiles p on p.id = c.user_id
      join events e on e.id = c.event_id order by 1`)
    .then((rows) => rows.map(({ username }) => username));

// `readAdmittedGuests` covers every event that exists, so guests of an earlier test would
// otherwise be listed too.
afterEach(() => app.backend.sql('delete from events'));

test('admits each guest once at two entrances despite a lost connection', async () => {
  const { host, event_id, tickets } = await createEvent(['naledi', 'kagiso', 'zodwa', 'lindiwe']);
  const scanner = await app.backend.person('scanner');
  // The second entrance is run by someone who isn't the host and gets access through this role.
  await app.backend.insert('event_roles', { event_id, user_id: scanner.id, role: 'scanner' });
  const [hostPage, two] = [await openScanner(host, event_id), await openScanner(scanner, event_id)];

  // A code that isn't a ticket must not stop the scanner: the ticket after it is read without
  // pressing anything.
  await showQrCode(hostPage, 'https://example.com');
  await showQrCode(hostPage, tickets[0]);
  await card(hostPage).getByText('Welcome to the Yolv!').waitFor();
  await hostPage.getByText('1 checked in today').waitFor();
  await two.getByText('1 checked in today').waitFor();
  // This device hasn't scanned the ticket itself, so the refusal has to come from the stored
  // check-ins.
  await showQrCode(two, tickets[0]);
  await card(two).getByText('Already checked in (DB).').waitFor();
  await card(two).getByText('@naledi').waitFor();
  // The first ticket is still in front of this camera, so scanning on reads it again. This time
  // the device knows it from its own scan.
  await button(hostPage, 'Scan Next').click();
  await card(hostPage).getByText('Already checked in at this door.').waitFor();

  // A check-in is stored, but its response is lost: the card stays until the result is known.
  await loseResponses(hostPage);
  // The new code is in view before the card is dismissed, so the scanner doesn't read the old
  // ticket again.
  await showQrCode(hostPage, tickets[1]);
  await button(hostPage, 'Try Again').click();
  await card(hostPage).getByText('No connection. Try again.').waitFor();
  // The guest is stored although the card reports no connection.
  await waitUntil(readAdmittedGuests, (names) => names.length === 2);
  await hostPage.unroute(/secure_check_in/);
  // No button is pressed here: the app has to repeat the request itself. The guest must then be
  // welcomed, and not refused because of the check-in stored by the first attempt.
  await card(hostPage).getByText('@kagiso').waitFor();
  await card(hostPage).getByText('Welcome to the Yolv!').waitFor();
  expect(await readAdmittedGuests()).toEqual(['kagiso', 'naledi']);

  // The pending check-in survives closing the app.
  await loseResponses(hostPage);
  await showQrCode(hostPage, tickets[3]);
  await button(hostPage, 'Scan Next').click();
  await card(hostPage).getByText('No connection. Try again.').waitFor();
  await reload(hostPage);
  // Waits for handlers that are still running, so that none of them drops a request made after the
  // restart.
  await hostPage.unrouteAll({ behavior: 'wait' });
  await startCamera(hostPage);
  // The same ticket again: its first check-in was stored before the reload, yet the guest still
  // has to be welcomed.
  await showQrCode(hostPage, tickets[3]);
  await card(hostPage).getByText('@lindiwe').waitFor();
  await card(hostPage).getByText('Welcome to the Yolv!').waitFor();

  // On an overloaded network a request hangs, but must not block the next ones.
  await hostPage.route(/secure_check_in/, () => {}, { times: 1 });
  await showQrCode(hostPage, tickets[2]);
  await button(hostPage, 'Scan Next').click();
  await card(hostPage).getByText('No connection. Try again.').waitFor();
  // Allows more time, because the app has to stop waiting for the hanging request before another
  // can succeed.
  await card(hostPage).getByText('@zodwa').waitFor({ timeout: 10_000 });

  await tab(hostPage, 'Manual').click();
  // The fake camera leaves its stream in `window.camera`, so this can check that leaving the
  // scanner ends its tracks.
  await hostPage.waitForFunction("camera.getTracks().every(({ readyState }) => readyState === 'ended')");
});

test('starts scanning before the better code reader has loaded', async () => {
  const { host, event_id, tickets } = await createEvent(['ayanda', 'themba']);
  const page = await app.open({ as: host, at: `/event/${event_id}` });
  // Holds requests for a file until the returned function is called. The route is in place when
  // this resolves, so the camera must be started only afterwards.
  const delayFile = async (file: RegExp) => {
    let arrive = () => {};
    const arrived = new Promise<void>((resolve) => (arrive = resolve));
    await page.route(file, async (route) => {
      await arrived;
      await route.continue();
    });
    return arrive;
  };
  // Each file has its own release, so the test can let the small reader through while the larger
  // one is still loading.
  const [small, better] = [await delayFile(/\/decode-[^/]*\.js/), await delayFile(/\.wasm/)];
  await startCamera(page);
  await page.getByText('Getting ready…').waitFor();
  small();
  await page.getByText('Point at QR code').waitFor();
  await showQrCode(page, tickets[0]);
  await card(page).getByText('@ayanda').waitFor();

  // Starts listening before the file is released. `finished` then waits for its whole content, so
  // the second ticket is shown only after the download.
  const there = page.waitForResponse(/\.wasm/);
  better();
  await (await there).finished();
  await showQrCode(page, tickets[1]);
  await button(page, 'Scan Next').click();
  await card(page).getByText('@themba').waitFor();
  expect(await readAdmittedGuests()).toEqual(['ayanda', 'themba']);
});

test('checks in guests by name or reference with the keyboard', async () => {
  // The first name is the beginning of the second, so partial and exact input can be told apart.
  const { host, event_id } = await createEvent(['thandi', 'thandi.m', 'sipho']);
  const page = await app.open({ as: host, at: `/event/${event_id}`, device: DESKTOP });
  await scanButton(page).click();
  await tab(page, 'Manual').click();
  // Types into whatever has the focus, without choosing a field. The inputs below therefore also
  // check that the focus survives each result.
  const type = async (text: string) => {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  };
  await page.getByText('CHECKED IN — 0 / 3').waitFor();
  // "@" alone matches no guest, and the cursor stays in the field.
  await type('@');
  // Matches two guests, so nobody may be checked in yet.
  await type('thand');
  await card(page).getByText('Several guests match. Choose one from the list').waitFor();
  // A complete name has to win over the longer one that begins with it.
  await type('@thandi');
  await card(page).getByText('@thandi checked in!').waitFor();
  const [{ id }] = await app.backend.sql(
    `select a.id from event_rsvps a join profiles p on p.id = a.user_id where p.username = 'thandi.m'`,
  );
  // The first eight characters of the RSVP's id serve as the reference, in capitals to check that
  // case doesn't matter.
  await type(id.slice(0, 8).toUpperCase());
  await card(page).getByText('@thandi.m checked in!').waitFor();
  await page.getByText('CHECKED IN — 2 / 3').waitFor();
  // The next guest is typed before the response for the first one.
  await page.route(/check_in_attendee/, async (route) => {
    // Holds the request until "si" is in the field, so the answer is certain to arrive while the
    // next name is being typed.
    await page.getByRole('textbox').and(page.locator('[value="si"]')).waitFor();
    await route.continue();
  });
  await type('nobody');
  await page.keyboard.type('si');
  await card(page).getByText('Guest not found. Check the @username.').waitFor();
  // Completes the name after the answer. The field reads "sipho" only if the result neither
  // cleared it nor took the focus away.
  await page.keyboard.type('pho');
  await page.locator('[value="sipho"]').waitFor();
  // The unknown guest wasn't admitted, and the last name was typed without pressing Enter.
  expect(await readAdmittedGuests()).toEqual(['thandi', 'thandi.m']);

  await tab(page, 'Guest List').click();
  // Without the browser's share function, the export has to arrive as a download, which the test
  // can catch.
  await page.evaluate('delete Navigator.prototype.share');
  // Listening starts together with the click, so a quick download isn't missed.
  const [file] = await Promise.all([page.waitForEvent('download'), button(page, 'Export CSV').click()]);
  expect(file.suggestedFilename()).toBe('Piano_on_the_Roof_rsvps.csv');
});

test('counts scanned guests as attendees without a Touch Down', async () => {
  const { event_id, guests } = await createEvent(['aphiwe', 'busi']);
  await app.backend.insert('event_checkins', { event_id, user_id: guests[0].id });
  await app.backend.insert('event_checkins', { event_id, user_id: guests[1].id });
  // Moves the event two days back after the check-ins are stored, so that the page shows it as
  // past, with its recap.
  await app.backend.sql(`update events set event_date = event_date - 2 where id = $1`, [event_id]);
  const page = await app.open({ as: guests[0], at: `/event/${event_id}` });
  await page.getByRole('region', { name: 'Recap' }).getByText('Delivered — the room was real').waitFor();
});
