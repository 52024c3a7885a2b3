/** Only a browser's page shows something before the app runs. */
export const isStaticShellVisible = () => false;
export const replaceStaticShell = () => {};
