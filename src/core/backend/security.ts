import { PLATFORM } from '../settings/platform';
import { ALLOWED_HOSTS, isTrustedExternalUrl, isValidUrl, openLink } from '../text/links';
import {
  isSpam,
  maskEmail,
  obfuscateIdentity,
  redactObject,
  sanitizeContent,
  sanitizePayload,
  spamScore,
} from '../text/sanitize';
import { validatePrice, validateTextInput, validateUrl } from '../text/validators';
import { backendClient, getAccessToken } from './backendClient';
import { getStoredSession } from './ownSession';
import { callWrite } from './requests';
import { dedupeWrite, isThrottled, rateLimitCheck } from './throttle';

export { openListedURL, safeOpenExternal } from '../text/links';
export { isUuid } from '../text/sanitize';
export { sanitizeSearch } from '../text/sanitizeSearch';

/**
 * Returns whether the session is valid, after refreshing it if needed. Null if the backend can't be reached,
 * which must not sign the user out.
 */
async function validateSession(): Promise<boolean | null> {
  if (!(await getStoredSession())) return false;
  return getAccessToken().then(
    () => true,
    async () => ((await getStoredSession()) ? null : false),
  );
}

async function requireAuth(onFail?: () => void) {
  if ((await validateSession()) !== false) return;
  onFail?.();
  throw new Error('Sign in required to perform this action.');
}

const LOGGED_DETAILS: [name: string, maxLength: number][] = [
  ['action', 100],
  ['resource_type', 50],
  ['event_id', 100],
  ['rsvp_id', 100],
  ['reason', 200],
];

/** Logs sign-ins, sign-outs and similar events, with a safe subset of the details. */
async function logSecurityEvent(
  userId: string | null,
  eventType: string,
  details: Record<string, unknown> = {},
) {
  if (!eventType) return;
  const event_type = String(eventType).slice(0, 80);
  const safeDetails = LOGGED_DETAILS.filter(([name]) => typeof details?.[name] === 'string').map(
    ([name, max]) => [name, String(details[name]).slice(0, max)],
  );
  try {
    await backendClient.from('security_logs').insert({
      user_id: userId || null,
      event_type,
      details: { event_type, ...Object.fromEntries(safeDetails) },
      ip_address: null,
      user_agent: PLATFORM,
    });
  } catch {}
}

/**
 * Requests the deletion of the signed-in user's account, which is hidden until it is erased. Returns false if
 * the request wasn't stored.
 */
async function requestAccountDeletion(userId: string): Promise<boolean> {
  if (!userId) return false;
  const sendRequest = () => backendClient.rpc('request_deletion', { p_user_id: userId });
  const requested = await callWrite('SecurityService.requestAccountDeletion', sendRequest);
  if (requested) await logSecurityEvent(userId, 'ACCOUNT_DELETION_REQUESTED');
  return requested;
}

export const SecurityService = {
  ALLOWED_HOSTS,
  isThrottled,
  once: dedupeWrite,
  rateLimitCheck,
  sanitizeContent,
  validateTextInput,
  validateUrl,
  validatePrice,
  sanitizePayload,
  redactObject,
  maskEmail,
  obfuscateIdentity,
  isHandshakeValid: (time: number) => Date.now() - time < 600_000,
  spamScore,
  isSpam,
  isValidUrl,
  isTrustedExternalUrl,
  safeOpenURL: openLink,
  validateSession,
  requireAuth,
  logSecurityEvent,
  requestAccountDeletion,
};
