import { useEffect, useEffectEvent, useState } from 'react';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import {
  getModerationQueue,
  type ModerationDecision,
  type ModerationItem,
  moderateContent,
} from '../../data/people/moderation';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';

/** What a case's card says in the place of its buttons. */
export type ModerationOutcome =
  'deciding' | 'RESTORED' | 'REMOVED' | 'DECIDED ALREADY' | 'REPORTED AGAIN' | 'gone';

/** So long after the last decision the decided cards keep their places: a hand that works down the list meets no other card. */
const DECIDED_VISIBLE_MS = 1000;
/** So often an open queue looks for new cases. */
const POLL_INTERVAL_MS = 30_000;
/** Who presses so soon after the list has moved aimed at the card that stood there before. */
const MIS_TAP_MS = 600;

/** A case that was decided and comes back with a new complaint is another one. */
export const moderationCaseKey = ({ type, id, lastReported }: ModerationItem) =>
  `${type} ${id} ${lastReported}`;

/** What is asked before something is removed: what goes with it. */
const removalEffectText = (type: string) =>
  type === 'user'
    ? 'is signed out and can’t come back. Their profile, events, reels and everything they wrote go out of sight.'
    : type === 'event'
      ? 'is deleted, and its guests can’t open it any more. If it repeats, its dates to come go too.'
      : 'is gone for everybody.';

/** The cases that wait, and what is decided about them. `onLeft` hears which one stands next. */
export function useModerationQueue(onLeft: (next: string | undefined) => void) {
  const { refreshProfile } = useAuth();
  const queue = useRead('moderation', getModerationQueue);
  const [outcomes, setOutcomes] = useState<Record<string, ModerationOutcome>>({});
  const items = (queue.value ?? []).filter((item) => outcomes[moderationCaseKey(item)] !== 'gone');
  const [isMoving, setMoving] = useState(false);
  useEffect(() => {
    if (!queue.value || !items.length) return;
    setMoving(true);
    const timer = setTimeout(() => setMoving(false), MIS_TAP_MS);
    return () => clearTimeout(timer);
  }, [queue.value, items.length]);

  // A call for help reaches whoever sits here, in its place: with a flood of complaints it comes first. Cases that stand here stay
  // as they were read: nobody overrules what was said since.
  const onWaiting = useEffectEvent((newItems: ModerationItem[] | undefined) => {
    if (!newItems) return void refreshProfile(); // The console closes for whoever is no admin any more.
    const sameIn = (list: ModerationItem[], { type, id }: ModerationItem) =>
      list.find((entry) => entry.type === type && entry.id === id);
    if (newItems.every((entry) => sameIn(items, entry))) return;
    queue.change(() => [
      ...newItems.map((entry) => sameIn(items, entry) ?? entry),
      ...items.filter((entry) => !sameIn(newItems, entry)),
    ]);
  });
  useEffect(() => {
    const timer = setInterval(async () => onWaiting(await getModerationQueue()), POLL_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);

  const isOpen = (item: ModerationItem) => !outcomes[moderationCaseKey(item)];
  const set = (key: string, outcome?: ModerationOutcome) =>
    setOutcomes(({ [key]: _, ...rest }) => (outcome ? { ...rest, [key]: outcome } : rest));

  // The backend sends so many at a time, and others may have complained meanwhile.
  const isCleared = !!queue.value?.length && !items.length;
  const onCleared = useEffectEvent(queue.reload);
  useEffect(() => {
    if (isCleared) onCleared();
  }, [isCleared]);

  const isDecided = (outcome: ModerationOutcome) => outcome !== 'deciding' && outcome !== 'gone';
  const decided = Object.values(outcomes).filter(isDecided);
  const onRest = useEffectEvent(() => {
    setOutcomes((now) =>
      Object.fromEntries(Object.entries(now).map(([key, entry]) => [key, isDecided(entry) ? 'gone' : entry])),
    );
    // Somebody else is at work here: what they have decided leaves too, and what was said since is read.
    if (decided.includes('DECIDED ALREADY') || decided.includes('REPORTED AGAIN')) queue.reload();
  });
  useEffect(() => {
    if (!decided.length) return;
    const timer = setTimeout(onRest, DECIDED_VISIBLE_MS);
    return () => clearTimeout(timer);
  }, [decided.length]);

  async function resolveMod(item: ModerationItem, action: ModerationDecision) {
    const key = moderationCaseKey(item);
    if (!isOpen(item)) return;
    if (action === 'remove') {
      const isSure = await showConfirm({
        title: `Remove this ${item.type}?`,
        message: `“${item.label}” ${removalEffectText(item.type)}`,
        action: 'Remove',
        danger: true,
      });
      if (!isSure) return;
    }
    set(key, 'deciding');
    const result = await moderateContent(item.type, item.id, action, item.lastReported).catch(
      () => 'failed' as const,
    );
    if (result === 'failed') {
      set(key);
      void refreshProfile(); // As above.
      return showToast('That was not stored. Please try again.', 'error');
    }
    const outcomeByResult = {
      stored: action === 'remove' ? 'REMOVED' : 'RESTORED',
      decided: 'DECIDED ALREADY',
      complained: 'REPORTED AGAIN',
    } as const;
    set(key, outcomeByResult[result]);
    const at = items.findIndex((entry) => moderationCaseKey(entry) === key);
    const next = items.slice(at + 1).find(isOpen) ?? items.slice(0, at).findLast(isOpen);
    onLeft(next && moderationCaseKey(next));
  }

  return { ...queue, items, outcomes, isMoving, resolveMod };
}
