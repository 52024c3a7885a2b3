import { useRef } from 'react';
import { Dimensions, type GestureResponderEvent } from 'react-native';
import { haptics } from '../device/haptics';
import type { CardEvent } from '../eventkit/card/props';
import { eventStore } from '../eventkit/eventStore';
import { cardStateStore } from './cardStateStore';
import type { ReactionRingAnchor } from './sheets/ReactionRing';
import type { FeedController } from './useFeed';

const DOUBLE_TAP_MS = 350;
const SINGLE_TAP_DELAY_MS = 210;

interface PictureTapOptions {
  feed: FeedController;
  openEvent: (event: CardEvent) => void;
  vibe: (eventId: string) => void;
  showRing: (anchor: ReactionRingAnchor) => void;
}

/**
 * Handles taps on a card's picture: a single tap opens the event, a double tap vibes it, and a long press
 * opens the reactions.
 */
export function usePictureTaps({ feed: { userId }, openEvent, vibe, showRing }: PictureTapOptions) {
  const lastTapTimes = useRef(new Map<string, number>());

  return {
    onImageTap(event: CardEvent) {
      const now = Date.now();
      const last = lastTapTimes.current.get(event.id);
      if (last && now - last < DOUBLE_TAP_MS) {
        lastTapTimes.current.delete(event.id);
        if (userId && event.author_id === userId) return;
        const { heartBurst } = cardStateStore.get(event.id);
        if (!eventStore.viewerStatus(event.id).isVibed) vibe(event.id);
        cardStateStore.change(event.id, { heartBurst: heartBurst + 1 });
        return;
      }
      lastTapTimes.current.set(event.id, now);
      setTimeout(() => {
        if (lastTapTimes.current.get(event.id) !== now) return;
        openEvent(event);
      }, SINGLE_TAP_DELAY_MS);
    },

    onImageLongPress(event: CardEvent, touch?: GestureResponderEvent) {
      haptics.heavy();
      const { width, height } = Dimensions.get('window');
      const { pageX, pageY } = touch?.nativeEvent ?? {};
      showRing({ event, x: pageX ?? width / 2, y: pageY ?? height / 2 });
    },
  };
}
