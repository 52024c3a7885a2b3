interface Backend {
  url: string;
  anonKey: string;
}

/**
 * Points the app's own client at a test's backend. Import what you test after it, with `await import(…)`:
 * settings are read when the first module asks for them.
 */
export async function useAppBackend({ url, anonKey }: Backend) {
  process.env.EXPO_PUBLIC_BACKEND_URL = url;
  process.env.EXPO_PUBLIC_BACKEND_KEY = anonKey;
  const { backendClient } = await import('./backendClient');
  const { sessionStore } = await import('./sessionStore');
  const { SESSION_KEY } = await import('./ownSession');
  const { services } = await import('./services');
  return {
    backendClient,
    services,
    /** Lays the person's session down as an earlier run of the app would have left it. */
    async signIn({ id, token }: { id: string; token: string }) {
      const session = {
        access_token: token,
        refresh_token: 'none',
        token_type: 'bearer',
        expires_in: 3600,
        expires_at: Math.floor(Date.now() / 1000) + 3600,
        user: { id },
      };
      await sessionStore.setItem(SESSION_KEY, JSON.stringify(session));
      await services.realtime.setAuth();
    },
    /** Forgets the sign-in here; the person's token stays good. */
    async becomeGuest() {
      await sessionStore.removeItem(SESSION_KEY);
      await services.realtime.setAuth();
    },
    /** Ends timers and sockets, so that the test run can end. */
    async close() {
      await services.auth.stopAutoRefresh();
      await services.removeAllChannels();
    },
  };
}
