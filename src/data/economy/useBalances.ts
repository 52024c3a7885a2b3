import { useReturns } from '../../ui/useReturns';
import { keyOf } from '../kit/cacheKeys';
import { useOutdated } from '../kit/useOutdated';
import { useRead } from '../kit/useRead';
import { MonetizationService } from './monetizationService';

/** Coins and diamonds, read anew after each payment: coins are bought outside of the app. */
export function useBalances(userId: string, turn: string | number = '') {
  const changes = useOutdated(keyOf('balances', userId));
  const returns = useReturns();
  return useRead(userId, () => MonetizationService.getBalances(userId), [turn, changes, returns].join(' '));
}
