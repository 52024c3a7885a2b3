/** Whether tests drive the app: nothing opens over the page by itself. */
export const isAutomated = () =>
  globalThis.navigator?.webdriver === true || Boolean((globalThis as { __E2E__?: unknown }).__E2E__);
