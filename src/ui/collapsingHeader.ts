import { createContext, type RefObject } from 'react';
import type { ViewInstance } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';

/** Position data for components that stick below the page's bar. */
export interface CollapsingHeader {
  /** Height of the collapsed bar. */
  barHeight: number;
  /**
   * Scroll offset of the page, and the offset at which the bar sticks. Browsers use `position: sticky`
   * instead.
   */
  scrollY?: SharedValue<number>;
  collapseDistance: number;
  /** The content below the head, and callbacks for changes of its height. */
  content: RefObject<ViewInstance | null>;
  layoutListeners: Set<() => void>;
  scrollIntoView: (part: ViewInstance) => void;
  /** Scrolls until the component's top is below the bar. */
  scrollToTopOf: (part: ViewInstance) => void;
  /** Scrolls back until the component's top is below the bar, if it is above. */
  scrollBackTo: (part: ViewInstance) => void;
}

export const CollapsingHeaderContext = createContext<CollapsingHeader | null>(null);
