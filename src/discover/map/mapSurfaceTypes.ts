import type { StyleSpecification } from 'maplibre-gl';
import type { ReactElement, Ref } from 'react';
import type { LatLon, MapBounds } from '../../core/geo';

/** What the map shows once a movement has ended. */
export interface MapViewport {
  window: MapBounds;
  /** Degrees of longitude in one layout point. */
  scale: number;
}

export interface MapHandle {
  /** Moves until the window lies within the padding. */
  fit(window: MapBounds, ms: number): void;
  /** Moves only if the spot is out of sight. */
  reveal(spot: LatLon): void;
  zoom(steps: 1 | -1): void;
}

/** Something that stands on the map at its place. */
export interface MapPin {
  key: string;
  spot: LatLon;
  /** Its tip is at the place, not its middle. */
  hasTip?: boolean;
  /** Lies over the others. */
  above?: boolean;
  view: ReactElement;
  /** The same as pressing the view, which no finger reaches on a phone's map. */
  onPress: () => void;
}

/** A map engine, which differs between browsers and phones. */
export interface MapSurfaceProps {
  ref?: Ref<MapHandle>;
  first: MapBounds;
  /** Where the map was left when it stood here before. */
  last?: MapBounds;
  mapStyle: StyleSpecification;
  pins: MapPin[];
  /** What other things cover at the edges. */
  padding: { top: number; right: number; bottom: number; left: number };
  onMoved: (view: MapViewport) => void;
  onPressGround?: () => void;
  /** The streets don't come. */
  onStreetsMissing: () => void;
  /** No map can be drawn here. */
  onFail: () => void;
}

/** The window around a spot; `span` in degrees. */
export const windowAround = ({ lat, lon }: LatLon, span: number): MapBounds => ({
  south: lat - span / 2,
  west: lon - span / 2,
  north: lat + span / 2,
  east: lon + span / 2,
});
