import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';

export interface CapacityStatus {
  hasLimit: boolean;
  isSoldOut: boolean;
  /** Null if there is no limit. */
  spotsLeft: number | null;
  capacity?: number;
}

interface EventCapacity {
  max_attendees: number | null;
  capacity: number | null;
  is_sold_out: boolean;
  going: number;
}

export function capacityStatusOf(event: EventCapacity | null | undefined): CapacityStatus {
  const limit = event?.max_attendees || event?.capacity;
  if (!event || !limit) return { hasLimit: false, isSoldOut: !!event?.is_sold_out, spotsLeft: null };
  const spotsLeft = Math.max(0, limit - event.going);
  return { hasLimit: true, isSoldOut: event.is_sold_out || spotsLeft === 0, spotsLeft, capacity: limit };
}

export const CapacityManager = {
  async getStatus(eventId: string): Promise<CapacityStatus> {
    return capacityStatusOf(
      await callRead('CapacityManager.getStatus', () =>
        backendClient
          .from('events')
          .select('max_attendees, capacity, is_sold_out, going')
          .eq('id', eventId)
          .maybeSingle(),
      ),
    );
  },
};
