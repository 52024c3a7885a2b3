import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { boundsOf, type LatLon, latLonOf } from '../../core/geo';
import type { Event } from '../../data/records';
import { EventRow } from '../../eventkit/EventRow';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { useEvent } from '../../eventkit/eventStore';
import { openDirections } from '../../eventkit/openDirections';
import type { ScreenProps } from '../../shell/screens';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { SectionHeader } from '../../ui/SectionHeader';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { toMapMark } from './clusterMarks';
import { EventCallout } from './EventCallout';
import { EventsMap, useEventsMap } from './EventsMap';
import { MapAttribution } from './MapAttribution';
import { MapGrid } from './MapGrid';
import { boundsAround } from './mapSurfaceTypes';
import { useGeocodedEvents } from './useGeocodedEvents';

const MAP_PADDING = { top: 64, right: 40, bottom: 48, left: 40 };
/** Maximum height of the callout on the map. */
const CALLOUT_HEIGHT = 250;

/** Shows events on a map and as a list. `isRoute` connects the pins with a line. */
export default function EventMapView({
  events: allEvents = [],
  userCoords,
  isRoute = false,
  onSelectEvent,
  onClose,
}: ScreenProps<'eventMap'>) {
  const colors = useColors();
  const windowSize = useWindow();
  const events = useGeocodedEvents(allEvents);
  const me = latLonOf(userCoords);
  const pinned = events.filter((event) => latLonOf(event)).length;
  const handleSelect = (event: Event) => {
    onSelectEvent?.(event);
    onClose();
  };

  const map = (
    <View style={windowSize.isWide ? styles.besideMap : { height: Math.round(windowSize.height * 0.55) }}>
      <EventMap {...{ events, me, isRoute }} onSelectEvent={handleSelect} />
    </View>
  );
  const list = (
    <View style={styles.list}>
      <View style={styles.legend}>
        {!!latLonOf(userCoords) && <LegendEntry color={colors.primary} text="You" />}
        <LegendEntry color="#8b5cf6" text="Event pin — tap to preview" />
      </View>
      <SectionHeader title="ALL EVENTS" />
      {events.map((event) => (
        <Row key={event.id} event={event} onPress={handleSelect} />
      ))}
    </View>
  );
  return (
    <Sheet
      kind="full"
      title={isRoute ? 'Royal Journey' : 'Events Near You'}
      caption={`${pinned} pinned · ${events.length} total`}
      padded={false}
      width={windowSize.width}
      onClose={onClose}
    >
      {map}
      {list}
    </Sheet>
  );
}

interface EventMapProps {
  events: Event[];
  me: LatLon | null;
  isRoute: boolean;
  onSelectEvent: (event: Event) => void;
}

/** Shows a real map, or a canvas if no map engine is available. */
function EventMap({ events, me, isRoute, onSelectEvent }: EventMapProps) {
  const colors = useColors();
  const map = useEventsMap();
  const [selectedEvent, setSelectedEvent] = useState<Event | null>(null);
  if (map.engine === null) {
    return <MapGrid events={events} userCoords={me} isRoute={isRoute} onSelectEvent={onSelectEvent} />;
  }
  const marks = events.flatMap((event) => {
    const spot = latLonOf(event);
    return spot ? [toMapMark(event, spot)] : [];
  });
  const all = boundsOf([...marks, ...(me ? [me] : [])]);
  return (
    <View style={[styles.ground, { backgroundColor: colors.fill }]}>
      {all && (
        <EventsMap
          // Remount when more addresses are geocoded: they may be far outside the first viewport.
          key={marks.length}
          map={map}
          first={marks.length > 1 || me ? all : boundsAround(all && marks[0], 0.02)}
          marks={marks}
          pinPropsOf={({ category_color }) => ({ color: category_color })}
          me={me}
          route={isRoute ? marks : undefined}
          selectedEvent={selectedEvent}
          onChoose={setSelectedEvent}
          padding={selectedEvent ? { ...MAP_PADDING, bottom: CALLOUT_HEIGHT } : MAP_PADDING}
        />
      )}
      <MapAttribution map={map} style={[styles.foot, { backgroundColor: colors.background }]} />
      {selectedEvent && (
        <EventCallout
          event={selectedEvent}
          from={me}
          onView={() => onSelectEvent(selectedEvent)}
          style={styles.callout}
        />
      )}
    </View>
  );
}

function Row({ event: initialEvent, onPress }: { event: Event; onPress: (event: Event) => void }) {
  const event = useEvent(initialEvent);
  const colors = useColors();
  const title = event.title || 'Untitled Yolv';
  const color = colors.ink(event.category_color || colors.primary);
  return (
    <View style={styles.row}>
      <View style={styles.grow}>
        <EventRow
          title={title}
          picture={eventImageUrl(event)}
          label={[title, event.venue_name].filter(Boolean).join(', ')}
          onPress={() => onPress(event)}
        >
          {!!event.venue_name && (
            <Text variant="caption" numberOfLines={1} style={styles.venue}>
              {event.venue_name}
            </Text>
          )}
          <Icon name="zap" size={13} color={color} />
          <Text variant="small">{event.vibe_count || 0}</Text>
          {!!latLonOf(initialEvent) && (
            <>
              <Icon name="map-pin" size={13} color="muted" />
              <Text variant="small">Pinned</Text>
            </>
          )}
        </EventRow>
      </View>
      <IconButton
        icon="navigation"
        label={`Directions to ${title}`}
        size={40}
        iconSize={17}
        onPress={() => void openDirections(event)}
      />
    </View>
  );
}

function LegendEntry({ color, text }: { color: string; text: string }) {
  return (
    <View style={styles.entry}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text variant="small">{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  ground: { flex: 1, overflow: 'hidden' },
  besideMap: { height: 480 },
  foot: { position: 'absolute', right: 0, bottom: 0, paddingVertical: 3, paddingHorizontal: 8 },
  callout: { position: 'absolute', left: GUTTER, bottom: 32, width: 240 },
  list: { paddingHorizontal: GUTTER, paddingTop: ROW_GAP, width: '100%', maxWidth: 664, alignSelf: 'center' },
  legend: { flexDirection: 'row', flexWrap: 'wrap', gap: GUTTER },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  row: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  grow: { flex: 1, minWidth: 0 },
  venue: { width: '100%', marginBottom: SPACING.xs - 2 },
});
