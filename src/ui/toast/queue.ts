import { createSignal } from '../../core/signal';

export type ToastType = 'success' | 'error' | 'info' | 'vibe' | 'warning';

/** What went well is seen at a glance. */
const timeFor = (type: string) => (type === 'success' ? 2000 : 3000);

export type ToastRecord = { id: number; message: string; type: string; duration: number };

/** So long something stands at least that is meant to be read to its end. */
const READING_MS = 6000;
export const isUrgent = (type: string) => type === 'error' || type === 'warning';

/**
 * One at a time, in the order they were asked for, each after the one before has left. What went wrong, or has to be read, comes
 * before the rest, and shortens what would stand longer: "Not the north gate" may not wait behind "Leave by the north gate".
 */
export function createToastQueue() {
  const waiting: ToastRecord[] = [];
  const changes = createSignal();
  let current: ToastRecord | null = null;
  let nextId = 1;

  const hurry = () => {
    if (!current || current.duration <= READING_MS || !waiting[0] || !isUrgent(waiting[0].type)) return;
    current = { ...current, duration: READING_MS };
    changes.tell();
  };
  const bringNext = () => {
    if (current || waiting.length === 0) return;
    current = waiting.shift() ?? null;
    changes.tell();
    hurry();
  };

  return {
    show(message: string, type: ToastType | (string & {}) = 'info', duration = timeFor(type)) {
      const next = { id: nextId++, message, type, duration };
      const place = isUrgent(type) ? waiting.findIndex((one) => !isUrgent(one.type)) : -1;
      waiting.splice(place < 0 ? waiting.length : place, 0, next);
      hurry();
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
