import type { MapWindow } from '../../data/events/scoutManager';

/** How far points stay from the edges. */
const EDGE = 24;
/** One place alone has no spread. */
const LEAST_SPAN = 0.01;

/** Stretches coordinates onto a canvas: north is up, east is right. */
export const projector =
  ({ south, west, north, east }: MapWindow, width: number, height: number) =>
  (lat: number, lon: number) => ({
    x: EDGE + ((lon - west) / (east - west || LEAST_SPAN)) * (width - 2 * EDGE),
    y: EDGE + ((north - lat) / (north - south || LEAST_SPAN)) * (height - 2 * EDGE),
  });

export const CALLOUT = 200;
const MARGIN = 8;

/** Where the callout of a point stands: above it in the lower half, else below, and always on the canvas. */
export const calloutPlace = ({ x, y }: { x: number; y: number }, width: number, height: number) => ({
  left: Math.min(Math.max(MARGIN, x - CALLOUT / 2), width - CALLOUT - MARGIN),
  top: y > height / 2 ? y - 170 : y + 28,
});
