import { StyleSheet, View } from 'react-native';
import { hereAt } from '../../data/ranking/heat';
import type { Event } from '../../data/records';
import { useEvent } from '../../eventkit/eventStore';
import { vibing } from '../../eventkit/eventText';
import { useOtherCity } from '../../eventkit/otherCity';
import { openEvent } from '../../shell/doors';
import { RADIUS, SIGNAL, SPACING, useRoles } from '../../theme';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Skeleton } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';

const MEDALS = ['#FFD700', '#C0C0C0', '#CD7F32'];
/** One alone is no ranking. */
const FEWEST = 2;
const ROW = 44;
/** Title and edges. */
const HEAD = 50;

interface Props {
  events: Event[];
  /** Reserves the height of all rows. */
  isLoading: boolean;
  limit: number;
}

/** What draws the most people today and tomorrow. */
export const LineupRail = (props: Props) => (
  <ErrorBoundary label="The Lineup" inline>
    <Hottest {...props} />
  </ErrorBoundary>
);

function Hottest({ events, isLoading, limit }: Props) {
  const roles = useRoles();
  if (isLoading) return <Skeleton height={HEAD + limit * ROW} radius={RADIUS.glass} />;
  if (events.length < FEWEST) return null;
  return (
    <View
      style={[
        styles.panel,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      <View style={styles.head}>
        <Icon name="trending-up" size={18} color={roles.ink(SIGNAL.danger)} />
        <Text variant="row" role="heading" style={styles.title}>
          The Lineup
        </Text>
        <Text variant="caption" style={styles.line}>
          hottest right now
        </Text>
      </View>
      {events.map((event, at) => (
        <RailRow key={event.id} event={event} place={at + 1} />
      ))}
    </View>
  );
}

function RailRow({ event: listed, place }: { event: Event; place: number }) {
  const event = useEvent(listed);
  const roles = useRoles();
  const here = hereAt(event);
  const vibes = vibing(event);
  const signal =
    here > 0
      ? `${here} here now`
      : vibes > 0
        ? `${vibes} vibing`
        : event.going > 0
          ? `${event.going} locked in`
          : 'fresh';
  const title = event.title || 'Untitled Yolv';
  const city = useOtherCity(event);
  const medal = MEDALS[place - 1];
  return (
    <PressableScale
      accessibilityLabel={[`${place}. ${title}`, city, signal].filter(Boolean).join(', ')}
      scaleTo={0.98}
      onPress={() => openEvent(event)}
      style={styles.row}
    >
      <Text variant="number" color={medal ? roles.ink(medal) : 'muted'} style={styles.place}>
        {place}
      </Text>
      <View style={styles.title}>
        <Text variant="row" numberOfLines={1}>
          {title}
        </Text>
        {!!city && (
          <Text variant="small" numberOfLines={1}>
            {city}
          </Text>
        )}
      </View>
      <View style={styles.signal}>
        {here > 0 && <StatusDot status="live" size={6} />}
        <Text variant="label" color={here > 0 ? roles.ink(SIGNAL.success) : 'muted'}>
          {signal}
        </Text>
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  panel: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, paddingBottom: SPACING.sm },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: SPACING.sm,
    marginBottom: SPACING.xs,
  },
  title: { flex: 1, minWidth: 110 },
  row: {
    minHeight: ROW,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: SPACING.sm,
    borderRadius: 14,
  },
  line: { flexShrink: 1 },
  place: { minWidth: 20 },
  // With large text it goes below the title as one.
  signal: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginLeft: 'auto' },
});
