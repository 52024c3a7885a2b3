/** A phone brings its own code along. */
export const newVersion = {
  isOut: () => false,
  watch: (_listener: () => void) => () => {},
  look: async () => false,
  take() {},
};
