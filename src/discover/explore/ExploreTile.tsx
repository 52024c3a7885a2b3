import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import type { Event } from '../../data/records';
import type { CardEvent } from '../../eventkit/card/props';
import { CATEGORY_CONFIG, getCategoryColor } from '../../eventkit/categories';
import { EventTile } from '../../eventkit/EventTile';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { vibing } from '../../eventkit/eventText';
import { useOtherCity } from '../../eventkit/otherCity';
import { openEvent } from '../../shell/doors';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PictureLabel } from '../../ui/PictureLabel';
import { Text } from '../../ui/Text';
import { useExploreShared } from './exploreContext';
import { HotBadge } from './HotBadge';
import { StartPill } from './StartPill';
import { startsInLabel } from './startsIn';

/** What rose from nothing has no useful figure. */
const MOST = 999;

interface Props {
  event: Event;
  /** Events of many days stand side by side: each says its own. */
  showsDay?: boolean;
  /** By how much it rises, in percent. */
  rising?: number;
}

/** An event of these days as a picture: what it is, how soon, and how much it draws. */
export function ExploreTile({ event, showsDay, rising = 0 }: Props) {
  const { size, hotIds, now: time } = useExploreShared();
  const isHot = hotIds.has(event.id);
  const city = useOtherCity(event);
  const dayOf = ({ event_date }: CardEvent) => (showsDay ? shortDate(event_date, { weekday: true }) : '');
  return (
    <EventTile
      event={event}
      {...size.tile}
      onSelectEvent={openEvent}
      labelOf={(now, isPoster) =>
        [
          `${isPoster ? 'Poster event' : 'Event'}: ${now.title || 'Untitled Yolv'}`,
          isHot && 'HOT',
          dayOf(now),
          city,
          isPoster ? startsInLabel(now, time)?.text : `${vibing(now)} vibing`,
        ]
          .filter(Boolean)
          .join(', ')
      }
      words={(now, isPoster) => (
        <>
          {isHot && <HotBadge />}
          {isPoster ? (
            <>
              <StartPill event={now} atTop isTight={isHot} />
              <PosterFoot event={now} day={dayOf(now)} city={city} rising={rising} />
            </>
          ) : (
            <>
              <Words event={now} day={dayOf(now)} city={city} />
              {rising > 0 && <Rising percent={rising} />}
            </>
          )}
        </>
      )}
    />
  );
}

interface Given {
  event: CardEvent;
  day: string;
  city: string;
}

/** As little as a poster doesn't say itself: the day only while nothing else tells how soon it is. */
function PosterFoot({ event, day, city, rising }: Given & { rising: number }) {
  const isSoon = !!startsInLabel(event, useExploreShared().now);
  const labels = [isSoon ? '' : day, city].filter(Boolean);
  return (
    <View style={[styles.foot, rising ? styles.start : styles.end]}>
      {labels.map((label) => (
        <PictureLabel key={label} label={label} style={!rising && styles.atEnd} />
      ))}
      {rising > 0 ? (
        <Rising percent={rising} />
      ) : (
        !labels.length && <PictureLabel icon="image" label="Poster" />
      )}
    </View>
  );
}

function Words({ event, day, city }: Given) {
  const roles = useRoles();
  const color = event.category_color || getCategoryColor(event.category);
  return (
    <>
      <View style={[styles.category, { backgroundColor: color }]}>
        <Icon name={CATEGORY_CONFIG[event.category ?? '']?.icon ?? 'tag'} size={16} color={roles.on(color)} />
      </View>
      <StartPill event={event} />
      {!!eventImageUrl(event) && (
        <Text variant="row" color="#ffffff" numberOfLines={2} style={styles.title}>
          {event.title || 'Untitled Yolv'}
        </Text>
      )}
      {!!city && (
        <Text variant="small" color="#ffffff" numberOfLines={1}>
          {city}
        </Text>
      )}
      <View style={styles.line}>
        <Icon name="zap" size={13} color="#ffffff" />
        <Text variant="small" color="#ffffff" numberOfLines={1} style={styles.count}>
          {[String(vibing(event)), day].filter(Boolean).join(' · ')}
        </Text>
      </View>
    </>
  );
}

function Rising({ percent }: { percent: number }) {
  return (
    <View style={styles.rising}>
      <Icon name="trending-up" size={13} color="#ffffff" />
      {percent <= MOST && (
        <Text variant="small" color="#ffffff" style={styles.title}>
          +{percent}%
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  category: {
    position: 'absolute',
    top: 10,
    left: 10,
    width: 30,
    height: 30,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { fontWeight: '800' },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  count: { flexShrink: 1, fontWeight: '700' },
  atEnd: { alignSelf: 'flex-end' },
  foot: { position: 'absolute', bottom: 10, gap: SPACING.xs },
  start: { left: 10 },
  end: { right: 10 },
  rising: {
    alignSelf: 'flex-start',
    minHeight: 22,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.xs,
    paddingHorizontal: 7,
    borderRadius: 8,
    backgroundColor: '#15803d',
  },
});
