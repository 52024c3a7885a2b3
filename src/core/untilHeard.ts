/** What comes from outside and may come while nobody listens, as when the app is locked: the newest waits for the next listener. */
export function untilHeard<T>() {
  let hear: ((one: T) => void) | null = null;
  let waiting: { one: T } | null = null;
  return {
    put(one: T) {
      if (hear) hear(one);
      else waiting = { one };
    },
    /** Answers the end of it. */
    watch(listener: (one: T) => void) {
      hear = listener;
      const kept = waiting;
      waiting = null;
      if (kept) listener(kept.one);
      return () => {
        if (hear === listener) hear = null;
      };
    },
  };
}
