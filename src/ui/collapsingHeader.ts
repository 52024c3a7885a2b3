import { createContext, type RefObject } from 'react';
import type { ViewInstance } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';

/** What parts of a page need to know to stay in sight below its bar. */
export interface CollapsingHeader {
  /** The height of the bar. */
  barHeight: number;
  /** How far the page has scrolled, and from where on its bar stays. A browser needs neither. */
  scrollY?: SharedValue<number>;
  collapseDistance: number;
  /** What scrolls below the head, and who wants to hear that its height has changed. */
  content: RefObject<ViewInstance | null>;
  layoutListeners: Set<() => void>;
  /** Scrolls a part of the page into view. */
  scrollIntoView: (part: ViewInstance) => void;
  /** Scrolls until the part's top is below the bar. */
  scrollToTopOf: (part: ViewInstance) => void;
  /** Scrolls back until the part's top is below the bar, if the page has scrolled beyond it. */
  scrollBackTo: (part: ViewInstance) => void;
}

export const CollapsingHeaderContext = createContext<CollapsingHeader | null>(null);
