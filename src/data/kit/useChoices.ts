import { useState } from 'react';
import { throwUnconfirmed, useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { withSoftTimeout } from '../../core/withTimeout';
import { BROADCAST_DELAY_MS } from './broadcasts';
import { useRead } from './useRead';

/** Votes for each option, and the viewer's own one. */
export interface ChoiceCounts {
  totals: Record<string, number>;
  choice: string | null;
}

/** Shown when a vote got no response. */
export const UNCONFIRMED_VOTE = 'Your vote may not count yet';

interface PendingChoice {
  choice: string | null;
  /** Time of the response. Data requested later includes the choice. */
  storedAt?: number;
}

interface ChoiceOptions<T extends ChoiceCounts> {
  /** Identifies the data and its user. Changing it resets the state. */
  subject: string;
  /** Returns the questions by key. */
  read: () => Promise<Record<string, T> | undefined>;
  write: (key: string, choice: string | null) => Promise<boolean>;
  /** Toast text for a choice that wasn't stored. */
  message?: string;
}

/**
 * Manages questions with one changeable answer per user. A choice is shown at once, survives refetches while
 * it is being stored, and is reverted if that fails. For switches see `useToggles`.
 */
export function useChoices<T extends ChoiceCounts>({ subject, read, write, message }: ChoiceOptions<T>) {
  const {
    state,
    value,
    reload,
    change: changeRead,
  } = useRead(subject, async () => {
    const askedAt = Date.now();
    const questions = await read();
    return questions && { questions, askedAt };
  });
  const [taps, setTaps] = useState<Record<string, PendingChoice | undefined>>({});
  const change = useOptimisticWrite();
  const tapKey = (key: string) => `${subject} ${key}`;

  /** Applies the viewer's pending choice to the counts. */
  const withPendingChoice = <Q extends ChoiceCounts>(key: string, question: Q, askedAt: number): Q => {
    const tap = taps[tapKey(key)];
    if (!tap || (tap.storedAt !== undefined && tap.storedAt < askedAt)) return question;
    const totals = { ...question.totals };
    if (question.choice !== null) totals[question.choice] = Math.max(0, (totals[question.choice] ?? 0) - 1);
    if (tap.choice !== null) totals[tap.choice] = (totals[tap.choice] ?? 0) + 1;
    return { ...question, totals, choice: tap.choice };
  };
  const allOf = (loaded: NonNullable<typeof value>) =>
    Object.fromEntries(
      Object.entries(loaded.questions).map(([key, question]) => [
        key,
        withPendingChoice(key, question, loaded.askedAt),
      ]),
    );

  return {
    state,
    /** Undefined until the questions are loaded. */
    questions: value && allOf(value),
    reload,
    /**
     * Applies broadcast totals. Returns false if it is unclear whether they include the viewer's own choice;
     * call `reload` in this case.
     */
    applyUpdate(make: (questions: Record<string, T>) => Record<string, T>) {
      const now = Date.now();
      const isUnsure = Object.entries(taps).some(
        ([at, tap]) =>
          tap &&
          at.startsWith(`${subject} `) &&
          (tap.storedAt === undefined || now - tap.storedAt < BROADCAST_DELAY_MS),
      );
      return !isUnsure && changeRead((loaded) => ({ questions: make(allOf(loaded)), askedAt: now }));
    },
    /** Stores a choice; null removes it. Returns whether it was stored. */
    async choose(key: string, choice: string | null) {
      const tappedAt = Date.now();
      const before = (value && allOf(value)[key]?.choice) ?? null;
      const setTap = (tap: PendingChoice) => setTaps((now) => ({ ...now, [tapKey(key)]: tap }));
      const isStored = await change({
        key: tapKey(key),
        apply: () => setTap({ choice }),
        async write() {
          // The write may have succeeded with its response lost.
          const isWritten = await write(key, choice);
          const now = isWritten ? undefined : await withSoftTimeout(read());
          if (!isWritten && !now) throwUnconfirmed(UNCONFIRMED_VOTE);
          const isStored = isWritten || now?.[key]?.choice === choice;
          const storedAt = Date.now();
          // The user may have changed the choice meanwhile.
          if (isStored)
            setTaps((now) =>
              now[tapKey(key)]?.choice === choice ? { ...now, [tapKey(key)]: { choice, storedAt } } : now,
            );
          return isStored;
        },
        undo: () => setTap({ choice: before, storedAt: tappedAt }),
        message,
      });
      // The choice may have been stored after all, so read it again.
      if (!isStored) reload();
      return isStored;
    },
  };
}
