import { useEffect } from 'react';
import { storage } from '../core/store/storage';
import { unsentKey } from '../data/kit/unsentKey';
import { useAuth } from '../shell/session/useAuth';

const START_DELAY_MS = 2000;

/** Loads each outbox by its name in the storage keys. */
const OUTBOXES: Record<string, () => Promise<{ open: (userId: string) => void }>> = {
  answer: async () => (await import('../eventkit/rsvp/rsvpOutbox')).rsvpOutbox,
  block: async () => (await import('../data/people/blockOutbox')).blockOutbox,
  report: async () => (await import('../data/people/reportOutbox')).reportOutbox,
  back: async () => (await import('../messages/conversation/deletionOutbox')).deletionOutbox,
  message: async () => (await import('../messages/conversation/messageOutbox')).messageOutbox,
  line: async () => (await import('../messages/room/roomOutbox')).roomOutbox,
  moment: async () => (await import('../live/moments/momentOutbox')).momentOutbox,
  reel: async () => (await import('../reels/editor/reelOutbox')).reelOutbox,
  switch: async () => (await import('../profile/settings/privacySwitchOutbox')).privacySwitchOutbox,
  picture: async () => (await import('../profile/edit/pictureOutbox')).pictureOutbox,
};

/**
 * Sends messages and changes that were still waiting when the app was closed, without opening their screens.
 */
export function useOutboxes() {
  const userId = useAuth().user?.id;
  useEffect(() => {
    if (!userId) return;
    const timer = setTimeout(async () => {
      const keys = await storage.keys(unsentKey(userId, ''));
      for (const name of new Set(keys.map((key) => key.split(':')[2])))
        (await OUTBOXES[name]?.())?.open(userId);
    }, START_DELAY_MS);
    return () => clearTimeout(timer);
  }, [userId]);
}
