/*
 * Draws one gift with its description and a button that carries the price. The parent decides
 * whether the gift is the best match, sufficient or being redeemed, and this row turns those flags
 * into a border, a label and the button's state. It holds no state and reports a press through
 * onRedeem.
 */
import { StyleSheet, View } from 'react-native';
import { pluralize } from '../../../core/text/numbers';
import type { GiftTier } from '../../../data/business/adGifts';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Text } from '../../../ui/Text';

interface GiftTierRowProps {
  gift: GiftTier;
  /** The cheapest gift with the selected reach. */
  isBest: boolean;
  /** The gift has at least the selected reach, and the user can afford it. */
  isSufficient: boolean;
  /**
   * This gift is being redeemed.
   */
  isBusy: boolean;
  /**
   * Some gift is being redeemed, possibly this one. It blocks the button even where the gift is
   * sufficient.
   */
  isWaiting: boolean;
  onRedeem: () => void;
}

export function GiftTierRow({ gift, isBest, isSufficient, isBusy, isWaiting, onRedeem }: GiftTierRowProps) {
  const colors = useColors();
  const { name, emoji, blurb, accent, coinCost } = gift;
  // The border of other gifts is transparent, not absent: its width of 1.5 stays, so rows do not
  // shift when the mark moves to another gift. The emoji is hidden from screen readers, and the
  // button reads out the name and the price in words.
  return (
    <View
      role="listitem"
      style={[
        styles.row,
        { backgroundColor: colors.fill, borderColor: isBest ? colors.ink(accent) : 'transparent' },
      ]}
    >
      <Text aria-hidden style={styles.sign}>
        {emoji}
      </Text>
      <View style={styles.words}>
        <View style={styles.title}>
          <Text variant="row">{name}</Text>
          {isBest && (
            <Text variant="over" color={colors.ink(accent)}>
              Best for this
            </Text>
          )}
        </View>
        <Text variant="caption" numberOfLines={2}>
          {blurb}
        </Text>
      </View>
      <Button
        kind={isSufficient ? 'smallSoft' : 'smallQuiet'}
        label={`🪙 ${coinCost}`}
        accessibilityLabel={`Redeem ${name} for ${pluralize(coinCost, 'coin')}`}
        busy={isBusy}
        disabled={!isSufficient || isWaiting}
        onPress={onRedeem}
      />
    </View>
  );
}

/**
 * The words take the space left beside the emoji and the button. The title may wrap, so the mark
 * moves below a long name.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderWidth: 1.5,
    borderRadius: RADIUS.glass,
    padding: ROW_GAP,
  },
  sign: { fontSize: 28, lineHeight: 34 },
  words: { flex: 1, minWidth: 0 },
  title: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', columnGap: SPACING.sm },
});
