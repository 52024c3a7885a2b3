import { backendClient } from '../../core/backend/backendClient';
import { forgetWithPerson } from '../../core/store/personal';

const GLANCE_MS = 400;
const SEND_MS = 6000;

let seen = new Map<string, { ms: number; opened: boolean }>();
let timer: ReturnType<typeof setTimeout> | undefined;

// Sent now, they would count as the next person's.
forgetWithPerson(() => {
  seen = new Map();
});

/** Notes for how long somebody looked at an event, or that it was opened. Glances do not count. */
export function recordEventView(eventId: string | null | undefined, dwellMs = 0, opened = false) {
  if (!eventId || (!opened && dwellMs < GLANCE_MS)) return;
  const before = seen.get(eventId);
  seen.set(eventId, {
    ms: (before?.ms ?? 0) + Math.max(0, dwellMs),
    opened: opened || (before?.opened ?? false),
  });
  timer ??= setTimeout(flushEventViews, SEND_MS);
}

/** Sends what was noted so far. What does not arrive is not worth a second try. */
export async function flushEventViews() {
  clearTimeout(timer);
  timer = undefined;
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
