import { type EventTimes, eventEnd, eventStart, HOUR_MS } from '../../core/time/time';

export type EventPhase =
  | { phase: 'pre_event'; window: 'days_before' | 'getting_ready' }
  | { phase: 'during_event'; window: 'live' }
  | { phase: 'post_event'; window: 'immediate' | 'next_day' };

/** How each phase is shown; campaigns name the phases they are made for by these keys. */
export const PHASE_META = {
  pre_event: { label: 'BEFORE THE YOLV', icon: 'clock', color: '#8b5cf6' },
  during_event: { label: 'IN THE YOLV', icon: 'zap', color: '#00f2ff' },
  post_event: { label: 'POST YOLV', icon: 'star', color: '#10b981' },
} as const satisfies Record<EventPhase['phase'], { label: string; icon: string; color: string }>;

/** People get ready from the day before on. */
const GETTING_READY_MS = 36 * HOUR_MS;
/** So long after its end a night still goes on for those who are there, and is fresh for all. */
const JUST_OVER_MS = 6 * HOUR_MS;

interface PhaseOptions {
  /** The viewer has touched down there: for them it is on, also before it starts. */
  checkedIn?: boolean;
  now?: number;
}

/** Where an event stands in time. What names no day is still to come. */
export function getEventPhase(
  event: EventTimes | null | undefined,
  { checkedIn = false, now = Date.now() }: PhaseOptions = {},
): EventPhase {
  const start = eventStart(event);
  if (!start) return { phase: 'pre_event', window: 'days_before' };
  const untilStart = Number(start) - now;
  // An end that can't be read lies long ago.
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
