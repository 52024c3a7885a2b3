declare global {
  /** What the page asked the backend before the app's code had come (`scripts/page.ts`). */
  var askedAhead: { url: string; token: string; answer: Promise<Response | null> } | undefined;
}

/** Takes over the answer that is on its way already; all else, and what failed, is asked as usual. */
export const backendFetch: typeof fetch = async (input, init) => {
  const ahead = globalThis.askedAhead;
  if (ahead && String(input) === ahead.url) {
    globalThis.askedAhead = undefined;
    const isSame = new Headers(init?.headers).get('authorization') === `Bearer ${ahead.token}`;
    const answer = isSame ? await ahead.answer : null;
    if (answer?.ok) return answer;
  }
  return fetch(input, init);
};
