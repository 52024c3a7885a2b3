const pendingUpdates = new Set<Promise<unknown>>();

/** Profile updates that have been sent but not answered yet. */
export const pendingProfileUpdates = {
  follow<T>(change: Promise<T>): Promise<T> {
    pendingUpdates.add(change);
    return change.finally(() => pendingUpdates.delete(change));
  },
  /** Resolves when all current updates have finished; null if there are none. */
  underway: () => (pendingUpdates.size ? Promise.allSettled(pendingUpdates) : null),
};
