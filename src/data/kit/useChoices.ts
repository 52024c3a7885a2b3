import { useState } from 'react';
import { raiseUnsure, useOptimistic } from '../../core/hooks/useOptimistic';
import { soon } from '../../core/withTimeout';
import { ON_ITS_WAY_MS } from './news';
import { useRead } from './useRead';

/** How many chose each thing, and what the viewer chose. */
export interface Choices {
  totals: Record<string, number>;
  choice: string | null;
}

/** What is told of one that got no answer. */
export const UNSURE_VOTE = 'Your vote may not count yet';

interface Tap {
  choice: string | null;
  /** When it was stored: whatever was read later knows of it. */
  storedAt?: number;
}

interface ChoiceOptions<T extends Choices> {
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
export function useChoices<T extends Choices>({ subject, read, write, message }: ChoiceOptions<T>) {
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
  const [taps, setTaps] = useState<Record<string, Tap | undefined>>({});
  const change = useOptimistic();
  const place = (key: string) => `${subject} ${key}`;

  /** With the viewer's own choice counted from the tap on. */
  const counted = <Q extends Choices>(key: string, question: Q, askedAt: number): Q => {
    const tap = taps[place(key)];
    if (!tap || (tap.storedAt !== undefined && tap.storedAt < askedAt)) return question;
    const totals = { ...question.totals };
    if (question.choice !== null) totals[question.choice] = Math.max(0, (totals[question.choice] ?? 0) - 1);
    if (tap.choice !== null) totals[tap.choice] = (totals[tap.choice] ?? 0) + 1;
    return { ...question, totals, choice: tap.choice };
  };
  const allOf = (held: NonNullable<typeof value>) =>
    Object.fromEntries(
      Object.entries(held.questions).map(([key, one]) => [key, counted(key, one, held.askedAt)]),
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
          (tap.storedAt === undefined || now - tap.storedAt < ON_ITS_WAY_MS),
      );
      return !isUnsure && changeRead((held) => ({ questions: make(allOf(held)), askedAt: now }));
    },
    /** Null takes the choice back. Answers whether it is stored. */
    async choose(key: string, choice: string | null) {
      const tappedAt = Date.now();
      const before = (value && allOf(value)[key]?.choice) ?? null;
      const put = (tap: Tap) => setTaps((now) => ({ ...now, [place(key)]: tap }));
      const isStored = await change({
        key: place(key),
        apply: () => put({ choice }),
        async write() {
          // Only the answer may have got lost.
          const isWritten = await write(key, choice);
          const now = isWritten ? undefined : await soon(read());
          if (!isWritten && !now) raiseUnsure(UNSURE_VOTE);
          const stored = isWritten || now?.[key]?.choice === choice;
          const storedAt = Date.now();
          // A newer tap may show something else by now.
          if (stored)
            setTaps((now) =>
              now[place(key)]?.choice === choice ? { ...now, [place(key)]: { choice, storedAt } } : now,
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
