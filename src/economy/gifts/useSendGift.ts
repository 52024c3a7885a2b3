import { useEffect, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import { type Gift, MonetizationService } from '../../data/economy/monetizationService';
import { confirmPendingPayments } from '../../data/economy/payOnce';
import { useBalances } from '../../data/economy/useBalances';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';

interface UseSendGiftOptions {
  userId: string;
  hostId: string;
  eventId?: string;
  onSent: (gift: Gift) => void;
}

/** Checks whether an earlier gift was sent although its response was lost, and tells the user. */
async function confirmLastGift(userId: string) {
  const wasPaid = await confirmPendingPayments(userId, 'gift');
  if (wasPaid) showToast('Your last gift was sent.');
  return wasPaid;
}

/** Available gifts, the user's coins, and sending a gift. */
export function useSendGift({ userId, hostId, eventId, onSent }: UseSendGiftOptions) {
  const gifts = useRead('gifts', MonetizationService.getActiveGifts);
  const balances = useBalances(userId);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isSending, startSending, endSending] = useBusy();
  const selected = gifts.value?.find(({ id }) => id === selectedId) ?? gifts.value?.[0];

  useEffect(() => void confirmLastGift(userId), [userId]);

  async function send() {
    if (!selected || !balances.value) return;
    if (balances.value.coins < selected.coin_cost) {
      // An unconfirmed gift may have used the coins; don't ask the user to buy more.
      if (await confirmLastGift(userId)) return;
      haptics.error();
      return showToast('Insufficient Coins! Tap "Top Up" to purchase more.', 'warning');
    }
    if (!startSending()) return;
    const { id, name, coin_cost } = selected;
    const result = await MonetizationService.sendGift(userId, hostId, eventId, id, coin_cost);
    endSending();
    if (result.success) {
      haptics.success();
      showToast(`Sent ${name} successfully! ⚡`, 'success');
      return onSent(selected);
    }
    showToast(result.error || 'Failed to send gift.', 'error');
    // The price may have changed.
    gifts.reload();
  }

  return { gifts, balances, selected, select: setSelectedId, isSending, send };
}
