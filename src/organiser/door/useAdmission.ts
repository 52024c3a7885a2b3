import { useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { type Arrival, Door, type DoorAnswer } from '../../data/events/door/door';
import { whenBack } from '../../device/network/connection';
import { useCurrency } from '../../device/useCurrency';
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

/**
 * Asks until somebody answers, or nobody wants to know any more. On a full network a request may hang: the next one doesn't
 * wait for it, and whichever is answered first counts.
 */
const untilAnswered = (ask: () => Promise<DoorAnswer>, isWanted: () => boolean, onSilence: () => void) =>
  new Promise<DoorAnswer>((resolve) => {
    let isOver = false;
    const askOnce = async () => {
      const answer = await ask();
      if (answer === 'unanswered') return;
      isOver = true;
      resolve(answer);
    };
    const goOn = async () => {
      while (!isOver && isWanted()) {
        await Promise.race([askOnce(), new Promise((slow) => setTimeout(slow, SLOW_MS))]);
        if (isOver || !isWanted()) break;
        onSilence();
        await pause();
      }
      resolve('unanswered');
    };
    void goOn();
  });

interface Attempt {
  eventId: string;
  /** Whom it is about: the ticket's user, or what was typed. */
  guest: string;
  ask: () => Promise<DoorAnswer>;
  words: Parameters<typeof verdictOf>[1];
  /** Shown while the backend can't be reached. */
  offline?: CheckInVerdict;
}

/** One guest after the other. Without an answer it goes on asking for as long as its card stands. */
export function useAdmission(onCheckedIn: (guest: Arrival) => void) {
  const [verdict, setVerdict] = useState<CheckInVerdict | null>(null);
  const [isBusy, setBusy] = useState(false);
  const money = useCurrency().format;
  const start = useLatest();

  return {
    verdict,
    isBusy,
    show(next: CheckInVerdict) {
      start();
      setBusy(false);
      setVerdict(next);
    },
    clear() {
      start();
      setBusy(false);
      setVerdict(null);
    },
    /** Answers the verdict; null when somebody put it away before it came. */
    async admit({
      eventId,
      guest,
      ask,
      words,
      offline = NO_SIGNAL,
    }: Attempt): Promise<CheckInVerdict | null> {
      const isLatest = start();
      setVerdict(null);
      setBusy(true);
      const answer = await untilAnswered(ask, isLatest, () => setVerdict(offline));
      if (!isLatest()) return null;
      setBusy(false);
      void Door.seen(eventId, guest, answer);
      const next = verdictOf(answer, words, money);
      setVerdict(next);
      if (typeof answer === 'object' && 'isNew' in answer && answer.isNew) onCheckedIn(answer.arrival);
      return next;
    },
  };
}
