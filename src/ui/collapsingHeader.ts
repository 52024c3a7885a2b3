import { createContext, type RefObject } from 'react';
import type { ViewInstance } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';

/** Position data for components that stick below the page's bar. */
export interface CollapsingHeader {
  /** Height of the collapsed bar. */
  barHeight: number;
  /** Scroll offset of the page. Undefined in browsers, which use `position: sticky` instead. */
  scrollY?: SharedValue<number>;
  /** Scroll offset at which the bar sticks. */
  collapseDistance: number;
  /** The content below the head. */
  content: RefObject<ViewInstance | null>;
  /** Called when the height of the content changes. */
  layoutListeners: Set<() => void>;
  scrollIntoView: (section: ViewInstance) => void;
  /** Scrolls until the section's top is directly below the bar. */
  scrollToTopOf: (section: ViewInstance) => void;
  /** Scrolls back to the section's top if it has moved above the bar. */
  scrollBackTo: (section: ViewInstance) => void;
}

export const CollapsingHeaderContext = createContext<CollapsingHeader | null>(null);
