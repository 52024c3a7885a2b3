import { createContext, type RefObject } from 'react';
import type { ViewInstance } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';

/** What parts of a page need to know to stay in sight below its bar. */
export interface PinnedPage {
  /** The height of the bar. */
  foot: number;
  /** How far the page has scrolled, and from where on its bar stays. A browser needs neither. */
  at?: SharedValue<number>;
  travel: number;
  /** What scrolls below the head, and who wants to hear that its height has changed. */
  content: RefObject<ViewInstance | null>;
  watchers: Set<() => void>;
  /** Scrolls a part of the page into view. */
  show: (part: ViewInstance) => void;
  /** Scrolls until the part's top is below the bar. */
  toTop: (part: ViewInstance) => void;
  /** Scrolls back until the part's top is below the bar, if the page has scrolled beyond it. */
  backTo: (part: ViewInstance) => void;
}

export const PinnedPageContext = createContext<PinnedPage | null>(null);
