/** Native apps are installed and updated by the app stores. */
export const BrowserHints = () => null;
