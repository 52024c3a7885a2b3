/*
 * Runs the app in real browser pages and compares what the screen says with rows read straight
 * from the database. Each test creates its own users, seeds rows with SQL or inserts, and opens
 * one or more pages as those users. To play offline, a test intercepts backend requests with
 * `page.route`, checks that the screen admits the change isn't saved, then lifts the route and
 * restarts the page. The helpers at the top share the single `app` from `journey()`, so usernames
 * differ from test to test.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import {
  blockOpenProfile,
  DESKTOP,
  daysAhead,
  journey,
  reload,
  signIn,
  visit,
  waitUntilTappable,
} from './journey';
import { waitForChannel } from './liveChannels';

const app = journey();

/**
 * `exact` applies to string names only; a regular expression matches as written. With several
 * matches, `last()` picks the last in document order instead of failing on the ambiguity.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();
/**
 * Waits for the first match to become visible, so text that occurs twice doesn't fail the call. A
 * string matches any part of the text, which is why stricter checks pass an anchored expression.
 */
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const openSettings = async (page: Page) => {
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await press(page, /^Settings/);
};
/**
 * Returns undefined when the row doesn't exist, which the deletion test relies on at its end.
 */
const profile = async (id: string) =>
  (await app.backend.sql('select * from profiles where id = $1', [id]))[0];

test('hides a user offline, sends it later, and can be undone elsewhere', async () => {
  const lebo = await app.backend.person('lebo');
  // Online status starts switched off so that the undo can be checked precisely: it must bring
  // back Discoverable, yet leave this switch off.
  await app.backend.sql('update profiles set show_online = false where id = $1', [lebo.id]);
  const phone = await app.open({ at: '/profile', as: lebo });
  await openSettings(phone);
  await phone.getByRole('switch', { name: 'Discoverable', checked: true }).waitFor();

  // Aborts only requests to these three backend paths. The page's own files still load, so the app
  // keeps running without its backend.
  const blockBackend = (page: Page) => page.route(/\/(rest|auth|functions)\/v1\//, (route) => route.abort());
  await blockBackend(phone);
  // Leaves an ordinary setting unsaved first, so the request to disappear comes on top of another
  // pending change.
  await phone.getByRole('switch', { name: 'Share events' }).press('Space');
  await expectVisible(phone, /^Not saved yet/);
  await press(phone, /^Disappear now/);
  await press(phone, 'Disappear');
  await expectVisible(phone, /Others may still see you/);
  // The switch shows the user's choice although the database still has the old value. Waiting for
  // it also gives the next line meaning, because `count()` doesn't wait: read too early, it would
  // be 0 in any case.
  await phone.getByRole('switch', { name: 'Discoverable', checked: false }).waitFor();
  expect(await phone.getByText("You're invisible now").count()).toBe(0);
  // Signing out with a pending change brings up a warning. Cancelling keeps the session, which the
  // later restart needs to send the change as this user.
  await press(phone, 'Sign out');
  await expectVisible(phone, /^You are not hidden yet/);
  await press(phone, 'Cancel');
  expect(await profile(lebo.id)).toMatchObject({ identity_mode: 'public', is_discoverable: true });

  // After a restart, the app sends the pending privacy change.
  await phone.unroute(/\/(rest|auth|functions)\/v1\//);
  // The block is lifted before the reload; otherwise the attempt to send at startup would fail as
  // well.
  await reload(phone);
  await expectVisible(phone, /You're invisible now/);
  expect(await profile(lebo.id)).toMatchObject({ identity_mode: 'ghost', is_discoverable: false });

  // The second page belongs to the same user and plays the other device that undoes the change.
  const desk = await app.open({ at: '/profile', as: lebo, device: DESKTOP });
  await openSettings(desk);
  await expectVisible(desk, /Events that you host still name you/);
  await press(desk, 'Bring me back');
  await desk.getByRole('switch', { name: 'Discoverable', checked: true }).waitFor();
  await desk.getByRole('switch', { name: 'Show online status', checked: false }).waitFor();
  // The phone isn't reloaded after the undo on the desktop, so a checked "Public" shows that it
  // picked up the other device's change.
  await openSettings(phone);
  await phone.getByRole('radio', { name: 'Public', checked: true }).waitFor();
});

test('shows immediately which features a birth year under 18 disables', async () => {
  const kid = await app.backend.person('young_lebo');
  const page = await app.open({ at: '/profile', as: kid, device: DESKTOP });
  await press(page, 'Edit Profile');
  // Whoever was born 14 calendar years ago is 13 or 14 today, depending on the birthday: in 2030
  // the field gets 2016. The age is therefore below 18 on any day the test runs.
  await page.getByLabel('Birth Year', { exact: true }).fill(`${new Date().getFullYear() - 14}`);
  await press(page, 'Save Profile');
  await expectVisible(page, 'Profile updated!');
  await press(page, /^Settings/);
  // There is no reload between saving the year and this check, so the open page itself has to
  // apply the new limit.
  await page.getByRole('switch', { name: 'Share events', checked: false }).waitFor();
});

test('keeps an offline privacy change after a restart, unless a newer one exists', async () => {
  const lebo = await app.backend.person('shy_lebo');
  // With sharing off at the start, the two offline changes go in opposite directions: one hides
  // the user, the other shares more.
  await app.backend.sql('update profiles set share_events = false where id = $1', [lebo.id]);
  const page = await app.open({ at: '/profile', as: lebo });
  await openSettings(page);
  // `checked` is the state before the key press. The locator waits for that state, so a switch
  // that starts out wrong fails here instead of being flipped the wrong way.
  const flip = (name: string, checked: boolean) => page.getByRole('switch', { name, checked }).press('Space');
  await page.getByRole('switch', { name: 'Discoverable', checked: true }).waitFor();
  await page.route(/\/rest\/v1\//, (route) => route.abort());
  await flip('Discoverable', true);
  await flip('Share events', false);
  await expectVisible(page, /^Not saved yet/);
  await page.getByRole('switch', { name: 'Discoverable', checked: false }).waitFor();
  expect(await profile(lebo.id)).toMatchObject({ is_discoverable: true, share_events: false });

  // A newer change from another device wins.
  await app.backend.sql('update profiles set updated_at = now() where id = $1', [lebo.id]);
  // The newer timestamp is written before the route is lifted, so the pending changes can't reach
  // the database ahead of it.
  await page.unroute(/\/rest\/v1\//);
  await visit(page, '/');
  await expectVisible(page, 'Could not save that setting. Try again.');
  // The two pending changes end differently. Discoverable goes from true to false although the row
  // is newer, while Share events stays false because the change to true is dropped with the
  // message above.
  expect(await profile(lebo.id)).toMatchObject({ is_discoverable: false, share_events: false });
});

test('queues a block offline and sends it after a restart', async () => {
  // `Promise.all` keeps the order of its input, so the names line up with the variables.
  const [lebo, pest] = await Promise.all(['calm_lebo', 'pest'].map((name) => app.backend.person(name)));
  const page = await app.open({ as: lebo, at: '/profile/pest' });
  const blocks = () => app.backend.sql('select blocked_id from user_blocks where blocker_id = $1', [lebo.id]);
  // The handler neither answers nor aborts, so requests stay open without a result. The notice
  // about the pending block must appear even though no error ever arrives.
  await page.route(/\/rest\/v1\//, () => {});
  await blockOpenProfile(page);
  await expectVisible(page, /^@pest is not blocked yet/);
  expect(await blocks()).toEqual([]);

  await page.unroute(/\/rest\/v1\//);
  await visit(page, '/');
  await expectVisible(page, /^@pest blocked/);
  // Comparing the complete list also catches a block that was sent twice, or one for a different
  // user.
  expect(await blocks()).toEqual([{ blocked_id: pest.id }]);
});

test("removes a hidden user from another user's open page", async () => {
  const [host, lebo, stranger, friend] = await Promise.all(
    ['night_host', 'seen_lebo', 'stranger', 'friend'].map((name) => app.backend.person(name)),
  );
  // The times in South Africa, two hours ahead of UTC.
  const [from, to] = [-90, 30].map((minutes) =>
    new Date(Date.now() + 7_200_000 + minutes * 60_000).toISOString(),
  );
  // Date and time are cut from the shifted ISO strings. At 18:00 UTC it is 20:00 in South Africa,
  // so the event runs from 18:30 to 20:30. Start and end each carry their own date, so an event
  // across midnight ends on the next day.
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Night Shift',
    event_date: from.slice(0, 10),
    event_time: from.slice(11, 16),
    end_date: to.slice(0, 10),
    end_time: to.slice(11, 16),
  });
  // The stranger, whose page shows the list of people present, is checked in as well as the user
  // who will disappear.
  for (const { id: user_id } of [lebo, stranger])
    await app.backend.insert('live_checkins', { event_id, user_id });
  // The follows go both ways, so the two users follow each other when the friend opens the event
  // page.
  await app.backend.insert('follows', { follower_id: friend.id, following_id: lebo.id });
  await app.backend.insert('follows', { follower_id: lebo.id, following_id: friend.id });
  await app.backend.insert('event_rsvps', { event_id, user_id: lebo.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: lebo.id });
  const page = await app.open({ as: stranger });
  // The wheel acts on whatever is under the pointer, so the pointer has to be over the event
  // before scrolling.
  await page.getByRole('article').getByText('Night Shift').first().hover();
  await page.mouse.wheel(0, 400);
  const here = page.getByRole('region', { name: 'Who is here' });
  await here.getByRole('button', { name: /here now$/ }).click();
  const starButton = here.getByRole('button', { name: 'Star seen_lebo' });
  await starButton.waitFor();
  const sheet = await app.open({ as: stranger, at: '/profile/seen_lebo' });
  const name = sheet.getByRole('heading', { name: '@seen_lebo' });
  await name.waitFor();
  const night = await app.open({ as: friend, at: `/event/${event_id}` });
  await night.getByRole('button', { name: /^Live now/ }).click();
  const arrived = night.getByRole('button', { name: 'Open profile of seen_lebo' });
  await arrived.waitFor();
  // A broadcast isn't repeated for pages that subscribe later. If the user disappeared before all
  // three channels were ready, a page could keep the old trace and the test would fail at random.
  await Promise.all([
    waitForChannel(page, 'event:'),
    waitForChannel(sheet, 'presence_'),
    waitForChannel(night, 'event:'),
  ]);
  // Comparing the returned data stops the test here if the call fails, instead of later with a
  // misleading timeout.
  expect((await lebo.client.rpc('panic_disappear')).data).toBe(true);
  // None of the three pages is reloaded. The star button, the profile heading and the arrival each
  // have to leave the page on their own, within five seconds.
  for (const trace of [starButton, name, arrived]) await trace.waitFor({ state: 'detached', timeout: 5000 });
});

test('names sender and location in an SOS, also offline', async () => {
  const lebo = await app.backend.person('sos_lebo');
  const page = await app.open({ as: lebo });
  // Permission and position belong to the browser context, so they survive the reload below. The
  // same coordinates must turn up in the message.
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude: -26.2, longitude: 28.05 });
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  await press(page, 'Settings');
  await press(page, 'Open the Safety Center');
  await press(page, 'Emergency contacts & SOS');
  await press(page, 'Add emergency contact');
  await page.getByLabel('Name', { exact: true }).fill('Nomsa');
  // A number that is too short is refused and the form stays open, so the next `fill` replaces it
  // with a valid one.
  await page.getByLabel('Phone', { exact: true }).fill('082 12');
  await press(page, 'Save');
  await expectVisible(page, /This is not a phone number/);
  await page.getByLabel('Phone', { exact: true }).fill('082 123 4567');
  await press(page, 'Save');
  await page.getByRole('button', { name: 'Send an SOS to Nomsa' }).waitFor();

  // With data and sign-in requests cut before the reload, the contact and the sender's name have
  // to be available without the backend.
  await page.route(/\/(rest|auth)\/v1\//, (route) => route.abort());
  await reload(page);
  await page.getByRole('tab', { name: 'Rera Vode' }).click();
  // The link would open the phone app, so record its URL instead.
  await page.evaluate(() => {
    // This needs a regular function, because `this` must be the clicked link; an arrow function
    // would not receive it. The replacement is installed after the reload, since loading a page
    // discards such changes.
    HTMLAnchorElement.prototype.click = function () {
      document.title = this.href;
    };
  });
  await press(page, 'Settings');
  await press(page, 'Open the Safety Center');
  await press(page, 'Emergency contacts & SOS');
  await press(page, 'Send an SOS to Nomsa');
  const link = await waitUntil(
    () => page.title(),
    (title) => title.startsWith('sms:'),
  );
  // The link is percent-encoded, so it is decoded before matching. The saved 082 123 4567 appears
  // as +27821234567: the leading 0 gives way to +27. The `.*` leaves the map's address open, but
  // the coordinates must be exact.
  expect(decodeURIComponent(link)).toMatch(
    /^sms:\+27821234567\?&body=🆘 sos_lebo needs help\.\n📍 My location: .*\?q=-26\.2,28\.05\n/,
  );
  await expectVisible(
    page,
    /^Nomsa isn't notified until you press send in the message\. Did no message open\?/,
  );
  await press(page, 'Call Nomsa');
  await waitUntil(
    () => page.title(),
    (title) => title === 'tel:+27821234567',
  );

  // Without a location permission, the message must not claim to contain the location.
  await page.evaluate(() => {
    // Calls the error callback at once with an empty object, if there is one. The page isn't
    // reloaded, so the replaced link click stays active for the calls that follow.
    Geolocation.prototype.getCurrentPosition = (_found, refused) => refused?.({} as never);
  });
  // Closing and reopening the contacts gives the app a new occasion to ask for the location, which
  // now fails.
  await press(page, 'Close');
  await press(page, 'Emergency contacts & SOS');
  await expectVisible(page, /Your location is not available: add where you are/);
  await press(page, 'Call 112');
  await waitUntil(
    () => page.title(),
    (title) => title === 'tel:112',
  );
});

test('restores an account before its deletion; a deletion removes its events', async () => {
  const host = await app.member('leaving_host');
  const guest = await app.backend.person('left_guest');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(2),
  });
  await app.backend.insert('event_rsvps', { event_id, user_id: guest.id, status: 'going' });
  // Returns all the guest's messages. The comparisons below expect exactly one each time, so a new
  // message has to take the place of the one before it.
  const readNotifications = async () =>
    (await app.backend.sql('select body from notifications where recipient_id = $1', [guest.id])).map(
      ({ body }) => body,
    );
  const page = await app.open({ at: '/profile' });
  await signIn(page, host.email);
  const remove = async () => {
    await openSettings(page);
    await press(page, 'Delete account');
    await press(page, 'Delete forever');
  };

  // Sign-in requests aren't part of this pattern. Keeping it in a constant lets `unroute` remove
  // exactly this route.
  const everything = /\/(rest|functions)\/v1\//;
  await page.route(everything, (route) => route.abort());
  await remove();
  await expectVisible(page, /^Your account was not deleted/);
  await page.unroute(everything);
  await press(page, 'Back');

  // Deleting the account needs a recent sign-in, because the phone may be in someone else's hands.
  const signedInAt = (moment: string) =>
    page.evaluate((last_sign_in_at) => {
      // This code runs in the browser, so the time has to be passed in as an argument. The key is
      // found by its ending.
      const key = Object.keys(localStorage).find((name) => name.endsWith('-auth-token')) as string;
      const session = JSON.parse(localStorage[key]);
      // Storage holds only strings, hence the parsing and serializing. The spreads keep the tokens
      // and the rest of the user, so only the sign-in time changes.
      localStorage[key] = JSON.stringify({ ...session, user: { ...session.user, last_sign_in_at } });
    }, moment);
  const halfAnHourAgo = new Date(Date.now() - 1_800_000).toISOString();
  await signedInAt(halfAnHourAgo);
  // The laptop shows later whether the deletion request and its withdrawal reach another signed-in
  // device.
  const laptop = await app.open({ at: '/profile', device: DESKTOP });
  await signIn(laptop, host.email);
  // The running page may still hold the old session in memory; the reload makes it read the edited
  // one.
  await reload(page);
  await app.backend.insert('coin_ledger', { user_id: host.id, amount: 40, reference: 'paid' });
  // Waiting starts before the settings open, or a fast response could be missed. `finished()`
  // below then waits for the complete body, since the dialog has to name the 40 coins.
  const balances = page.waitForResponse(/my_balances/);
  await openSettings(page);
  await (await balances).finished();
  await press(page, 'Delete account');
  await expectVisible(page, /erased in 7 days, unless you sign in before then.* Your 40 coins go too\./);
  // The broadcast of this change can arrive before the response, and must not replace the confirmation.
  const slowly = (request: RegExp) =>
    page.route(request, async (route) => {
      // The real request is carried out first and only its answer is held back for three seconds.
      // The server has therefore made the change, and its broadcast has time to overtake the
      // response.
      const response = await route.fetch();
      await page.waitForTimeout(3000);
      await route.fulfill({ response });
    });
  // Accepts either of two outcomes and returns the text that appeared first. A wrong message then
  // fails the comparison at once, even if the right one would have followed.
  const first = async (pattern: RegExp) => {
    const match = page.getByText(pattern).first();
    await match.waitFor();
    return match.innerText();
  };
  await slowly(/security_logs/);
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  expect(await first(/^(Keep your account|Deletion requested)/)).toMatch(/^Deletion requested/);
  const keepAccountButton = laptop.getByRole('button', { name: 'Keep my account' });
  await keepAccountButton.waitFor();
  expect(await readNotifications()).toEqual(['"Deep End" has been cancelled by the organizer.']);
  // Eight days after the request, before the daily deletion job.
  await app.backend.sql(
    `update profiles set deletion_requested_at = now() - interval '8 days' where id = $1`,
    [host.id],
  );
  // Eight days is past the promised seven, but the row still exists, so signing in must still
  // offer to keep the account.
  await signIn(page, host.email);
  await expectVisible(page, /about to be erased/);
  // Closing the dialog with "Back" doesn't cancel the deletion.
  await waitUntilTappable(page);
  await page.goBack();
  await expectVisible(page, /^You're signed out, and your account is about to be erased\./);
  await signIn(page, host.email);
  await press(page, 'Keep my account');
  await expectVisible(page, /Your profile and your events are as they were/);
  await keepAccountButton.waitFor({ state: 'detached' });
  await page
    .getByRole('button', { name: /^Deep End/ })
    .first()
    .waitFor();
  // The single entry shows that the earlier cancellation is gone and the guest isn't left with two
  // contradictory messages.
  expect(await readNotifications()).toEqual([
    expect.stringMatching(/^"Deep End" takes place after all, on \w+, \d+ \w+\.$/),
  ]);
  expect(await profile(host.id)).toMatchObject({ deleted_at: null, deletion_requested_at: null });

  // The last sign-in is now recent, so the same steps delete the account at once. The delay lets a
  // sign-out caused by the deletion arrive first, which must not hide the confirmation.
  await slowly(/delete-account/);
  await remove();
  expect(await first(/^(You were signed out|Your account and data)/)).toBe(
    'Your account and data have been permanently deleted.',
  );
  expect(await profile(host.id)).toBeUndefined();
  expect(await readNotifications()).toEqual(['"Deep End" has been cancelled by the organizer.']);
  // Counts the stored entries that contain the user's id in key or value. It polls because the
  // cleanup may finish after the confirmation appears.
  await waitUntil(
    () =>
      page.evaluate(
        (id) => Object.keys(localStorage).filter((key) => (key + localStorage[key]).includes(id)).length,
        host.id,
      ),
    (left) => left === 0,
  );
});
