/** Only web pages send requests before the app has loaded. */
export const backendFetch: typeof fetch = (input, init) => fetch(input, init);
