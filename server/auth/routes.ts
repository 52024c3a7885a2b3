import { type Context, Hono } from 'hono';
import type { BackendContext } from '../app';
import { type Caller, callerOf } from '../callers';
import type { DatabaseClient } from '../database';
import { ApiError, readJsonObject } from '../errors';
import { AttemptLimiter } from './attemptLimiter';
import { hashLinkToken, type LinkKind, sendEmailChangeLinks, sendLink } from './mails';
import { closeSessions, isRecentSignIn, openSession, readSessionUser, refreshSession } from './sessions';
import {
  checkEmail,
  checkPassword,
  findUserByPassword,
  hashPasswordSql,
  type UserRow,
  userJson,
} from './users';

const LINK_LIFETIME_HOURS = 1;

/**
 * Logs a database error and throws a general one. Like on the hosted platform, the response doesn't disclose
 * the database's reason.
 */
const hideDatabaseRefusal = (action: string) => (error: unknown) => {
  const { severity, constraint, message } = error as {
    severity?: string;
    constraint?: string;
    message: string;
  };
  if (!severity) throw error;
  if (constraint === 'users_email_key')
    throw new ApiError(422, { code: 'user_already_exists', message: 'User already registered' });
  console.error('[auth]', message);
  throw new ApiError(500, { code: 'unexpected_failure', message: `Database error ${action}` });
};

/** Changes the password and ends the user's other sessions. */
async function changePassword(client: DatabaseClient, caller: Caller, user: UserRow, newPassword: unknown) {
  const password = checkPassword(newPassword);
  if (!(await isRecentSignIn(client, caller))) {
    throw new ApiError(400, {
      code: 'reauthentication_needed',
      message: 'Password update requires reauthentication',
    });
  }
  if (await findUserByPassword(client, user.email, password)) {
    throw new ApiError(422, {
      code: 'same_password',
      message: 'New password should be different from the old password.',
    });
  }
  await client.query(`update auth.users set encrypted_password = ${hashPasswordSql('$2')} where id = $1`, [
    user.id,
    password,
  ]);
  await client.query('delete from auth.sessions where user_id = $1 and id::text <> $2', [
    user.id,
    String(caller.claims.session_id),
  ]);
}

/** Sends a link to both addresses, also if new accounts needn't confirm theirs. */
async function requestEmailChange(
  backend: BackendContext,
  client: DatabaseClient,
  user: UserRow,
  newEmail: string,
  redirectTo: string | undefined,
) {
  const { rowCount } = await client.query('select from auth.users where lower(email) = $1', [newEmail]);
  if (rowCount) {
    throw new ApiError(422, {
      code: 'email_exists',
      message: 'A user with this email address has already been registered',
    });
  }
  await sendEmailChangeLinks(backend, client, user, newEmail, redirectTo);
}

/** Routes for accounts and sessions, compatible with the Supabase auth client. */
export function authRoutes(backend: BackendContext) {
  const { database, settings } = backend;
  const routes = new Hono();
  const passwordTries = new AttemptLimiter(10);
  const mailTries = new AttemptLimiter(5);

  routes.onError((error, context) => {
    if (!(error instanceof ApiError)) throw error;
    context.header('x-supabase-api-version', '2024-01-01');
    return context.json(
      { ...error.body, error_code: error.body.code, msg: error.message },
      error.status as 400,
    );
  });

  routes.use(async (context, next) => {
    await callerOf(settings.jwtSecret, context.req.raw.headers);
    context.header('x-supabase-api-version', '2024-01-01');
    await next();
  });

  const caller = (context: Context) => callerOf(settings.jwtSecret, context.req.raw.headers);

  routes.get('/settings', (context) =>
    context.json({
      external: { email: true },
      disable_signup: false,
      mailer_autoconfirm: !settings.confirmEmail,
    }),
  );

  routes.post('/signup', async (context) => {
    const body = await readJsonObject(context);
    const email = checkEmail(body.email);
    const password = checkPassword(body.password);
    const result = await database
      .transaction(async (client) => {
        const {
          rows: [user],
        } = await client.query<UserRow>(
          `insert into auth.users (id, email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data)
           values (gen_random_uuid(), $1, ${hashPasswordSql('$2')}, $3, '{"provider":"email","providers":["email"]}', $4) returning *`,
          [email, password, settings.confirmEmail ? null : new Date(), JSON.stringify(body.data ?? {})],
        );
        if (!settings.confirmEmail) return openSession(backend, client, user.id);
        await sendLink(backend, client, user, 'signup', context.req.query('redirect_to'));
        return userJson(user);
      })
      .catch(hideDatabaseRefusal('saving new user'));
    return context.json(result);
  });

  routes.post('/token', async (context) => {
    const body = await readJsonObject(context);
    const grant = context.req.query('grant_type');
    if (grant === 'refresh_token')
      return context.json(await refreshSession(backend, String(body.refresh_token ?? '')));
    if (grant !== 'password') {
      throw new ApiError(400, { code: 'unsupported_grant_type', message: 'Unsupported grant type' });
    }
    const email = typeof body.email === 'string' ? body.email.trim().toLowerCase() : '';
    // Count the attempt before checking the password, so that parallel attempts can't bypass the limit.
    passwordTries.check(email);
    passwordTries.count(email);
    return context.json(
      await database.transaction(async (client) => {
        const user = await findUserByPassword(client, email, String(body.password ?? ''));
        if (!user) {
          throw new ApiError(400, { code: 'invalid_credentials', message: 'Invalid login credentials' });
        }
        passwordTries.forget(email);
        if (!user.email_confirmed_at) {
          throw new ApiError(400, { code: 'email_not_confirmed', message: 'Email not confirmed' });
        }
        return openSession(backend, client, user.id);
      }),
    );
  });

  /** Sends a link by email. The response doesn't disclose whether the account exists. */
  const mailLink = async (context: Context, kind: LinkKind) => {
    const email = checkEmail((await readJsonObject(context)).email);
    mailTries.check(email);
    mailTries.count(email);
    await database.transaction(async (client) => {
      const {
        rows: [user],
      } = await client.query<UserRow>('select * from auth.users where lower(email) = $1', [email]);
      if (user && (kind !== 'signup' || !user.email_confirmed_at)) {
        await sendLink(backend, client, user, kind, context.req.query('redirect_to'));
      }
    });
    return context.json({});
  };
  routes.post('/recover', (context) => mailLink(context, 'recovery'));
  routes.post('/resend', (context) => mailLink(context, 'signup'));
  routes.post('/otp', (context) => mailLink(context, 'magiclink'));

  routes.post('/verify', async (context) => {
    const { token_hash: token, type } = await readJsonObject(context);
    const kind = type === 'email' ? 'signup' : type;
    return context.json(
      await database.transaction(async (client) => {
        const {
          rows: [link],
        } = await client.query(
          `delete from auth.one_time_tokens where token_hash = $1 and kind = $2
             returning user_id, created_at > now() - make_interval(hours => $3) as fresh`,
          [hashLinkToken(String(token ?? '')), kind, LINK_LIFETIME_HOURS],
        );
        if (!link?.fresh) {
          throw new ApiError(403, { code: 'otp_expired', message: 'Email link is invalid or has expired' });
        }
        await client.query(
          `update auth.users set email_confirmed_at = coalesce(email_confirmed_at, now()), updated_at = now()
             where id = $1`,
          [link.user_id],
        );
        return openSession(backend, client, link.user_id);
      }),
    );
  });

  routes.get('/user', async (context) =>
    context.json(userJson(await readSessionUser(backend, await caller(context)))),
  );

  routes.put('/user', async (context) => {
    const body = await readJsonObject(context);
    const who = await caller(context);
    const user = await readSessionUser(backend, who);
    const updated = await database
      .transaction(async (client) => {
        if (body.password !== undefined) await changePassword(client, who, user, body.password);
        const email = body.email === undefined ? user.email : checkEmail(body.email);
        if (email !== user.email)
          await requestEmailChange(backend, client, user, email, context.req.query('redirect_to'));
        const {
          rows: [row],
        } = await client.query<UserRow>(
          `update auth.users set raw_user_meta_data = coalesce(raw_user_meta_data, '{}') || $2, updated_at = now()
             where id = $1 returning *`,
          [user.id, JSON.stringify(body.data ?? {})],
        );
        return row;
      })
      .catch(hideDatabaseRefusal('updating user'));
    return context.json(userJson(updated));
  });

  routes.post('/logout', async (context) => {
    await closeSessions(backend, await caller(context), context.req.query('scope') ?? 'global');
    return context.body(null, 204);
  });

  return routes;
}
