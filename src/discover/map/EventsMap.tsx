import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type LatLon, latLonOf, type MapBounds } from '../../core/geo';
import type { MapMarker } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { useColors } from '../../theme';
import { clusterMarks, isSameAddress } from './clusterMarks';
import { useStreetTiles } from './ground/streetTiles';
import type { MapHandle, MapPin, MapSurfaceProps, MapViewport } from './mapSurfaceTypes';
import { ClusterPin, EventPin, type ScoutPinProps } from './pins';
import { useMapEngine } from './useMapEngine';

const CAMERA_ANIMATION_MS = 600;

/** Returns the state of a map and its engine. */
export function useEventsMap(isEnabled = true) {
  const loadedEngine = useMapEngine(isEnabled);
  const streetTiles = useStreetTiles();
  const handle = useRef<MapHandle>(null);
  const [view, setView] = useState<MapViewport | null>(null);
  return {
    ...loadedEngine,
    ...streetTiles,
    handle,
    view,
    setView,
    show: (window: MapBounds, ms = CAMERA_ANIMATION_MS) => handle.current?.fit(window, ms),
  };
}

export type EventsMapState = ReturnType<typeof useEventsMap>;

interface Props {
  map: EventsMapState;
  first: MapBounds;
  marks: MapMarker[];
  /** Returns the appearance of an event's pin. */
  pinPropsOf: (event: Event) => Pick<ScoutPinProps, 'isPlanned' | 'isAutoPlanned' | 'color'>;
  me: LatLon | null;
  radiusKm?: number | null;
  /** Stops in their order; their pins aren't grouped. */
  route?: LatLon[];
  selectedEvent: Event | null;
  onChoose: (event: Event | null) => void;
  /** Event that is hovered in the list. */
  hoveredEvent?: Event | null;
  /** Called for several events at one address. */
  onAddress?: (mark: MapMarker) => void;
  padding: MapSurfaceProps['padding'];
}

/** Interactive map with event pins. */
export function EventsMap({
  map,
  first,
  marks,
  pinPropsOf,
  me,
  radiusKm = null,
  route,
  selectedEvent,
  onChoose,
  hoveredEvent,
  onAddress,
  padding,
}: Props) {
  const colors = useColors();
  const { engine, streets, view } = map;
  const to = latLonOf(selectedEvent);
  const selectedRoute =
    me && to && route ? { spots: [me, to] as [LatLon, LatLon], color: colors.primary } : null;
  const visibleMarks = route || !view ? marks : clusterMarks(marks, view.scale);

  // The selected event's card may cover its pin, so move the map.
  const revealSelected = useEffectEvent(() => to && map.handle.current?.reveal(to));
  useEffect(() => void revealSelected(), [selectedEvent?.id, padding.bottom]);
  if (!engine) return null;
  const { Surface, mapStyle } = engine;

  const highlightedPins = [hoveredEvent, selectedEvent].flatMap((event) => {
    const spot = latLonOf(event);
    return event && spot ? [{ event, spot }] : [];
  });
  const isHighlighted = (event: Event | null) => highlightedPins.some((pin) => pin.event.id === event?.id);

  const pins: MapPin[] = visibleMarks
    .filter(({ event }) => !isHighlighted(event))
    .map((mark) => {
      const { event, total } = mark;
      if (event) {
        const choose = () => onChoose(event);
        return {
          key: event.id,
          spot: mark,
          hasTip: true,
          view: <EventPin event={event} {...pinPropsOf(event)} onPress={choose} />,
          onPress: choose,
        };
      }
      const open = () => (isSameAddress(mark) && onAddress ? onAddress(mark) : map.show(mark));
      return {
        key: `${mark.south} ${mark.west} ${total}`,
        spot: mark,
        view: <ClusterPin total={total} onPress={open} />,
        onPress: open,
      };
    });

  for (const { event, spot } of highlightedPins) {
    if (pins.some(({ key }) => key === event.id)) continue;
    const toggleSelected = () => onChoose(event.id === selectedEvent?.id ? null : event);
    pins.push({
      key: event.id,
      spot,
      hasTip: true,
      above: true,
      view: (
        <EventPin
          event={event}
          {...pinPropsOf(event)}
          highlight={event.id === hoveredEvent?.id ? 'pointed' : 'chosen'}
          onPress={toggleSelected}
        />
      ),
      onPress: toggleSelected,
    });
  }

  return (
    <Surface
      ref={map.handle}
      first={first}
      last={view?.window}
      mapStyle={mapStyle(colors, { streets, marks: visibleMarks, me, radiusKm, route, way: selectedRoute })}
      pins={pins}
      padding={padding}
      onMoved={map.setView}
      onPressGround={() => onChoose(null)}
      onStreetsMissing={map.giveUpStreets}
      onFail={map.giveUp}
    />
  );
}
