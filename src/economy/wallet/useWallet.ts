import { useEffect, useState } from 'react';
import { EscrowService, type ServiceBooking } from '../../data/economy/escrowService';
import { TrustLedger } from '../../data/economy/trustLedger';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';
import { queryKey } from '../../data/kit/cacheKeys';
import { OwnPageCache } from '../../data/kit/twoLevelCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { useResumeCount } from '../../ui/useResumeCount';
import { needsAction } from '../bookings/bookingText';

const MAX_CACHED_BOOKINGS = 30;

/** Fetches the bookings. Open ones are cached first, so that the addresses are available offline. */
function useCachedBookings(userId: string, refetchKey: string) {
  const cacheKey = `bookings:${userId}`;
  const read = useRead(userId, () => EscrowService.getUserBookings(userId), refetchKey);
  const { value, state } = read;
  const [cached, setCached] = useState<ServiceBooking[]>();
  useEffect(() => {
    if (value) {
      const waitingFirst = [...value].sort((a, b) => Number(needsAction(b)) - Number(needsAction(a)));
      void OwnPageCache.save(cacheKey, waitingFirst.slice(0, MAX_CACHED_BOOKINGS));
    } else if (state === 'error')
      void OwnPageCache.getStale<ServiceBooking[]>(cacheKey).then((old) => old && setCached(old));
  }, [cacheKey, value, state]);
  return { ...read, value: value ?? cached };
}

/** Fetches the wallet's data in parallel; each part has its own error state and retry. */
export function useWallet(userId: string) {
  const [refreshKey, setRefreshKey] = useState(0);
  // Refetch when the app resumes: another user may have ended a job, which also changes trust and points.
  const returns = useResumeCount();
  const changes = useCacheRevision(queryKey('bookings', userId));
  const refetchKey = [refreshKey, returns, changes].join(' ');
  return {
    userId,
    trust: useRead(userId, () => TrustLedger.getSISScore(userId), refetchKey),
    bookings: useCachedBookings(userId, refetchKey),
    movements: useRead(userId, () => VibeEquityLedger.getMovements(userId), refetchKey),
    refreshKey,
    changes,
    refresh: () => setRefreshKey((now) => now + 1),
  };
}

export type WalletData = ReturnType<typeof useWallet>;
export interface WalletSectionProps {
  wallet: WalletData;
}
