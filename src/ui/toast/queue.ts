import { createSignal } from '../../core/signal';
import { URGENT_MS } from '../../core/tell';

export type ToastType = 'success' | 'error' | 'info' | 'vibe' | 'warning';

/** What went well is seen at a glance. */
const timeFor = (type: string) => (type === 'success' ? 2000 : 3000);

export type ToastRecord = {
  id: number;
  message: string;
  type: string;
  duration: number;
  isUrgent: boolean;
};

const isLong = ({ type, duration }: ToastRecord) => duration > timeFor(type);

/** One at a time, in the order they were asked for, each after the one before has left; what can't wait goes before. */
export function createToastQueue() {
  let waiting: ToastRecord[] = [];
  const changes = createSignal();
  let current: ToastRecord | null = null;
  let since = 0;
  let nextId = 1;

  const bring = (next: ToastRecord | null) => {
    current = next;
    since = Date.now();
    changes.tell();
  };
  /** What has long to be read makes room, and comes back for the rest of its time. */
  const makeRoom = () => {
    if (!current || !isLong(current)) return false;
    const left = current.duration - (Date.now() - since);
    waiting.unshift({ ...current, duration: Math.max(left, timeFor(current.type)) });
    return true;
  };

  return {
    show(message: string, type: ToastType | (string & {}) = 'info', duration = timeFor(type)) {
      const isUrgent = duration >= URGENT_MS;
      const toast = { id: nextId++, message, type, duration, isUrgent };
      const isAnswer = type === 'success' || type === 'error';
      if (isUrgent) {
        // "Not the north gate, the south gate": the last word alone is true.
        waiting = waiting.filter((one) => !one.isUrgent);
        if (!current?.isUrgent) makeRoom();
        bring(toast);
      } else if (!current || (isAnswer && makeRoom())) bring(toast);
      else {
        const before = isAnswer ? waiting.findIndex(isLong) : -1;
        waiting.splice(before < 0 ? waiting.length : before, 0, toast);
      }
    },
    /** The toast with this id has left the screen. */
    done(id: number) {
      if (current?.id === id) bring(waiting.shift() ?? null);
    },
    current: () => current,
    watch: changes.watch,
  };
}
