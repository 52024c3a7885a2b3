import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { RsvpTier } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { tierIcon, tierPriceText } from '../../eventkit/tiers';
import { alpha, RADIUS, SPACING, useColors } from '../../theme';
import { descriptionProps } from '../../ui/descriptionProps';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const MAX_FEW_LEFT = 5;

interface TierCardProps {
  tier: RsvpTier;
  /** Null if there is no limit, undefined while loading. */
  left: number | null | undefined;
  isOwn: boolean;
  disabled: boolean;
  /** True while the tier is being booked. */
  busy: boolean;
  onPress: () => void;
}

/** Shows one ticket tier with its price and free spots. */
export function TierCard({ tier, left, isOwn, disabled, busy, onPress }: TierCardProps) {
  const colors = useColors();
  const money = useCurrency().format;
  const { name, description } = tier;
  const color = tier.color || colors.primary;
  const ink = colors.softInk(color);
  const isSoldOut = left === 0;
  const price = tierPriceText(tier, money);
  const spotsText = left === undefined ? ' ' : left === null ? '' : isSoldOut ? 'Sold Out' : `${left} left`;
  const isDisabled = disabled || (isSoldOut && !isOwn);
  return (
    <PressableScale
      accessibilityLabel={[name, price, spotsText.trim(), isOwn && 'yours'].filter(Boolean).join(', ')}
      {...descriptionProps(description)}
      accessibilityState={{ selected: isOwn, disabled: isDisabled, busy }}
      disabled={isDisabled}
      haptic="light"
      onPress={onPress}
      style={[
        styles.card,
        isOwn
          ? { backgroundColor: colors.soft(color), borderColor: color, borderWidth: 2, padding: 12.5 }
          : { backgroundColor: colors.surface, borderColor: alpha(color, 0.35) },
        isSoldOut && !isOwn && styles.gone,
      ]}
    >
      {isOwn && (
        <View style={[styles.own, { backgroundColor: color }]}>
          <Text variant="over" color={colors.on(color)}>
            Yours
          </Text>
        </View>
      )}
      <View style={[styles.icon, { backgroundColor: colors.soft(color) }]}>
        {busy ? (
          <ActivityIndicator size={18} color={ink} />
        ) : (
          <Icon name={tierIcon(tier)} size={18} color={ink} />
        )}
      </View>
      <Text variant="row" color={isOwn ? ink : 'text'} numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      {!!description && (
        <Text variant="caption" numberOfLines={2}>
          {description}
        </Text>
      )}
      <View style={styles.foot}>
        <Text variant="number" color={ink} numberOfLines={1}>
          {price}
        </Text>
        {!!spotsText && (
          <Text
            variant="small"
            color={typeof left === 'number' && left <= MAX_FEW_LEFT ? colors.ink(colors.danger) : 'muted'}
          >
            {spotsText}
          </Text>
        )}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: { width: 152, borderWidth: 1, borderRadius: RADIUS.glass, padding: 13.5, gap: 2 },
  gone: { opacity: 0.5 },
  own: {
    position: 'absolute',
    top: 10,
    right: 10,
    minHeight: 20,
    paddingHorizontal: SPACING.sm,
    justifyContent: 'center',
    borderRadius: RADIUS.badge,
  },
  icon: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  name: { fontWeight: '800', marginTop: SPACING.sm },
  foot: { marginTop: 'auto', paddingTop: SPACING.xs },
});
