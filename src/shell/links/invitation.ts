import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';

const KEY = 'zuzez_invited_by';

/** Stores the code of an invitation that a signed-out user has opened, until they have an account. */
export const Invitation = {
  save: async (code: string | null) => code !== null && storage.set(KEY, code),

  /** Reports the invitation of the signed-in user once. The backend decides whether it counts. */
  async claim() {
    const code = await storage.get(KEY);
    if (!code) return;
    const result = await callRead('Invitation.claim', () =>
      backendClient.rpc('claim_referral', { p_code: code }),
    );
    // If the backend can't be reached, report it at the next start.
    if (result !== undefined) await storage.remove(KEY);
  },
};
