export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

const GAP = 6;
const EDGE = 12;

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** Where a menu stands: under its message, above it when there is no room, and always wholly in the window. */
export function menuPlace(
  message: Box,
  menu: { width: number; height: number },
  window: { width: number; height: number },
  isMine: boolean,
) {
  const below = message.y + message.height + GAP;
  const fits = below + menu.height <= window.height - EDGE;
  const top = fits ? below : message.y - GAP - menu.height;
  const left = isMine ? message.x + message.width - menu.width : message.x;
  return {
    top: within(top, EDGE, Math.max(EDGE, window.height - EDGE - menu.height)),
    left: within(left, EDGE, Math.max(EDGE, window.width - EDGE - menu.width)),
  };
}
