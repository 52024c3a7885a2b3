import { useResumeCount } from '../../ui/useResumeCount';
import { queryKey } from '../kit/cacheKeys';
import { useCacheRevision } from '../kit/useCacheRevision';
import { useRead } from '../kit/useRead';
import { MonetizationService } from './monetizationService';

/**
 * Reads coins and diamonds. Refetches after each payment and when the user returns to the app, because coins
 * are bought outside it.
 */
export function useBalances(userId: string, refreshKey: string | number = '') {
  const changes = useCacheRevision(queryKey('balances', userId));
  const resumeCount = useResumeCount();
  return useRead(
    userId,
    () => MonetizationService.getBalances(userId),
    [refreshKey, changes, resumeCount].join(' '),
  );
}
