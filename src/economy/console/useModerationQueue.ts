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

/** Shown on a case's card instead of its buttons. */
export type ModerationOutcome =
  'deciding' | 'RESTORED' | 'REMOVED' | 'DECIDED ALREADY' | 'REPORTED AGAIN' | 'gone';

/** Time that decided cards keep their place, so that the next tap doesn't hit another card. */
const DECIDED_VISIBLE_MS = 1000;
const POLL_INTERVAL_MS = 30_000;
/** Ignore taps this soon after the list has moved: they were meant for another card. */
const MIS_TAP_MS = 600;

/** Returns the key of a case. A new report on decided content is a new case. */
export const moderationCaseKey = ({ type, id, lastReported }: ModerationItem) =>
  `${type} ${id} ${lastReported}`;

/** Returns the consequences that the confirmation dialog explains. */
const removalEffectText = (type: string) =>
  type === 'user'
    ? 'is signed out and can’t come back. Their profile, events, reels and everything they wrote go out of sight.'
    : type === 'event'
      ? 'is deleted, and its guests can’t open it any more. If it repeats, its dates to come go too.'
      : 'is gone for everybody.';

/**
 * Open moderation cases and the decisions on them. After each decision `onDecided` receives the key of the
 * next open case.
 */
export function useModerationQueue(onDecided: (next: string | undefined) => void) {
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

  // Polling adds new cases, such as calls for help, at the top. Displayed cases keep their version, so that
  // no decision applies to text that the moderator hasn't seen.
  const onWaiting = useEffectEvent((newItems: ModerationItem[] | undefined) => {
    if (!newItems) return void refreshProfile(); // The request fails if the user is no longer an admin; the refreshed profile closes the console.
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

  // Refetch once all cases are decided, because the backend returns them in batches.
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
    // Another moderator has decided or a new report has arrived: refetch.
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
      const isConfirmed = await showConfirm({
        title: `Remove this ${item.type}?`,
        message: `“${item.label}” ${removalEffectText(item.type)}`,
        action: 'Remove',
        danger: true,
      });
      if (!isConfirmed) return;
    }
    set(key, 'deciding');
    const result = await moderateContent(item.type, item.id, action, item.lastReported).catch(
      () => 'failed' as const,
    );
    if (result === 'failed') {
      set(key);
      void refreshProfile(); // The admin role may have been revoked.
      return showToast('That was not saved. Please try again.', 'error');
    }
    const outcomeByResult = {
      stored: action === 'remove' ? 'REMOVED' : 'RESTORED',
      decided: 'DECIDED ALREADY',
      complained: 'REPORTED AGAIN',
    } as const;
    set(key, outcomeByResult[result]);
    const at = items.findIndex((entry) => moderationCaseKey(entry) === key);
    const next = items.slice(at + 1).find(isOpen) ?? items.slice(0, at).findLast(isOpen);
    onDecided(next && moderationCaseKey(next));
  }

  return { ...queue, items, outcomes, isMoving, resolveMod };
}
