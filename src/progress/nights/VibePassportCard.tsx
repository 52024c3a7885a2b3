import { StyleSheet, View } from 'react-native';
import { groupThousands, pluralize } from '../../core/text/numbers';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { buildVibePassport } from './passport';
import { TouchDownCard, TouchDownCardTitle } from './TouchDownCard';
import { usePastTouchDowns } from './usePastTouchDowns';

const VIOLET = '#8b5cf6';

interface ChipProps {
  label: string;
  count?: number;
  icon?: string;
  color?: string;
}

/** A place or badge with its count. */
function Chip({ label, count, icon, color }: ChipProps) {
  const colors = useColors();
  const solid = color ?? colors.primary;
  const ink = colors.softInk(solid);
  return (
    <View
      accessible
      aria-label={count === undefined ? label : `${label}, ${pluralize(count, 'time')}`}
      style={[styles.chip, { backgroundColor: colors.soft(solid) }]}
    >
      {icon && <Icon name={icon} size={14} color={ink} />}
      <Text variant="label" color={ink} numberOfLines={1} style={styles.label}>
        {label}
      </Text>
      {count !== undefined && <Text variant="small">{`×${count}`}</Text>}
    </View>
  );
}

function Row({ heading, chips }: { heading: string; chips: ChipProps[] }) {
  if (chips.length === 0) return null;
  return (
    <View style={styles.row}>
      <Text variant="over">{heading}</Text>
      <Rail hasNoButtons label={heading} bleed={GUTTER} gap={SPACING.sm}>
        {chips.map((chip) => (
          <Chip key={chip.label} {...chip} />
        ))}
      </Rail>
    </View>
  );
}

/** The user's regular venues, cities, scenes and badges. */
export default function VibePassportCard(slotProps: ProfileSlotProps) {
  const { totalTouchDowns, badges, regulars, cities, scenes } = buildVibePassport(
    usePastTouchDowns(slotProps),
  );
  if (totalTouchDowns === 0) return null;
  const toChips = (names: typeof cities, maxChips: number, chipProps: Partial<ChipProps>) =>
    names.slice(0, maxChips).map(({ name, count }) => ({ label: name, count, ...chipProps }));
  return (
    <TouchDownCard label="Voru Passport">
      <TouchDownCardTitle
        icon="map-pin"
        title="Voru Passport"
        end={
          <Text variant="caption">
            <Text variant="number">{groupThousands(totalTouchDowns)}</Text>
            {` Touch Down${totalTouchDowns === 1 ? '' : 's'}`}
          </Text>
        }
      />
      <Row
        heading="BADGES"
        chips={badges.map(({ label }) => ({ label, icon: 'award', color: SIGNAL_COLORS.warning }))}
      />
      <Row
        heading="YOUR REGULARS"
        chips={toChips(regulars, 8, { icon: 'star', color: SIGNAL_COLORS.success })}
      />
      <Row heading="CITIES" chips={toChips(cities, 10, { icon: 'map' })} />
      <Row heading="YOUR SCENES" chips={toChips(scenes, 10, { color: VIOLET })} />
    </TouchDownCard>
  );
}

const styles = StyleSheet.create({
  row: { gap: SPACING.sm },
  chip: {
    maxWidth: 220,
    minHeight: 34,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    borderRadius: 17,
  },
  label: { flexShrink: 1, letterSpacing: 0 },
});
