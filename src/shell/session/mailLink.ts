export interface MailLink {
  token_hash: string;
  type: 'recovery' | 'signup' | 'email' | 'email_change' | 'invite' | 'magiclink';
}

/** Links in emails open in a browser, never in the native app. */
export const takeMailLink = (): MailLink | null => null;

/** Does nothing, because recovery links never open in native apps. */
export const pendingPasswordReset = {
  isFor: (_userId?: string, _token?: string) => false,
  set(_userId: string | null, _token?: string) {},
};
