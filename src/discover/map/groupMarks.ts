import type { Spot } from '../../core/geo';
import type { MapMark } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';

/** Marks nearer to each other than this, in layout points, would cover one another. */
const ROOM = 46;

/** From so little spread on, events stand at one address: coming closer parts them no further. */
const ADDRESS_DEGREES = 0.0003;

export const markOf = (event: Event, { lat, lon }: Spot): MapMark => ({
  lat,
  lon,
  south: lat,
  north: lat,
  west: lon,
  east: lon,
  total: 1,
  event,
});

export const isOneAddress = ({ south, west, north, east }: MapMark) =>
  north - south < ADDRESS_DEGREES && east - west < ADDRESS_DEGREES;

function joined(one: MapMark, other: MapMark): MapMark {
  const total = one.total + other.total;
  const middle = (a: number, b: number) => (a * one.total + b * other.total) / total;
  return {
    lat: middle(one.lat, other.lat),
    lon: middle(one.lon, other.lon),
    south: Math.min(one.south, other.south),
    west: Math.min(one.west, other.west),
    north: Math.max(one.north, other.north),
    east: Math.max(one.east, other.east),
    total,
    event: null,
  };
}

/** Marks that would cover each other become one, which takes the place of their weight. `scale` as the map tells it. */
export function groupMarks(marks: MapMark[], scale: number): MapMark[] {
  const placed: MapMark[] = [];
  for (const mark of [...marks].sort((one, other) => other.total - one.total)) {
    const narrowing = Math.max(0.1, Math.cos((mark.lat * Math.PI) / 180));
    const at = placed.findIndex(
      ({ lat, lon }) => Math.hypot(lon - mark.lon, (lat - mark.lat) / narrowing) < ROOM * scale,
    );
    if (at < 0) placed.push(mark);
    else placed[at] = joined(placed[at], mark);
  }
  return placed;
}
