import { testBackend, waitUntil } from '../../core/backend/testing';
import type { NewAccount } from './account';
import { TERMS_VERSION } from './accountRules';

const world = testBackend();

const account: NewAccount = {
  username: '@lebo',
  email: ' Lebo@example.com ',
  password: 'secret1',
  name: ' Lebo Mokoena ',
  city: 'Vilakazi Street, Soweto',
  gender: 'Woman',
  interests: ['Sports', 'Music'],
  birth_date: '1999-03-14',
  birth_year: 1999,
  wantsEmail: false,
  confirmLater: true,
};
const bare: NewAccount = {
  ...account,
  name: '',
  city: ' ',
  gender: '',
  interests: [],
  birth_date: null,
  birth_year: null,
};

const stored = async (email: string) => {
  const [row] = await world.backend.sql(
    `select p.*, p.birth_date::text from profiles p join auth.users u using (id) where lower(u.email) = lower($1)`,
    [email],
  );
  return row;
};

/** Runs `work` without a connection and returns its result. */
async function unplugged<T>(work: () => Promise<T>) {
  const fetched = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const consoleError = jest.spyOn(console, 'error').mockReturnValue();
  const result = await work();
  fetched.mockRestore();
  consoleError.mockRestore();
  return result;
}

test('creates the profile and sends a confirmation email', async () => {
  const { signUp } = await import('./account');
  expect(await signUp(account)).toMatchObject({ signedIn: true, handle: 'lebo', isMailed: true });
  const mails = await (await fetch(`${world.backend.url}/mails`)).json();
  expect(mails[0]).toMatchObject({ to: expect.stringMatching(/^lebo@/i), subject: 'Confirm your e-mail' });
  expect(await stored('lebo@example.com')).toMatchObject({
    username: 'lebo',
    display_name: 'Lebo Mokoena',
    location: 'Vilakazi Street, Soweto',
    city: 'Soweto',
    gender: 'Woman',
    interests: ['Sports', 'Music'],
    birth_date: '1999-03-14',
    birth_year: 1999,
    wants_email: false,
    confirm_later: true,
    is_discoverable: true,
    identity_mode: 'public',
    terms_version: TERMS_VERSION,
    terms_accepted_at: expect.any(Date),
  });

  await signUp({ ...bare, username: 'thabo', email: 'thabo@example.com', wantsEmail: true });
  expect(await stored('thabo@example.com')).toMatchObject({
    display_name: 'thabo',
    city: null,
    gender: null,
    interests: [],
    birth_date: null,
    wants_email: true,
  });
});

test('isUsernameTaken ignores case, but no other difference', async () => {
  const { isUsernameTaken } = await import('./account');
  await world.backend.person('dj.sipho');
  expect(await Promise.all(['DJ.Sipho', 'dj_sipho', 'djxsipho'].map(isUsernameTaken))).toEqual([
    true,
    false,
    false,
  ]);
});

test('lets the user choose another username if it was just taken', async () => {
  const { signUp, changeUsername } = await import('./account');
  await world.backend.person('quick');
  const lateAccount = await signUp({ ...bare, username: 'Quick', email: 'late@example.com' });
  if ('problem' in lateAccount) throw new Error(lateAccount.problem);
  expect(lateAccount.handle).toMatch(/^raroz_/);
  expect(await changeUsername(lateAccount.userId, 'QUICK')).toBe('@QUICK is taken — try another username.');
  expect(await changeUsername(lateAccount.userId, 'too quick')).toMatch(/^Username must be 3–24 characters/);
  expect(await changeUsername(lateAccount.userId, '@quicker')).toBeNull();
  expect((await stored('late@example.com')).username).toBe('quicker');
});

test('distinguishes refusals from connection errors', async () => {
  const { signIn, signUp, requestPasswordReset } = await import('./account');
  const connection = expect.stringContaining('check your connection');
  expect(await signIn('lebo@example.com', 'wrong!')).toBe('Incorrect email or password. Please try again.');
  expect(await signIn('nobody@example.com', 'secret1')).toBe(
    'Incorrect email or password. Please try again.',
  );
  expect(await unplugged(() => signIn('lebo@example.com', 'secret1'))).toEqual(connection);
  expect(await signIn(' lebo@example.com ', 'secret1')).toBeNull();

  expect(await signUp(account)).toEqual({ problem: 'This email already has an account.', isKnown: true });
  expect(await signUp({ ...account, email: 'kid@example.com', birth_date: '2020-01-01' })).toEqual({
    problem: expect.stringContaining('You must be 13 or older'),
    isKnown: false,
  });
  expect(await unplugged(() => signUp({ ...account, email: 'far@example.com' }))).toEqual({
    problem: connection,
    isKnown: false,
  });

  expect(await requestPasswordReset('lebo@example.com')).toBeNull();
  for (let times = 0; times < 5; times++) expect(await requestPasswordReset('nobody@example.com')).toBeNull();
  expect(await requestPasswordReset('nobody@example.com')).toMatch(/^Too many tries/);
  expect(await unplugged(() => requestPasswordReset('lebo@example.com'))).toEqual(connection);
});

test('completes a sign-up whose first response was lost', async () => {
  const { mayHaveAccount, signUp } = await import('./account');
  const { setToastHandler } = await import('../../core/toast');
  const { storage } = await import('../../core/store/storage');
  const patient = { ...bare, username: 'patient', email: 'patient@example.com' };
  const send = globalThis.fetch;
  for (const lost of ['/signup', '/token?grant_type=password']) {
    const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      const response = await send(input, init);
      if (String(input).includes(lost)) throw new TypeError('Failed to fetch');
      return response;
    });
    expect(await signUp(patient)).toMatchObject({ isKnown: false });
    fetchSpy.mockRestore();
  }
  expect(await Promise.all([patient.email, 'other@example.com'].map(mayHaveAccount))).toEqual([true, false]);
  const birth_date = `${new Date().getFullYear() - 15}-01-01`;
  const fuller = { ...patient, name: 'Patience', birth_date, birth_year: Number(birth_date.slice(0, 4)) };
  expect(await signUp(fuller)).toMatchObject({ signedIn: true, handle: 'patient' });
  // The data of the second attempt counts. Minors aren't discoverable.
  const since = { display_name: 'Patience', birth_date, is_discoverable: false };
  expect(await stored(patient.email)).toMatchObject(since);
  // The app has already read the profile, so it must be notified of the change.
  expect(await world.backend.sql('select user_id from profile_edits')).toContainEqual({
    user_id: (await stored(patient.email)).id,
  });
  // Empty fields in a later attempt don't overwrite stored values.
  await storage.set('zuzez_unanswered_sign_up', patient.email);
  expect(await signUp(patient)).toMatchObject({ signedIn: true });
  expect(await stored(patient.email)).toMatchObject(since);

  await storage.set('zuzez_unanswered_sign_up', patient.email);
  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (init?.method === 'PATCH' || String(input).includes('update_profile'))
      throw new TypeError('Failed to fetch');
    return send(input, init);
  });
  expect(await signUp({ ...fuller, name: 'Prudence' })).toMatchObject({ signedIn: true });
  fetchSpy.mockRestore();
  setToastHandler(null);
  expect(toasts).toEqual([expect.stringContaining('may be missing')]);

  // A much older account isn't changed.
  await world.backend.sql(`update auth.users set created_at = now() - interval '1 year' where email = $1`, [
    patient.email,
  ]);
  await storage.set('zuzez_unanswered_sign_up', patient.email);
  expect(await signUp({ ...fuller, name: 'Prudence' })).toMatchObject({ signedIn: true });
  expect(await stored(patient.email)).toMatchObject(since);
});

test('signs out offline, and only on this device', async () => {
  const { signIn } = await import('./account');
  const { restoreSession } = await import('./restoreSession');
  const { endSession } = await import('./signOut');
  const sessions = () =>
    world.backend.sql(
      `select s.id from auth.sessions s join auth.users u on u.id = s.user_id where u.email = 'lebo@example.com'`,
    );
  await signIn('lebo@example.com', 'secret1');
  const first = await restoreSession();
  const before = (await sessions()).length;
  await unplugged(() => endSession(first!.user.id));
  expect(await restoreSession()).toBeNull();
  expect(await sessions()).toHaveLength(before);

  await signIn('lebo@example.com', 'secret1');
  await endSession(first!.user.id);
  expect(await restoreSession()).toBeNull();
  expect(await sessions()).toHaveLength(before);
  await waitUntil(async () => {
    const [{ count }] = await world.backend.sql(
      `select count(*)::int from security_logs where event_type = 'AUTH_SIGNOUT' and user_id = $1`,
      [first!.user.id],
    );
    return count === 1;
  });
  expect((await stored('lebo@example.com')).is_online).toBe(false);
});

test('ignores a late sign-out response after the next sign-in', async () => {
  const { signIn } = await import('./account');
  const { restoreSession } = await import('./restoreSession');
  const { endSession } = await import('./signOut');
  const next = { email: 'next@example.com', password: 'secret1' };
  const { data } = await world.backend.guest().auth.signUp(next);
  await signIn('lebo@example.com', 'secret1');
  const { id } = (await restoreSession())!.user;
  const send = globalThis.fetch;
  let releaseResponse = () => {};
  const released = new Promise<void>((resolve) => {
    releaseResponse = resolve;
  });
  let hasAnswered = false;
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await send(input, init);
    if (!String(input).includes('/logout')) return response;
    await released;
    hasAnswered = true;
    return response;
  });
  await endSession(id);
  expect(await signIn(next.email, next.password)).toBeNull();
  releaseResponse();
  await waitUntil(async () => hasAnswered);
  await new Promise((resolve) => setTimeout(resolve, 300));
  fetchSpy.mockRestore();
  expect((await restoreSession())?.user.id).toBe(data.user!.id);
});

test('keeps a session that another tab starts during the sign-out', async () => {
  const { signIn } = await import('./account');
  const { restoreSession } = await import('./restoreSession');
  const { endSession } = await import('./signOut');
  await signIn('lebo@example.com', 'secret1');
  const { id } = (await restoreSession())!.user;
  const send = globalThis.fetch;
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (String(input).includes('/rest/')) await new Promise((resolve) => setTimeout(resolve, 2000));
    return send(input, init);
  });
  const leaving = endSession(id);
  expect(await signIn('next@example.com', 'secret1')).toBeNull();
  await leaving;
  fetchSpy.mockRestore();
  expect((await restoreSession())?.user.email).toBe('next@example.com');
  expect((await world.app.services.auth.getUser()).error).toBeNull();
});

test('warns if an email link switches to another account', async () => {
  const { signIn, signUp } = await import('./account');
  const { openMailLink } = await import('./openMailLink');
  const { setToastHandler } = await import('../../core/toast');
  await signUp({ ...bare, username: 'trap', email: 'trap@example.com' });
  const [mail] = await (await fetch(`${world.backend.url}/mails`)).json();
  await signIn('lebo@example.com', 'secret1');
  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  const [, token_hash] = /token_hash=([\w-]+)/.exec(JSON.stringify(mail))!;
  await openMailLink({ token_hash, type: 'magiclink' });
  setToastHandler(null);
  expect(toasts).toEqual([expect.stringContaining('signed you in as trap@example.com')]);
});

test('names the account that an email link opens', async () => {
  const { requestPasswordReset, signUp } = await import('./account');
  const { openMailLink } = await import('./openMailLink');
  const { endSession } = await import('./signOut');
  const { setToastHandler } = await import('../../core/toast');
  const createdAccount = await signUp({ ...bare, username: 'other_trap', email: 'other_trap@example.com' });
  if ('problem' in createdAccount) throw new Error(createdAccount.problem);
  await endSession(createdAccount.userId);
  await requestPasswordReset('other_trap@example.com');
  const [mail] = await (await fetch(`${world.backend.url}/mails`)).json();
  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  await openMailLink({
    token_hash: new URL(mail.link).searchParams.get('token_hash')!,
    type: 'recovery',
  });
  setToastHandler(null);
  expect(toasts).toEqual(['You are signed in as other_trap@example.com.']);
});

test('explains why an email link is invalid', async () => {
  const { requestPasswordReset, signUp } = await import('./account');
  const { openMailLink } = await import('./openMailLink');
  const { setToastHandler } = await import('../../core/toast');
  const createdAccount = await signUp({ ...bare, username: 'late_reader', email: 'reader@example.com' });
  if ('problem' in createdAccount) throw new Error(createdAccount.problem);
  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  const open = async (type: 'magiclink' | 'recovery') => {
    const [mail] = await (await fetch(`${world.backend.url}/mails`)).json();
    await openMailLink({ token_hash: new URL(mail.link).searchParams.get('token_hash')!, type });
  };
  await world.backend.sql(`update auth.one_time_tokens set created_at = now() - interval '1 day'`);
  await open('magiclink');
  await world.backend.sql('select app.remove_person($1)', [createdAccount.userId]);
  await requestPasswordReset('reader@example.com');
  await open('recovery');
  setToastHandler(null);
  expect(toasts).toEqual([
    expect.stringContaining('Your account works without it.'),
    'This account was removed by our moderators.',
  ]);
});

test('changes the email address after both links, without revealing who has an account', async () => {
  const { signUp } = await import('./account');
  const { readEmailChange, requestEmailChange } = await import('./emailChange');
  const { openMailLink } = await import('./openMailLink');
  const { restoreSession } = await import('./restoreSession');
  const { setToastHandler } = await import('../../core/toast');
  const createdAccount = await signUp({ ...bare, username: 'mover', email: 'mover@example.com' });
  if ('problem' in createdAccount) throw new Error(createdAccount.problem);
  const me = { id: createdAccount.userId, email: 'mover@example.com' };
  const request = async (email: string) => ({
    refusal: await requestEmailChange(me, email),
    pending: (await readEmailChange(me.id))?.email,
  });
  expect((await request('mover@')).refusal).toMatch('valid email');
  expect((await request(' Mover@example.com')).refusal).toMatch('already sign in');
  expect(await unplugged(() => request('new@example.com'))).toEqual({
    refusal: 'No links were sent — check your connection.',
    pending: undefined,
  });
  expect(await request('lebo@example.com')).toEqual({ refusal: null, pending: 'lebo@example.com' });
  expect((await request('new@example.com')).refusal).toMatch('Wait a minute');
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000);
  expect(await request('New@example.com')).toEqual({ refusal: null, pending: 'new@example.com' });
  clock.mockRestore();

  const toasts: string[] = [];
  setToastHandler((message) => toasts.push(message));
  const mails: { to: string; link: string }[] = await (await fetch(`${world.backend.url}/mails`)).json();
  expect(mails.slice(0, 2).map(({ to }) => to)).toEqual(['new@example.com', 'mover@example.com']);
  for (const { link } of [mails[0], mails[0], mails[1], mails[1]])
    await openMailLink({
      token_hash: new URL(link).searchParams.get('token_hash')!,
      type: 'email_change',
    });
  setToastHandler(null);
  expect(toasts).toEqual([
    expect.stringContaining('Now open the link in the email to your other address'),
    expect.stringContaining('Now open the link in the email to your other address'),
    'Your new email is confirmed.',
    'Your new email is confirmed.',
  ]);
  expect((await restoreSession())?.user.email).toBe('new@example.com');
});

test('ends sessions on other devices after a new password', async () => {
  const { signIn } = await import('./account');
  const { restoreSession } = await import('./restoreSession');
  const { DeviceSync } = await import('../../data/kit/deviceSync');
  const me = { email: 'lebo@example.com', password: 'secret1' };
  const owner = world.backend.guest();
  await owner.auth.signInWithPassword(me);
  await signIn(me.email, me.password);
  const { access_token, user } = (await restoreSession())!;
  const leave = DeviceSync.join(user.id);
  await world.app.listening();
  const channel = owner.channel(`own:${user.id}`, { config: { private: true } });
  await new Promise((resolve) => channel.subscribe(resolve));
  expect((await restoreSession())?.user.id).toBe(user.id);

  await world.backend.sql(`update profiles set push_token = 'this phone' where id = $1`, [user.id]);
  expect((await owner.auth.updateUser({ password: 'secret2' })).error).toBeNull();
  // Without its push token, a closed app on that device shows no more messages.
  expect((await stored(me.email)).push_token).toBeNull();
  const write = await fetch(`${world.backend.url}/rest/v1/echoes`, {
    method: 'POST',
    headers: {
      apikey: world.backend.anonKey,
      authorization: `Bearer ${access_token}`,
      'content-type': 'application/json',
    },
    body: JSON.stringify({ body: 'It was not me' }),
  });
  expect((await write.json()).message).toMatch('you were signed out');
  const read = await fetch(`${world.backend.url}/rest/v1/profiles?select=username`, {
    headers: { apikey: world.backend.anonKey, authorization: `Bearer ${access_token}` },
  });
  expect(read.status).toBe(403);
  await channel.send({ type: 'broadcast', event: 'password', payload: {} });
  await waitUntil(async () => (await restoreSession()) === null);
  leave();
  await owner.auth.updateUser({ password: me.password });
});

test('keeps a queued Touch Down after a new password elsewhere', async () => {
  const { signIn } = await import('./account');
  const { restoreSession } = await import('./restoreSession');
  const { storage } = await import('../../core/store/storage');
  const { CheckinSync } = await import('../../data/events/door/checkinSync');
  const { enqueueCheckin } = await import('../../data/events/door/checkinQueue');
  const me = { email: 'lebo@example.com', password: 'secret1' };
  const owner = world.backend.guest();
  await owner.auth.signInWithPassword(me);
  await signIn(me.email, me.password);
  const userId = (await restoreSession())!.user.id;
  const host = await world.backend.person('door_host');
  const eventId = await world.backend.insert('events', { author_id: host.id, title: 'Late Show' });
  await enqueueCheckin(storage, { eventId, userId });

  expect((await owner.auth.updateUser({ password: 'secret2' })).error).toBeNull();
  expect(await CheckinSync.drain()).toBe(0);
  // The session ends at once, instead of failing until the token expires.
  expect(await restoreSession()).toBeNull();
  await signIn(me.email, 'secret2');
  expect(await CheckinSync.drain()).toBe(1);
  await owner.auth.updateUser({ password: me.password });
});

test.each([
  ['was deleted, but the response was lost', 'erased'],
  ['still exists, but its session has ended', null],
])('reports the true state of an account that %s', async (_, end) => {
  const { signUp } = await import('./account');
  const { AccountDeletion } = await import('../../data/people/accountDeletion');
  const { restoreSession } = await import('./restoreSession');
  const email = `${end}@example.com`;
  const createdAccount = await signUp({ ...bare, username: `leaver_${end}`, email });
  if ('problem' in createdAccount) throw new Error(createdAccount.problem);
  if (!end) await world.backend.sql('delete from auth.sessions where user_id = $1', [createdAccount.userId]);
  const real = globalThis.fetch;
  const fetched = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await real(input, init);
    if (String(input).endsWith('/delete-account')) throw new TypeError('Failed to fetch');
    return response;
  });
  const response = await AccountDeletion.request(createdAccount.userId, true);
  fetched.mockRestore();
  expect(response).toBe(end);
  expect(!(await stored(email))).toBe(!!end);
  expect(await restoreSession()).toBeNull();
});

test('confirms account changes despite lost responses', async () => {
  const { AccountDeletion } = await import('../../data/people/accountDeletion');
  const { dropResponses } = await import('../../core/backend/testing');
  const leavingUser = await world.backend.person('leaver_later');
  await world.app.signIn(leavingUser);
  dropResponses('request_deletion', 3);
  expect(await AccountDeletion.request(leavingUser.id, false)).toBe('waiting');
  dropResponses('keep_account', 3);
  expect(await AccountDeletion.cancel(leavingUser.id)).toBe(true);
  await world.app.removeSession();

  // This device must not send queued check-ins, which would reveal the user's location.
  const { storage } = await import('../../core/store/storage');
  const { enqueueCheckin, readCheckinQueue } = await import('../../data/events/door/checkinQueue');
  await enqueueCheckin(storage, { eventId: 'party', userId: leavingUser.id });
  await storage.set(`draft:event:${leavingUser.id}`, '{}');
  await AccountDeletion.clearDeviceData(leavingUser.id);
  expect(await readCheckinQueue(storage)).toEqual([]);
  expect(await storage.keys('draft:')).toEqual([]);
});

test('removes the push token of this phone only', async () => {
  const { signIn } = await import('./account');
  const { restoreSession } = await import('./restoreSession');
  const { endSession } = await import('./signOut');
  const { storage } = await import('../../core/store/storage');
  const { NotificationService } = await import('../../data/notifications/notificationService');
  for (const [ringing, left] of [
    ['the other phone', 'the other phone'],
    ['this phone', null],
  ]) {
    await signIn('lebo@example.com', 'secret1');
    const { id } = (await restoreSession())!.user;
    await storage.set('zuzez_push_address', 'this phone');
    await world.backend.sql('update profiles set push_token = $1 where id = $2', [ringing, id]);
    await endSession(id);
    expect((await stored('lebo@example.com')).push_token).toBe(left);
  }

  // After an offline sign-out, the token is removed as soon as the connection returns, even without a user.
  await signIn('lebo@example.com', 'secret1');
  const { id } = (await restoreSession())!.user;
  await storage.set('zuzez_push_address', 'this phone');
  await world.backend.sql('update profiles set push_token = $1 where id = $2', ['this phone', id]);
  await unplugged(() => endSession(id));
  expect((await stored('lebo@example.com')).push_token).toBe('this phone');
  await NotificationService.removePushToken();
  expect((await stored('lebo@example.com')).push_token).toBeNull();
});

test('getGhostAlias returns the same alias as the database', async () => {
  const { getGhostAlias } = await import('../identity/privacy');
  const rows = await world.backend.sql(
    'select id, app.ghost_alias(id) as alias from (select gen_random_uuid() as id from generate_series(1, 50)) ids',
  );
  expect(rows.map(({ id }) => getGhostAlias(id))).toEqual(rows.map(({ alias }) => alias));
});
