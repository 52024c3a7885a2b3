import { type EventTimes, eventEnd, eventStart, HOUR_MS } from '../../core/time/time';

export type EventPhase =
  | { phase: 'pre_event'; window: 'days_before' | 'getting_ready' }
  | { phase: 'during_event'; window: 'live' }
  | { phase: 'post_event'; window: 'immediate' | 'next_day' };

/** Labels of the phases. The keys are stored in the targeting of missions. */
export const PHASE_META = {
  pre_event: { label: 'BEFORE THE YOLV', icon: 'clock', color: '#8b5cf6' },
  during_event: { label: 'IN THE YOLV', icon: 'zap', color: '#00f2ff' },
  post_event: { label: 'POST YOLV', icon: 'star', color: '#10b981' },
} as const satisfies Record<EventPhase['phase'], { label: string; icon: string; color: string }>;

/** "Getting ready" starts 36 hours before the event. */
const GETTING_READY_MS = 36 * HOUR_MS;
/** Grace period after the end: guests who checked in still see the event as live, others as just ended. */
const JUST_OVER_MS = 6 * HOUR_MS;

interface PhaseOptions {
  /** The viewer has touched down, so the event counts as live even before its start. */
  checkedIn?: boolean;
  now?: number;
}

/** Returns the phase of an event. Events without a date are upcoming. */
export function getEventPhase(
  event: EventTimes | null | undefined,
  { checkedIn = false, now = Date.now() }: PhaseOptions = {},
): EventPhase {
  const start = eventStart(event);
  if (!start) return { phase: 'pre_event', window: 'days_before' };
  const untilStart = Number(start) - now;
  // An invalid end date counts as long past.
  const sinceEnd = now - Number(eventEnd(event));
  if (checkedIn && sinceEnd <= JUST_OVER_MS) return { phase: 'during_event', window: 'live' };
  if (untilStart > 0) {
    return { phase: 'pre_event', window: untilStart <= GETTING_READY_MS ? 'getting_ready' : 'days_before' };
  }
  if (sinceEnd <= 0) return { phase: 'during_event', window: 'live' };
  return { phase: 'post_event', window: sinceEnd <= JUST_OVER_MS ? 'immediate' : 'next_day' };
}

export const getEventPhaseKey = (event: EventTimes | null | undefined, options?: PhaseOptions) =>
  getEventPhase(event, options).phase;
