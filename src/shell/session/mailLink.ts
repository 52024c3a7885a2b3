export interface MailLink {
  token_hash: string;
  type: 'recovery' | 'signup' | 'email' | 'email_change' | 'invite' | 'magiclink';
}

/** Links of our mails open in a browser, never in the phone app. */
export const takeMailLink = (): MailLink | null => null;
