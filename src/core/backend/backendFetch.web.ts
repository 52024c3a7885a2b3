declare global {
  /** Requests that the page sent before the app's code had loaded (`opening/build/inlineScripts.ts`). */
  var earlyRequests:
    | {
        /** Null if no user is signed in. */
        userId: string | null;
        /** Approximate location, if this browser has stored one. */
        place: { lat: number; lon: number } | null;
        token: string;
        /** Responses by URL and request body. */
        responses: Record<string, Promise<Response | null>>;
      }
    | undefined;
}

/** Uses the responses in `earlyRequests`. Sends all other requests, and repeats failed ones. */
export const backendFetch: typeof fetch = async (input, init) => {
  const { token, responses } = globalThis.earlyRequests ?? {};
  const requestKey = `${input}${init?.body ?? ''}`;
  const earlyResponse = responses?.[requestKey];
  if (earlyResponse) {
    delete responses[requestKey];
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
