/** What the address stands for when the person moves through the history. */
export type Place = {
  /** Address of the page below all sheets. */
  page: string;
  /** Address of the sheet that lay on it, when it has one. */
  sheet: string | null;
};

let page = '/';

/** Phones have no address line; their back button asks the back stack. */
export const pageHistory = {
  now: (): Place => ({ page, sheet: null }),
  start: (_onMove: (place: Place) => void): Place | null => null,
  /** Behind the app lock its page stays what it is. */
  stop() {},
  visit(address: string, _title?: string) {
    page = address;
  },
  replace(_address: string, _title?: string) {},
  follow: (sheet: string): Place => ({ page, sheet }),
  nameSheet(_address: string | null) {},
  leaveSheet() {},
};
