import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type MapWindow, type Spot, spotOf } from '../../core/geo';
import type { MapMark } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { useRoles } from '../../theme';
import { useStreets } from './ground/streets';
import { groupMarks, isOneAddress } from './groupMarks';
import { EventPin, GroupPin, type ScoutPinProps } from './pins';
import type { MapHandle, MapView, Pin, SurfaceProps } from './surface';
import { useMapEngine } from './useMapEngine';

const MOVE_MS = 600;

/** What a screen with a map holds of it. */
export function useMap(isWanted = true) {
  const late = useMapEngine(isWanted);
  const ground = useStreets();
  const handle = useRef<MapHandle>(null);
  const [view, setView] = useState<MapView | null>(null);
  return {
    ...late,
    ...ground,
    handle,
    view,
    setView,
    show: (window: MapWindow, ms = MOVE_MS) => handle.current?.fit(window, ms),
  };
}

export type MapState = ReturnType<typeof useMap>;

interface Props {
  map: MapState;
  first: MapWindow;
  marks: MapMark[];
  /** How an event's pin looks. */
  lookOf: (event: Event) => Pick<ScoutPinProps, 'isPlanned' | 'isAutoPlanned' | 'color'>;
  me: Spot | null;
  radiusKm?: number | null;
  /** Stops in their order; their pins stay apart. */
  route?: Spot[];
  chosen: Event | null;
  onChoose: (event: Event | null) => void;
  /** Pointed at elsewhere. */
  pointed?: Event | null;
  /** Several events at one address. */
  onAddress?: (mark: MapMark) => void;
  padding: SurfaceProps['padding'];
}

/** Events on a real map. */
export function EventsMap({
  map,
  first,
  marks,
  lookOf,
  me,
  radiusKm = null,
  route,
  chosen,
  onChoose,
  pointed,
  onAddress,
  padding,
}: Props) {
  const roles = useRoles();
  const { engine, streets, view } = map;
  const to = spotOf(chosen);
  const way = me && to && route ? { spots: [me, to] as [Spot, Spot], color: roles.primary } : null;
  const shown = route || !view ? marks : groupMarks(marks, view.scale);

  // The chosen event's card may have come to lie over its place.
  const onCovered = useEffectEvent(() => to && map.handle.current?.reveal(to));
  useEffect(() => void onCovered(), [chosen?.id, padding.bottom]);
  if (!engine) return null;
  const { Surface, mapStyle } = engine;

  const lifted = [pointed, chosen].flatMap((event) => {
    const spot = spotOf(event);
    return event && spot ? [{ event, spot }] : [];
  });
  const isLifted = (event: Event | null) => lifted.some((one) => one.event.id === event?.id);

  const pins: Pin[] = shown
    .filter(({ event }) => !isLifted(event))
    .map((mark) => {
      const { event, total } = mark;
      if (event) {
        const choose = () => onChoose(event);
        return {
          key: event.id,
          spot: mark,
          hasTip: true,
          view: <EventPin event={event} {...lookOf(event)} onPress={choose} />,
          onPress: choose,
        };
      }
      const open = () => (isOneAddress(mark) && onAddress ? onAddress(mark) : map.show(mark));
      return {
        key: `${mark.south} ${mark.west} ${total}`,
        spot: mark,
        view: <GroupPin total={total} onPress={open} />,
        onPress: open,
      };
    });

  for (const { event, spot } of lifted) {
    if (pins.some(({ key }) => key === event.id)) continue;
    const press = () => onChoose(event.id === chosen?.id ? null : event);
    pins.push({
      key: event.id,
      spot,
      hasTip: true,
      above: true,
      view: (
        <EventPin
          event={event}
          {...lookOf(event)}
          lifted={event.id === pointed?.id ? 'pointed' : 'chosen'}
          onPress={press}
        />
      ),
      onPress: press,
    });
  }

  return (
    <Surface
      ref={map.handle}
      first={first}
      last={view?.window}
      look={mapStyle(roles, { streets, marks: shown, me, radiusKm, route, way })}
      pins={pins}
      padding={padding}
      onMoved={map.setView}
      onPressGround={() => onChoose(null)}
      onStreetsMissing={map.giveUpStreets}
      onFail={map.giveUp}
    />
  );
}
