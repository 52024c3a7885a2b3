import type { FormatMoney } from '../../core/money/currency';
import { MONTHS, shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import type { ServiceBooking } from '../../data/economy/escrowService';
import type { ServiceNode } from '../../data/economy/market';

/** Shown below amounts while a booking's `paid_at` is null. */
export const NO_PAYMENT_NOTE = 'The app takes no payment yet. Pay each other directly.';

export const bookingPriceText = (
  { amount_cents }: Pick<ServiceBooking, 'amount_cents'>,
  money: FormatMoney,
) => money(amount_cents / 100);

/** Price of a booking: the average of the provider's minimum and maximum, in whole rand. */
export const estimatedPriceOf = ({ price_min, price_max }: Pick<ServiceNode, 'price_min' | 'price_max'>) =>
  Math.round(((price_min ?? 0) + (price_max ?? 0)) / 2);

/**
 * Matches a date or month name, but not a time range such as "9-11". Texts without a match, such as
 * "tomorrow", are relative to the day they were written.
 */
const DATE_PATTERN = new RegExp(
  `\\d/\\d|\\d-\\d\\d?-\\d|\\b(${MONTHS.map((month) => `${month}|${month.slice(0, 3)}`).join('|')}|sept)\\b`,
  'i',
);

/** Returns when the job takes place. Dates are formatted; relative texts get the day they were written on. */
export function scheduledTimeText(scheduledAt: string | null, writtenAt: string, today: string) {
  const text = scheduledAt?.trim() ?? '';
  const [, day, time] = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d)$/.exec(text) ?? [];
  const date = shortDate(day, { weekday: true });
  if (date) return `${date}, ${time}`;
  const writtenDay = localDay(writtenAt);
  if (!text || text === 'Flexible' || DATE_PATTERN.test(text) || writtenDay === today) return text;
  return `${text} (written on ${shortDate(writtenDay, { weekday: true })})`;
}

/**
 * Returns the label of a booking's status. "escrow_held" is shown as agreed, because the app takes no
 * payments yet.
 */
export const bookingStatusText = (status: string) =>
  status === 'escrow_held' ? 'AGREED' : status.toUpperCase();

export const needsAction = ({ status }: Pick<ServiceBooking, 'status'>) =>
  status === 'escrow_held' || status === 'disputed';
