const underway = new Set<Promise<unknown>>();

/** The changes of one's own profile that have been sent and not answered yet. */
export const profileChanges = {
  follow<T>(change: Promise<T>): Promise<T> {
    underway.add(change);
    return change.finally(() => underway.delete(change));
  },
  /** Ends when those that are on their way now have arrived, or never will; null when there are none. */
  underway: () => (underway.size ? Promise.allSettled(underway) : null),
};
