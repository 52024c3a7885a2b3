/*
 * Shows how many guests the door has admitted, how full that makes the place, and who came last.
 * useDoorCount supplies the count and the arrivals, and crowdEnergyOf turns the count and the
 * capacity into a ratio, a label and a colour name. The fill level appears only if the count is
 * plausible for the whole crowd. The arrivals don't depend on that and show whenever there are
 * some.
 */
import { StyleSheet, View } from 'react-native';
import { openProfile } from '../shell/screens';
import type { EventSlotProps } from '../shell/slots';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { Avatar } from '../ui/Avatar';
import { Icon } from '../ui/Icon';
import { AnimatedCounter } from '../ui/motion/AnimatedCounter';
import { PressableScale } from '../ui/PressableScale';
import { Rail } from '../ui/Rail';
import { Text } from '../ui/Text';
import { crowdEnergyOf } from './crowdEnergy';
import { useDoorCount } from './useDoorCount';

type Props = Pick<EventSlotProps, 'event' | 'userId' | 'capacity'>;

/** Number of admitted guests and the latest arrivals. */
export default function DoorStats({ event, userId, capacity }: Props) {
  const colors = useColors();
  // An undefined count means not known yet and is drawn as a dash, while 0 is a real count and is
  // drawn as a number.
  const { count, arrivals } = useDoorCount(event.id, userId);
  // The 0 only stands in while the count is unknown. Nothing derived from it gets drawn then,
  // because isWhole is false without a count.
  const { ratio, label, color } = crowdEnergyOf(count ?? 0, capacity);
  const level = colors[color];
  // If the door counts only some guests, the fill level would be misleadingly low.
  const isWhole = count !== undefined && count >= (event.touchdown_count ?? 0);
  // With 40 admitted and a touchdown_count of 55, isWhole is false and only the 40 is shown; from
  // 55 on, the level appears too. Without a touchdown_count any known count will do. A capacity of
  // 0 hides the percentage but not the label. The percentage is rounded while the note needs a
  // full ratio, so 0.996 reads 100% without "At capacity".
  return (
    <View style={styles.panel}>
      <View style={styles.figures}>
        <View style={styles.inside}>
          {count === undefined ? (
            <Text variant="number" color="muted" accessibilityRole="text">
              –
            </Text>
          ) : (
            <AnimatedCounter variant="number" color="text" accessibilityRole="text" value={count} />
          )}
          <Text variant="over">Checked in at the door</Text>
        </View>
        {isWhole && capacity > 0 && (
          <View style={styles.inside}>
            <Text variant="number" accessibilityRole="text">
              {`${Math.round(ratio * 100)}%`}
            </Text>
            <Text variant="over">Capacity</Text>
          </View>
        )}
        {isWhole && (
          <View style={styles.feel}>
            <View style={[styles.energy, { backgroundColor: level }]}>
              <Text variant="over" color={colors.on(level)}>
                {label}
              </Text>
            </View>
            {ratio >= 1 && <Text variant="caption">At capacity</Text>}
          </View>
        )}
      </View>
      {arrivals.length > 0 && (
        <View style={styles.arrivals}>
          <Icon name="user-check" size={18} color={colors.ink(colors.success)} />
          <Text variant="label">Just arrived: </Text>
          <View style={styles.people}>
            <Rail label="Just arrived">
              {arrivals.map((person) => (
                <PressableScale
                  key={person.id}
                  accessibilityLabel={`Open profile of ${person.username}`}
                  onPress={() => openProfile(person.id, person)}
                  style={styles.person}
                >
                  <Avatar name={person.username} url={person.avatar_url} size={28} />
                  <Text variant="label" numberOfLines={1} style={styles.name}>
                    @{person.username}
                  </Text>
                </PressableScale>
              ))}
            </Rail>
          </View>
        </View>
      )}
    </View>
  );
}

/**
 * The automatic left margin pushes the label to the right edge. The zero minWidth lets the rail
 * shrink beside its caption instead of widening the row.
 */
const styles = StyleSheet.create({
  panel: { gap: SPACING.xs, paddingTop: 6 },
  figures: { minHeight: 54, flexDirection: 'row', gap: GUTTER, alignItems: 'flex-start' },
  inside: { flexShrink: 1, maxWidth: 110 },
  feel: { marginLeft: 'auto', alignItems: 'flex-end', gap: SPACING.xs },
  energy: { borderRadius: RADIUS.pill, paddingHorizontal: ROW_GAP, paddingVertical: 6 },
  arrivals: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  people: { flex: 1, minWidth: 0 },
  person: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { maxWidth: 120 },
});
