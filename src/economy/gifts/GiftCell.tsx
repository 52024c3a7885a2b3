/*
 * Draws one gift as a selectable square with its icon, name and price. The cell keeps no state:
 * the parent decides which gift is selected and reacts to the press. Screen readers get it as a
 * radio button, so it belongs inside a radio group.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands, pluralize } from '../../core/text/numbers';
import type { Gift } from '../../data/economy/monetizationService';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

/**
 * Tiers that are not listed here get the heart icon.
 */
const ICON_BY_TIER: Record<string, string> = { legend: 'award', heat: 'zap' };

interface Props {
  gift: Gift;
  selected: boolean;
  onPress: () => void;
}

export function GiftCell({ gift, selected, onPress }: Props) {
  const colors = useColors();
  // The border keeps its width and just turns transparent when the cell isn't selected, so
  // selecting a gift doesn't shift the content.
  return (
    <PressableScale
      accessibilityRole="radio"
      accessibilityLabel={`${gift.name}, ${pluralize(gift.coin_cost, 'coin')}`}
      accessibilityState={{ checked: selected }}
      onPress={onPress}
      style={[
        styles.cell,
        {
          backgroundColor: selected ? colors.tint : colors.fill,
          borderColor: selected ? colors.primary : 'transparent',
        },
      ]}
    >
      <Icon name={ICON_BY_TIER[gift.tier] ?? 'heart'} size={24} color={selected ? 'primaryInk' : 'muted'} />
      <Text variant="small" color="text" center numberOfLines={1} style={styles.name}>
        {gift.name}
      </Text>
      <View style={styles.price}>
        <Icon name="database" size={13} color="muted" />
        <Text variant="caption" style={styles.figure}>
          {groupThousands(gift.coin_cost)}
        </Text>
      </View>
    </PressableScale>
  );
}

/**
 * The basis of 30% leaves room for the gaps between three cells. The maximum width stops one or
 * two cells in the last row from growing across it.
 */
const styles = StyleSheet.create({
  // Three cells per row.
  cell: {
    flexBasis: '30%',
    flexGrow: 1,
    maxWidth: '32.2%',
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
    paddingHorizontal: 2,
    borderRadius: RADIUS.glass,
    borderWidth: 2,
  },
  name: { maxWidth: '100%' },
  price: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  figure: { fontWeight: '700', fontVariant: ['tabular-nums'] },
});
