import { useEffect, useState } from 'react';
import { EscrowService, type ServiceBooking } from '../../data/economy/escrowService';
import { TrustLedger } from '../../data/economy/trustLedger';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';
import { keyOf } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { useReturns } from '../../ui/useReturns';
import { isOpen } from '../bookings/booking';

const KEPT = 30;

/** Whoever stands at a pickup without a signal still reads where the job leads. */
function useBookings(userId: string, part: string) {
  const keptAs = `bookings:${userId}`;
  const read = useRead(userId, () => EscrowService.getUserBookings(userId), part);
  const { value, state } = read;
  const [kept, setKept] = useState<ServiceBooking[]>();
  useEffect(() => {
    if (value) {
      const waitingFirst = [...value].sort((a, b) => Number(isOpen(b)) - Number(isOpen(a)));
      void OwnPageCache.save(keptAs, waitingFirst.slice(0, KEPT));
    } else if (state === 'error')
      void OwnPageCache.getStale<ServiceBooking[]>(keptAs).then((old) => old && setKept(old));
  }, [keptAs, value, state]);
  return { ...read, value: value ?? kept };
}

/** What the wallet opens with, read side by side; each part fails and is tried again by itself. */
export function useWallet(userId: string) {
  const [turn, setTurn] = useState(0);
  // The other side may have ended a job while the app lay in a pocket; it moves trust and points too.
  const returns = useReturns();
  const changes = useOutdated(keyOf('bookings', userId));
  const part = [turn, returns, changes].join(' ');
  return {
    userId,
    trust: useRead(userId, () => TrustLedger.getSISScore(userId), part),
    bookings: useBookings(userId, part),
    movements: useRead(userId, () => VibeEquityLedger.getMovements(userId), part),
    turn,
    changes,
    refresh: () => setTurn((now) => now + 1),
  };
}

export type Wallet = ReturnType<typeof useWallet>;
export interface OfWallet {
  wallet: Wallet;
}
