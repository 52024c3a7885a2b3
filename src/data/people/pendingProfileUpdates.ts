const pendingUpdates = new Set<Promise<unknown>>();

/** The changes of one's own profile that have been sent and not answered yet. */
export const pendingProfileUpdates = {
  follow<T>(change: Promise<T>): Promise<T> {
    pendingUpdates.add(change);
    return change.finally(() => pendingUpdates.delete(change));
  },
  /** Ends when those that are on their way now have arrived, or never will; null when there are none. */
  underway: () => (pendingUpdates.size ? Promise.allSettled(pendingUpdates) : null),
};
