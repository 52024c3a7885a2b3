import { backendClient } from '../../core/backend/backendClient';
import { callRead, refusalText } from '../../core/backend/requests';
import { messageOf } from '../../core/text/mask';
import { payOnce } from '../economy/payOnce';
import { type AdScope, type AdToken, bestTokenForScope, giftById } from './adGifts';

const REDEEM_ERROR = 'Could not redeem gift. Try again.';

interface TokenRow {
  id: string;
  gift_id: string;
  reach: string;
  radius_km: number;
  audience_cap: number;
  issued_at: string;
  expires_at: string;
}

const toAdToken = (row: TokenRow): AdToken => ({
  id: row.id,
  giftId: row.gift_id,
  reach: row.reach,
  radiusKm: row.radius_km,
  audienceCap: row.audience_cap,
  issuedAt: row.issued_at,
  expiresAt: row.expires_at,
});

export type RedeemResult = { ok: true; token: AdToken | null } | { ok: false; error: string };

/** Reach boosts paid with earned coins. Only the backend creates them. */
export const AdTokens = {
  /** Returns the unexpired tokens, longest-lasting first; undefined if the request fails. */
  async read(userId: string): Promise<AdToken[] | undefined> {
    const rows = await callRead('AdTokens.read', () =>
      backendClient
        .from('ad_tokens')
        .select('id, gift_id, reach, radius_km, audience_cap, issued_at, expires_at')
        .eq('user_id', userId)
        .gt('expires_at', new Date().toISOString())
        .order('expires_at', { ascending: false }),
    );
    return rows?.map(toAdToken);
  },

  /** Returns the token that covers a promotion, or null. */
  async getAdAccess(userId: string, scope: AdScope): Promise<AdToken | null> {
    return bestTokenForScope(await AdTokens.read(userId), scope);
  },

  /** Returns the user's vibe coins; undefined if the request fails. */
  async readCoins(): Promise<number | undefined> {
    const profile = await callRead('AdTokens.readCoins', () =>
      backendClient.rpc('my_profile').select('vibe_coins').maybeSingle(),
    );
    return profile === undefined ? undefined : Number(profile?.vibe_coins ?? 0);
  },

  /** Redeems a gift. A retry after a lost response doesn't charge twice. */
  async redeem(userId: string, giftId: string): Promise<RedeemResult> {
    const gift = giftById(giftId);
    if (!gift) return { ok: false, error: 'Invalid gift.' };
    const response = await payOnce(userId, 'boost', giftId, (p_id) =>
      backendClient.rpc('redeem_ad_gift', { p_gift_id: giftId, p_id }),
    );
    if (response && !response.error)
      return { ok: true, token: response.data ? toAdToken(response.data) : null };
    if (/insufficient|coins/i.test(messageOf(response?.error)))
      return { ok: false, error: `Not enough vibe coins — you need ${gift.coinCost}.` };
    return { ok: false, error: refusalText(response?.error) ?? REDEEM_ERROR };
  },
};
