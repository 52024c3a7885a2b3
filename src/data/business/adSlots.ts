import { toLocalClock } from '../../core/time/time';

interface AdSlot {
  enabled: boolean;
  label: string;
  /** From one full hour to another, also past midnight; all day, when left out. */
  hours?: readonly [start: number, end: number];
}

/** Where sponsored content may stand. */
export const AD_SLOTS: Record<string, AdSlot> = {
  feed: { enabled: true, label: 'Vuv Uvod feed (RiVazazivu)' },
  eventDetail: { enabled: true, label: 'Event detail page (contextual campaigns)' },
};

/** Whether sponsored content may stand there now. */
export function adSlotActive(slot: string, now: Date, slots = AD_SLOTS) {
  const slotConfig = Object.hasOwn(slots, slot) ? slots[slot] : null;
  if (!slotConfig?.enabled) return false;
  if (!slotConfig.hours) return true;
  const [start, end] = slotConfig.hours;
  const hour = toLocalClock(now).getUTCHours();
  return start <= end ? start <= hour && hour < end : start <= hour || hour < end;
}
