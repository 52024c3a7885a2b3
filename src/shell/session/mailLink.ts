export interface MailLink {
  token_hash: string;
  type: 'recovery' | 'signup' | 'email' | 'email_change' | 'invite' | 'magiclink';
}

/** Links of our mails open in a browser, never in the phone app. */
export const takeMailLink = (): MailLink | null => null;

/** Who came through such a link and has yet to choose a new password. */
export const pendingPasswordReset = {
  isOf: (_userId?: string, _token?: string) => false,
  note(_userId: string | null, _token?: string) {},
};
