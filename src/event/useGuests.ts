import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { useOptimistic } from '../core/hooks/useOptimistic';
import { tell } from '../core/tell';
import { useRead } from '../data/kit/useRead';
import { TalentEngine } from '../data/sport/talentEngine';
import { useEventNews } from '../eventkit/useEventNews';
import { openSignIn } from '../shell/doors';
import { confirm } from '../ui/overlay/ask';
import { type EventGuest, type Hype, readHype, setHype } from './guests';

const NOBODY: EventGuest[] = [];
const NO_HYPE: Hype = { count: 0, mine: false };

/** Who performs at the event, and how people cheer for them. */
export function useGuests(eventId: string, userId: string | null) {
  const {
    state,
    value: guests = NOBODY,
    reload,
  } = useRead(eventId, () => TalentEngine.getEventGuests(eventId));
  useEventNews(eventId, 'tagged', reload);
  const [hype, setHypes] = useState<Record<string, Hype>>({});
  const startHype = useLatest();
  const change = useOptimistic();

  const onGuests = useEffectEvent(async () => {
    const isLatest = startHype();
    const read = guests.length ? await readHype(eventId, userId) : {};
    if (read && isLatest()) setHypes(read);
  });
  useEffect(() => void onGuests(), [guests, userId]);

  const cheer = (guestId: string) => {
    if (!userId) return void openSignIn();
    // An answer on its way knows nothing of this tap.
    startHype();
    const was = hype[guestId] ?? NO_HYPE;
    const mine = !was.mine;
    const show = (next: Hype) => setHypes((now) => ({ ...now, [guestId]: next }));
    void change({
      key: guestId,
      apply: () => show({ mine, count: Math.max(0, was.count + (mine ? 1 : -1)) }),
      undo: () => show(was),
      write: () => setHype(eventId, guestId, userId, mine),
      message: 'Your cheer was not saved. Try again.',
    });
  };

  /** A tag asks nobody: whoever was named by mistake, or doesn't come, takes their name off. */
  const leave = async (guestId: string) => {
    const isSure = await confirm({
      title: 'Take your name off?',
      message:
        'You will no longer be on this line-up. If it is still to come, the host hears that you won’t be there.',
      action: 'Take me off',
      danger: true,
    });
    if (!isSure) return;
    if (!(await TalentEngine.removeGuest(guestId))) tell('Your name is still there. Try again.', 'error');
    reload();
  };

  return { state, guests, hypeOf: (guestId: string) => hype[guestId] ?? NO_HYPE, cheer, leave, reload };
}
