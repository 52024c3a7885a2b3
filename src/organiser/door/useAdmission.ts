import { useEffect, useRef, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { type Arrival, Door, type DoorAnswer } from '../../data/events/door';
import { whenBack } from '../../device/connection';
import { type CheckInVerdict, NO_SIGNAL, verdictOf } from './verdict';

/** So long somebody waits at the door before they hear that there is no signal; the request goes on. */
const SLOW_MS = 4000;
const AGAIN_MS = 3000;

/** A while, or until the connection is back. */
const pause = () =>
  new Promise<void>((resolve) => {
    const go = () => {
      end();
      clearTimeout(timer);
      resolve();
    };
    const end = whenBack(go);
    const timer = setTimeout(go, AGAIN_MS);
  });

interface Attempt {
  eventId: string;
  /** Whom it is about: the ticket's user, or what was typed. */
  guest: string;
  ask: () => Promise<DoorAnswer>;
  words: Parameters<typeof verdictOf>[1];
}

/** One guest after the other. Without an answer it goes on asking for as long as its card stands. */
export function useAdmission(onCheckedIn: (guest: Arrival) => void) {
  const [verdict, setVerdict] = useState<CheckInVerdict | null>(null);
  const [isBusy, setBusy] = useState(false);
  const start = useLatest();
  const slow = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(slow.current), []);

  const end = () => {
    clearTimeout(slow.current);
    setBusy(false);
  };

  return {
    verdict,
    isBusy,
    show(next: CheckInVerdict) {
      start();
      end();
      setVerdict(next);
    },
    clear() {
      start();
      end();
      setVerdict(null);
    },
    /** Answers the verdict; null when somebody put it away before it came. */
    async admit({ eventId, guest, ask, words }: Attempt): Promise<CheckInVerdict | null> {
      const isLatest = start();
      setVerdict(null);
      setBusy(true);
      clearTimeout(slow.current);
      slow.current = setTimeout(() => setVerdict(NO_SIGNAL), SLOW_MS);
      let answer = await ask();
      while (answer === 'unanswered' && isLatest()) {
        setVerdict(NO_SIGNAL);
        await pause();
        if (isLatest()) answer = await ask();
      }
      if (!isLatest()) return null;
      end();
      Door.seen(eventId, guest);
      const next = verdictOf(answer, words);
      setVerdict(next);
      if (typeof answer === 'object' && 'isNew' in answer && answer.isNew) onCheckedIn(answer.arrival);
      return next;
    },
  };
}
