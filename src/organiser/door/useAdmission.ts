import { useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { type AdmissionResult, type DoorGuest, GuestAdmission } from '../../data/events/door/guestAdmission';
import { onReconnect } from '../../device/network/connection';
import { useCurrency } from '../../device/useCurrency';
import { type CheckInVerdict, checkInVerdictOf, OFFLINE_VERDICT } from './verdict';

/** Time before the card shows that there is no connection; the request continues. */
const SLOW_RESPONSE_MS = 4000;
const RETRY_DELAY_MS = 3000;

/** Waits for the retry delay, or until the device is back online. */
const waitForRetry = () =>
  new Promise<void>((resolve) => {
    const finishWaiting = () => {
      end();
      clearTimeout(timer);
      resolve();
    };
    const end = onReconnect(finishWaiting);
    const timer = setTimeout(finishWaiting, RETRY_DELAY_MS);
  });

/**
 * Repeats the request until one is answered or the card is closed. Requests can hang on a crowded network, so
 * the next one doesn't wait, and the first response counts.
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
  /** User id of the ticket, or the typed name. */
  guest: string;
  request: () => Promise<AdmissionResult>;
  texts: Parameters<typeof checkInVerdictOf>[1];
  /** Result to show while the backend is unreachable. */
  offline?: CheckInVerdict;
}

/** Admits one guest at a time. Repeats unanswered requests until the result card is closed. */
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
    /** Returns the result; null if the card was closed first. */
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
