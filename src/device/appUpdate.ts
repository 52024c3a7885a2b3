/** A phone brings its own code along. */
export const appUpdate = {
  isOut: () => false,
  watch: (_listener: () => void) => () => {},
  look: async () => false,
  take() {},
};
