import type { DatabaseClient } from '../database';
import { ApiError } from '../errors';

export interface UserRow {
  id: string;
  email: string;
  encrypted_password: string | null;
  email_confirmed_at: Date | null;
  last_sign_in_at: Date | null;
  raw_app_meta_data: Record<string, unknown> | null;
  raw_user_meta_data: Record<string, unknown> | null;
  created_at: Date;
  updated_at: Date;
  banned_until: Date | null;
  email_change: string | null;
}

/** Returns the user in the format of the client library. */
export const userJson = (user: UserRow) => ({
  id: user.id,
  aud: 'authenticated',
  role: 'authenticated',
  email: user.email,
  ...(user.email_change && { new_email: user.email_change }),
  phone: '',
  email_confirmed_at: user.email_confirmed_at,
  confirmed_at: user.email_confirmed_at,
  last_sign_in_at: user.last_sign_in_at,
  app_metadata: { provider: 'email', providers: ['email'], ...user.raw_app_meta_data },
  user_metadata: user.raw_user_meta_data ?? {},
  identities: [
    {
      identity_id: user.id,
      id: user.id,
      user_id: user.id,
      identity_data: { sub: user.id, email: user.email },
      provider: 'email',
      created_at: user.created_at,
      updated_at: user.updated_at,
      last_sign_in_at: user.last_sign_in_at,
    },
  ],
  created_at: user.created_at,
  updated_at: user.updated_at,
  is_anonymous: false,
});

export function refuseBannedUser(user: UserRow) {
  if (user.banned_until && user.banned_until > new Date())
    throw new ApiError(400, { code: 'user_banned', message: 'User is banned' });
}

export function checkEmail(email: unknown): string {
  const text = typeof email === 'string' ? email.trim().toLowerCase() : '';
  if (text.length > 254 || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)) {
    throw new ApiError(400, {
      code: 'validation_failed',
      message: 'Unable to validate email address: invalid format',
    });
  }
  return text;
}

export function checkPassword(password: unknown): string {
  if (typeof password !== 'string' || password.length < 6) {
    throw new ApiError(422, {
      code: 'weak_password',
      message: 'Password should be at least 6 characters.',
      weak_password: { reasons: ['length'] },
    });
  }
  if (Buffer.byteLength(password) > 72) {
    throw new ApiError(422, {
      code: 'validation_failed',
      message: 'Password cannot be longer than 72 characters',
    });
  }
  return password;
}

/** SQL that hashes a parameter with bcrypt, like the hosted platform. */
export const hashPasswordSql = (parameter: string) =>
  `extensions.crypt(${parameter}, extensions.gen_salt('bf', 10))`;

/** Finds a user by email and password. Takes equally long for unknown emails. */
export async function findUserByPassword(
  client: DatabaseClient,
  email: string,
  password: string,
): Promise<UserRow | null> {
  const {
    rows: [row],
  } = await client.query(
    `select u.*, extensions.crypt($2, coalesce(u.encrypted_password, extensions.gen_salt('bf', 10))) = u.encrypted_password as right
       from (select 1) one left join auth.users u on lower(u.email) = $1`,
    [email, password],
  );
  return row?.right ? row : null;
}
