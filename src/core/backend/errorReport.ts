import { PLATFORM } from '../settings/platform';
import { APP_VERSION } from '../settings/settings';
import { maskSecrets, messageOf } from '../text/mask';
import { backendClient, isBackendEnabled } from './backendClient';
import { currentUserId } from './currentUser';
import { PRIVATE_FIELDS, plainFields } from './plainFields';

const MAX_REPORTS = 40;
const REPEAT_MS = 60_000;

let reports = 0;
const reportedAt = new Map<string, number>();

export const safeContext = (context: unknown) =>
  plainFields(context, [...PRIVATE_FIELDS, 'message_text'], 120);

async function send(label: string, message: string, context: unknown) {
  await backendClient.from('client_errors').insert({
    user_id: await currentUserId(),
    label: label.slice(0, 80),
    message,
    context: safeContext(context),
    platform: PLATFORM,
    app_version: APP_VERSION,
  });
}

/** Reports a failure to the backend: few, never twice in a minute, and nobody waits for it. */
export function logError(label: string, error: unknown, context?: unknown) {
  try {
    if (!isBackendEnabled || reports >= MAX_REPORTS) return;
    const message = maskSecrets(messageOf(error)).slice(0, 300);
    const key = `${label}:${message}`;
    const now = Date.now();
    const last = reportedAt.get(key);
    if (last !== undefined && now - last < REPEAT_MS) return;
    reportedAt.set(key, now);
    reports++;
    send(String(label), message, context).catch(() => {});
  } catch {}
}
