import { StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import type { CardEvent } from '../../eventkit/card/props';
import { CATEGORY_CONFIG, getCategoryColor } from '../../eventkit/categories';
import { EventTile } from '../../eventkit/EventTile';
import { placeName, vibing } from '../../eventkit/eventText';
import { openEvent } from '../../shell/doors';
import { SIGNAL, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useExploreShared } from './exploreContext';
import { HotBadge } from './HotBadge';
import { StartPill } from './StartPill';
import { startsInLabel } from './startsIn';

/** An event that nobody went to before has no useful percentage. */
const MAX_PERCENT = 999;

interface Props {
  event: Event;
  /** By how much it rises, in percent. */
  rising?: number;
}

/** An event's picture, and below it how soon it is, its name, where, and how much it draws. */
export function ExploreTile({ event, rising = 0 }: Props) {
  const { size, hotIds, now: time } = useExploreShared();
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
          rising > 0 && rising <= MAX_PERCENT ? `up ${rising}%` : `${vibing(now)} vibing`,
        ]
          .filter(Boolean)
          .join(', ')
      }
      below={(now) => <Facts event={now} isHot={isHot} rising={rising} />}
    />
  );
}

const cityOf = (event: CardEvent) => event.city?.trim() || placeName(event);

function Facts({ event, isHot, rising }: { event: CardEvent; isHot: boolean; rising: number }) {
  const roles = useRoles();
  const { now } = useExploreShared();
  const day = shortDate(event.event_date, { weekday: true });
  const start = startsInLabel(event, now) ?? (day ? { text: day } : null);
  const color = event.category_color || getCategoryColor(event.category);
  const risen = roles.ink(SIGNAL.success);
  const hasPercent = rising > 0 && rising <= MAX_PERCENT;
  return (
    <>
      <View style={styles.labels}>
        {start && <StartPill label={start} />}
        {isHot && <HotBadge />}
      </View>
      <Text variant="cardBody" numberOfLines={2} style={styles.title}>
        {event.title || 'Untitled Yolv'}
      </Text>
      <View style={styles.line}>
        <Icon
          name={CATEGORY_CONFIG[event.category ?? '']?.icon ?? 'tag'}
          size={14}
          color={roles.ink(color)}
        />
        <Text variant="caption" numberOfLines={1} style={styles.city}>
          {cityOf(event)}
        </Text>
        <Icon name={hasPercent ? 'trending-up' : 'zap'} size={13} color={hasPercent ? risen : 'muted'} />
        <Text variant="small" color={hasPercent ? risen : 'muted'} style={styles.count}>
          {hasPercent ? `+${rising}%` : grouped(vibing(event))}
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
