import { createProjection } from '../../core/geo';
import type { Event } from '../../data/records';
import { emoji, getIcon } from './categoryIcons';
import { clusterMarks, isSameAddress, toMapMark } from './clusterMarks';
import { calloutPosition } from './projection';

const event = (id: string) => ({ id }) as Event;
const SCALE = 0.0001;
/** Distances in layout points. */
const mark = (id: string, x: number, y = 0) => toMapMark(event(id), { lat: y * SCALE, lon: 28 + x * SCALE });

test.each([
  ['apart', [mark('a', 0), mark('b', 60)], ['a', 'b']],
  ['side by side', [mark('a', 0), mark('b', 20)], [2]],
  ['above each other', [mark('a', 0), mark('b', 0, 45), mark('c', 0, 200)], [2, 'c']],
  [
    'a single event next to a cluster',
    [mark('a', 0), { ...mark('b', 30), total: 7, event: null }, mark('c', -60)],
    [8, 'c'],
  ],
])('groups overlapping marks: %s', (_, marks, shown) => {
  const grouped = clusterMarks(marks, SCALE);
  expect(grouped.map(({ event, total }) => event?.id ?? total)).toEqual(shown);
  expect(grouped.reduce((sum, { total }) => sum + total, 0)).toBe(
    marks.reduce((sum, { total }) => sum + total, 0),
  );
});

test('detects whether zooming in separates a group', () => {
  const [door] = clusterMarks([mark('a', 0), mark('b', 1)], SCALE);
  const [street] = clusterMarks([mark('a', 0), mark('b', 12)], SCALE);
  expect([isSameAddress(door), isSameAddress(street)]).toEqual([true, false]);
  expect(street).toMatchObject({ west: 28, east: 28.0012, total: 2 });
});

test.each([
  ['the north-west corner', -26, 28, { x: 24, y: 24 }],
  ['the south-east corner', -27, 29, { x: 366, y: 376 }],
  ['the middle', -26.5, 28.5, { x: 195, y: 200 }],
])('projects %s onto the canvas', (_, lat, lon, point) => {
  expect(createProjection({ south: -27, west: 28, north: -26, east: 29 }, 390, 400, 24)(lat, lon)).toEqual(
    point,
  );
});

test('places a single position in the corner', () => {
  const point = createProjection({ south: -26, west: 28, north: -26, east: 28 }, 390, 400, 24)(-26, 28);
  expect(point).toEqual({ x: 24, y: 24 });
});

test.each([
  ['below a pin in the upper half', { x: 24, y: 24 }, 170, { left: 8, top: 52 }],
  ['above a pin in the lower half', { x: 380, y: 300 }, 170, { left: 182, top: 102 }],
  ['beside a pin at mid-height', { x: 300, y: 200 }, 220, { left: 72, top: 90 }],
])('places a callout %s', (_, point, height, place) =>
  expect(calloutPosition(point, { width: 390, height: 400 }, height)).toEqual(place),
);

test('returns the category’s icon, or the default for unknown ones', () => {
  expect(['Music', 'constructor', null].map(getIcon)).toEqual(['music', 'map-marker', 'map-marker']);
  expect(['Music', 'festival', null].map(emoji)).toEqual(['🎵', '📍', '📍']);
});
