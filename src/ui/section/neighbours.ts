import { createContext } from 'react';

/** How a section stands among the others of its row: as one slim row, at its full size, or not at all. */
export type SectionLook = 'quiet' | 'full' | 'none';

export interface Place {
  /** The one before it, or behind it, is a slim row too: they share one panel. */
  joinsAbove: boolean;
  joinsBelow: boolean;
  setQuiet: (isQuiet: boolean) => void;
  /** Called once the section has read its content. */
  onReady?: (isQuiet: boolean) => void;
}

export const PlaceContext = createContext<Place | null>(null);

/** Which slim rows share a panel; what shows nothing stands between nobody. */
export function joins(looks: SectionLook[], at: number) {
  if (looks[at] !== 'quiet') return { joinsAbove: false, joinsBelow: false };
  const before = looks.slice(0, at).findLast((look) => look !== 'none');
  const behind = looks.slice(at + 1).find((look) => look !== 'none');
  return { joinsAbove: before === 'quiet', joinsBelow: behind === 'quiet' };
}
