import type { StyleSpecification } from 'maplibre-gl';
import type { ReactElement, Ref } from 'react';
import type { LatLon, MapBounds } from '../../core/geo';

/** Visible part of the map after a movement has ended. */
export interface MapViewport {
  window: MapBounds;
  /** Degrees of longitude per layout point. */
  scale: number;
}

export interface MapHandle {
  /** Moves the map until the window fits within the padding. */
  fit(window: MapBounds, ms: number): void;
  /** Moves the map only if the position isn't visible. */
  reveal(spot: LatLon): void;
  zoom(steps: 1 | -1): void;
}

/** Element at a position on the map. */
export interface MapPin {
  key: string;
  spot: LatLon;
  /** The pin's tip marks the position, not its centre. */
  hasTip?: boolean;
  /** Drawn above other pins. */
  above?: boolean;
  view: ReactElement;
  /** Called for a tap on the pin. Phones don't deliver touches to the view itself. */
  onPress: () => void;
}

/** Props shared by the map engines for browsers and phones. */
export interface MapSurfaceProps {
  ref?: Ref<MapHandle>;
  first: MapBounds;
  /** Last visible window, restored when the map is mounted again. */
  last?: MapBounds;
  mapStyle: StyleSpecification;
  pins: MapPin[];
  /** Space at the edges covered by other elements. */
  padding: { top: number; right: number; bottom: number; left: number };
  onMoved: (view: MapViewport) => void;
  onPressGround?: () => void;
  /** Called if the tile server doesn't respond. */
  onStreetsMissing: () => void;
  /** Called if the device can't render a map. */
  onFail: () => void;
}

/** Returns the map bounds around a position; `span` is in degrees. */
export const boundsAround = ({ lat, lon }: LatLon, span: number): MapBounds => ({
  south: lat - span / 2,
  west: lon - span / 2,
  north: lat + span / 2,
  east: lon + span / 2,
});
