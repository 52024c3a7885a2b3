import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { useOptimisticWrite } from '../core/hooks/useOptimisticWrite';
import { showToast } from '../core/toast';
import { useRead } from '../data/kit/useRead';
import { TalentEngine } from '../data/sport/talentEngine';
import { useEventBroadcasts } from '../eventkit/useEventBroadcasts';
import { openSignIn } from '../shell/screens';
import { showConfirm } from '../ui/overlay/prompts';
import { type EventGuest, type PerformerHype, readPerformerHypes, setPerformerHype } from './performerHype';

const NO_GUESTS: EventGuest[] = [];
const NO_HYPE: PerformerHype = { count: 0, mine: false };

/** Returns an event's performers, players and judges with their likes. */
export function usePerformers(eventId: string, userId: string | null) {
  const {
    state,
    value: guests = NO_GUESTS,
    reload,
  } = useRead(eventId, () => TalentEngine.getEventGuests(eventId));
  useEventBroadcasts(eventId, 'tagged', reload);
  const [hypes, setHypes] = useState<Record<string, PerformerHype>>({});
  const startHype = useLatest();
  const change = useOptimisticWrite();

  const onGuests = useEffectEvent(async () => {
    const isLatest = startHype();
    const read = guests.length ? await readPerformerHypes(eventId, userId) : {};
    if (read && isLatest()) setHypes(read);
  });
  useEffect(() => void onGuests(), [guests, userId]);

  const toggleHype = (guestId: string) => {
    if (!userId) return void openSignIn();
    // Discard responses to requests that started before this tap.
    startHype();
    const currentHype = hypes[guestId] ?? NO_HYPE;
    const mine = !currentHype.mine;
    const show = (next: PerformerHype) => setHypes((now) => ({ ...now, [guestId]: next }));
    void change({
      key: guestId,
      apply: () => show({ mine, count: Math.max(0, currentHype.count + (mine ? 1 : -1)) }),
      undo: () => show(currentHype),
      write: () => setPerformerHype(eventId, guestId, userId, mine),
      message: 'Your cheer was not saved. Try again.',
    });
  };

  /** Performers, players and judges are tagged without being asked, so they can remove themselves. */
  const removeSelf = async (guestId: string) => {
    const isConfirmed = await showConfirm({
      title: 'Take your name off?',
      message:
        'You will no longer be on this line-up. If it hasn’t taken place yet, the host is notified that you won’t be there.',
      action: 'Take me off',
      danger: true,
    });
    if (!isConfirmed) return;
    if (!(await TalentEngine.removeGuest(guestId)))
      showToast('Your name is still there. Try again.', 'error');
    reload();
  };

  return {
    state,
    guests,
    hypeOf: (guestId: string) => hypes[guestId] ?? NO_HYPE,
    toggleHype,
    removeSelf,
    reload,
  };
}
