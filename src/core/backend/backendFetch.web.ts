declare global {
  /** What the page asked the backend before the app's code had come (`opening/build/finishPage.ts`). */
  var askedAhead:
    | {
        /** Whoever is signed in; null for a guest. */
        userId: string | null;
        /** Roughly where they are, as far as this browser knows. */
        place: { lat: number; lon: number } | null;
        token: string;
        /** By address and body. */
        answers: Record<string, Promise<Response | null>>;
      }
    | undefined;
}

/** Takes over the answers that are on their way already; all else, and what failed, is asked as usual. */
export const backendFetch: typeof fetch = async (input, init) => {
  const { token, answers } = globalThis.askedAhead ?? {};
  const requestKey = `${input}${init?.body ?? ''}`;
  const earlyResponse = answers?.[requestKey];
  if (earlyResponse) {
    delete answers[requestKey];
    const hasSameToken = new Headers(init?.headers).get('authorization') === `Bearer ${token}`;
    // On a dead line it would never come, and whoever asks has only so much patience.
    const aborted = new Promise<null>((resolve) =>
      init?.signal?.addEventListener('abort', () => resolve(null)),
    );
    const response = hasSameToken ? await Promise.race([earlyResponse, aborted]) : null;
    if (response?.ok) return response;
  }
  return fetch(input, init);
};
