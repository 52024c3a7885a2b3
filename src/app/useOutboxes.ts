import { useEffect } from 'react';
import { storage } from '../core/store/storage';
import { unsentKey } from '../data/kit/unsentKey';
import { useAuth } from '../shell/session/useAuth';

const AFTER_START_MS = 2000;

/** By the name of what they send. */
const OUTBOXES: Record<string, () => Promise<{ open: (userId: string) => void }>> = {
  answer: async () => (await import('../eventkit/answer/heldAnswers')).heldAnswers,
  block: async () => (await import('../data/people/newBlocks')).newBlocks,
  report: async () => (await import('../data/people/newReports')).newReports,
  back: async () => (await import('../messages/conversation/takenBack')).takenBack,
  message: async () => (await import('../messages/conversation/outbox')).outbox,
  line: async () => (await import('../messages/room/lines')).lines,
  moment: async () => (await import('../live/moments/newMoments')).newMoments,
  reel: async () => (await import('../reels/editor/newReels')).newReels,
  switch: async () => (await import('../profile/settings/ownSwitches')).ownSwitches,
  picture: async () => (await import('../profile/edit/ownPictures')).ownPictures,
};

/** What waited when the app ended goes out, also when nobody opens its screen. */
export function useOutboxes() {
  const userId = useAuth().user?.id;
  useEffect(() => {
    if (!userId) return;
    const timer = setTimeout(async () => {
      const keys = await storage.keys(unsentKey(userId, ''));
      for (const name of new Set(keys.map((key) => key.split(':')[2])))
        (await OUTBOXES[name]?.())?.open(userId);
    }, AFTER_START_MS);
    return () => clearTimeout(timer);
  }, [userId]);
}
