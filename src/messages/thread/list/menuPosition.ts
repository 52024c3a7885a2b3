export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

const MENU_GAP = 6;
const WINDOW_MARGIN = 12;

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max));

/**
 * Returns the menu's position: below the message, or above it if there is no room, always inside the window.
 */
export function menuPositionOf(
  message: Rect,
  menu: { width: number; height: number },
  window: { width: number; height: number },
  isMine: boolean,
) {
  const below = message.y + message.height + MENU_GAP;
  const fitsBelow = below + menu.height <= window.height - WINDOW_MARGIN;
  const top = fitsBelow ? below : message.y - MENU_GAP - menu.height;
  const left = isMine ? message.x + message.width - menu.width : message.x;
  return {
    top: clamp(top, WINDOW_MARGIN, Math.max(WINDOW_MARGIN, window.height - WINDOW_MARGIN - menu.height)),
    left: clamp(left, WINDOW_MARGIN, Math.max(WINDOW_MARGIN, window.width - WINDOW_MARGIN - menu.width)),
  };
}
