/** Tells whoever wants to hear that something has happened. */
export function createSignal() {
  const listeners = new Set<() => void>();
  return {
    emit() {
      // One may end another, or begin anew.
      for (const listener of [...listeners]) if (listeners.has(listener)) listener();
    },
    /** Answers its own end. */
    watch(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
