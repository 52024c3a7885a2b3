/** Creates an event emitter without a payload. */
export function createSignal() {
  const listeners = new Set<() => void>();
  return {
    emit() {
      // Listeners may unsubscribe each other during the loop, so iterate over a copy.
      for (const listener of [...listeners]) if (listeners.has(listener)) listener();
    },
    /** Adds a listener. Returns an unsubscribe function. */
    watch(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
