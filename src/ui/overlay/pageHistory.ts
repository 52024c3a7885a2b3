/** A location in the browser's history. */
export type HistoryLocation = {
  /** URL of the page below all sheets. */
  page: string;
  /** URL of the open sheet, if it has one. */
  sheet: string | null;
};

let currentPage = '/';

/** Phones have no address bar. Their back button uses the back stack. */
export const pageHistory = {
  now: (): HistoryLocation => ({ page: currentPage, sheet: null }),
  start: (_onMove: (location: HistoryLocation) => void): HistoryLocation | null => null,
  /** Called when the app lock hides the app. Does nothing on phones. */
  stop() {},
  visit(address: string, _title?: string) {
    currentPage = address;
  },
  replace(_address: string, _title?: string) {},
  follow: (sheet: string): HistoryLocation => ({ page: currentPage, sheet }),
  nameSheet(_address: string | null) {},
  leaveSheet() {},
};
