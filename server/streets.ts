import { GeoJSONVT } from '@maplibre/geojson-vt';
import { fromGeojsonVt } from '@maplibre/vt-pbf';

interface Venue {
  name: string;
  lat: number;
  lon: number;
}
type Line = [lon: number, lat: number][];

/** Side streets on each side of a venue, and how far apart, in degrees. */
const BLOCKS = 6;
const BLOCK = 0.0018;
const DEEPEST = 14;

/** Streets around a venue, all at the angle of its part of town. */
function blocks({ lat, lon }: Venue): Line[] {
  const angle = (Math.abs(Math.round(lat * 40) * 7 + Math.round(lon * 40) * 13) % 9) * 0.17;
  const at = (along: number, across: number): Line[number] => [
    lon + (along * Math.cos(angle) - across * Math.sin(angle)) * BLOCK,
    lat + (along * Math.sin(angle) + across * Math.cos(angle)) * BLOCK,
  ];
  const steps = Array.from({ length: 2 * BLOCKS + 1 }, (_, step) => step - BLOCKS);
  return steps.flatMap((step) => [
    [at(step, -BLOCKS), at(step, BLOCKS)],
    [at(-BLOCKS, step), at(BLOCKS, step)],
  ]);
}

/** A road from each venue to the nearest one that is further along. */
function roads(venues: Venue[]): Line[] {
  const ordered = [...venues].sort((one, other) => one.lon - other.lon);
  return ordered.flatMap((venue, at) => {
    const away = (other: Venue) => Math.hypot(other.lat - venue.lat, other.lon - venue.lon);
    const next = ordered.slice(at + 1).sort((one, other) => away(one) - away(other))[0];
    return next ? [[[venue.lon, venue.lat] as Line[number], [next.lon, next.lat] as Line[number]]] : [];
  });
}

/** Draws a small town around the places where events are, as vector tiles in the OpenMapTiles schema. */
export function drawStreets(venues: Venue[]) {
  const line = (kind: string) => (coordinates: Line) => ({
    type: 'Feature' as const,
    properties: { class: kind },
    geometry: { type: 'LineString' as const, coordinates },
  });
  const layers = {
    transportation: [...venues.flatMap(blocks).map(line('minor')), ...roads(venues).map(line('primary'))],
    place: venues.map(({ name, lat, lon }) => ({
      type: 'Feature' as const,
      properties: { class: 'suburb', name },
      geometry: { type: 'Point' as const, coordinates: [lon, lat] },
    })),
  };
  const cut = Object.entries(layers).map(
    ([name, features]) =>
      [
        name,
        new GeoJSONVT({ type: 'FeatureCollection', features }, { maxZoom: DEEPEST, indexMaxZoom: 5 }),
      ] as const,
  );
  return (z: number, x: number, y: number): Uint8Array => {
    const tiles = cut.flatMap(([name, all]) => {
      const tile = all.getTile(z, x, y);
      return tile ? [[name, tile]] : [];
    });
    return fromGeojsonVt(Object.fromEntries(tiles), { version: 2, extent: 4096 });
  };
}
