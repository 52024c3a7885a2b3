/** Native apps send no requests before their code has loaded, unlike the web page (`backendFetch.web.ts`). */
export const backendFetch: typeof fetch = (input, init) => fetch(input, init);
