import { backendClient } from '../../core/backend/backendClient';
import { onSignOut } from '../../core/store/userSession';

const MIN_VIEW_MS = 400;
const FLUSH_DELAY_MS = 6000;

let seen = new Map<string, { ms: number; opened: boolean }>();
let flushTimer: ReturnType<typeof setTimeout> | undefined;

// Discard pending views on sign-out. Otherwise they would count for the next user.
onSignOut(() => {
  seen = new Map();
});

/** Records how long an event was viewed, or that it was opened. Short glances don't count. */
export function recordEventView(eventId: string | null | undefined, dwellMs = 0, opened = false) {
  if (!eventId || (!opened && dwellMs < MIN_VIEW_MS)) return;
  const before = seen.get(eventId);
  seen.set(eventId, {
    ms: (before?.ms ?? 0) + Math.max(0, dwellMs),
    opened: opened || (before?.opened ?? false),
  });
  flushTimer ??= setTimeout(flushEventViews, FLUSH_DELAY_MS);
}

/** Sends the recorded views. Failed requests aren't retried. */
export async function flushEventViews() {
  clearTimeout(flushTimer);
  flushTimer = undefined;
  const views = seen;
  seen = new Map();
  for (const [p_event_id, { ms, opened }] of views) {
    try {
      await backendClient.rpc('record_event_view', {
        p_event_id,
        p_dwell_ms: Math.round(ms),
        p_opened: opened,
      });
    } catch {}
  }
}
