import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import type { CardEvent } from '../../eventkit/card/props';
import { CATEGORY_CONFIG, getCategoryColor } from '../../eventkit/categories';
import { EventTile } from '../../eventkit/EventTile';
import { venueNameOf, vibeCountOf } from '../../eventkit/eventText';
import { openEvent } from '../../shell/screens';
import { SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useExploreContext } from './exploreContext';
import { HotBadge } from './HotBadge';
import { StartTimePill } from './StartTimePill';
import { startsInLabel } from './startsInLabel';

/** Higher percentages aren't shown: they come from events with hardly any earlier activity. */
const MAX_RISING_PERCENT = 999;

interface Props {
  event: Event;
  /** Growth of RSVPs and vibes in percent. */
  risingPercent?: number;
}

/** Tile with the event's picture, start time, name, location and popularity. */
export function ExploreTile({ event, risingPercent = 0 }: Props) {
  const { size, hotIds, now: time } = useExploreContext();
  const isHot = hotIds.has(event.id);
  return (
    <EventTile
      event={event}
      {...size.tile}
      onSelectEvent={openEvent}
      labelOf={(now, isPoster) =>
        [
          `${isPoster ? 'Poster event' : 'Event'}: ${now.title || 'Untitled Yolv'}`,
          isHot && 'HOT',
          startsInLabel(now, time)?.text,
          shortDate(now.event_date, { weekday: true }),
          cityOf(now),
          risingPercent > 0 && risingPercent <= MAX_RISING_PERCENT
            ? `up ${risingPercent}%`
            : `${vibeCountOf(now)} vibing`,
        ]
          .filter(Boolean)
          .join(', ')
      }
      renderCaption={(now) => <TileText event={now} isHot={isHot} risingPercent={risingPercent} />}
    />
  );
}

const cityOf = (event: CardEvent) => event.city?.trim() || venueNameOf(event);

function TileText({
  event,
  isHot,
  risingPercent,
}: {
  event: CardEvent;
  isHot: boolean;
  risingPercent: number;
}) {
  const colors = useColors();
  const { now } = useExploreContext();
  const day = shortDate(event.event_date, { weekday: true });
  const start = startsInLabel(event, now) ?? (day ? { text: day } : null);
  const color = event.category_color || getCategoryColor(event.category);
  const risingColor = colors.ink(SIGNAL_COLORS.success);
  const showsPercent = risingPercent > 0 && risingPercent <= MAX_RISING_PERCENT;
  return (
    <>
      <View style={styles.labels}>
        {start && <StartTimePill label={start} />}
        {isHot && <HotBadge />}
      </View>
      <Text variant="cardBody" numberOfLines={2} style={styles.title}>
        {event.title || 'Untitled Yolv'}
      </Text>
      <View style={styles.line}>
        <Icon
          name={CATEGORY_CONFIG[event.category ?? '']?.icon ?? 'tag'}
          size={14}
          color={colors.ink(color)}
        />
        <Text variant="caption" numberOfLines={1} style={styles.city}>
          {cityOf(event)}
        </Text>
        <Icon
          name={showsPercent ? 'trending-up' : 'zap'}
          size={13}
          color={showsPercent ? risingColor : 'muted'}
        />
        <Text variant="small" color={showsPercent ? risingColor : 'muted'} style={styles.count}>
          {showsPercent ? `+${risingPercent}%` : groupThousands(vibeCountOf(event))}
        </Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  labels: { minHeight: 20, flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.xs },
  title: { lineHeight: 18, fontWeight: '700' },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  city: { flex: 1, minWidth: 0 },
  count: { fontWeight: '700' },
});
