import { useState } from 'react';
import { track } from '../core/backend/usage';
import { useOptimistic } from '../core/hooks/useOptimistic';
import { tell } from '../core/tell';
import { CapacityManager, capacityStatus } from '../data/events/capacityManager';
import { RSVPManager } from '../data/events/rsvpManager';
import { VibeManager } from '../data/events/vibeManager';
import { UserManager } from '../data/people/userManager';
import type { RsvpStatus } from '../data/records';
import { ReelsObservers } from '../data/reels/reelsObservers';
import { haptics } from '../device/haptics';
import { openSignIn } from '../shell/doors';
import { ageRefusal } from './ageRefusal';
import type { useLiveEvent } from './useLiveEvent';
import type { useStanding } from './useStanding';

export const ANSWERS = [
  { status: 'going', label: 'Locked In', icon: 'check-circle', told: "You're Locked In!" },
  { status: 'maybe', label: 'Maybe', icon: 'help-circle', told: 'Marked Maybe' },
  { status: 'not_going', label: 'Not Going', icon: 'x-circle', told: 'Removed' },
] as const satisfies { status: RsvpStatus; [word: string]: string }[];

const OWN_EVENT = "You can't vibe your own event";
const FULL = 'This Yolv is sold out.';

/** Answering, vibing and following: shown at once, stored in the order of the taps, taken back when that fails. */
export function useAnswers(
  { event, patch, reload }: ReturnType<typeof useLiveEvent>,
  { now, change: show }: ReturnType<typeof useStanding>,
  userId: string | null,
  onAnswered: () => void,
) {
  const change = useOptimistic();
  const [locked, setLocked] = useState(0);
  const { id, author_id: organiserId } = event;

  const count = (column: 'going' | 'vibe_count', step: number) =>
    patch((stored) => ({ [column]: Math.max(0, (stored[column] || 0) + step) }));

  const showAnswer = (answer: RsvpStatus | null) => {
    const step = Number(answer === 'going') - Number(now().answer === 'going');
    if (step) count('going', step);
    show({ answer });
  };

  const answer = async (status: (typeof ANSWERS)[number]['status']) => {
    if (!userId) return void openSignIn();
    const tooYoung = status === 'not_going' ? null : await ageRefusal(userId, event);
    if (tooYoung) return tell(tooYoung, 'error');
    const { answer: was } = now();
    if (status === 'going' && was !== 'going') {
      if (capacityStatus(event).isSoldOut) return tell(FULL, 'error');
      setLocked(Date.now());
    }
    const stored = await change({
      key: 'answer',
      apply: () => showAnswer(status),
      undo: () => showAnswer(was),
      async write() {
        if (await RSVPManager.upsert(id, userId, status)) return true;
        // Somebody else may have taken the last place.
        const isFull = status === 'going' && (await CapacityManager.getStatus(id)).isSoldOut;
        throw new Error(isFull ? FULL : 'Could not Voru. Try again.');
      },
    });
    if (!stored) return void reload();
    if (status !== 'not_going') track('rsvp', { eventId: id, status });
    if (now().answer !== status) return;
    tell(ANSWERS.find((one) => one.status === status)!.told, 'success');
    onAnswered();
  };

  const vibe = async () => {
    if (!userId) return void openSignIn();
    if (userId === organiserId) return tell(OWN_EVENT);
    const { isVibed: was } = now();
    const showVibe = (isVibed: boolean) => {
      if (isVibed !== now().isVibed) count('vibe_count', isVibed ? 1 : -1);
      show({ isVibed });
    };
    haptics.medium();
    const stored = await change({
      key: 'vibe',
      apply: () => showVibe(!was),
      undo: () => showVibe(was),
      write: () => (was ? VibeManager.removeVibe(id, userId) : VibeManager.sendVibe(id, userId, organiserId)),
      message: 'Could not send vibe. Try again.',
    });
    if (!stored) return void reload();
    if (!was && now().isVibed) tell('⚡ Voru sent!', 'success');
  };

  const follow = async () => {
    if (!userId) return void openSignIn();
    if (!organiserId || userId === organiserId) return;
    const { isFollowing: was } = now();
    const stored = await change({
      key: 'follow',
      apply: () => show({ isFollowing: !was }),
      undo: () => show({ isFollowing: was }),
      write: () =>
        was ? UserManager.unfollow(userId, organiserId) : UserManager.follow(userId, organiserId),
    });
    if (stored) ReelsObservers.notify('user_follow_changed', { userId: organiserId, isFollowing: !was });
  };

  return {
    answer: (status: Parameters<typeof answer>[0]) => void answer(status),
    vibe: () => void vibe(),
    follow: () => void follow(),
    /** When the viewer last locked in here: sparks fly. */
    locked,
  };
}
