const listeners = new Set<() => void>();

/** The backend answers after it did not, though the device may have been connected all along. */
export const backAgain = {
  watch(listener: () => void) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  tell() {
    for (const listener of listeners) listener();
  },
};
