/** What the address stands for when the person moves through the history. */
export type HistoryLocation = {
  /** Address of the page below all sheets. */
  page: string;
  /** Address of the sheet that lay on it, when it has one. */
  sheet: string | null;
};

let currentPage = '/';

/** Phones have no address line; their back button asks the back stack. */
export const pageHistory = {
  now: (): HistoryLocation => ({ page: currentPage, sheet: null }),
  start: (_onMove: (place: HistoryLocation) => void): HistoryLocation | null => null,
  /** Behind the app lock its page stays what it is. */
  stop() {},
  visit(address: string, _title?: string) {
    currentPage = address;
  },
  replace(_address: string, _title?: string) {},
  follow: (sheet: string): HistoryLocation => ({ page: currentPage, sheet }),
  nameSheet(_address: string | null) {},
  leaveSheet() {},
};
