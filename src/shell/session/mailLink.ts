export interface MailLink {
  token_hash: string;
  type: 'recovery' | 'signup' | 'email' | 'email_change' | 'invite' | 'magiclink';
}

/** Links in emails open in a browser, never in the native app. */
export const takeMailLink = (): MailLink | null => null;

/** Remembers users who have opened a recovery link but haven't chosen a new password yet. */
export const pendingPasswordReset = {
  isOf: (_userId?: string, _token?: string) => false,
  note(_userId: string | null, _token?: string) {},
};
