import { clockAt } from '../../core/time/time';
import type { RequestStatus } from '../../data/events/night/lifts';
import { SIGNAL } from '../../theme';

/** "8:05 PM"; empty without a time. */
export function timeLabel(timestamp: string | null | undefined) {
  if (!timestamp) return '';
  const at = clockAt(timestamp);
  const hour = at.getUTCHours();
  return `${hour % 12 || 12}:${String(at.getUTCMinutes()).padStart(2, '0')} ${hour < 12 ? 'AM' : 'PM'}`;
}

const STATUS: Record<RequestStatus, { label: string; color: string; icon: string }> = {
  pending: { label: 'Pending', color: SIGNAL.warning, icon: 'clock' },
  accepted: { label: 'Accepted', color: SIGNAL.success, icon: 'check-circle' },
  declined: { label: 'Declined', color: SIGNAL.danger, icon: 'x-circle' },
};

/** How a request for a seat looks; without one, the invitation to ask, in the given colour. */
export const statusMeta = (status: RequestStatus | null, colour: string) =>
  (status && STATUS[status]) ?? { label: 'Request Seat', color: colour, icon: 'send' };

/** The seats typed, or null for what is none. */
export function seatsOf(typed: string) {
  const seats = Number.parseInt(typed, 10);
  return seats >= 1 && seats <= 10 ? seats : null;
}
