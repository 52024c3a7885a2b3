import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { log } from '../../core/log';
import { messageOf } from '../../core/text/mask';
import { keyOf } from '../kit/cacheKeys';
import { dedupe } from '../kit/queryCache';

type Id = string | null | undefined;
type Refused = { success: false; error: string };

interface GiftAnswer {
  gift_id: string;
  coins_spent: number;
  diamonds_earned: number;
  coins_left: number;
}

/** Both balances of the signed-in person in one request. */
const readBalances = async () =>
  (await callRead('MonetizationService.balances', () => backendClient.rpc('my_balances'))) as
    | { coins: number; diamonds: number }
    | undefined;

const balance = async (userId: Id, kind: 'coins' | 'diamonds') =>
  userId ? Number((await dedupe(keyOf('balances', userId), readBalances))?.[kind] ?? 0) : 0;

/** Runs a movement of money once; it is never repeated without the user. */
async function move<T extends object>(
  name: string,
  request: PromiseLike<{ data: unknown; error: unknown }>,
  short: { sign: string; text: string },
  otherwise: string,
): Promise<({ success: true } & T) | Refused> {
  let failure: unknown;
  try {
    const { data, error } = await request;
    if (!error) return { success: true, ...(data as T) };
    failure = error;
  } catch (error) {
    failure = error;
  }
  const message = messageOf(failure);
  if (message.includes(short.sign)) return { success: false, error: short.text };
  log.error(`MonetizationService.${name}`, failure);
  return { success: false, error: (failure as Error)?.message ? message : otherwise };
}

/** Bought coins, the gifts they pay for, and the diamonds a host earns with them. */
export const MonetizationService = {
  getCoinBalance: (userId: Id) => balance(userId, 'coins'),
  getDiamondBalance: (userId: Id) => balance(userId, 'diamonds'),

  getActiveGifts: () =>
    callRead(
      'MonetizationService.getActiveGifts',
      () => backendClient.from('gift_registry').select('*').eq('is_active', true).order('coin_cost'),
      [],
    ),

  async sendGift(senderId: Id, hostId: Id, eventId: Id, giftId: Id) {
    if (!senderId || !hostId || !eventId || !giftId)
      return { success: false, error: 'Missing parameters.' } as Refused;
    return move<GiftAnswer>(
      'sendGift',
      backendClient.rpc('process_gift', {
        p_sender_id: senderId,
        p_host_id: hostId,
        p_event_id: eventId,
        p_gift_id: giftId,
      }),
      { sign: 'INSUFFICIENT_COINS', text: 'Insufficient coins in your wallet.' },
      'Transaction failed.',
    );
  },

  /** The backend takes the diamonds of whoever is signed in. */
  async requestCashout(_userId: Id, diamonds: number) {
    if (!(diamonds > 0)) return { success: false, error: 'Invalid diamond amount.' } as Refused;
    const answer = await move<{ cashout_id: string; fiat_amount: number }>(
      'requestCashout',
      backendClient.rpc('request_cashout', { p_diamond_amount: diamonds }),
      { sign: 'INSUFFICIENT_DIAMONDS', text: 'Insufficient diamonds balance.' },
      'Cashout request failed.',
    );
    if (!answer.success) return answer;
    return { ...answer, cashoutId: answer.cashout_id, fiatAmount: answer.fiat_amount };
  },

  async getCashoutHistory(userId: Id) {
    if (!userId) return [];
    return callRead(
      'MonetizationService.getCashoutHistory',
      () =>
        backendClient
          .from('cashout_requests')
          .select('*')
          .eq('user_id', userId)
          .order('created_at', { ascending: false }),
      [],
    );
  },
};
