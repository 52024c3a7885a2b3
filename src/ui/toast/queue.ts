export type ToastType = 'success' | 'error' | 'info' | 'vibe' | 'warning';

/** What went well is seen at a glance. */
const timeFor = (type: string) => (type === 'success' ? 2000 : 3000);

export type ToastRecord = { id: number; message: string; type: string; duration: number };

/** One at a time, in the order they were asked for, each after the one before has left. */
export function createToastQueue() {
  const waiting: ToastRecord[] = [];
  const listeners = new Set<() => void>();
  let current: ToastRecord | null = null;
  let nextId = 1;

  const bringNext = () => {
    if (current || waiting.length === 0) return;
    current = waiting.shift() ?? null;
    for (const listener of listeners) listener();
  };

  return {
    show(message: string, type: ToastType | (string & {}) = 'info', duration = timeFor(type)) {
      waiting.push({ id: nextId++, message, type, duration });
      bringNext();
    },
    /** The toast with this id has left the screen. */
    done(id: number) {
      if (current?.id !== id) return;
      current = null;
      for (const listener of listeners) listener();
      bringNext();
    },
    current: () => current,
    watch(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
