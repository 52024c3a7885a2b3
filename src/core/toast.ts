export type ToastType = 'success' | 'error' | 'info' | 'warning' | 'vibe';

type ToastHandler = (message: string, type: ToastType, duration?: number) => void;

let show: ToastHandler | null = null;

/** Registers the toast renderer, so that layers below the UI can show toasts. */
export function setToastHandler(next: ToastHandler | null) {
  show = next;
}

/** Toast duration for urgent messages, such as evacuation notices. */
export const URGENT_TOAST_MS = 20_000;

export const showToast = (message: string, type: ToastType = 'info', ...duration: [ms?: number]) =>
  show?.(message, type, ...duration);

/**
 * Shows that a change got no response and may have been stored, with a hint such as "Your vote may not count
 * yet".
 */
export const showUnconfirmedToast = (what: string, ...duration: [ms?: number]) =>
  showToast(`No answer. ${what}: look here once you are connected.`, 'error', ...duration);
