import { StyleSheet, View } from 'react-native';
import { countPeopleThere } from '../../data/ranking/heat';
import type { Event } from '../../data/records';
import { useEvent } from '../../eventkit/eventStore';
import { vibeCountOf } from '../../eventkit/eventText';
import { useCityIfElsewhere } from '../../eventkit/locationText';
import { openEvent } from '../../shell/screens';
import { RADIUS, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Skeleton } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';

const MEDAL_COLORS = ['#FFD700', '#C0C0C0', '#CD7F32'];
/** A ranking needs at least two events. */
const MIN_RANKED_EVENTS = 2;
const ROW_HEIGHT = 44;
/** Height of title and borders. */
const HEADER_HEIGHT = 50;

interface Props {
  events: Event[];
  /** Reserves the height of all rows while loading. */
  isLoading: boolean;
  limit: number;
}

/** The most popular events of today and tomorrow. */
export const LineupRail = (props: Props) => (
  <ErrorBoundary label="The Lineup" inline>
    <HottestEvents {...props} />
  </ErrorBoundary>
);

function HottestEvents({ events, isLoading, limit }: Props) {
  const colors = useColors();
  if (isLoading) return <Skeleton height={HEADER_HEIGHT + limit * ROW_HEIGHT} radius={RADIUS.glass} />;
  if (events.length < MIN_RANKED_EVENTS) return null;
  return (
    <View
      style={[
        styles.panel,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      <View style={styles.head}>
        <Icon name="trending-up" size={18} color={colors.ink(SIGNAL_COLORS.danger)} />
        <Text variant="row" role="heading" style={styles.title}>
          The Lineup
        </Text>
        <Text variant="caption" style={styles.line}>
          hottest right now
        </Text>
      </View>
      {events.map((event, index) => (
        <RailRow key={event.id} event={event} rank={index + 1} />
      ))}
    </View>
  );
}

function RailRow({ event: initialEvent, rank }: { event: Event; rank: number }) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const here = countPeopleThere(event);
  const vibes = vibeCountOf(event);
  const signal =
    here > 0
      ? `${here} here now`
      : vibes > 0
        ? `${vibes} vibing`
        : event.going > 0
          ? `${event.going} locked in`
          : 'fresh';
  const title = event.title || 'Untitled Yolv';
  const city = useCityIfElsewhere(event);
  const medal = MEDAL_COLORS[rank - 1];
  return (
    <PressableScale
      accessibilityLabel={[`${rank}. ${title}`, city, signal].filter(Boolean).join(', ')}
      scaleTo={0.98}
      onPress={() => openEvent(event)}
      style={styles.row}
    >
      <Text variant="number" color={medal ? colors.ink(medal) : 'muted'} style={styles.place}>
        {rank}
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
        <Text variant="label" color={here > 0 ? colors.ink(SIGNAL_COLORS.success) : 'muted'}>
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
    minHeight: ROW_HEIGHT,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: SPACING.sm,
    borderRadius: 14,
  },
  line: { flexShrink: 1 },
  place: { minWidth: 20 },
  // With large text, the whole group wraps below the title.
  signal: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginLeft: 'auto' },
});
