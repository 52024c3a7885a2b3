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
  const { storageKey } = backendClient.auth as unknown as { storageKey: string };
  return {
    backendClient,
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
      await sessionStore.setItem(storageKey, JSON.stringify(session));
      await backendClient.realtime.setAuth();
    },
    /** Forgets the sign-in here; the person's token stays good. */
    async becomeGuest() {
      await sessionStore.removeItem(storageKey);
      await backendClient.realtime.setAuth();
    },
    /** Ends timers and sockets, so that the test run can end. */
    async close() {
      await backendClient.auth.stopAutoRefresh();
      await backendClient.removeAllChannels();
    },
  };
}
