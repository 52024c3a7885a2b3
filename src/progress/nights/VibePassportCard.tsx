import { StyleSheet, View } from 'react-native';
import { counted, grouped } from '../../core/text/grouped';
import type { OwnSection } from '../../shell/slots';
import { GUTTER, SIGNAL, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { CardTitle, NightCard } from './NightCard';
import { buildVibePassport } from './passport';
import { useNights } from './useNights';

const VIOLET = '#8b5cf6';

interface ChipProps {
  label: string;
  count?: number;
  icon?: string;
  color?: string;
}

/** A place or a badge, and how often somebody was there. */
function Chip({ label, count, icon, color }: ChipProps) {
  const roles = useRoles();
  const solid = color ?? roles.primary;
  const ink = roles.softInk(solid);
  return (
    <View
      accessible
      aria-label={count === undefined ? label : `${label}, ${counted(count, 'time')}`}
      style={[styles.chip, { backgroundColor: roles.soft(solid) }]}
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
      <Rail isStill label={heading} bleed={GUTTER} gap={SPACING.sm}>
        {chips.map((chip) => (
          <Chip key={chip.label} {...chip} />
        ))}
      </Rail>
    </View>
  );
}

/** All the places somebody has been to. */
export default function VibePassportCard(given: OwnSection) {
  const { totalTouchDowns, badges, regulars, cities, scenes } = buildVibePassport(useNights(given));
  if (totalTouchDowns === 0) return null;
  const named = (names: typeof cities, most: number, look: Partial<ChipProps>) =>
    names.slice(0, most).map(({ name, count }) => ({ label: name, count, ...look }));
  return (
    <NightCard label="Voru Passport">
      <CardTitle
        icon="map-pin"
        title="Voru Passport"
        end={
          <Text variant="caption">
            <Text variant="number">{grouped(totalTouchDowns)}</Text>
            {` Touch Down${totalTouchDowns === 1 ? '' : 's'}`}
          </Text>
        }
      />
      <Row
        heading="BADGES"
        chips={badges.map(({ label }) => ({ label, icon: 'award', color: SIGNAL.warning }))}
      />
      <Row heading="YOUR REGULARS" chips={named(regulars, 8, { icon: 'star', color: SIGNAL.success })} />
      <Row heading="CITIES" chips={named(cities, 10, { icon: 'map' })} />
      <Row heading="YOUR SCENES" chips={named(scenes, 10, { color: VIOLET })} />
    </NightCard>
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
