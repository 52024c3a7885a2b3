export type ToastType = 'success' | 'error' | 'info' | 'warning' | 'vibe';

type ToastHandler = (message: string, type: ToastType, duration?: number) => void;

let show: ToastHandler | null = null;

/** The layer that draws toasts lends them to the services below it. */
export function setToastHandler(next: ToastHandler | null) {
  show = next;
}

/** So long stands what nobody may miss, such as the way out: it is read to its end, also by somebody who dances. */
export const URGENT_TOAST_MS = 20_000;

export const showToast = (message: string, type: ToastType = 'info', ...duration: [ms?: number]) =>
  show?.(message, type, ...duration);

/** Of a change that got no answer: it may be stored all the same. "Your vote may not count yet" */
export const showUnconfirmedToast = (what: string, ...duration: [ms?: number]) =>
  showToast(`No answer. ${what}: look here once you are connected.`, 'error', ...duration);
