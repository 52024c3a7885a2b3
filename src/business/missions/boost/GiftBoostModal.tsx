import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../../core/hooks/useBusy';
import { useMinute } from '../../../core/hooks/useMinute';
import { tell } from '../../../core/tell';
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
import { settlePayments } from '../../../data/economy/payOnce';
import { useRead } from '../../../data/kit/useRead';
import { MessageBox } from '../../../shell/session/MessageBox';
import { SPACING } from '../../../theme';
import { ChipRow } from '../../../ui/ChipRow';
import { Group } from '../../../ui/form/Group';
import { InlineError } from '../../../ui/InlineError';
import { ListRow } from '../../../ui/ListRow';
import { Sheet } from '../../../ui/overlay/Sheet';
import type { SheetProps } from '../../hub/hub';
import { GiftRow } from './GiftRow';

const LEVELS = REACH_LEVELS.map((key) => ({ key, ...REACH_META[key] }));

async function readPurse(userId: string) {
  const [coins, tokens] = await Promise.all([AdTokens.readCoins(), AdTokens.read(userId)]);
  return coins === undefined || tokens === undefined ? undefined : { coins, tokens };
}

/** Earned coins for a wider reach. */
export default function GiftBoostModal({ hub, onClose }: SheetProps<'boost'>) {
  const { state, value: purse, reload } = useRead(hub.userId, () => readPurse(hub.userId));
  const now = useMinute();
  const [reach, setReach] = useState<ReachLevel>('city');
  const [redeeming, setRedeeming] = useState<string | null>(null);
  const [, startPaying, endPaying] = useBusy();
  const [said, setSaid] = useState<{ error?: string; success?: string }>({});
  const best = requiredGiftForScope({ reach }).gift;

  useEffect(() => {
    void settlePayments(hub.userId, 'boost').then((wasMade) => {
      if (wasMade) tell('Your last boost did arrive.');
    });
  }, [hub.userId]);

  async function redeem(giftId: string) {
    if (!startPaying()) return;
    setSaid({});
    setRedeeming(giftId);
    const answer = await AdTokens.redeem(hub.userId, giftId);
    endPaying();
    setRedeeming(null);
    // It may have been paid though the answer got lost.
    reload();
    if (!answer.ok) return setSaid({ error: answer.error || 'Could not redeem.' });
    setSaid({ success: 'Boost unlocked! Your promo can now go live.' });
  }

  return (
    <Sheet
      title="Boost your reach"
      caption={`Redeem a gift to unlock wider promotion. You have earned 🪙 ${purse?.coins ?? '…'} reach coins.`}
      onClose={onClose}
      footer={said.error || said.success ? <MessageBox {...said} /> : undefined}
    >
      <View style={styles.page}>
        {state === 'error' && <InlineError title="Your coins could not be loaded" onRetry={reload} />}
        <Group label="How far should it reach?">
          <ChipRow wrap label="How far should it reach?" options={LEVELS} value={reach} onChange={setReach} />
        </Group>
        <View role="list" aria-label="Gifts" style={styles.gifts}>
          {GIFT_TIERS.map((gift) => (
            <GiftRow
              key={gift.id}
              gift={gift}
              isBest={gift === best}
              isEnough={reachRank(gift.reach) >= reachRank(reach) && canAfford(purse?.coins, gift)}
              isBusy={redeeming === gift.id}
              isWaiting={redeeming !== null}
              onRedeem={() => void redeem(gift.id)}
            />
          ))}
        </View>
        {!!purse?.tokens.length && (
          <Group label="Active boosts">
            <View role="list" aria-label="Active boosts">
              {purse.tokens.map(({ id, reach: level, expiresAt }, at) => (
                <View key={id} role="listitem">
                  <ListRow
                    icon="zap"
                    title={REACH_META[level as ReachLevel]?.label ?? level}
                    value={fmtLeft(expiresAt, now)}
                    line={at > 0}
                  />
                </View>
              ))}
            </View>
          </Group>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ page: { gap: 16 }, gifts: { gap: SPACING.sm } });
