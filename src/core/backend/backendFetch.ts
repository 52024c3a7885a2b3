/** Only a browser's page can ask ahead of the app. */
export const backendFetch: typeof fetch = (input, init) => fetch(input, init);
