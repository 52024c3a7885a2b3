/** What comes from outside and may come while nobody listens, as when the app is locked: the newest waits for the next listener. */
export function bufferedEvent<T>() {
  let currentListener: ((one: T) => void) | null = null;
  let buffered: { one: T } | null = null;
  return {
    emit(payload: T) {
      if (currentListener) currentListener(payload);
      else buffered = { one: payload };
    },
    /** Answers the end of it. */
    watch(listener: (one: T) => void) {
      currentListener = listener;
      const lastBuffered = buffered;
      buffered = null;
      if (lastBuffered) listener(lastBuffered.one);
      return () => {
        if (currentListener === listener) currentListener = null;
      };
    },
  };
}
