import { StyleSheet, View } from 'react-native';
import { readEventTonight } from '../../data/events/feeds/eventTonight';
import { useRead } from '../../data/kit/useRead';
import type { EventSlotProps } from '../../shell/slots';
import { alpha, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { buildEventRecap, type RecapTone } from './eventRecap';

/** The `solid` tone uses the theme's primary color. */
const STYLE_BY_TONE: Record<RecapTone, { color?: string; icon: string }> = {
  real: { color: SIGNAL_COLORS.success, icon: 'check-circle' },
  solid: { icon: 'users' },
  soft: { color: SIGNAL_COLORS.warning, icon: 'trending-down' },
  none: { color: '#9ca3af', icon: 'moon' },
};

/** Compares check-ins with RSVPs after the event. */
export default function EventRecapCard({ event, userId, rights }: EventSlotProps) {
  const colors = useColors();
  const { state, value } = useRead(event.id, () => readEventTonight(event.id, userId, 'came'));
  const door = useRead(`${event.id} door`, () => readEventTonight(event.id, userId, 'door'));
  const recap = buildEventRecap({
    door: door.value,
    rsvpd: event.going,
    showed: value ?? event.touchdown_count,
    vibes: event.vibe_count,
    isForTeam: rights.hasRole,
  });
  const { rsvpd, showed, vibes, showRate, noShows, overflow, verdict, tone } = recap;
  // Hide the card on errors: the event row lacks attendees who were only scanned at the door. A full event
  // would look like a flop.
  if (state === 'error' || door.state === 'error' || (!showed && !rsvpd)) return null;
  const isReading = state === 'loading' || door.state === 'loading';
  const { color = colors.primary, icon } = STYLE_BY_TONE[tone];
  const ink = verdict ? colors.ink(color) : colors.text;
  const thirdStat = noShows
    ? { value: String(noShows), label: 'Not checked in' }
    : overflow
      ? { value: `+${overflow}`, label: 'Walked in', ink }
      : { value: String(vibes), label: 'Vibes' };
  return (
    <GlassView
      // Invisible until all counts have loaded, so that the verdict doesn't change while it is shown.
      style={[
        styles.card,
        verdict ? { borderColor: alpha(color, 0.42) } : undefined,
        isReading && styles.unknown,
      ]}
    >
      <View role="region" aria-label="Recap" aria-hidden={isReading} style={styles.inside}>
        {!!verdict && (
          <View style={styles.head}>
            <Icon name={icon} size={20} color={ink} />
            <Text variant="row" style={styles.verdict}>
              {verdict}
            </Text>
            {showRate !== null && (
              <Text variant="title" color={ink} accessibilityRole="text">
                {`${showRate}%`}
              </Text>
            )}
          </View>
        )}
        <View style={styles.figures}>
          {[
            // Without a verdict, hide "0 checked in", which would look like a bad one.
            ...(showed || verdict ? [{ value: String(showed), label: 'Checked in', ink }] : []),
            { value: String(rsvpd), label: 'Locked in' },
            thirdStat,
          ].map((stat) => (
            <View key={stat.label} style={styles.figure}>
              <Text variant="title" color={stat.ink ?? 'text'} accessibilityRole="text" numberOfLines={1}>
                {stat.value}
              </Text>
              <Text variant="caption">{stat.label}</Text>
            </View>
          ))}
        </View>
        {showRate !== null && (noShows > 0 || showed >= rsvpd) && (
          <Text variant="caption">
            {overflow
              ? 'More people checked in than had locked in — verified, not claimed.'
              : noShows
                ? // "Fewer", without a number: some of those who checked in had no RSVP.
                  'Fewer people checked in than had locked in — verified, not claimed.'
                : 'As many people checked in as had locked in — verified, not claimed.'}
          </Text>
        )}
      </View>
    </GlassView>
  );
}

const styles = StyleSheet.create({
  card: { padding: SPACING.md },
  unknown: { opacity: 0 },
  inside: { gap: SPACING.md },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  verdict: { flex: 1 },
  figures: { flexDirection: 'row', gap: SPACING.sm },
  figure: { flex: 1, minWidth: 0, gap: 2 },
});
