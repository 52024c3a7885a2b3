/**
 * Creates an event that keeps its latest payload until a listener subscribes. For links and taps that arrive
 * while the app is locked.
 */
export function createBufferedEvent<T>() {
  let currentListener: ((payload: T) => void) | null = null;
  let buffered: { value: T } | null = null;
  return {
    emit(payload: T) {
      if (currentListener) currentListener(payload);
      else buffered = { value: payload };
    },
    /** Replaces the listener. Returns an unsubscribe function. */
    watch(listener: (payload: T) => void) {
      currentListener = listener;
      const lastBuffered = buffered;
      buffered = null;
      if (lastBuffered) listener(lastBuffered.value);
      return () => {
        if (currentListener === listener) currentListener = null;
      };
    },
  };
}
