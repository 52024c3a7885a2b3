import { useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { type AdmissionResult, type DoorGuest, GuestAdmission } from '../../data/events/door/guestAdmission';
import { onReconnect } from '../../device/network/connection';
import { useCurrency } from '../../device/useCurrency';
import { type CheckInVerdict, checkInVerdictOf, OFFLINE_VERDICT } from './verdict';

/** So long somebody waits at the door before they hear that there is no signal; the request goes on. */
const SLOW_RESPONSE_MS = 4000;
const RETRY_DELAY_MS = 3000;

/** A while, or until the connection is back. */
const waitForRetry = () =>
  new Promise<void>((resolve) => {
    const go = () => {
      end();
      clearTimeout(timer);
      resolve();
    };
    const end = onReconnect(go);
    const timer = setTimeout(go, RETRY_DELAY_MS);
  });

/**
 * Asks until somebody answers, or nobody wants to know any more. On a full network a request may hang: the next one doesn't
 * wait for it, and whichever is answered first counts.
 */
const retryUntilAnswered = (
  request: () => Promise<AdmissionResult>,
  isStillWanted: () => boolean,
  onSlowResponse: () => void,
) =>
  new Promise<AdmissionResult>((resolve) => {
    let isOver = false;
    const requestOnce = async () => {
      const response = await request();
      if (response === 'unanswered') return;
      isOver = true;
      resolve(response);
    };
    const retryLoop = async () => {
      while (!isOver && isStillWanted()) {
        await Promise.race([requestOnce(), new Promise((slow) => setTimeout(slow, SLOW_RESPONSE_MS))]);
        if (isOver || !isStillWanted()) break;
        onSlowResponse();
        await waitForRetry();
      }
      resolve('unanswered');
    };
    void retryLoop();
  });

interface AdmissionAttempt {
  eventId: string;
  /** Whom it is about: the ticket's user, or what was typed. */
  guest: string;
  request: () => Promise<AdmissionResult>;
  texts: Parameters<typeof checkInVerdictOf>[1];
  /** Shown while the backend can't be reached. */
  offline?: CheckInVerdict;
}

/** One guest after the other. Without an answer it goes on asking for as long as its card stands. */
export function useAdmission(onCheckedIn: (guest: DoorGuest) => void) {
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
      request,
      texts,
      offline = OFFLINE_VERDICT,
    }: AdmissionAttempt): Promise<CheckInVerdict | null> {
      const isLatest = start();
      setVerdict(null);
      setBusy(true);
      const response = await retryUntilAnswered(request, isLatest, () => setVerdict(offline));
      if (!isLatest()) return null;
      setBusy(false);
      void GuestAdmission.seen(eventId, guest, response);
      const next = checkInVerdictOf(response, texts, money);
      setVerdict(next);
      if (typeof response === 'object' && 'isNew' in response && response.isNew)
        onCheckedIn(response.arrival);
      return next;
    },
  };
}
