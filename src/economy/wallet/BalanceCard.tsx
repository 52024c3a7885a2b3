/*
 * Shows two separate measures side by side: the score from the signed-in user's profile and the
 * trust value from the wallet, which determines the tier. Each can be missing while the other is
 * shown. Pressing the tier unfolds its perks further down the card, and the badge for a high score
 * depends on the profile score alone.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import { TrustLedger } from '../../data/economy/trustLedger';
import { ROYAL_THRESHOLD } from '../../data/economy/vibeEconomyEngine';
import { useAuth } from '../../shell/session/useAuth';
import { GOLD, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { WalletSectionProps } from './useWallet';

/** Voru Score and trust score; expands to explain their benefits. */
export function BalanceCard({ wallet }: WalletSectionProps) {
  const colors = useColors();
  const { profile } = useAuth();
  // Shared by the tier button, its chevron and the perks; the card starts folded.
  const [isOpen, setOpen] = useState(false);
  const { value: trust } = wallet.trust;
  // Only undefined counts as not loaded, so a trust of 0 still gets a tier. While tier is null,
  // the button and the perks are both left out, even if isOpen is true.
  const tier = trust === undefined ? null : TrustLedger.getProviderTier(trust);
  // Null without a profile, which shows as "…"; a profile without a score counts as 0 and shows as
  // 0.0. The rounding below works on tenths: 999.96 becomes 9999.6, is cut to 9999 and reads
  // 999.9, where toFixed alone would give 1000.0 and suggest a threshold not yet reached.
  const score = profile && Number(profile.vibe_score ?? 0);
  // Round down, so that it never exceeds the score on the profile.
  const balance = score === null ? '…' : (Math.floor(score * 10) / 10).toFixed(1);
  // The balance text is measured with its decimal point: "999.9" has 5 characters and keeps the
  // large digits, "1000.0" has 6 and gets the smaller ones. The badge compares the unrounded score
  // with ROYAL_THRESHOLD. The double negation there matters, because a bare 0 in JSX would be
  // rendered as a number outside a Text, which React Native doesn't allow.
  return (
    <GlassView style={styles.card}>
      <View style={styles.top}>
        <View style={styles.half}>
          <Text variant="over">Voru Score Balance</Text>
          <Text
            variant="display"
            numberOfLines={1}
            adjustsFontSizeToFit
            role="none"
            style={[styles.score, balance.length > 5 && styles.long]}
          >
            {balance}
          </Text>
        </View>
        {tier && (
          <PressableScale
            accessibilityLabel={`Social Integrity Tier: ${tier.tier}, ${trust} of 100`}
            accessibilityState={{ expanded: isOpen }}
            onPress={() => setOpen(!isOpen)}
            style={[styles.tier, { borderLeftColor: colors.line }]}
          >
            <View style={[styles.line, styles.wrapping]}>
              <View style={[styles.badge, { backgroundColor: tier.color }]}>
                <Text variant="over" color={colors.on(tier.color)}>
                  {tier.tier}
                </Text>
              </View>
              <Icon name="shield" size={16} color="muted" />
              <Text variant="row" style={styles.trust}>{`${trust}/100`}</Text>
            </View>
            <View style={styles.line}>
              <Text variant="caption" style={styles.shrink}>
                Social Integrity Tier
              </Text>
              <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color="muted" />
            </View>
          </PressableScale>
        )}
      </View>
      {!!score && score >= ROYAL_THRESHOLD && (
        <View style={[styles.badge, styles.royal]}>
          <Text variant="over" color={colors.on(GOLD)}>
            Sovereign status active
          </Text>
        </View>
      )}
      {isOpen && tier && (
        <View style={styles.perks}>
          <Text variant="cardBody" color="muted">
            Maintain a high score to unlock lower fees and priority gig matching.
          </Text>
          {tier.perks.map((perk) => (
            <View key={perk} style={styles.line}>
              <Icon name="check" size={16} color={colors.ink(colors.success)} />
              <Text variant="cardBody" style={styles.shrink}>
                {perk}
              </Text>
            </View>
          ))}
        </View>
      )}
      <View style={styles.line}>
        <Button
          kind="smallOutline"
          label="UPGRADE TIER"
          onPress={() => showToast('Upgrade to Royal tier with Voru Score >= 1000')}
          style={styles.button}
        />
        <Button
          kind="smallQuiet"
          label="MINT DETAILS"
          onPress={() => showToast(`Voru Score: ${score ?? 0} · Tier: ${tier?.tier ?? 'Standard'}`)}
          style={styles.button}
        />
      </View>
    </GlassView>
  );
}

/**
 * The score half has a minimum width while the tier may shrink, so on a narrow card the tier gives
 * way and its badge line wraps. The badge style serves both the tier and the high score; the royal
 * style adds the gold and keeps that badge as wide as its text instead of stretching across the
 * card. Both buttons have flex 1 and so share their row equally.
 */
const styles = StyleSheet.create({
  card: { padding: SPACING.md, gap: ROW_GAP },
  top: { flexDirection: 'row', alignItems: 'stretch', gap: ROW_GAP },
  // Fits the whole score at the largest font size; the text beside it wraps.
  half: { flex: 1, minWidth: 108, gap: SPACING.xs },
  tier: {
    flexShrink: 1,
    borderLeftWidth: 1,
    paddingLeft: ROW_GAP,
    gap: SPACING.xs,
    justifyContent: 'space-between',
  },
  score: { fontVariant: ['tabular-nums'] },
  // Smaller digits, so that five of them fit beside the tier on narrow phones.
  long: { fontSize: 22 },
  trust: { fontWeight: '800', fontVariant: ['tabular-nums'] },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  wrapping: { flexWrap: 'wrap' },
  badge: { borderRadius: RADIUS.badge, paddingHorizontal: SPACING.sm, paddingVertical: 5 },
  royal: { alignSelf: 'flex-start', backgroundColor: GOLD },
  perks: { gap: SPACING.sm },
  shrink: { flexShrink: 1 },
  button: { flex: 1 },
});
