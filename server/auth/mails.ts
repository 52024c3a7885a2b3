import { createHash, randomBytes } from 'node:crypto';
import type { BackendContext } from '../app';
import type { DatabaseClient } from '../database';

export interface Mail {
  to: string;
  subject: string;
  text: string;
  link: string;
  at: string;
}

/** Emails aren't sent in development: they are printed and listed at /mails. */
export const sentMails: Mail[] = [];

const SUBJECTS = {
  recovery: ['Reset your password', 'Choose a new password here:'],
  signup: ['Confirm your e-mail', 'Welcome! Confirm your address here:'],
  magiclink: ['Confirm your e-mail', 'Welcome! Confirm your address here:'],
  email_change: ['Confirm your new e-mail', 'Confirm your new address here:'],
} as const;

export type LinkKind = keyof typeof SUBJECTS;

export const hashLinkToken = (token: string) => createHash('sha256').update(token).digest('hex');

/** Sends a one-time link to one of the app's web origins. Unknown origins are replaced by the first one. */
export async function sendLink(
  backend: BackendContext,
  client: DatabaseClient,
  user: { id: string; email: string },
  kind: LinkKind,
  redirectTo: string | undefined,
  newEmail?: string,
) {
  const token = randomBytes(24).toString('base64url');
  await client.query('delete from auth.one_time_links where user_id = $1 and kind = $2', [user.id, kind]);
  await client.query(
    'insert into auth.one_time_links (token_hash, user_id, kind, new_email) values ($1, $2, $3, $4)',
    [hashLinkToken(token), user.id, kind, newEmail ?? null],
  );
  const { webOrigins, publicUrl, appFolder } = backend.settings;
  const origins = appFolder ? [publicUrl, ...webOrigins] : webOrigins;
  const requestedOrigin = redirectTo && URL.canParse(redirectTo) ? new URL(redirectTo).origin : '';
  const origin = origins.includes(requestedOrigin) ? requestedOrigin : origins[0];
  const link = `${origin}/mail?token_hash=${token}&type=${kind}`;
  const [subject, intro] = SUBJECTS[kind];
  const to = newEmail ?? user.email;
  sentMails.unshift({ to, subject, text: `${intro}\n${link}`, link, at: new Date().toISOString() });
  sentMails.length = Math.min(sentMails.length, 100);
  if (process.env.NODE_ENV !== 'test') console.log(`[mail] to ${to}: ${subject}\n       ${link}`);
}
