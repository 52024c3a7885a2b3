/** Phones get new versions through the app store. */
export const appUpdate = {
  isOut: () => false,
  watch: (_listener: () => void) => () => {},
  look: async () => false,
  install() {},
};
