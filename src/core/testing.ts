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
  return {
    backendClient,
    async signIn({ token }: { token: string }) {
      const { error } = await backendClient.auth.setSession({ access_token: token, refresh_token: 'none' });
      if (error) throw error;
    },
    /** Forgets the sign-in here; the person's token stays good. */
    async becomeGuest() {
      await backendClient.auth.signOut({ scope: 'local' });
    },
    /** Ends timers and sockets, so that the test run can end. */
    async close() {
      await backendClient.auth.stopAutoRefresh();
      await backendClient.removeAllChannels();
    },
  };
}
