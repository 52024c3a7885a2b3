import { useEffect, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { type Gift, MonetizationService } from '../../data/economy/monetizationService';
import { settlePayments } from '../../data/economy/payOnce';
import { useBalances } from '../../data/economy/useBalances';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';

interface To {
  userId: string;
  hostId: string;
  eventId?: string;
  onSent: (gift: Gift) => void;
}

/** Whether one had arrived without an answer: its giver hears so. */
async function findLast(userId: string) {
  const wasMade = await settlePayments(userId, 'gift');
  if (wasMade) tell('Your last gift did arrive.');
  return wasMade;
}

/** The gifts there are, the coins to pay them with, and the one that is being sent. */
export function useGifts({ userId, hostId, eventId, onSent }: To) {
  const gifts = useRead('gifts', MonetizationService.getActiveGifts);
  const balances = useBalances(userId);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isSending, startSending, endSending] = useBusy();
  const selected = gifts.value?.find(({ id }) => id === selectedId) ?? gifts.value?.[0];

  useEffect(() => void findLast(userId), [userId]);

  async function send() {
    if (!selected || !balances.value) return;
    if (balances.value.coins < selected.coin_cost) {
      // It may have taken the last coins: nobody buys more for it.
      if (await findLast(userId)) return;
      haptics.error();
      return tell('Insufficient Coins! Tap "Top Up" to purchase more.', 'warning');
    }
    if (!startSending()) return;
    const { id, name, coin_cost } = selected;
    const sent = await MonetizationService.sendGift(userId, hostId, eventId, id, coin_cost);
    endSending();
    if (sent.success) {
      haptics.success();
      tell(`Sent ${name} successfully! ⚡`, 'success');
      return onSent(selected);
    }
    tell(sent.error || 'Failed to send gift.', 'error');
    // It may cost something else by now.
    gifts.reload();
  }

  return { gifts, balances, selected, select: setSelectedId, isSending, send };
}
