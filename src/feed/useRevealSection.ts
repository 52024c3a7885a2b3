import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useRef } from 'react';
import type { ViewInstance } from 'react-native';
import { GUTTER } from '../theme';
import type { Row } from './renderFeedRow';

/** Height of the action bar, which has to stay visible. */
const ACTION_BAR_HEIGHT = 61;

/** Scrolls down until an opened section is visible. */
export function useRevealSection(scroller: RefObject<FlashListRef<Row> | null>) {
  const containerRef = useRef<ViewInstance>(null);
  const openedEventId = useRef<string | null>(null);
  return {
    /** View that contains the list. */
    containerRef,
    /** Call when the user opens a section of this event. Sections that are only remounted don't scroll. */
    expect(eventId: string | null) {
      openedEventId.current = eventId;
    },
    reveal(eventId: string, section: ViewInstance) {
      if (openedEventId.current !== eventId) return;
      openedEventId.current = null;
      containerRef.current?.measureInWindow((_left, top, _width, viewportHeight) =>
        section.measureInWindow((_x, y, _w, height) => {
          const hidden = Math.min(y + height + GUTTER - (top + viewportHeight), y - top - ACTION_BAR_HEIGHT);
          const list = scroller.current;
          if (hidden > 0) {
            list?.scrollToOffset({ offset: list.getAbsoluteLastScrollOffset() + hidden, animated: true });
          }
        }),
      );
    },
  };
}
