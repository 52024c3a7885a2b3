import { startBackend, type TestBackend } from '../testing';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
}, 60_000);
afterAll(() => backend.stop());

const signUp = async (email: string, password = 'first-light') => {
  const client = backend.guest();
  const { data, error } = await client.auth.signUp({
    email,
    password,
    options: { data: { city: 'Durban' } },
  });
  expect(error).toBeNull();
  return { client, user: data.user!, session: data.session! };
};

const mailedToken = async (to: string) => {
  const mails = (await (await fetch(`${backend.url}/mails`)).json()) as { to: string; link: string }[];
  return new URL(mails.find((mail) => mail.to === to)!.link);
};

test('signs up, signs in, reads, updates and signs out', async () => {
  const { user } = await signUp('thandi@example.com');
  expect(user.user_metadata.city).toBe('Durban');

  const client = backend.guest();
  const { data } = await client.auth.signInWithPassword({
    email: 'Thandi@Example.com',
    password: 'first-light',
  });
  expect(data.user?.id).toBe(user.id);
  expect((await client.auth.getUser()).data.user?.id).toBe(user.id);
  await client.auth.updateUser({ data: { city: 'Soweto' } });
  expect((await client.auth.getUser()).data.user?.user_metadata.city).toBe('Soweto');

  const token = data.session!.access_token;
  await client.auth.signOut();
  const { error } = await backend.guest().auth.getUser(token);
  expect(error?.name).toBe('AuthSessionMissingError');
});

test.each([
  [
    'email address already registered',
    { email: 'taken@example.com', password: 'whatever' },
    'user_already_exists',
  ],
  ['short password', { email: 'short@example.com', password: 'five5' }, 'weak_password'],
  ['invalid email address', { email: 'nobody', password: 'whatever' }, 'validation_failed'],
])('refuses a sign-up: %s', async (_, credentials, code) => {
  if (code === 'user_already_exists') await signUp('taken@example.com');
  const { error } = await backend.guest().auth.signUp(credentials);
  expect(error?.code).toBe(code);
});

test("doesn't disclose why the database refuses an account", async () => {
  const data = { birth_date: new Date().toISOString().slice(0, 10) };
  const child = { email: 'child@example.com', password: 'whatever', options: { data } };
  const { error } = await backend.guest().auth.signUp(child);
  expect(error).toMatchObject({ status: 500 });
  expect(error?.message).not.toContain('13');
});

test('refuses even the correct password after ten wrong ones', async () => {
  await signUp('guessed@example.com');
  const attempt = async (password: string) =>
    (await backend.guest().auth.signInWithPassword({ email: 'guessed@example.com', password })).error?.code;
  for (let i = 0; i < 10; i++) expect(await attempt(`guess-${i}`)).toBe('invalid_credentials');
  expect(await attempt('first-light')).toBe('over_request_rate_limit');

  const concurrentSignIns = Array.from({ length: 14 }, (_, i) =>
    backend.guest().auth.signInWithPassword({ email: 'rushed@example.com', password: `guess-${i}` }),
  );
  const codes = (await Promise.all(concurrentSignIns)).map(({ error }) => error?.code);
  expect(codes.filter((code) => code === 'invalid_credentials')).toHaveLength(10);
});

test('rotates refresh tokens, and ends the session for outdated ones', async () => {
  const { session } = await signUp('rotating@example.com');
  const refresh = async (token: string) => backend.guest().auth.refreshSession({ refresh_token: token });
  const second = await refresh(session.refresh_token);
  expect(second.data.session!.refresh_token).not.toBe(session.refresh_token);
  // If the response was lost, the old token can be used again and returns the same new token.
  expect((await refresh(session.refresh_token)).data.session!.refresh_token).toBe(
    second.data.session!.refresh_token,
  );
  const third = await refresh(second.data.session!.refresh_token);
  expect((await refresh(session.refresh_token)).error?.code).toBe('refresh_token_already_used');
  expect((await refresh(third.data.session!.refresh_token)).error?.code).toBe('refresh_token_not_found');
  expect((await refresh('a.0.b')).error?.code).toBe('refresh_token_not_found');
});

test('resets a password through a one-time link to the app only', async () => {
  const email = 'forgetful@example.com';
  const { session: elsewhere } = await signUp(email);
  expect((await backend.guest().auth.resetPasswordForEmail('unknown@example.com')).error).toBeNull();
  await backend.guest().auth.resetPasswordForEmail(email, { redirectTo: 'https://evil.example/take' });
  const link = await mailedToken(email);
  expect(link.origin).toBe('http://localhost:8081');

  const client = backend.guest();
  const events: string[] = [];
  client.auth.onAuthStateChange((event) => void events.push(event));
  const verify = { token_hash: link.searchParams.get('token_hash')!, type: 'recovery' as const };
  expect((await client.auth.verifyOtp(verify)).data.user?.email).toBe(email);
  expect(events).toContain('PASSWORD_RECOVERY');
  expect((await client.auth.updateUser({ password: 'second-light' })).error).toBeNull();
  expect((await backend.guest().auth.verifyOtp(verify)).error?.code).toBe('otp_expired');

  const signIn = (password: string) => backend.guest().auth.signInWithPassword({ email, password });
  expect((await signIn('first-light')).error?.code).toBe('invalid_credentials');
  expect((await signIn('second-light')).error).toBeNull();
  expect((await backend.guest().auth.getUser(elsewhere.access_token)).error).not.toBeNull();

  // A day after the sign-in, a stolen phone can't change the password.
  await backend.sql(`update auth.sessions set created_at = created_at - interval '25 hours'`);
  expect((await client.auth.refreshSession()).error).toBeNull();
  const lateUpdate = await client.auth.updateUser({ password: 'third-light' });
  expect(lateUpdate.error?.code).toBe('reauthentication_needed');
  expect((await signIn('third-light')).error?.code).toBe('invalid_credentials');
});

describe('a new email address', () => {
  const requestChange = async (name: string) => {
    const [oldEmail, newEmail] = [`${name}@old.example`, `${name}@new.example`];
    const { client, user } = await signUp(oldEmail);
    expect((await client.auth.updateUser({ email: newEmail })).error).toBeNull();
    const [oldToken, newToken] = await Promise.all(
      [oldEmail, newEmail].map(async (email) => (await mailedToken(email)).searchParams.get('token_hash')!),
    );
    return { id: user.id, oldEmail, newEmail, oldToken, newToken };
  };
  const confirm = async (token: string) =>
    (await backend.guest().rpc('confirm_email_change', { p_token_hash: token }).throwOnError()).data;
  const emailOf = async (id: string) =>
    (await backend.sql('select email from auth.users where id = $1', [id]))[0].email;

  test('replaces the old one after both links, which sign nobody in', async () => {
    const { id, oldEmail, newEmail, oldToken, newToken } = await requestChange('mover');
    await backend.guest().auth.resetPasswordForEmail(oldEmail);
    const reset = (await mailedToken(oldEmail)).searchParams.get('token_hash')!;
    expect([await confirm(newToken), await confirm(newToken)]).toEqual([false, false]);
    expect(await emailOf(id)).toBe(oldEmail);
    expect([await confirm(oldToken), await confirm(oldToken)]).toEqual([true, true]);
    expect(await emailOf(id)).toBe(newEmail);
    const verify = (token_hash: string, type: 'email_change' | 'recovery') =>
      backend.guest().auth.verifyOtp({ token_hash, type });
    expect((await verify(oldToken, 'email_change')).error?.code).toBe('otp_expired');
    expect((await verify(reset, 'recovery')).error?.code).toBe('otp_expired');
  });

  test("can't be set by the hosted sign-in server, which accepts one link", async () => {
    const { id, oldEmail } = await requestChange('one_link');
    for (const email of ['email_change', 'null'])
      await expect(
        backend.sql(`update auth.users set email = ${email}, email_change = '' where id = $1`, [id]),
      ).rejects.toThrow('both addresses have to confirm');
    expect(await emailOf(id)).toBe(oldEmail);
    await backend.sql(`update auth.users set email = 'by.admin@example.com' where id = $1`, [id]);
  });

  test('needs new links after an hour', async () => {
    const { id, oldToken, newToken } = await requestChange('slow');
    await confirm(oldToken);
    await backend.sql(
      `update auth.users set email_change_sent_at = now() - interval '61 minutes' where id = $1`,
      [id],
    );
    expect([await confirm(newToken), await confirm('')]).toEqual([null, null]);
  });

  test("can't be another account's, also if that is newer than the links", async () => {
    await signUp('owner@example.com');
    const { client } = await signUp('copy@example.com');
    expect((await client.auth.updateUser({ email: 'Owner@example.com' })).error?.code).toBe('email_exists');
    const { id, oldEmail, newEmail, oldToken, newToken } = await requestChange('late');
    await signUp(newEmail);
    expect([await confirm(oldToken), await confirm(newToken)]).toEqual([false, null]);
    expect(await emailOf(id)).toBe(oldEmail);
  });
});
