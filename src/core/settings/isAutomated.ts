/** Returns whether automated tests control the app. Nothing then opens by itself. */
export const isAutomated = () =>
  globalThis.navigator?.webdriver === true || Boolean((globalThis as { __E2E__?: unknown }).__E2E__);
