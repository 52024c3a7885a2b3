import { jwtVerify, SignJWT } from 'jose';
import { ApiError } from './errors';

export type Role = 'anon' | 'authenticated' | 'service_role';

/** The sender of a request, read from its token. */
export interface Caller {
  role: Role;
  /** The signed-in user's id; null for signed-out users and server code. */
  userId: string | null;
  claims: Record<string, unknown>;
  /** IP address, set only where it is needed. */
  address?: string;
  /** Path of a REST request, which policies can read. */
  path?: string;
}

const ROLES: readonly string[] = ['anon', 'authenticated', 'service_role'];
const key = (secret: string) => new TextEncoder().encode(secret);

export const signToken = (secret: string, claims: Record<string, unknown>, seconds: number) =>
  new SignJWT(claims)
    .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
    .setIssuedAt()
    .setExpirationTime(Math.floor(Date.now() / 1000) + seconds)
    .sign(key(secret));

/** Creates the client key of a role: 'anon' ships with the app, 'service_role' never leaves the server. */
export const createRoleKey = (secret: string, role: 'anon' | 'service_role') =>
  new SignJWT({ role, iss: 'dav-orozo' }).setProtectedHeader({ alg: 'HS256', typ: 'JWT' }).sign(key(secret));

export async function verifyToken(secret: string, token: string): Promise<Caller> {
  try {
    const { payload } = await jwtVerify(token, key(secret), { algorithms: ['HS256'] });
    const role = String(payload.role);
    if (!ROLES.includes(role)) throw new Error('unknown role');
    return {
      role: role as Role,
      userId: role === 'authenticated' ? (payload.sub ?? null) : null,
      claims: payload,
    };
  } catch (error) {
    const expired = (error as { code?: string }).code === 'ERR_JWT_EXPIRED';
    throw new ApiError(401, {
      code: expired ? 'PGRST303' : 'PGRST301',
      message: expired ? 'JWT expired' : 'Invalid JWT',
    });
  }
}

/** Reads the caller from the bearer token, or else from the client key. */
export async function callerOf(secret: string, headers: Headers): Promise<Caller> {
  const bearer = headers.get('authorization')?.match(/^Bearer\s+(\S+)$/i)?.[1];
  const token = bearer ?? headers.get('apikey');
  if (!token) throw new ApiError(401, { code: 'PGRST301', message: 'No API key found in request' });
  return verifyToken(secret, token);
}
