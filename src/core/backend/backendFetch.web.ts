declare global {
  /** Requests that the page sent before the app's code had loaded (`opening/build/inlineScripts.ts`). */
  var askedAhead:
    | {
        /** Null for guests. */
        userId: string | null;
        /** Approximate location, if this browser has stored one. */
        place: { lat: number; lon: number } | null;
        token: string;
        /** Responses by URL and request body. */
        answers: Record<string, Promise<Response | null>>;
      }
    | undefined;
}

/** Uses the responses in `askedAhead`. Sends all other requests, and repeats failed ones. */
export const backendFetch: typeof fetch = async (input, init) => {
  const { token, answers } = globalThis.askedAhead ?? {};
  const requestKey = `${input}${init?.body ?? ''}`;
  const earlyResponse = answers?.[requestKey];
  if (earlyResponse) {
    delete answers[requestKey];
    const hasSameToken = new Headers(init?.headers).get('authorization') === `Bearer ${token}`;
    // Offline, the early request may never settle. Stop waiting when the caller aborts.
    const aborted = new Promise<null>((resolve) =>
      init?.signal?.addEventListener('abort', () => resolve(null)),
    );
    const response = hasSameToken ? await Promise.race([earlyResponse, aborted]) : null;
    if (response?.ok) return response;
  }
  return fetch(input, init);
};
