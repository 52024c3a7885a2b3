export type NoticeType = 'success' | 'error' | 'info' | 'warning' | 'vibe';

type Show = (message: string, type: NoticeType) => void;

let show: Show | null = null;

/** The layer that draws toasts lends them to the services below it. */
export function setNotice(next: Show | null) {
  show = next;
}

export const tell = (message: string, type: NoticeType = 'info') => show?.(message, type);
