import { createSignal } from '../../core/signal';

export type ToastType = 'success' | 'error' | 'info' | 'vibe' | 'warning';

/** What went well is seen at a glance. */
const timeFor = (type: string) => (type === 'success' ? 2000 : 3000);

export type ToastRecord = { id: number; message: string; type: string; duration: number };

/** One at a time, in the order they were asked for, each after the one before has left. */
export function createToastQueue() {
  const waiting: ToastRecord[] = [];
  const changes = createSignal();
  let current: ToastRecord | null = null;
  let nextId = 1;

  const bringNext = () => {
    const next = current ? undefined : waiting.shift();
    if (!next) return;
    // Where others wait, "leave by the north gate" may be among them.
    current = waiting.length ? { ...next, duration: Math.min(next.duration, timeFor(next.type)) } : next;
    changes.tell();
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
      changes.tell();
      bringNext();
    },
    current: () => current,
    watch: changes.watch,
  };
}
