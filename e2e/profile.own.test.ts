/*
 * Tests what users do on their own profile: pictures, name and username, settings, and how all
 * this survives a bad connection or a restart. The page is driven through a few short helpers, and
 * `stored` reads the profile's row to compare it with what the page claims. Several tests cut or
 * delay requests on purpose. They set this up before the action concerned, check what the page
 * shows in the meantime, and then let the requests through to see whether the app catches up by
 * itself.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { THEMES } from '../src/theme/themes';
import { DESKTOP, daysAhead, journey, reload, visit } from './journey';

const app = journey();

/**
 * When several buttons match, the last one on the page is taken instead of failing. `exact`
 * applies to strings only; a pattern is used as it is.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
/**
 * The same text may appear more than once, for example in a message and on the page, so the first
 * match is enough.
 */
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
/**
 * Reads the whole row directly from the database, so it shows what was saved even while the page
 * is offline or ahead of it.
 */
const stored = async (id: string) => (await app.backend.sql('select * from profiles where id = $1', [id]))[0];

/** Uploads a picture of this size, drawn by the browser. */
async function pick(page: Page, press: () => Promise<void>, width: number, height: number) {
  // The code is passed as text, with the sizes written into it, and runs in the page, where a
  // canvas exists. Only the left half is filled, so the picture isn't one flat area. Splitting at
  // the comma drops the prefix of the data URL and leaves the base64 part.
  const dataUrl = await page.evaluate<string>(`(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: ${width}, height: ${height} });
    canvas.getContext('2d').fillRect(0, 0, ${width / 2}, ${height});
    return canvas.toDataURL('image/png').split(',')[1];
  })()`);
  // The wait must start before the press, or the file chooser could open unnoticed. It is awaited
  // only afterwards, because nothing opens until `press` has run.
  const chooser = page.waitForEvent('filechooser');
  await press();
  const file = { name: 'me.png', mimeType: 'image/png', buffer: Buffer.from(dataUrl, 'base64') };
  await (await chooser).setFiles(file);
}

test('creates a complete profile that opens from a shared link', async () => {
  const [me, naledi] = await Promise.all([app.backend.person('raroz_new'), app.backend.person('naledi')]);
  const page = await app.open({ as: me, at: '/profile' });
  // The test reads the shared link back from the clipboard, which the browser allows only with
  // this permission.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await expectVisible(page, 'Post your first event');
  // With nobody followed yet, the button for the list is left out rather than showing 0.
  expect(await button(page, /^See following list/).count()).toBe(0);

  // The picture is twice as wide as high, so it has to be cropped. The stored file is measured
  // below: 60 by 30 must become 30 by 30.
  await pick(page, () => button(page, /^Add a picture/).click(), 60, 30);
  await button(page, 'Use picture').click();
  await expectVisible(page, 'Profile picture updated!');
  const { avatar_url } = await stored(me.id);
  // Loads the stored file and decodes it in the browser, which proves that the address works and
  // that the content is a real picture.
  const shape = await page.evaluate(`fetch('${avatar_url}')
    .then((answer) => answer.blob())
    .then(createImageBitmap)
    .then(({ width, height }) => [width, height])`);
  expect(shape).toEqual([30, 30]);
  await button(page, /^Add a picture/).waitFor({ state: 'detached' });
  // A cover is uploaded right after it is chosen, without the "Use picture" step.
  await pick(page, () => button(page, 'Change your cover photo').click(), 32, 18);
  await expectVisible(page, 'Cover updated!');

  await button(page, /^Say who you are/).click();
  await page.getByLabel('Bio', { exact: true }).fill('Here for the second set.');
  await page.getByLabel('Location', { exact: true }).fill('Durban');
  await button(page, 'Woman').click();
  await button(page, 'Save Profile').click();
  await expectVisible(page, 'Here for the second set.');
  // The theme changes with the gender.
  await waitUntil(
    () => stored(me.id),
    ({ theme_id }) => theme_id === THEMES.female[0].id,
  );
  expect((await stored(me.id)).city).toBe('Durban');

  await button(page, /^Change your name/).click();
  const name = page.getByLabel('Name', { exact: true });
  // A blank name must not be accepted: the next line can fill the field only because the form is
  // still open.
  await name.fill('   ');
  await button(page, 'Save name').click();
  await name.fill('Naledi K');
  await button(page, 'Save name').click();
  await button(page, /^Change your name, Naledi K/).waitFor();

  await button(page, /^Change your username/).click();
  const username = page.getByLabel('Username', { exact: true });
  // Differs from the existing "naledi" only by its capital, so usernames are compared without
  // regard to case. The form stays open for another attempt.
  await username.fill('Naledi');
  await button(page, 'Save username').click();
  await expectVisible(page, '@Naledi is taken — try another username.');
  await username.fill('naledi.k');
  await button(page, 'Save username').click();
  await button(page, /^Change your username, @naledi\.k/).waitFor();
  // Checks both names in the stored row, as the labels alone could be ahead of it.
  expect(await stored(me.id)).toMatchObject({ display_name: 'Naledi K', username: 'naledi.k' });

  await button(page, 'Share').click();
  await expectVisible(page, /^Copied/);
  // The copied text can contain words before the link. The pattern takes the path from "/profile/"
  // to the end, and leaves out the host, because `open` expects a path.
  const link = (await page.evaluate(() => navigator.clipboard.readText())).match(/\/profile\/\S+$/)![0];
  // Signed-out users read only profiles with public events or reels.
  const friend = await app.open({ at: link, as: naledi });
  await expectVisible(friend, 'Here for the second set.');
});

test('deletes the files of replaced and removed profile pictures', async () => {
  const me = await app.backend.person('changing');
  const page = await app.open({ as: me, at: '/profile' });
  const change = () => button(page, 'Change your profile picture').click();
  // Lists the stored files of this user, which shows leftovers that no profile refers to any more.
  const files = () => app.backend.sql('select name from storage.objects where owner_id = $1', [me.id]);
  await expectVisible(page, 'Add a picture');
  // This picture is already square, so it is uploaded without the cropping step that the 60 by 30
  // picture needed.
  await pick(page, change, 30, 30);
  // `waitUntil` returns the value that passed its check, here the row in which the address is set
  // for the first time.
  const { avatar_url: first } = await waitUntil(
    () => stored(me.id),
    ({ avatar_url }) => avatar_url,
  );
  await expectVisible(page, 'Profile picture updated!');
  // Once there is a picture, the button opens a menu instead of the file chooser. Waiting for this
  // label makes sure that the next press gets the menu.
  await button(page, /^View your profile picture/).waitFor();
  await change();
  await pick(page, () => page.getByRole('menuitem', { name: 'Choose photo' }).click(), 40, 40);
  // Any other address than the first will do, so the old value doesn't count as the new picture.
  const { avatar_url: second } = await waitUntil(
    () => stored(me.id),
    ({ avatar_url }) => avatar_url !== first,
  );
  // The photo and its two smaller copies.
  const sizes = ['full', 'card', 'icon'].map((size) => second.replace('.full.', `.${size}.`));
  // Exactly three files may remain, so a leftover of the first picture fails the check. The stored
  // name is only the end of the full address, hence `endsWith`.
  await waitUntil(
    files,
    (all) => all.length === 3 && all.every(({ name }) => sizes.some((url) => url.endsWith(name))),
  );

  // The picture is removed offline as well; the request is sent later.
  await page.context().setOffline(true);
  await change();
  await page.getByRole('menuitem', { name: 'Remove photo' }).click();
  await button(page, /^Add a profile picture/).waitFor();
  await expectVisible(page, 'Your picture is not removed yet');
  // The page already shows the profile without a picture, while the database still has it. That is
  // the state that has to be made good after reconnecting.
  expect((await stored(me.id)).avatar_url).toBe(second);
  await page.context().setOffline(false);
  await expectVisible(page, 'Profile picture removed');
  await button(page, /^Add a profile picture/).waitFor();
  expect((await stored(me.id)).avatar_url).toBeNull();
  // The files may disappear a little after the address is cleared, so they are polled.
  await waitUntil(files, (all) => !all.length);
});

// The page needs two reads, and each run holds back one of them. A shift that only one of them
// causes can't hide behind the other.
test.each([
  ['counted', 'profile_counts'],
  ['known', 'my_profile'],
])("doesn't move tappable buttons when the profile loads late: %s", async (_, read) => {
  // The name of the read is part of the usernames, as in `late_my_profile`, so that the two runs
  // don't ask for the same name.
  const [me, friend] = await Promise.all(
    ['late', 'early'].map((name) => app.backend.person(`${name}_${read}`)),
  );
  await me.client.rpc('follow_user', { p_follower_id: me.id, p_following_id: friend.id });
  // The app preloads the profile and caches its numbers, so start on another page.
  const page = await app.open({ as: me, at: '/privacy.html' });
  // `letGo` first does nothing and is then replaced by the function that resolves the promise.
  // Until it is called, every matching request waits in the route below.
  let letGo = () => {};
  const released = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  await page.route(`**/rpc/${read}*`, async (route) => {
    await released;
    await route.continue();
  });
  await visit(page, '/profile');
  await expectVisible(page, 'My royalty');
  // There is no event to wait for here: the pause gives everything except the held read time to
  // arrive and settle.
  await page.waitForTimeout(1000);
  const [tickets, findMe] = [button(page, /^My Tickets/), button(page, 'Find Me')];
  const position = await tickets.boundingBox();
  // Proves that the late part really is missing while the position is measured. Otherwise the
  // comparison below would compare the finished page with itself.
  expect(await findMe.isVisible()).toBe(false);
  letGo();
  await findMe.waitFor();
  // The box contains position and size, so the button may neither move nor grow.
  expect(await tickets.boundingBox()).toEqual(position);
  expect(await button(page, 'See following list, 1').isVisible()).toBe(true);
});

test('updates the follower count live', async () => {
  const [me, fan] = await Promise.all(['followed', 'fan'].map((name) => app.backend.person(name)));
  const page = await app.open({ as: me, at: '/profile' });
  await expectVisible(page, 'Make it yours');
  // The follow is stored before the notification goes out, so a page that reads again on the
  // notification finds the new follower. Nothing reloads the page here.
  await fan.client.rpc('follow_user', { p_follower_id: fan.id, p_following_id: me.id });
  await fan.client.rpc('send_notification', { p_type: 'follow', p_subject_id: me.id });
  await button(page, 'See crew list, 1').waitFor();
});

test('disables notifications in the browser without affecting the phone', async () => {
  const me = await app.backend.person('rings_twice');
  await app.backend.sql(`update profiles set push_token = 'the phone' where id = $1`, [me.id]);
  const page = await app.open({ as: me, at: '/profile' });
  // Headless browsers refuse notifications, so fake the permission.
  await page.evaluate(`Object.defineProperty(Notification, 'permission', { get: () => 'granted' });
    localStorage.setItem('zuzez_web_push', '1')`);
  await page.getByRole('button', { name: 'Settings' }).first().click();
  // Finds the switch only in the given state, so the click requires that it is on, and the later
  // wait that it has gone off.
  const notices = (checked: boolean) => page.getByRole('switch', { name: 'Push notifications', checked });
  await notices(true).click();
  await expectVisible(page, 'Notifications off');
  await notices(false).waitFor();
  // The token belongs to another device and must survive the change made in the browser.
  expect((await stored(me.id)).push_token).toBe('the phone');
});

test('shows all prices in the chosen currency, also after a restart', async () => {
  const me = await app.backend.person('pays_in_dollars');
  const day = { author_id: me.id, event_date: daysAhead(1), event_time: '20:00' };
  // Prices are stored in two forms: a plain number, or JSON with one price per kind of ticket.
  for (const price of ['150', '{"general":"300","vip":"900"}'])
    await app.backend.insert('events', { ...day, title: 'Basement Tapes', price });
  const page = await app.open({ as: me });
  const tab = (name: string) => page.getByRole('tab', { name }).click();
  // Collects the different prices on all cards, each with its currency sign. If no card has one
  // yet, `match` returns null, which gives an empty set, so the polling just goes on.
  const prices = async () => {
    const cards = await page.getByRole('article').allInnerTexts();
    return [...new Set(cards.join().match(/(R|\$|£)[\s\u00a0]?\d[\d.]*/g))].sort();
  };
  // 150 becomes $8.25 and 300 becomes $16.50. The sort compares text, so "$16.50" comes first
  // because 1 is before 8. The VIP price of 900 must not appear on the card.
  const inDollars = (priceTexts: string[]) => priceTexts.join() === '$16.50,$8.25';
  await waitUntil(prices, (priceTexts) => priceTexts.length === 2);
  await tab('Rera Vode');
  await page.getByRole('button', { name: 'Settings' }).first().click();
  await page.getByRole('button', { name: /^Currency/ }).click();
  await page.getByText('$ USD', { exact: true }).click();
  await page.goBack();
  await tab('Vuv Uvod');
  await waitUntil(prices, inDollars);
  // The reload drops everything in memory, so the currency must have been stored.
  await reload(page);
  await waitUntil(prices, inDollars);
});

test('keeps a half-filled form and a new picture after an app restart', async () => {
  const me = await app.backend.person('tunnel');
  await app.backend.sql(
    `update profiles set birth_date = '1998-05-01', bio = 'Old', website = 'javascript:document.title="taken"'
     where id = $1`,
    [me.id],
  );
  const page = await app.open({ as: me, at: '/profile', device: DESKTOP });
  // The website is a script that would change the page's title to "taken". Pressing the link must
  // not run it, which the title shows below.
  await button(page, /^Open javascript:/).click();
  await button(page, 'Edit Profile').click();
  expect(await page.title()).not.toBe('taken');
  const bio = page.getByLabel('Bio', { exact: true });
  await bio.fill('Half a sen');
  await button(page, 'Dating').click();
  // The year comes from the stored birthday and is not entered here, yet it must be in the saved
  // row at the end.
  await expectVisible(page, '1998, from your birthday');

  const backend = /\/(rest|auth|storage)\/v1\//;
  // Only the requests to the backend fail. The app itself can still be loaded, which the restart
  // below needs and which a fully offline browser might prevent.
  await page.route(backend, (route) => route.abort());
  await pick(page, () => button(page, 'Change your profile picture').click(), 30, 30);
  await expectVisible(page, 'Your new picture is not stored yet');
  await button(page, 'Save Profile').click();
  await expectVisible(page, 'Not saved. Check your connection and try again.');

  // After the reload, the text and the picture can come only from what the browser has stored, as
  // no request got through.
  await reload(page);
  await expectVisible(page, '@tunnel');
  await expectVisible(page, 'Your new picture is not stored yet');
  await button(page, 'Edit Profile').click();
  await expectVisible(page, 'Your changes from last time are still here.');
  expect(await bio.inputValue()).toBe('Half a sen');
  await page.unroute(backend);
  // The app may already have retried automatically.
  void button(page, 'Retry')
    .click({ timeout: 3000 })
    .catch(() => {});
  await expectVisible(page, 'Profile picture updated!');
  // `fill` replaces the restored draft completely, so the saved text is exactly this sentence.
  await bio.fill('Half a sentence, and the rest.');
  await button(page, 'Save Profile').click();
  await expectVisible(page, 'Profile updated!');
  const row = await waitUntil(
    () => stored(me.id),
    ({ avatar_url }) => !!avatar_url,
  );
  // "Dating" was chosen before the restart and not again, so the draft must have kept the choices
  // as well as the text.
  expect(row).toMatchObject({
    bio: 'Half a sentence, and the rest.',
    looking_for: 'Dating',
    birth_year: 1998,
  });
});

test('queues a picture offline and reloads lists on reconnect', async () => {
  const page = await app.open({ as: await app.backend.person('lift'), at: '/profile' });
  const choose = () => pick(page, () => button(page, /^Add a picture/).click(), 60, 30);
  // Choose and discard a picture first, so that the code for it has loaded.
  await choose();
  await button(page, 'Use picture').waitFor();
  await button(page, 'Close').click();
  // Waits for the first picker to close, or the next call could press the button of the discarded
  // picture.
  await button(page, 'Use picture').waitFor({ state: 'detached' });
  // The tab is only waited for and not opened, so its list has its first chance to load when the
  // connection is already gone.
  await page.getByRole('tab', { name: 'Vibed' }).waitFor();
  await page.context().setOffline(true);
  await choose();
  await button(page, 'Use picture').click();
  await expectVisible(page, 'Your new picture is not stored yet');
  await page.getByRole('tab', { name: 'Vibed' }).click();
  await expectVisible(page, 'Vibed unavailable');

  // From here on nothing is pressed: the list and the picture must both recover because the
  // connection is back.
  await page.context().setOffline(false);
  // The message about the picture is short and may come first.
  await Promise.all(
    ['No vibed events yet', 'Profile picture updated!'].map((text) => expectVisible(page, text)),
  );
});

test('uploads a video without blocking a profile picture, and can cancel it', async () => {
  const page = await app.open({ as: await app.backend.person('slow'), at: '/profile' });
  // The handler neither continues nor aborts the request, so an upload to this folder stays
  // pending for as long as the test runs.
  await page.route(/\/storage\/v1\/object\/event-media\//, () => {});
  await page.getByRole('tab', { name: 'Gallery' }).click();
  await pick(page, () => button(page, 'Add Photo').click(), 30, 30);
  const stop = button(page, 'Stop storing this photo');
  await stop.waitFor();
  await pick(page, () => button(page, 'Change your profile picture').click(), 30, 30);
  // The gallery upload is still hanging at this point, so the profile picture can't have waited
  // for it in a common queue.
  await expectVisible(page, 'Profile picture updated!');
  // The upload would never end by itself, so the empty gallery can only be the result of this
  // press.
  await stop.click();
  await expectVisible(page, 'Your gallery will appear here');
});
