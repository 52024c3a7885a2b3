import { createContext } from 'react';

/** How a section stands among the others of its row: as one slim row, at its full size, or not at all. */
export type SectionDisplay = 'quiet' | 'full' | 'none';

export interface SectionPosition {
  /** The one before it, or behind it, is a slim row too: they share one panel. */
  joinsAbove: boolean;
  joinsBelow: boolean;
  setQuiet: (isQuiet: boolean) => void;
  /** Called once the section has read its content. */
  onReady?: (isQuiet: boolean) => void;
}

export const SectionPositionContext = createContext<SectionPosition | null>(null);

/** Which slim rows share a panel; what shows nothing stands between nobody. */
export function joinedSidesOf(displays: SectionDisplay[], at: number) {
  if (displays[at] !== 'quiet') return { joinsAbove: false, joinsBelow: false };
  const previous = displays.slice(0, at).findLast((display) => display !== 'none');
  const next = displays.slice(at + 1).find((display) => display !== 'none');
  return { joinsAbove: previous === 'quiet', joinsBelow: next === 'quiet' };
}
