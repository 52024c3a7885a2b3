import { useState } from 'react';
import { EscrowService } from '../../data/economy/escrowService';
import { TrustLedger } from '../../data/economy/trustLedger';
import { VibeEquityLedger } from '../../data/economy/vibeEquityLedger';
import { useRead } from '../../data/kit/useRead';

/** What the wallet opens with, read side by side; each part fails and is tried again by itself. */
export function useWallet(userId: string) {
  const [turn, setTurn] = useState(0);
  const part = String(turn);
  return {
    userId,
    trust: useRead(userId, () => TrustLedger.readSISScore(userId), part),
    bookings: useRead(userId, () => EscrowService.getUserBookings(userId), part),
    movements: useRead(userId, () => VibeEquityLedger.getMovements(userId), part),
    turn,
    refresh: () => setTurn((now) => now + 1),
  };
}

export type Wallet = ReturnType<typeof useWallet>;
export interface OfWallet {
  wallet: Wallet;
}
