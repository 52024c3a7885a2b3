import { createSignal } from '../../core/signal';
import { type ToastType, URGENT_TOAST_MS } from '../../core/toast';

/** Returns the default display time. Success messages are short, so they disappear sooner. */
const defaultDurationOf = (type: string) => (type === 'success' ? 2000 : 3000);

export type ToastRecord = {
  id: number;
  message: string;
  type: string;
  duration: number;
  isUrgent: boolean;
};

const isLongerThanDefault = ({ type, duration }: ToastRecord) => duration > defaultDurationOf(type);

/** Shows toasts one at a time, in order. Urgent ones go first. */
export function createToastQueue() {
  let waitingToasts: ToastRecord[] = [];
  const changes = createSignal();
  let current: ToastRecord | null = null;
  let shownAt = 0;
  let nextId = 1;

  const showNext = (next: ToastRecord | null) => {
    current = next;
    shownAt = Date.now();
    changes.emit();
  };
  /**
   * Interrupts a long message, to show it again later for its remaining time. Returns false if no long
   * message is visible.
   */
  const postponeCurrent = () => {
    if (!current || !isLongerThanDefault(current)) return false;
    const remainingMs = current.duration - (Date.now() - shownAt);
    waitingToasts.unshift({ ...current, duration: Math.max(remainingMs, defaultDurationOf(current.type)) });
    return true;
  };

  return {
    show(message: string, type: ToastType | (string & {}) = 'info', duration = defaultDurationOf(type)) {
      const isUrgent = duration >= URGENT_TOAST_MS;
      const toast = { id: nextId++, message, type, duration, isUrgent };
      const isResult = type === 'success' || type === 'error';
      if (isUrgent) {
        // Drop earlier urgent messages, since a newer one may correct them: "Not the north gate, the south
        // gate".
        waitingToasts = waitingToasts.filter((queuedToast) => !queuedToast.isUrgent);
        if (!current?.isUrgent) postponeCurrent();
        showNext(toast);
      } else if (!current || (isResult && postponeCurrent())) showNext(toast);
      else {
        const firstLongIndex = isResult ? waitingToasts.findIndex(isLongerThanDefault) : -1;
        waitingToasts.splice(firstLongIndex < 0 ? waitingToasts.length : firstLongIndex, 0, toast);
      }
    },
    /** Called when the toast has left the screen. */
    done(id: number) {
      if (current?.id === id) showNext(waitingToasts.shift() ?? null);
    },
    current: () => current,
    watch: changes.watch,
  };
}
