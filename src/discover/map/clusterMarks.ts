import type { LatLon } from '../../core/geo';
import type { MapMarker } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';

/** Marks closer than this distance in layout points would overlap. */
const MIN_MARK_DISTANCE = 46;

/** Events within this distance share an address, so zooming in doesn't separate them. */
const MAX_ADDRESS_DEGREES = 0.0003;

export const toMapMark = (event: Event, { lat, lon }: LatLon): MapMarker => ({
  lat,
  lon,
  south: lat,
  north: lat,
  west: lon,
  east: lon,
  total: 1,
  event,
});

export const isSameAddress = ({ south, west, north, east }: MapMarker) =>
  north - south < MAX_ADDRESS_DEGREES && east - west < MAX_ADDRESS_DEGREES;

function mergeMarks(first: MapMarker, second: MapMarker): MapMarker {
  const total = first.total + second.total;
  const weightedMean = (a: number, b: number) => (a * first.total + b * second.total) / total;
  return {
    lat: weightedMean(first.lat, second.lat),
    lon: weightedMean(first.lon, second.lon),
    south: Math.min(first.south, second.south),
    west: Math.min(first.west, second.west),
    north: Math.max(first.north, second.north),
    east: Math.max(first.east, second.east),
    total,
    event: null,
  };
}

/** Merges overlapping marks into groups at their weighted centre. `scale` is the map's current scale. */
export function clusterMarks(marks: MapMarker[], scale: number): MapMarker[] {
  const clusters: MapMarker[] = [];
  for (const mark of [...marks].sort((a, b) => b.total - a.total)) {
    const longitudeScale = Math.max(0.1, Math.cos((mark.lat * Math.PI) / 180));
    const overlapIndex = clusters.findIndex(
      ({ lat, lon }) =>
        Math.hypot(lon - mark.lon, (lat - mark.lat) / longitudeScale) < MIN_MARK_DISTANCE * scale,
    );
    if (overlapIndex < 0) clusters.push(mark);
    else clusters[overlapIndex] = mergeMarks(clusters[overlapIndex], mark);
  }
  return clusters;
}
