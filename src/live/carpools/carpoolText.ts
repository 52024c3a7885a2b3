import { toLocalClock } from '../../core/time/time';
import type { SeatRequestStatus } from '../../data/events/night/carpools';
import { SIGNAL_COLORS } from '../../theme';

/** Returns e.g. "8:05 PM", or an empty text without a time. */
export function timeLabel(timestamp: string | null | undefined) {
  if (!timestamp) return '';
  const localTime = toLocalClock(timestamp);
  const hour = localTime.getUTCHours();
  return `${hour % 12 || 12}:${String(localTime.getUTCMinutes()).padStart(2, '0')} ${hour < 12 ? 'AM' : 'PM'}`;
}

const STATUS: Record<SeatRequestStatus, { label: string; color: string; icon: string }> = {
  pending: { label: 'Pending', color: SIGNAL_COLORS.warning, icon: 'clock' },
  accepted: { label: 'Accepted', color: SIGNAL_COLORS.success, icon: 'check-circle' },
  declined: { label: 'Declined', color: SIGNAL_COLORS.danger, icon: 'x-circle' },
};

/**
 * Returns label, colour and icon of a seat request. Without a status, returns those of the request button.
 */
export const statusMeta = (status: SeatRequestStatus | null, colour: string) =>
  (status && STATUS[status]) ?? { label: 'Request Seat', color: colour, icon: 'send' };

/** Returns the typed number of seats, or null if invalid. */
export function parseSeatCount(input: string) {
  const seats = Number.parseInt(input, 10);
  return seats >= 1 && seats <= 10 ? seats : null;
}
