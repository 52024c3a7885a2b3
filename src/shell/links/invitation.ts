import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';

const KEY = 'zuzez_invited_by';

/** Whose invitation brought somebody here: kept until an account is there that can say so. */
export const Invitation = {
  keep: async (code: string | null) => code !== null && storage.set(KEY, code),

  /** Tells once who invited the signed-in person; the backend decides whether it counts. */
  async claim() {
    const code = await storage.get(KEY);
    if (!code) return;
    const result = await callRead('Invitation.claim', () =>
      backendClient.rpc('claim_referral', { p_code: code }),
    );
    // Not reached: it is told at the next start.
    if (result !== undefined) await storage.remove(KEY);
  },
};
