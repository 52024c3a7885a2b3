import { notificationTypeOf } from './notificationTypes';

/** Local hours; by default from 22 to 8. */
export interface QuietHours {
  quietEnabled?: boolean;
  quietStart?: number;
  quietEnd?: number;
}

export const notificationPriority = (type: string | null | undefined) =>
  notificationTypeOf(type).priority ?? 'normal';

const hourOr = (value: number | undefined, usual: number) => (Number.isFinite(value) ? value! : usual);

export function isQuietHours(now = new Date(), settings: QuietHours = {}): boolean {
  if (settings.quietEnabled === false) return false;
  const start = hourOr(settings.quietStart, 22);
  const end = hourOr(settings.quietEnd, 8);
  const hour = now.getHours();
  return start < end ? hour >= start && hour < end : hour >= start || hour < end;
}

/** Returns whether a notification of this type may interrupt the user now. */
export function shouldInterrupt(
  type: string | null | undefined,
  now = new Date(),
  settings: QuietHours = {},
): boolean {
  const priority = notificationPriority(type);
  return priority !== 'low' && (priority === 'high' || !isQuietHours(now, settings));
}
