/*
 * Draws a collapsible panel for an event that is on: a header that toggles it, the door's figures,
 * the latest arrivals and a button for adding a moment. The banner holds the open state and reads
 * the door, then hands count and capacity to Figures, which works out the fill level and draws it.
 * Pressing a person or the button leads to another screen through the shell's doors.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { hasDoor, openDoor, openProfile } from '../shell/doors';
import type { EventSection } from '../shell/slots';
import { alpha, GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../theme';
import { Avatar } from '../ui/Avatar';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { AnimatedCounter } from '../ui/motion/AnimatedCounter';
import { PressableScale } from '../ui/PressableScale';
import { ProgressBar } from '../ui/ProgressBar';
import { Rail } from '../ui/Rail';
import { Text } from '../ui/Text';
import { energyOf } from './energy';
import { PulseDot } from './PulseDot';
import { useDoor } from './useDoor';

type Props = Pick<EventSection, 'event' | 'userId' | 'capacity'>;

/** How it is inside, as the door counts: places sold and left stand in the page's own panel. */
export default function LiveEventBanner({ event, userId, capacity }: Props) {
  const roles = useRoles();
  // Starts open. The choice lives in this component's state, so a fresh mount opens the panel
  // again.
  const [isOpen, setOpen] = useState(true);
  // Read here and not in Figures, which unmounts when the panel closes. The hook thus stays
  // mounted, and opening the panel again doesn't start from an unknown count.
  const { count, arrivals } = useDoor(event.id, userId);
  // The header is drawn in both states, since it is the only way to open the panel again.
  // Everything below it depends on isOpen. The arrivals also need at least one person, so their
  // caption never stands alone, and the button needs a signed-in user and a registered addMoment
  // door.
  return (
    <View
      role="region"
      aria-label="Live now"
      style={[styles.panel, { backgroundColor: roles.surface, borderColor: alpha(roles.danger, 0.42) }]}
    >
      <PressableScale
        accessibilityLabel={`Live now: ${event.title}`}
        accessibilityState={{ expanded: isOpen }}
        aria-expanded={isOpen}
        scaleTo={0.98}
        onPress={() => setOpen(!isOpen)}
        style={styles.head}
      >
        <PulseDot color={roles.danger} />
        <Text variant="row" style={styles.live}>
          LIVE NOW
        </Text>
        <View style={[styles.divider, { backgroundColor: roles.line }]} />
        <Text variant="row" numberOfLines={1} style={styles.title}>
          {event.title}
        </Text>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={20} color="muted" />
      </PressableScale>
      {isOpen && <Figures count={count} capacity={capacity} />}
      {isOpen && arrivals.length > 0 && (
        <View style={styles.arrivals}>
          <Icon name="user-check" size={18} color={roles.ink(roles.success)} />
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
      {isOpen && !!userId && hasDoor('addMoment') && (
        <Button
          wide
          kind="secondary"
          icon="camera"
          label="Share Your Moment"
          onPress={() => openDoor('addMoment', { event })}
        />
      )}
    </View>
  );
}

/** They keep their room while the door's count is read. */
function Figures({ count, capacity }: { count?: number; capacity: number }) {
  const roles = useRoles();
  // An unknown count is reckoned as 0 so that the bar can be drawn before the door has answered.
  // The texts must check isKnown, or they would present that 0 as a fact.
  const { ratio, label, color } = energyOf(count ?? 0, capacity);
  const level = roles[color];
  // Compared with undefined and not tested for truth: a count of 0 is known and has to show as 0,
  // not as a dash.
  const isKnown = count !== undefined;
  // A fragment, so the row of figures and the bar become direct children of the panel and get its
  // gap. While the count is unknown, dashes hold the places of both numbers and the label is left
  // out. A capacity of 0 removes the percentage and the bar, as there is nothing to measure
  // against, but keeps the count and the label. A ratio of 0.754 reads 75%.
  return (
    <>
      <View style={styles.figures}>
        <View style={styles.inside}>
          {isKnown ? (
            <AnimatedCounter variant="display" color="primaryInk" accessibilityRole="text" value={count} />
          ) : (
            <Text variant="display" color="muted" accessibilityRole="text">
              –
            </Text>
          )}
          <Text variant="over">CHECKED IN AT THE DOOR</Text>
        </View>
        {capacity > 0 && (
          <View>
            <Text variant="display" color={isKnown ? roles.ink(level) : 'muted'} accessibilityRole="text">
              {isKnown ? `${Math.round(ratio * 100)}%` : '–'}
            </Text>
            <Text variant="over">CAPACITY</Text>
          </View>
        )}
        {isKnown && (
          <View style={styles.feel}>
            <View style={[styles.energy, { backgroundColor: level }]}>
              <Text variant="label" color={roles.on(level)} style={styles.live}>
                {label}
              </Text>
            </View>
            {ratio >= 1 && <Text variant="caption">At capacity</Text>}
          </View>
        )}
      </View>
      {capacity > 0 && <ProgressBar value={ratio} label="How full it is inside" color={level} height={8} />}
    </>
  );
}

/**
 * The live style serves both the header's "LIVE NOW" and the energy label in Figures, so a change
 * to it affects both. In the header, title takes the remaining width and may shrink to nothing,
 * which keeps a long event name from pushing the chevron out.
 */
const styles = StyleSheet.create({
  panel: {
    gap: ROW_GAP,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    paddingHorizontal: GUTTER,
    paddingVertical: ROW_GAP,
  },
  head: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  live: { fontWeight: '800' },
  divider: { width: 1, height: 20 },
  title: { flex: 1, minWidth: 0 },
  figures: { flexDirection: 'row', gap: GUTTER, alignItems: 'flex-start' },
  inside: { flexShrink: 1 },
  feel: { marginLeft: 'auto', alignItems: 'flex-end' },
  energy: { borderRadius: 16, paddingHorizontal: 14, paddingVertical: 6 },
  arrivals: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  people: { flex: 1, minWidth: 0 },
  person: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { maxWidth: 120 },
});
