import type { FormatMoney } from '../../core/money/currency';
import { MONTHS, shortDate } from '../../core/time/dates';
import { localDay } from '../../core/time/time';
import type { ServiceBooking } from '../../data/economy/escrowService';
import type { ServiceNode } from '../../data/economy/market';

/** Stands below whatever speaks of money, for as long as a booking's `paid_at` is empty. */
export const NO_PAYMENT_NOTE = 'The app takes no payment yet. Pay each other directly.';

export const bookingPriceText = (
  { amount_cents }: Pick<ServiceBooking, 'amount_cents'>,
  money: FormatMoney,
) => money(amount_cents / 100);

/** Half way between the lowest and the highest price, in whole rand: what a booking costs. */
export const estimatedPriceOf = ({ price_min, price_max }: Pick<ServiceNode, 'price_min' | 'price_max'>) =>
  Math.round(((price_min ?? 0) + (price_max ?? 0)) / 2);

/** A date or the name of a month: a text without them counts from the day on which it was written. "9-11" are hours. */
const DATE_PATTERN = new RegExp(
  `\\d/\\d|\\d-\\d\\d?-\\d|\\b(${MONTHS.map((month) => `${month}|${month.slice(0, 3)}`).join('|')}|sept)\\b`,
  'i',
);

/** When the job is to happen, as it was typed; a day that can be read is written like all others, and "tomorrow" says whose. */
export function scheduledTimeText(scheduledAt: string | null, writtenAt: string, today: string) {
  const text = scheduledAt?.trim() ?? '';
  const [, day, time] = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d)$/.exec(text) ?? [];
  const date = shortDate(day, { weekday: true });
  if (date) return `${date}, ${time}`;
  const writtenDay = localDay(writtenAt);
  if (!text || text === 'Flexible' || DATE_PATTERN.test(text) || writtenDay === today) return text;
  return `${text} (written on ${shortDate(writtenDay, { weekday: true })})`;
}

/** The label of a booking's status. "escrow_held" means agreed: no money is held until the app takes payments (`paid_at`). */
export const bookingStatusText = (status: string) =>
  status === 'escrow_held' ? 'AGREED' : status.toUpperCase();

/** Something about it is still open: it stands first, with its buttons. */
export const isOpen = ({ status }: Pick<ServiceBooking, 'status'>) =>
  status === 'escrow_held' || status === 'disputed';
