import { GeoJSONVT } from '@maplibre/geojson-vt';
import { fromGeojsonVt } from '@maplibre/vt-pbf';

interface Venue {
  name: string;
  lat: number;
  lon: number;
}
type Line = [lon: number, lat: number][];

/** Number of side streets on each side of a venue. */
const STREETS_PER_SIDE = 6;
/** Distance between side streets in degrees. */
const STREET_DISTANCE = 0.0018;
const MAX_ZOOM = 14;

/** Returns a street grid around a venue, rotated by its area. */
function streetsAround({ lat, lon }: Venue): Line[] {
  const angle = (Math.abs(Math.round(lat * 40) * 7 + Math.round(lon * 40) * 13) % 9) * 0.17;
  const at = (along: number, across: number): Line[number] => [
    lon + (along * Math.cos(angle) - across * Math.sin(angle)) * STREET_DISTANCE,
    lat + (along * Math.sin(angle) + across * Math.cos(angle)) * STREET_DISTANCE,
  ];
  const steps = Array.from({ length: 2 * STREETS_PER_SIDE + 1 }, (_, step) => step - STREETS_PER_SIDE);
  return steps.flatMap((step) => [
    [at(step, -STREETS_PER_SIDE), at(step, STREETS_PER_SIDE)],
    [at(-STREETS_PER_SIDE, step), at(STREETS_PER_SIDE, step)],
  ]);
}

/** Returns a road from each venue to the nearest one further east. */
function roadsBetween(venues: Venue[]): Line[] {
  const ordered = [...venues].sort((a, b) => a.lon - b.lon);
  return ordered.flatMap((venue, index) => {
    const away = (b: Venue) => Math.hypot(b.lat - venue.lat, b.lon - venue.lon);
    const next = ordered.slice(index + 1).sort((a, b) => away(a) - away(b))[0];
    return next ? [[[venue.lon, venue.lat] as Line[number], [next.lon, next.lat] as Line[number]]] : [];
  });
}

/** Generates a small town around the events' venues, as vector tiles in the OpenMapTiles schema. */
export function createStreetTiles(venues: Venue[]) {
  const line = (kind: string) => (coordinates: Line) => ({
    type: 'Feature' as const,
    properties: { class: kind },
    geometry: { type: 'LineString' as const, coordinates },
  });
  const layers = {
    transportation: [
      ...venues.flatMap(streetsAround).map(line('minor')),
      ...roadsBetween(venues).map(line('primary')),
    ],
    place: venues.map(({ name, lat, lon }) => ({
      type: 'Feature' as const,
      properties: { class: 'suburb', name },
      geometry: { type: 'Point' as const, coordinates: [lon, lat] },
    })),
  };
  const tileIndexes = Object.entries(layers).map(
    ([name, features]) =>
      [
        name,
        new GeoJSONVT({ type: 'FeatureCollection', features }, { maxZoom: MAX_ZOOM, indexMaxZoom: 5 }),
      ] as const,
  );
  return (z: number, x: number, y: number): Uint8Array => {
    const tiles = tileIndexes.flatMap(([name, all]) => {
      const tile = all.getTile(z, x, y);
      return tile ? [[name, tile]] : [];
    });
    return fromGeojsonVt(Object.fromEntries(tiles), { version: 2, extent: 4096 });
  };
}
