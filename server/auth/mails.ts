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
  email_change: [
    'Confirm your new e-mail',
    'You asked to change the email address of your account. Open this link, and the one we sent to your other address:',
  ],
} as const;

export type LinkKind = Exclude<keyof typeof SUBJECTS, 'email_change'>;

export const hashLinkToken = (token: string) => createHash('sha256').update(token).digest('hex');

const createToken = () => randomBytes(24).toString('base64url');

/** Sends a link to one of the app's web origins. Unknown origins are replaced by the first one. */
function sendMail(
  backend: BackendContext,
  to: string,
  kind: keyof typeof SUBJECTS,
  token: string,
  redirectTo: string | undefined,
) {
  const { webOrigins, publicUrl, appFolder } = backend.settings;
  const origins = appFolder ? [publicUrl, ...webOrigins] : webOrigins;
  const requestedOrigin = redirectTo && URL.canParse(redirectTo) ? new URL(redirectTo).origin : '';
  const origin = origins.includes(requestedOrigin) ? requestedOrigin : origins[0];
  const link = `${origin}/mail?token_hash=${token}&type=${kind}`;
  const [subject, intro] = SUBJECTS[kind];
  sentMails.unshift({ to, subject, text: `${intro}\n${link}`, link, at: new Date().toISOString() });
  sentMails.length = Math.min(sentMails.length, 100);
  if (process.env.NODE_ENV !== 'test') console.log(`[mail] to ${to}: ${subject}\n       ${link}`);
}

export async function sendLink(
  backend: BackendContext,
  client: DatabaseClient,
  user: { id: string; email: string },
  kind: LinkKind,
  redirectTo: string | undefined,
) {
  const token = createToken();
  await client.query('delete from auth.one_time_tokens where user_id = $1 and kind = $2', [user.id, kind]);
  await client.query('insert into auth.one_time_tokens (token_hash, user_id, kind) values ($1, $2, $3)', [
    hashLinkToken(token),
    user.id,
    kind,
  ]);
  sendMail(backend, user.email, kind, token, redirectTo);
}

/**
 * Sends a link to the current and to the new address. `confirm_email_change` reads these tokens, so they are
 * stored in the columns of the hosted platform, in the form that the links contain.
 */
export async function sendEmailChangeLinks(
  backend: BackendContext,
  client: DatabaseClient,
  user: { id: string; email: string },
  newEmail: string,
  redirectTo: string | undefined,
) {
  const currentToken = createToken();
  const newToken = createToken();
  await client.query(
    `update auth.users set email_change = $2, email_change_token_current = $3, email_change_token_new = $4,
       email_change_sent_at = now() where id = $1`,
    [user.id, newEmail, currentToken, newToken],
  );
  sendMail(backend, user.email, 'email_change', currentToken, redirectTo);
  sendMail(backend, newEmail, 'email_change', newToken, redirectTo);
}
