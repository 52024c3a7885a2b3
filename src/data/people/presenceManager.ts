import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { hiding } from '../../core/store/hiding';
import { forgetWithPerson } from '../../core/store/personal';
import { isUnseen } from '../../device/inSight';
import { whenBack } from '../../device/network/connection';
import { outdated } from '../kit/outdated';
import { RetentionManager } from '../progress/retentionManager';
import type { Profile, Row } from '../records';

export type Presence = Pick<Profile, 'is_online' | 'last_seen'>;

const HEARTBEAT_MS = 4 * 60_000;

let heartbeat: ReturnType<typeof setInterval> | undefined;
let endWatch = () => {};
/** Whose presence is kept now; a sign-out that overtakes a slow sign-in wins. */
let present: string | null = null;

/** Others hear of it only when it brings the person online. */
const stayOnline = async (userId: string) =>
  !(await hiding.isOn(userId)) &&
  callWrite('PresenceManager.stayOnline', () => backendClient.rpc('stay_online'));

function endHeartbeat() {
  clearInterval(heartbeat);
  heartbeat = undefined;
  endWatch();
}

export const PresenceManager = {
  /** Counts the day's visit and shows the person as online until `goOffline`. */
  async goOnline(userId: string | null | undefined): Promise<void> {
    if (!userId) return;
    present = userId;
    await RetentionManager.logSession(userId);
    if (present !== userId) return;
    // A hidden tab or a phone in a pocket says nothing: friends see the user as offline after a while.
    const beat = () => {
      if (!isUnseen()) void stayOnline(userId);
    };
    endHeartbeat();
    heartbeat = setInterval(beat, HEARTBEAT_MS);
    endWatch = whenBack(beat);
    if (await stayOnline(userId)) outdated('presence', { userId });
  },

  async goOffline(userId: string | null | undefined): Promise<void> {
    if (!userId) return;
    PresenceManager.keepQuiet();
    const last_seen = (await hiding.isOn(userId)) ? null : new Date().toISOString();
    const stored = await callWrite('PresenceManager.goOffline', () =>
      backendClient.from('profiles').update({ is_online: false, last_seen }).eq('id', userId).select('id'),
    );
    if (stored) outdated('presence', { userId });
  },

  /** This device no longer says that somebody is there. */
  keepQuiet() {
    present = null;
    endHeartbeat();
  },

  /** Whoever has blocked the reader is as silent as somebody who left; undefined when it could not be read. */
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

  /** Tells when somebody comes online, goes, hides or is gone for good; answers its own end. */
  subscribeToUser(userId: string, onChange: (presence: Presence) => void) {
    let isOpen = true;
    const hear = (presence: Presence) => {
      outdated('presence', { userId });
      onChange(presence);
    };
    // They may have left while the line was away.
    const reload = async () => {
      const now = await PresenceManager.read(userId);
      if (now && isOpen) hear(now);
    };
    const end = openRowFeed(
      `presence_${userId}`,
      [
        {
          table: 'profile_signals',
          filter: `user_id=eq.${userId}`,
          onRow: ({ eventType, new: row, old }) => {
            // Of deleted rows everybody hears, with their key alone.
            const told = (eventType === 'DELETE' ? old : row) as Partial<Row<'profile_signals'>>;
            if (told.user_id !== userId) return;
            hear({ is_online: told.is_online ?? false, last_seen: told.last_seen ?? null });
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

// Nothing more can be written for somebody whose sign-in is gone.
forgetWithPerson(PresenceManager.keepQuiet);
