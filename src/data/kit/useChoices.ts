import { useState } from 'react';
import { throwUnconfirmed, useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { withSoftTimeout } from '../../core/withTimeout';
import { BROADCAST_DELAY_MS } from './broadcasts';
import { useRead } from './useRead';

/** How many chose each thing, and what the viewer chose. */
export interface ChoiceCounts {
  totals: Record<string, number>;
  choice: string | null;
}

/** What is told of one that got no answer. */
export const UNCONFIRMED_VOTE = 'Your vote may not count yet';

interface PendingChoice {
  choice: string | null;
  /** When it was stored: whatever was read later knows of it. */
  storedAt?: number;
}

interface ChoiceOptions<T extends ChoiceCounts> {
  /** Whose, and of what; another one begins anew. */
  subject: string;
  /** The questions, by their key. */
  read: () => Promise<Record<string, T> | undefined>;
  write: (key: string, choice: string | null) => Promise<boolean>;
  /** What the user is told when a choice could not be stored. */
  message?: string;
}

/**
 * Questions of which people choose one answer each, and may choose again. A tap counts at once, no reading undoes one that
 * is still on its way, and one that could not be stored is taken back. For what is switched on and off see `useToggles`.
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

  /** With the viewer's own choice counted from the tap on. */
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
    /** Undefined until they are read. */
    questions: value && allOf(value),
    reload,
    /** Takes over what was told of the totals; false where only reading tells whether the viewer's own is among them. */
    take(make: (questions: Record<string, T>) => Record<string, T>) {
      const now = Date.now();
      const isUnsure = Object.entries(taps).some(
        ([at, tap]) =>
          tap &&
          at.startsWith(`${subject} `) &&
          (tap.storedAt === undefined || now - tap.storedAt < BROADCAST_DELAY_MS),
      );
      return !isUnsure && changeRead((loaded) => ({ questions: make(allOf(loaded)), askedAt: now }));
    },
    /** Null takes the choice back. Answers whether it is stored. */
    async choose(key: string, choice: string | null) {
      const tappedAt = Date.now();
      const before = (value && allOf(value)[key]?.choice) ?? null;
      const put = (tap: PendingChoice) => setTaps((now) => ({ ...now, [tapKey(key)]: tap }));
      const isStored = await change({
        key: tapKey(key),
        apply: () => put({ choice }),
        async write() {
          // Only the answer may have got lost.
          const isWritten = await write(key, choice);
          const now = isWritten ? undefined : await withSoftTimeout(read());
          if (!isWritten && !now) throwUnconfirmed(UNCONFIRMED_VOTE);
          const stored = isWritten || now?.[key]?.choice === choice;
          const storedAt = Date.now();
          // A newer tap may show something else by now.
          if (stored)
            setTaps((now) =>
              now[tapKey(key)]?.choice === choice ? { ...now, [tapKey(key)]: { choice, storedAt } } : now,
            );
          return stored;
        },
        undo: () => put({ choice: before, storedAt: tappedAt }),
        message,
      });
      // It may show as stored once anything can be read.
      if (!isStored) reload();
      return isStored;
    },
  };
}
