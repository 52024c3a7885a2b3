import { backendClient } from '../../core/backend/backendClient';
import { callRead, refusalText } from '../../core/backend/requests';
import { log } from '../../core/log';
import { messageOf } from '../../core/text/mask';
import { queryKey } from '../kit/cacheKeys';
import { invalidate } from '../kit/invalidate';
import { dedupe } from '../kit/queryCache';
import type { Row } from '../records';
import { type PaymentKind, payOnce } from './payOnce';

type OptionalId = string | null | undefined;
type PaymentRefusal = { success: false; error: string };
export type Gift = Row<'gift_registry'>;
export type Cashout = Row<'cashout_requests'>;

export interface Balances {
  /** Bought currency. */
  coins: number;
  /** Earned from received gifts. */
  diamonds: number;
}

interface GiftResult {
  gift_id: string;
  coins_spent: number;
  diamonds_earned: number;
  coins_left: number;
}

const UNCONFIRMED_ERROR = 'No response. Try again: you only pay once.';

interface PaymentRequest {
  kind: PaymentKind;
  details: string;
  pay: Parameters<typeof payOnce>[3];
  /** Error code for an insufficient balance, and the message for it. */
  insufficientFunds: { errorCode: string; text: string };
  fallbackError: string;
}

async function sendPayment<T extends object>(
  userId: string,
  { kind, details, pay, insufficientFunds, fallbackError }: PaymentRequest,
): Promise<({ success: true } & T) | PaymentRefusal> {
  const response = await payOnce(userId, kind, details, pay);
  invalidate('balances', { userId });
  if (!response) return { success: false, error: UNCONFIRMED_ERROR };
  const { data, error } = response;
  if (!error) return { success: true, ...(data as T) };
  const message = messageOf(error);
  if (message.includes(insufficientFunds.errorCode)) return { success: false, error: insufficientFunds.text };
  const refusal = refusalText(error);
  if (!refusal) log.error(`MonetizationService.${kind}`, error);
  return { success: false, error: refusal ?? (message || fallbackError) };
}

/** Bought coins, the gifts paid with them, and the diamonds that hosts earn. */
export const MonetizationService = {
  /** Returns both balances in one request; undefined if it fails, which isn't the same as zero. */
  getBalances: (userId: string) =>
    dedupe(
      queryKey('balances', userId),
      async () =>
        (await callRead('MonetizationService.getBalances', () => backendClient.rpc('my_balances'))) as
          | Balances
          | undefined,
    ),
  getCoinBalance: async (userId: OptionalId) =>
    userId ? ((await MonetizationService.getBalances(userId))?.coins ?? 0) : 0,
  getDiamondBalance: async (userId: OptionalId) =>
    userId ? ((await MonetizationService.getBalances(userId))?.diamonds ?? 0) : 0,

  /** Returns the active gifts, cheapest first; undefined if the request fails. */
  getActiveGifts: () =>
    callRead('MonetizationService.getActiveGifts', () =>
      backendClient.from('gift_registry').select('*').eq('is_active', true).order('coin_cost'),
    ),

  /**
   * Sends a gift at the price that the user saw. If the price has changed, the backend rejects it and returns
   * the new one.
   */
  async sendGift(
    senderId: OptionalId,
    hostId: OptionalId,
    eventId: OptionalId,
    giftId: OptionalId,
    price: number,
  ) {
    if (!senderId || !hostId || !eventId || !giftId)
      return { success: false, error: 'Missing parameters.' } as PaymentRefusal;
    return sendPayment<GiftResult>(senderId, {
      kind: 'gift',
      details: [hostId, eventId, giftId, price].join(':'),
      pay: (id) =>
        backendClient.rpc('process_gift', {
          p_id: id,
          p_sender_id: senderId,
          p_host_id: hostId,
          p_event_id: eventId,
          p_gift_id: giftId,
          p_price: price,
        }),
      insufficientFunds: { errorCode: 'INSUFFICIENT_COINS', text: 'Insufficient coins in your wallet.' },
      fallbackError: 'Transaction failed.',
    });
  },

  async requestCashout(userId: string, diamonds: number) {
    if (!(diamonds > 0)) return { success: false, error: 'Invalid diamond amount.' } as PaymentRefusal;
    const result = await sendPayment<{ cashout_id: string; fiat_amount: number }>(userId, {
      kind: 'cashout',
      details: String(diamonds),
      pay: (id) => backendClient.rpc('request_cashout', { p_id: id, p_diamond_amount: diamonds }),
      insufficientFunds: { errorCode: 'INSUFFICIENT_DIAMONDS', text: 'Insufficient diamonds balance.' },
      fallbackError: 'Cashout request failed.',
    });
    if (!result.success) return result;
    return { ...result, cashoutId: result.cashout_id, fiatAmount: result.fiat_amount };
  },

  /** Returns the user's cash-outs, newest first; undefined if the request fails. */
  async getCashoutHistory(userId: OptionalId): Promise<Cashout[] | undefined> {
    if (!userId) return [];
    return callRead('MonetizationService.getCashoutHistory', () =>
      backendClient
        .from('cashout_requests')
        .select('*')
        .eq('user_id', userId)
        .order('created_at', { ascending: false }),
    );
  },
};
