/** Never reports an update: phones get new versions through the app store. */
export const appUpdate = {
  isAvailable: () => false,
  watch: (_listener: () => void) => () => {},
  check: async () => false,
  install() {},
};
