/** Only the web page has a static shell (`src/app/opening`). */
export const isStaticShellVisible = () => false;
export const replaceStaticShell = () => {};
