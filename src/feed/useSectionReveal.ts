import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useRef } from 'react';
import type { ViewInstance } from 'react-native';
import { GUTTER } from '../theme';
import type { Row } from './drawRow';

/** The buttons that opened it stay in sight. */
const BUTTONS = 61;

/** Scrolls just as far as it takes to see a section that opened at the lower edge. */
export function useSectionReveal(scroller: RefObject<FlashListRef<Row> | null>) {
  const room = useRef<ViewInstance>(null);
  const opened = useRef<string | null>(null);
  return {
    /** What the list fills. */
    room,
    /** Somebody opened a section of this event; one that is only drawn again moves nothing. */
    expect(eventId: string | null) {
      opened.current = eventId;
    },
    reveal(eventId: string, section: ViewInstance) {
      if (opened.current !== eventId) return;
      opened.current = null;
      room.current?.measureInWindow((_left, top, _width, tall) =>
        section.measureInWindow((_x, y, _w, height) => {
          const hidden = Math.min(y + height + GUTTER - (top + tall), y - top - BUTTONS);
          const list = scroller.current;
          if (hidden > 0) {
            list?.scrollToOffset({ offset: list.getAbsoluteLastScrollOffset() + hidden, animated: true });
          }
        }),
      );
    },
  };
}
