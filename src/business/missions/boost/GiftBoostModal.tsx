/*
 * Lets a user pick a reach and pay for a gift with earned coins. Balances and active boosts come
 * from one read, the selected reach decides which gift is marked and which can be redeemed, and
 * each attempt is followed by a new read. On opening, payments left pending by an earlier attempt
 * are confirmed first hand and reported in a toast. While one gift is being redeemed, the buttons
 * of all gifts are blocked.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../../core/hooks/useBusy';
import { useMinute } from '../../../core/hooks/useMinute';
import { showToast } from '../../../core/toast';
import {
  canAfford,
  fmtLeft,
  GIFT_TIERS,
  REACH_LEVELS,
  REACH_META,
  type ReachLevel,
  reachRank,
  requiredGiftForScope,
} from '../../../data/business/adGifts';
import { AdTokens } from '../../../data/business/adTokens';
import { confirmPendingPayments } from '../../../data/economy/payOnce';
import { useRead } from '../../../data/kit/useRead';
import { MessageBox } from '../../../shell/session/MessageBox';
import { SPACING } from '../../../theme';
import { ChipRow } from '../../../ui/ChipRow';
import { FieldGroup } from '../../../ui/form/FieldGroup';
import { InlineError } from '../../../ui/InlineError';
import { ListRow } from '../../../ui/ListRow';
import { Sheet } from '../../../ui/overlay/Sheet';
import type { HubSheetProps } from '../../hub/businessHub';
import { GiftTierRow } from './GiftTierRow';

const REACH_OPTIONS = REACH_LEVELS.map((key) => ({ key, ...REACH_META[key] }));

/**
 * Runs both reads at the same time. If either gives undefined the whole result is undefined, so
 * the sheet never pairs a known coin balance with unknown boosts.
 */
async function readBoostBalances(userId: string) {
  const [coins, tokens] = await Promise.all([AdTokens.readCoins(), AdTokens.read(userId)]);
  return coins === undefined || tokens === undefined ? undefined : { coins, tokens };
}

/** Exchanges earned coins for a wider reach. */
export default function GiftBoostModal({ hub, onClose }: HubSheetProps<'boost'>) {
  const { state, value: balances, reload } = useRead(hub.userId, () => readBoostBalances(hub.userId));
  // Passed to fmtLeft, so the time left on active boosts is worked out from this value.
  const now = useMinute();
  const [reach, setReach] = useState<ReachLevel>('city');
  // Id of the gift being redeemed, or null. The matching row shows as busy, and the others wait.
  const [redeeming, setRedeeming] = useState<string | null>(null);
  // The busy flag itself is skipped because redeeming already drives the display. The start
  // function serves as the guard against a second payment.
  const [, startPaying, endPaying] = useBusy();
  const [message, setMessage] = useState<{ error?: string; success?: string }>({});
  // Compared by reference with the entries of GIFT_TIERS, so the mark appears only if this is the
  // same object and not a copy.
  const best = requiredGiftForScope({ reach }).gift;

  // Runs again if the user id changes, since pending payments belong to one user. The toast
  // appears only if a payment was confirmed.
  useEffect(() => {
    void confirmPendingPayments(hub.userId, 'boost').then((wasPaid) => {
      if (wasPaid) showToast('Your last boost went through.');
    });
  }, [hub.userId]);

  // The guard comes before any state change, so a second press during a payment leaves the running
  // one and its message untouched. The old message is cleared before the request, and the reload
  // comes before the result is checked so that it also happens after a failure.
  async function redeem(giftId: string) {
    if (!startPaying()) return;
    setMessage({});
    setRedeeming(giftId);
    const result = await AdTokens.redeem(hub.userId, giftId);
    endPaying();
    setRedeeming(null);
    // Refetch the balance: the payment may have succeeded although the response was lost.
    reload();
    if (!result.ok) return setMessage({ error: result.error || 'Could not redeem.' });
    setMessage({ success: 'Boost unlocked! Your promo can now go live.' });
  }

  // Unknown coins show as '…', while a balance of 0 shows as 0 because ?? replaces only null and
  // undefined. A gift suffices if its rank is at least that of the selected reach: with rank 2
  // selected, ranks 2 and 3 pass and rank 1 does not, whatever the balance. An unknown reach level
  // of a boost falls back to its raw name.
  return (
    <Sheet
      title="Boost your reach"
      caption={`Redeem a gift to unlock wider promotion. You have earned 🪙 ${balances?.coins ?? '…'} reach coins.`}
      onClose={onClose}
      footer={message.error || message.success ? <MessageBox {...message} /> : undefined}
    >
      <View style={styles.page}>
        {state === 'error' && <InlineError title="Your coins could not be loaded" onRetry={reload} />}
        <FieldGroup label="How far should it reach?">
          <ChipRow
            wrap
            label="How far should it reach?"
            options={REACH_OPTIONS}
            value={reach}
            onChange={setReach}
          />
        </FieldGroup>
        <View role="list" aria-label="Gifts" style={styles.gifts}>
          {GIFT_TIERS.map((gift) => (
            <GiftTierRow
              key={gift.id}
              gift={gift}
              isBest={gift === best}
              isSufficient={reachRank(gift.reach) >= reachRank(reach) && canAfford(balances?.coins, gift)}
              isBusy={redeeming === gift.id}
              isWaiting={redeeming !== null}
              onRedeem={() => void redeem(gift.id)}
            />
          ))}
        </View>
        {!!balances?.tokens.length && (
          <FieldGroup label="Active boosts">
            <View role="list" aria-label="Active boosts">
              {balances.tokens.map(({ id, reach: level, expiresAt }, index) => (
                <View key={id} role="listitem">
                  <ListRow
                    icon="zap"
                    title={REACH_META[level as ReachLevel]?.label ?? level}
                    value={fmtLeft(expiresAt, now)}
                    hasDivider={index > 0}
                  />
                </View>
              ))}
            </View>
          </FieldGroup>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ page: { gap: 16 }, gifts: { gap: SPACING.sm } });
