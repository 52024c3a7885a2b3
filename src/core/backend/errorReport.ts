import { PLATFORM } from '../settings/platform';
import { APP_VERSION } from '../settings/settings';
import { maskSecrets, messageOf } from '../text/mask';
import { backendClient, hasFailedSince, isBackendEnabled } from './backendClient';
import { currentUserId } from './currentUser';
import { PRIVATE_FIELDS, pickSafeFields } from './pickSafeFields';

const MAX_REPORTS = 40;
const REPEAT_MS = 60_000;

let reports = 0;
const reportedAt = new Map<string, number>();

export const safeContext = (context: unknown) =>
  pickSafeFields(context, [...PRIVATE_FIELDS, 'message_text'], 120);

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

/** Masks personal data in error messages: quoted input, phone numbers, coordinates and URL parameters. */
const maskPersonalData = (message: string) =>
  message
    .replace(/"([^"]*)"/g, (quoted, text) => (/\s/.test(text) ? '"[TEXT]"' : quoted))
    .replace(/\?\S+=\S*/g, '?[QUERY]')
    .replace(/\+?\d[\d ]{7,}\d|-?\d+\.\d{3,}/g, '[NUMBER]');

/** Stores an error in `client_errors`: at most 40 per start of the app, and the same one once a minute. */
export function logError(label: string, error: unknown, context?: unknown) {
  try {
    if (!isBackendEnabled || reports >= MAX_REPORTS) return;
    const message = maskPersonalData(maskSecrets(messageOf(error))).slice(0, 300);
    const key = `${label}:${message}`;
    const now = Date.now();
    const last = reportedAt.get(key);
    if (last !== undefined && now - last < REPEAT_MS) return;
    reportedAt.set(key, now);
    reports++;
    send(String(label), message, context).catch(() => {});
  } catch {}
}

/** Refusals that the user has seen, and connection errors. Neither is a bug. */
const EXPECTED_ERROR =
  /^(permission denied|invalid input): |failed to fetch|load failed|network|no answer in time|abort/i;

/**
 * Messages that are logged after several failed attempts and don't name the cause. Ignored after a recent
 * connection error.
 */
const AMBIGUOUS_ERROR = /^(every way of reading failed|nothing was stored)$/;
const RETRY_WINDOW_MS = 20_000;

const isExpected = (message: string) =>
  EXPECTED_ERROR.test(message) ||
  (AMBIGUOUS_ERROR.test(message) && hasFailedSince(Date.now() - RETRY_WINDOW_MS));

/** Returns the innermost stack frames: "index-1a2b.js:1:2345". */
const stackFramesOf = (error: unknown) =>
  String((error as Error | null)?.stack ?? '')
    .match(/[^/\s(@]+:\d+:\d+/g)
    ?.slice(0, 4)
    .join(' ');

export function reportUnexpected(label: string, error: unknown, context?: Record<string, unknown>) {
  if (!isExpected(messageOf(error))) logError(label, error, { ...context, frames: stackFramesOf(error) });
}
