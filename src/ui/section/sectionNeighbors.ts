import { createContext } from 'react';

/** Appearance of a section: a slim row, expanded, or hidden. */
export type SectionDisplay = 'quiet' | 'full' | 'none';

export interface SectionPosition {
  /** The previous section is a slim row too, so both share a panel. */
  joinsAbove: boolean;
  /** The next section is a slim row too, so both share a panel. */
  joinsBelow: boolean;
  setQuiet: (isQuiet: boolean) => void;
  /** Called once the section has loaded its content. */
  onReady?: (isQuiet: boolean) => void;
}

export const SectionPositionContext = createContext<SectionPosition | null>(null);

/**
 * Returns whether a slim row shares a panel with the previous and next section. Hidden sections are skipped.
 */
export function joinedSidesOf(displays: SectionDisplay[], index: number) {
  if (displays[index] !== 'quiet') return { joinsAbove: false, joinsBelow: false };
  const previous = displays.slice(0, index).findLast((display) => display !== 'none');
  const next = displays.slice(index + 1).find((display) => display !== 'none');
  return { joinsAbove: previous === 'quiet', joinsBelow: next === 'quiet' };
}
