import { createHmac, timingSafeEqual } from 'node:crypto';
import type { BackendContext } from '../app';
import { type Caller, signToken } from '../callers';
import type { DatabaseClient } from '../database';
import { ApiError } from '../errors';
import { refuseBannedUser, type UserRow, userJson } from './users';

const ACCESS_TOKEN_SECONDS = 3600;

/**
 * Creates a signed refresh token from the session id and a counter, so nothing that opens a session is
 * stored. The second-newest token stays valid, because its response may have been lost; an older one ends the
 * session.
 */
function createRefreshToken(secret: string, session: string, generation: number) {
  const text = `${session}.${generation}`;
  return `${text}.${createHmac('sha256', secret).update(`refresh:${text}`).digest('base64url')}`;
}

function readRefreshToken(secret: string, token: string) {
  const [session, generation] = token.split('.');
  const right = Buffer.from(createRefreshToken(secret, session, Number(generation)));
  const tokenBytes = Buffer.from(token);
  if (right.length !== tokenBytes.length || !timingSafeEqual(right, tokenBytes)) return null;
  return { session, generation: Number(generation) };
}

async function createSessionResponse(
  backend: BackendContext,
  user: UserRow,
  session: string,
  generation: number,
) {
  refuseBannedUser(user);
  const { jwtSecret, publicUrl } = backend.settings;
  const claims = {
    iss: `${publicUrl}/auth/v1`,
    sub: user.id,
    aud: 'authenticated',
    role: 'authenticated',
    email: user.email,
    session_id: session,
    app_metadata: user.raw_app_meta_data ?? {},
    user_metadata: user.raw_user_meta_data ?? {},
  };
  return {
    access_token: await signToken(jwtSecret, claims, ACCESS_TOKEN_SECONDS),
    token_type: 'bearer',
    expires_in: ACCESS_TOKEN_SECONDS,
    expires_at: Math.floor(Date.now() / 1000) + ACCESS_TOKEN_SECONDS,
    refresh_token: createRefreshToken(jwtSecret, session, generation),
    user: userJson(user),
  };
}

export async function openSession(backend: BackendContext, client: DatabaseClient, userId: string) {
  const {
    rows: [user],
  } = await client.query('update auth.users set last_sign_in_at = now() where id = $1 returning *', [userId]);
  const {
    rows: [{ id }],
  } = await client.query('insert into auth.sessions (user_id) values ($1) returning id', [userId]);
  return createSessionResponse(backend, user, id, 0);
}

export async function refreshSession(backend: BackendContext, token: string) {
  const refused = new ApiError(400, {
    code: 'refresh_token_not_found',
    message: 'Invalid Refresh Token: Refresh Token Not Found',
  });
  const read = readRefreshToken(backend.settings.jwtSecret, token);
  if (!read) throw refused;
  const result = await backend.database.transaction(async (client) => {
    const {
      rows: [session],
    } = await client.query('select * from auth.sessions where id = $1 for update', [read.session]);
    if (!session) return null;
    let { generation } = session;
    if (read.generation === generation) {
      generation++;
      await client.query('update auth.sessions set generation = $2 where id = $1', [session.id, generation]);
    } else if (read.generation !== generation - 1) {
      await client.query('delete from auth.sessions where id = $1', [session.id]);
      return 'reused' as const;
    }
    const {
      rows: [user],
    } = await client.query('select * from auth.users where id = $1', [session.user_id]);
    return createSessionResponse(backend, user, session.id, generation);
  });
  if (result === 'reused') {
    throw new ApiError(400, {
      code: 'refresh_token_already_used',
      message: 'Invalid Refresh Token: Already Used',
    });
  }
  if (!result) throw refused;
  return result;
}

/** Returns the user of a token whose session is still active. */
export async function readSessionUser(backend: BackendContext, caller: Caller): Promise<UserRow> {
  if (!caller.userId)
    throw new ApiError(403, { code: 'bad_jwt', message: 'This endpoint requires a signed-in user' });
  const {
    rows: [userRow],
  } = await backend.database.pool.query(
    `select u.*, exists (select from auth.sessions s where s.id::text = $2 and s.user_id = u.id) as is_signed_in
       from auth.users u where u.id = $1`,
    [caller.userId, String(caller.claims.session_id ?? '')],
  );
  if (!userRow)
    throw new ApiError(403, { code: 'user_not_found', message: 'User from sub claim in JWT does not exist' });
  const { is_signed_in, ...user } = userRow;
  if (!is_signed_in) {
    throw new ApiError(403, {
      code: 'session_not_found',
      message: 'Session from session_id claim in JWT does not exist',
    });
  }
  refuseBannedUser(user);
  return user;
}

/** Returns whether the caller signed in within the last day. Refreshing a token doesn't count. */
export async function isRecentSignIn(client: DatabaseClient, { claims }: Caller): Promise<boolean> {
  const { rowCount } = await client.query(
    `select from auth.sessions where id::text = $1 and created_at > now() - interval '1 day'`,
    [String(claims.session_id ?? '')],
  );
  return rowCount === 1;
}

export async function closeSessions(backend: BackendContext, caller: Caller, scope: string) {
  const session = String(caller.claims.session_id ?? '');
  const which = { local: 'id::text = $2', others: 'id::text <> $2' }[scope] ?? '($2 = $2)';
  await backend.database.pool.query(`delete from auth.sessions where user_id = $1 and ${which}`, [
    caller.userId,
    session,
  ]);
}
