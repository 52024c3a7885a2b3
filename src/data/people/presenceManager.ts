import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { watchRowChanges } from '../../core/backend/useRowChanges';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { onSignOut } from '../../core/store/userSession';
import { isAppHidden } from '../../device/appVisibility';
import { onReconnect } from '../../device/network/connection';
import { invalidate } from '../kit/invalidate';
import { RetentionManager } from '../progress/retentionManager';
import type { Profile, Row } from '../records';

export type Presence = Pick<Profile, 'is_online' | 'last_seen'>;

const HEARTBEAT_MS = 4 * 60_000;

let heartbeatTimer: ReturnType<typeof setInterval> | undefined;
let stopWatching = () => {};
/** User shown as online by this device. Reset on sign-out, so that a running `goOnline` call stops. */
let onlineUserId: string | null = null;

/** Reports the user as online. Others are notified only if the status changes. */
const reportOnline = async (userId: string) =>
  !(await pendingPrivacyChange.isDisappearing(userId)) &&
  callWrite('PresenceManager.reportOnline', () => backendClient.rpc('stay_online'), { attempts: 1 });

function stopHeartbeat() {
  clearInterval(heartbeatTimer);
  heartbeatTimer = undefined;
  stopWatching();
}

export const PresenceManager = {
  /** Counts the daily visit and shows the user as online until `goOffline`. */
  async goOnline(userId: string | null | undefined): Promise<void> {
    if (!userId) return;
    onlineUserId = userId;
    // The first visit of the day also shows the user as online.
    const isFirstVisit = !RetentionManager.hasVisited(userId);
    const isShown = !!(await RetentionManager.logSession(userId)) && isFirstVisit;
    if (onlineUserId !== userId) return;
    // Send no heartbeat while the app isn't visible, so that friends see the user as offline after a while.
    const beat = () => {
      if (!isAppHidden()) void reportOnline(userId);
    };
    stopHeartbeat();
    heartbeatTimer = setInterval(beat, HEARTBEAT_MS);
    stopWatching = onReconnect(beat);
    if (isShown || (await reportOnline(userId))) invalidate('presence', { userId });
  },

  async goOffline(userId: string | null | undefined): Promise<void> {
    if (!userId) return;
    PresenceManager.stopReporting();
    const last_seen = (await pendingPrivacyChange.isDisappearing(userId)) ? null : new Date().toISOString();
    const isStored = await callWrite(
      'PresenceManager.goOffline',
      () =>
        backendClient.from('profiles').update({ is_online: false, last_seen }).eq('id', userId).select('id'),
      { attempts: 1 },
    );
    if (isStored) invalidate('presence', { userId });
  },

  /** Stops reporting this device's user as online. */
  stopReporting() {
    onlineUserId = null;
    stopHeartbeat();
  },

  /**
   * Returns the online status; undefined if the request fails. Users who blocked the viewer appear offline.
   */
  async read(userId: string): Promise<Presence | undefined> {
    const row = await callRead('PresenceManager.read', () =>
      backendClient
        .from('profile_signals')
        .select('is_online, last_seen')
        .eq('user_id', userId)
        .maybeSingle(),
    );
    return row === null ? { is_online: false, last_seen: null } : row;
  },

  /**
   * Calls `onChange` when a user comes online, goes offline, switches to ghost mode or deletes the account.
   * Returns an unsubscribe function.
   */
  subscribeToUser(userId: string, onChange: (presence: Presence) => void) {
    let isOpen = true;
    const applyPresence = (presence: Presence) => {
      invalidate('presence', { userId });
      onChange(presence);
    };
    // The status may have changed while the connection was lost.
    const reload = async () => {
      const now = await PresenceManager.read(userId);
      if (now && isOpen) applyPresence(now);
    };
    const end = watchRowChanges(
      `presence_${userId}`,
      [
        {
          table: 'profile_signals',
          filter: `user_id=eq.${userId}`,
          onRow: ({ eventType, new: row, old }) => {
            // DELETE events can't be filtered and contain only the primary key.
            const signal = (eventType === 'DELETE' ? old : row) as Partial<Row<'profile_signals'>>;
            if (signal.user_id !== userId) return;
            applyPresence({ is_online: signal.is_online ?? false, last_seen: signal.last_seen ?? null });
          },
        },
      ],
      { reload, resubscribe: true },
    );
    return () => {
      isOpen = false;
      end();
    };
  },
};

// Without a session, the backend would reject further updates.
onSignOut(PresenceManager.stopReporting);
