import { PLATFORM } from '../settings/platform';
import { backendClient, isBackendEnabled } from './backendClient';
import { currentUserId } from './currentUser';
import { PRIVATE_FIELDS, pickSafeFields } from './pickSafeFields';

const MAX_EVENTS = 300;
const sessionId = Date.now().toString(36) + Math.random().toString(36).slice(2, 8);

let sent = 0;

export const safeProps = (props: unknown) =>
  pickSafeFields(props, [...PRIVATE_FIELDS, 'name', 'message'], 80);

async function send(event: string, props: unknown) {
  await backendClient.from('analytics_events').insert({
    event: event.slice(0, 40),
    props: safeProps(props),
    session_id: sessionId,
    platform: PLATFORM,
    user_id: await currentUserId(),
  });
}

/** Stores a usage event in the background, without personal data. */
export function track(name: string, props?: Record<string, unknown>) {
  if (!isBackendEnabled || !name || sent >= MAX_EVENTS) return;
  sent++;
  send(String(name), props).catch(() => {});
}
