import { useEffect, useState } from 'react';
import { EscrowService, type ServiceBooking } from '../../data/economy/escrowService';
import { TrustLedger } from '../../data/economy/trustLedger';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';
import { queryKey } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { useResumeCount } from '../../ui/useResumeCount';
import { isOpen } from '../bookings/bookingText';

const MAX_CACHED_BOOKINGS = 30;

/** Whoever stands at a pickup without a signal still reads where the job leads. */
function useCachedBookings(userId: string, part: string) {
  const cacheKey = `bookings:${userId}`;
  const read = useRead(userId, () => EscrowService.getUserBookings(userId), part);
  const { value, state } = read;
  const [cached, setCached] = useState<ServiceBooking[]>();
  useEffect(() => {
    if (value) {
      const waitingFirst = [...value].sort((a, b) => Number(isOpen(b)) - Number(isOpen(a)));
      void OwnPageCache.save(cacheKey, waitingFirst.slice(0, MAX_CACHED_BOOKINGS));
    } else if (state === 'error')
      void OwnPageCache.getStale<ServiceBooking[]>(cacheKey).then((old) => old && setCached(old));
  }, [cacheKey, value, state]);
  return { ...read, value: value ?? cached };
}

/** What the wallet opens with, read side by side; each part fails and is tried again by itself. */
export function useWallet(userId: string) {
  const [refreshKey, setRefreshKey] = useState(0);
  // The other side may have ended a job while the app lay in a pocket; it moves trust and points too.
  const returns = useResumeCount();
  const changes = useCacheRevision(queryKey('bookings', userId));
  const part = [refreshKey, returns, changes].join(' ');
  return {
    userId,
    trust: useRead(userId, () => TrustLedger.getSISScore(userId), part),
    bookings: useCachedBookings(userId, part),
    movements: useRead(userId, () => VibeEquityLedger.getMovements(userId), part),
    turn: refreshKey,
    changes,
    refresh: () => setRefreshKey((now) => now + 1),
  };
}

export type WalletData = ReturnType<typeof useWallet>;
export interface WalletSectionProps {
  wallet: WalletData;
}
