/*
 * Checks accounts from sign-up to sign-out, including password resets, a new email address, and
 * settings and sessions shared between devices. Pages from `app.open` play separate devices, while
 * `page.context().newPage()` adds a tab that shares storage with the first one. Broken connections
 * are imitated with `page.route`: a request can be refused, left hanging, or carried out with its
 * answer thrown away. Besides the screen, the tests look at database rows, sent mails and
 * `localStorage`, usually after waiting for a visible sign that the step has finished.
 */
import type { Page } from 'playwright-core';
import {
  DESKTOP,
  JOIN_BUTTON_LABEL,
  journey,
  openSignIn,
  reload,
  visit,
  waitUntilStored,
  waitUntilTappable,
} from './journey';

const app = journey();

/**
 * Without `exact`, “Sign in” would also match “Sign in with this email”. A click fails if several
 * buttons match, so a second button of the same name has to be looked up inside its dialog.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * `fill` replaces the old content, so a wrong entry can be corrected without clearing it. `exact`
 * keeps “Email” apart from labels that merely contain the word, such as “Email me about new events
 * and updates.”
 */
const type = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).fill(text);
/**
 * Strings match parts of a text and ignore upper and lower case; use a regular expression where
 * the start matters. Several matches are fine, but the first one in the document has to be
 * visible.
 */
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const openTab = (page: Page, tab: string) => page.getByRole('tab', { name: tab }).click();

/**
 * Reads the row once, without retrying, and gives undefined if no profile has this name. Wait for
 * the screen to show the result before calling it.
 */
const stored = async (username: string) => {
  const [row] = await app.backend.sql('select * from profiles where username = $1', [username]);
  return row;
};

/**
 * Returns right after the click, before the answer arrives. Callers have to wait for a text that
 * shows success or failure.
 */
async function signIn(page: Page, email: string, password: string) {
  await openSignIn(page);
  await type(page, 'Email', email);
  await type(page, 'Password', password);
  await press(page, 'Sign in');
}

/** Creates an account that can sign in, like the sign-up form does. */
async function signUpMember(username: string) {
  const email = `${username}@example.com`;
  // The client reports failure in its result instead of throwing. Throwing here stops a test at
  // the cause rather than at a later sign-in. Tests rely on the password `secret1`.
  const { error } = await app.backend
    .guest()
    .auth.signUp({ email, password: 'secret1', options: { data: { username } } });
  if (error) throw error;
  return email;
}

test('creates an account, signs in again and signs out', async () => {
  await signUpMember('taken');
  const page = await app.open({ at: '/profile' });
  await openSignIn(page);
  await page.getByRole('tab', { name: 'Sign up' }).click();
  await type(page, 'Username *', '@Taken');
  // Browsers store the field marked "username" with the password, so it must be the email.
  expect(await page.locator('[autocomplete="username"]').getAttribute('type')).toBe('email');
  await type(page, 'Email', 'lebo');
  await press(page, '@gmail.com');
  await type(page, 'Password', 'secret1');
  await press(page, 'Continue');
  await expectVisible(page, '@Taken is taken — try another username.');
  await type(page, 'Username *', '@lebo');
  await press(page, 'Continue');
  await expectVisible(page, 'Step 2 of 2');
  await expectVisible(page, 'You sign in with lebo@gmail.com');

  await press(page, 'Back to account details');
  await press(page, 'Continue');
  await type(page, 'Your Name', 'Lebo Mokoena');
  // The system's back button also leads to the first step, and keeps the input.
  await waitUntilTappable(page);
  await page.goBack();
  await expectVisible(page, 'Step 1 of 2');
  await press(page, 'Continue');
  expect(await page.getByLabel('Your Name').inputValue()).toBe('Lebo Mokoena');
  await type(page, 'City', 'Soweto');
  await page.getByRole('radio', { name: 'Woman' }).click();
  // Choosing one option and then the other checks that the last choice counts; it is stored as
  // `confirm_later: true` below.
  await page.getByRole('radio', { name: 'Verify email first' }).click();
  await page.getByRole('radio', { name: 'Start now, verify later' }).click();
  await page.getByRole('checkbox', { name: 'Email me about new events and updates.' }).click();
  // The first of January of the current year makes the user less than a year old, so the form must
  // refuse. Only the year is corrected afterwards, which also shows that the other fields survive
  // the error.
  await type(page, 'Day', '1');
  await type(page, 'Month', '1');
  await type(page, 'Year', String(new Date().getFullYear()));
  await page.getByRole('checkbox', { name: 'Music' }).click();
  await press(page, 'Create account');
  await expectVisible(page, 'Please enter a valid birthday (you must be 13 or older).');
  await type(page, 'Year', '1999');
  await press(page, 'Create account');
  await expectVisible(page, /^Welcome to Dav Orozo!/);
  await expectVisible(page, '@lebo');
  // Compares just the listed columns; others in the row are ignored. The version of the terms may
  // be any string, so new terms don't break the test.
  expect(await stored('lebo')).toMatchObject({
    display_name: 'Lebo Mokoena',
    city: 'Soweto',
    gender: 'Woman',
    interests: ['Music'],
    wants_email: true,
    terms_version: expect.any(String),
    confirm_later: true,
    birth_year: 1999,
  });

  await reload(page);
  await expectVisible(page, '@lebo');
  await page.getByRole('button', { name: 'Settings' }).first().click();
  await press(page, 'Sign out');
  await expectVisible(page, 'You can come back any time. You sign in with lebo@gmail.com.');
  // The button that opened the dialog has the same name, so the search is limited to the dialog.
  await page.getByRole('dialog', { name: 'Sign out?' }).getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).waitFor();
  await reload(page);

  // Signing up with an existing email leads to the sign-in form.
  await openSignIn(page);
  await page.getByRole('tab', { name: 'Sign up' }).click();
  await type(page, 'Username *', 'lebo_again');
  await type(page, 'Email', 'lebo@gmail.com');
  // A different password than the first time. Signing in with `secret1` below shows that the
  // refused sign-up has not replaced the old one.
  await type(page, 'Password', 'secret2');
  await press(page, 'Continue');
  await press(page, 'Create account');
  await expectVisible(page, 'This email already has an account.');
  await press(page, 'Sign in with this email');
  await page.getByRole('button', { name: 'Forgot password?' }).waitFor();
  expect(await page.getByLabel('Email', { exact: true }).inputValue()).toBe('lebo@gmail.com');
  await type(page, 'Password', 'secret1');
  await press(page, 'Sign in');
  await expectVisible(page, '@lebo');
});

// The account exists on the server, but the user was told that the sign-up failed. Repeating it
// with the same data must lead into the account instead of reporting a used name or email.
test('completes a sign-up whose response was lost before a reload', async () => {
  const page = await app.open({ at: '/profile' });
  const startSignUp = async () => {
    await openSignIn(page);
    await page.getByRole('tab', { name: 'Sign up' }).click();
    await type(page, 'Username *', 'nandi');
    await type(page, 'Email', 'nandi@example.com');
    await type(page, 'Password', 'secret1');
    await press(page, 'Continue');
    await press(page, 'Create account');
  };
  const request = /auth\/v1\/signup/;
  await page.route(request, async (route) => {
    // `fetch` lets the server handle the request, and `abort` then shows the page a network error.
    // With `abort` alone no account would be created, and the second attempt would be an ordinary
    // sign-up.
    await route.fetch();
    await route.abort();
  });
  await startSignUp();
  await expectVisible(page, 'Sign up failed — check your connection.');
  await page.unroute(request);
  await reload(page);
  await startSignUp();
  await expectVisible(page, /^Welcome to Dav Orozo!/);
  await expectVisible(page, '@nandi');
});

test('resets a forgotten password by email link, once', async () => {
  const email = await signUpMember('zola');
  // This device stays signed in with the old password. At the end it must have lost its session,
  // because the password was changed elsewhere.
  const lost = await app.open({ at: '/profile' });
  await signIn(lost, email, 'secret1');
  await expectVisible(lost, '@zola');
  const page = await app.open({ at: '/profile', device: DESKTOP });
  await signIn(page, email, 'guess12');
  await expectVisible(page, 'Incorrect email or password. Please try again.');
  await press(page, 'Forgot password?');
  await expectVisible(page, `If an account exists for ${email}, a reset link is on its way.`);

  const mails = await (await fetch(`${app.backend.url}/mails`)).json();
  const { link } = mails.find(({ to }: { to: string }) => to === email);
  // Email links open in a new tab; the tab with the request stays open.
  const requestTab = await page.context().newPage();
  await visit(requestTab, app.backend.url);
  await openSignIn(requestTab);
  // The link opens in `page`, while `requestTab` stays on its sign-in form and is checked again
  // after the password has changed.
  await page.goto(link);
  await expectVisible(page, 'Set a new password');
  // The address must no longer carry the token once the form is visible.
  expect(page.url()).not.toContain('token');
  // Opening the link again leads to the same form instead of an "expired" error.
  await page.goto(link);
  await expectVisible(page, 'Set a new password');
  // `count()` doesn't wait, so without this pause the check would pass before a late error could
  // appear.
  await page.waitForTimeout(2500);
  expect(await page.getByText(/expired or was already used/).count()).toBe(0);
  // The form opens again, even after a visit to a shared event.
  const author_id = (await app.backend.person('host')).id;
  await visit(
    page,
    `${app.backend.url}/event/${await app.backend.insert('events', { author_id, title: 'Jazz' })}`,
  );
  await expectVisible(page, 'Set a new password');
  await visit(page, app.backend.url);
  // Simulate a slow phone: the form renders before `history.back()` has finished.
  await page.addInitScript(
    `{ const back = history.back.bind(history); history.back = () => setTimeout(back, 600); }`,
  );
  // An init script runs only in documents loaded after it was added, hence the reload. The pause
  // of 1000 ms outlasts the 600 ms delay, so a late step back would close the form before the
  // typing starts.
  await reload(page);
  await page.waitForTimeout(1000);
  await type(page, 'New password', 'better1');
  await type(page, 'Confirm new password', 'better2');
  // One button shows both passwords.
  await press(page, 'Show password');
  // The first field's button has to reveal the second field too, so this looks for the
  // confirmation without the type “password”.
  await page.locator('input[aria-label="Confirm new password"]:not([type=password])').waitFor();
  await press(page, 'Update password');
  await expectVisible(page, 'Passwords do not match.');
  await type(page, 'Confirm new password', 'better1');
  // The password is stored, but the response is lost.
  await page.route(/auth\/v1\/user/, async (route) => {
    await route.fetch();
    await route.abort();
  });
  await press(page, 'Update password');
  await expectVisible(page, 'Could not update password — check your connection.');
  await page.unroute(/auth\/v1\/user/);
  // The server already has `better1` from the attempt whose answer was lost. Sending the same
  // password again must still end in success.
  await press(page, 'Update password');
  await expectVisible(page, 'Password updated');
  // Nobody touches this tab: it has to notice the new session by itself and close its sign-in
  // form.
  await expectVisible(requestTab, '@zola');
  await requestTab.getByRole('dialog').first().waitFor({ state: 'detached' });
  // A tab opened now shares the browser's storage, so it must start signed in.
  const later = await page.context().newPage();
  await visit(later, app.backend.url);
  await openTab(later, 'Rera Vode');
  await expectVisible(later, '@zola');
  await press(page, 'Continue');
  await openTab(page, 'Rera Vode');
  await expectVisible(page, '@zola');
  await lost.getByRole('button', { name: JOIN_BUTTON_LABEL }).waitFor();

  const otherTab = await app.open({ at: '/profile' });
  await signIn(otherTab, email, 'better1');
  await expectVisible(otherTab, 'Welcome back!');
  // The link opened the form twice before, but once the password has been changed it must be
  // refused, even for a user who is signed in.
  await otherTab.goto(link);
  await expectVisible(otherTab, /expired or was already used/);
});

// Confirming from one mailbox is not enough. The links are opened on a second device without a
// session, and the phone learns the result after a reload.
test('changes the email address once both mailboxes have confirmed', async () => {
  const email = await signUpMember('mover');
  const phone = await app.open({ at: '/profile' });
  await signIn(phone, email, 'secret1');
  await expectVisible(phone, '@mover');
  await phone.getByRole('button', { name: 'Settings' }).first().click();
  await phone.getByRole('button', { name: /^Email, / }).click();
  await type(phone, 'New email', 'moved@example.com');
  await press(phone, 'Send the links');
  await expectVisible(phone, 'Check both mailboxes');
  await press(phone, 'Done');
  await expectVisible(phone, 'Waiting for you to confirm moved@example.com');

  const mails: { to: string; link: string }[] = await (await fetch(`${app.backend.url}/mails`)).json();
  // The list was read once, after the app had asked for the links, so it holds the mails to both
  // addresses. A missing mail makes this throw.
  const linkTo = (address: string) => mails.find(({ to }) => to === address)!.link;
  const computer = await app.open({ device: DESKTOP });
  // The new address confirms first, so the answer still asks for the other mailbox. Only the
  // second link completes the change.
  await computer.goto(linkTo('moved@example.com'));
  await expectVisible(computer, /^Confirmed. Now open the link in the email to your other address/);
  await computer.goto(linkTo(email));
  await expectVisible(computer, /^Your new email is confirmed/);

  await reload(phone);
  await phone.getByRole('button', { name: 'Settings' }).first().click();
  await phone.getByRole('button', { name: 'Email, moved@example.com', exact: true }).waitFor();
  const later = await app.open({ at: '/profile' });
  // The password stays the same; just the address to sign in with is new.
  await signIn(later, 'moved@example.com', 'secret1');
  await expectVisible(later, '@mover');
});

test('signs out even if the page is closed during a slow request', async () => {
  const page = await app.open({ at: '/profile' });
  await signIn(page, await signUpMember('hasty'), 'secret1');
  await expectVisible(page, '@hasty');
  await page.getByRole('button', { name: 'Settings' }).first().click();
  let isDead = true;
  // While `isDead` is true, the handler neither continues nor aborts, so requests hang as on a
  // very slow network. After the switch to false, the same handler lets new requests through.
  await page.route(/\/(rest|auth)\/v1\//, (route) => void (isDead || route.continue()));
  await press(page, 'Sign out');
  await page.getByRole('dialog', { name: 'Sign out?' }).getByRole('button', { name: 'Sign out' }).click();
  // The reload may only come after the app has noted the sign-out in storage. Reloading earlier
  // could lose the click, and the user would still be signed in.
  await waitUntilStored(page, /zuzez_signing_out/);
  isDead = false;
  await reload(page);
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).waitFor();
  // Searches the whole storage, so a leftover username or email address would both be found.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('hasty');
});

// The sign-out was begun in a tab that no longer exists. Finishing it later must not end the
// session that the user has started since.
test('keeps a new sign-in when another tab was closed while signing out', async () => {
  const email = await signUpMember('returner');
  const page = await app.open({ at: '/profile' });
  await signIn(page, email, 'secret1');
  await expectVisible(page, '@returner');
  const otherTab = await page.context().newPage();
  await visit(otherTab, `${app.backend.url}/profile`);
  await expectVisible(otherTab, '@returner');
  await otherTab.getByRole('button', { name: 'Settings' }).first().click();
  // The route belongs to this tab alone: its requests hang, while the first tab still reaches the
  // backend.
  await otherTab.route(/\/(rest|auth)\/v1\//, () => {});
  await press(otherTab, 'Sign out');
  await otherTab.getByRole('dialog', { name: 'Sign out?' }).getByRole('button', { name: 'Sign out' }).click();
  await waitUntilStored(otherTab, /zuzez_signing_out/);
  await otherTab.close();

  // Ends this user's sessions on the server, as a completed sign-out would. The first tab finds
  // out when it opens “Pings”.
  await app.backend.sql(
    'delete from auth.sessions where user_id = (select id from profiles where username = $1)',
    ['returner'],
  );
  await openTab(page, 'Pings');
  await expectVisible(page, /^You were signed out/);
  await signIn(page, email, 'secret1');
  await expectVisible(page, '@returner');
  // Starting the app again is the critical moment, because a sign-out still noted in storage could
  // be carried out now.
  await reload(page);
  await expectVisible(page, '@returner');
});

test('asks only the user who opened the link for a new password', async () => {
  const [ann, ben] = [await signUpMember('ann'), await signUpMember('ben')];
  // Triggers a mail through a guest client and returns its link. `find` takes the first mail to
  // the address, and Ann receives two in this test, so the second call needs her newer mail to
  // come first.
  const mailed = async (
    to: string,
    send: (auth: ReturnType<typeof app.backend.guest>['auth']) => unknown,
  ) => {
    await send(app.backend.guest().auth);
    const mails = await (await fetch(`${app.backend.url}/mails`)).json();
    return mails.find((mail: { to: string }) => mail.to === to).link;
  };
  const page = await app.open();
  const requestReset = (email: string) => mailed(email, (auth) => auth.resetPasswordForEmail(email));
  // Ann and Ben open the form, but don't set a new password.
  for (const email of [ann, ben]) {
    await page.goto(await requestReset(email));
    await expectVisible(page, 'Set a new password');
  }
  await page.goto(await mailed(ann, (auth) => auth.signInWithOtp({ email: ann })));
  await expectVisible(page, /^This link has signed you in as ann/);
  await visit(page, `${app.backend.url}/profile`);
  await expectVisible(page, '@ann');
  await page.waitForTimeout(1000);
  expect(await page.getByText('Set a new password').count()).toBe(0);
});

test('keeps a user hidden on every device, also after an offline change', async () => {
  const email = await signUpMember('ghosty');
  const openSettings = (page: Page) =>
    page
      .getByRole('button', { name: /^Settings/ })
      .first()
      .click();
  // Waits until the option is selected, whether by a click on this device or by a change from
  // another one.
  const mode = (page: Page, name: string) => page.getByRole('radio', { name, checked: true }).waitFor();
  const choose = (page: Page, name: string) => page.getByRole('radio', { name }).click();
  // Joins both columns, as in “ghost false”, so that one comparison covers the mode and the
  // beacon. It reads once, so wait for the screen first.
  const isStored = async (expected: string) => {
    const row = await stored('ghosty');
    expect(`${row.identity_mode} ${row.is_beacon_active}`).toBe(expected);
  };

  const phone = await app.open({ at: '/profile' });
  await signIn(phone, email, 'secret1');
  await openSettings(phone);
  await mode(phone, 'Public');
  await choose(phone, 'Ghost');
  await mode(phone, 'Ghost');

  const desk = await app.open({ at: '/profile', device: DESKTOP });
  await signIn(desk, email, 'secret1');
  await openSettings(desk);
  await mode(desk, 'Ghost');
  await reload(phone);
  await openSettings(phone);
  await mode(phone, 'Ghost');
  await isStored('ghost false');
  const guest = await app.open({ at: '/profile/ghosty' });
  // The guest has no session, and the message is the same for a hidden and an unknown name, so it
  // doesn't reveal that the account exists.
  await expectVisible(guest, 'Nobody called @ghosty can be seen without signing in.');

  await choose(desk, 'Incognito');
  // The phone is not reloaded, so the change has to reach it while its settings are open. The
  // beacon then travels the other way. “Incognito” is stored as `celebrity`.
  await mode(phone, 'Incognito');
  await phone.getByRole('switch', { name: 'Drop a Beacon' }).click();
  await desk.getByRole('switch', { name: 'Drop a Beacon', checked: true }).waitFor();
  await isStored('celebrity true');

  await desk.route('**/rest/**', (route) => route.abort());
  await choose(desk, 'Ghost');
  await expectVisible(desk, /^Not saved yet/);
  // The desk shows the choice as unsaved, and the server still has the old values.
  await isStored('celebrity true');
  await desk.unroute('**/rest/**');
  await reload(desk);
  await openSettings(desk);
  // The choice made offline must survive the reload, reach the server and appear on the phone.
  // Ghost mode also switches the beacon off, so “celebrity true” becomes “ghost false”.
  await mode(desk, 'Ghost');
  await mode(phone, 'Ghost');
  await isStored('ghost false');

  await desk.route('**/rest/**', (route) => route.abort());
  await choose(desk, 'Public');
  await expectVisible(desk, /^Not saved yet/);
  // The phone's choice is newer than the one waiting on the desk. After the reconnect the older
  // “Public” must be dropped, or it would expose a user who has since chosen to be hidden.
  await choose(phone, 'Incognito');
  await mode(phone, 'Incognito');
  await desk.unroute('**/rest/**');
  await reload(desk);
  await openSettings(desk);
  await mode(desk, 'Incognito');
  await isStored('celebrity false');
});

test('keeps the session offline, and ends it when the backend refuses it', async () => {
  const email = await signUpMember('thabo');
  const page = await app.open({ at: '/profile' });
  await signIn(page, email, 'secret1');
  await expectVisible(page, '@thabo');
  // Makes the stored session look expired by moving `expires_at`, in seconds, into the past. The
  // other fields stay, so the app can still refresh the session if the server knows it.
  const nextDay = () =>
    page.evaluate(() => {
      const key = Object.keys(localStorage).find((storageKeyName) => storageKeyName.endsWith('-auth-token'))!;
      const session = JSON.parse(localStorage.getItem(key)!);
      localStorage.setItem(key, JSON.stringify({ ...session, expires_at: 1_600_000_000 }));
    });

  await nextDay();
  await page.route(/\/(rest|auth)\/v1\//, (route) => route.abort());
  await reload(page);
  // The session has expired and can't be refreshed, but a missing connection is no refusal: the
  // user must stay signed in.
  await page.getByRole('button', { name: 'Edit Profile' }).waitFor();
  await page.unroute(/\/(rest|auth)\/v1\//);
  await expectVisible(page, '@thabo');

  // Wait until the refreshed session is stored, before the next steps delete it on the server.
  await page.waitForFunction(() => {
    const key = Object.keys(localStorage).find((storageKeyName) => storageKeyName.endsWith('-auth-token'))!;
    // `expires_at` counts seconds and `Date.now()` milliseconds, hence the factor of 1000.
    return JSON.parse(localStorage.getItem(key)!).expires_at * 1000 > Date.now();
  });
  // The server's refusal is tested in three situations: in a running app, after a reload with a
  // valid-looking session, and after a reload with an expired one.
  const deleteSessions = () => app.backend.sql('delete from auth.sessions');
  await deleteSessions();
  await openTab(page, 'Rezuva Vo');
  await expectVisible(page, /^You were signed out/);

  await signIn(page, email, 'secret1');
  await expectVisible(page, '@thabo');
  await deleteSessions();
  await reload(page);
  await expectVisible(page, /^You were signed out/);

  await signIn(page, email, 'secret1');
  await expectVisible(page, '@thabo');
  await deleteSessions();
  await nextDay();
  await reload(page);
  await page.getByRole('button', { name: JOIN_BUTTON_LABEL }).waitFor();
});
