import { toLocalClock } from '../../core/time/time';

interface AdSlot {
  enabled: boolean;
  label: string;
  /**
   * Start and end hour of the active period, which may span midnight. If missing, the slot is always active.
   */
  hours?: readonly [start: number, end: number];
}

/** Places in the app that may show sponsored content. */
export const AD_SLOTS: Record<string, AdSlot> = {
  feed: { enabled: true, label: 'Vuv Uvod feed (RiVazazivu)' },
  eventDetail: { enabled: true, label: 'Event detail page (contextual campaigns)' },
};

/** Returns whether a slot may show sponsored content now. */
export function adSlotActive(slot: string, now: Date, slots = AD_SLOTS) {
  const slotConfig = Object.hasOwn(slots, slot) ? slots[slot] : null;
  if (!slotConfig?.enabled) return false;
  if (!slotConfig.hours) return true;
  const [start, end] = slotConfig.hours;
  const hour = toLocalClock(now).getUTCHours();
  return start <= end ? start <= hour && hour < end : start <= hour || hour < end;
}
