/** Only a browser's page shows something before the app runs. */
export const isOpening = () => false;
export const takeOver = () => {};
