import { useEffect, useEffectEvent, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { useStableHandlers } from '../../../core/hooks/useStableHandlers';
import type { ThreadMessage } from '../thread';

/** So near the end somebody reads the newest. */
const END_DISTANCE = 80;

/**
 * How many messages have come below somebody who reads further up. The own ones lead to the end wherever one
 * was.
 */
export function useNewMessagesBelow(
  messages: ThreadMessage[],
  me: string | null,
  scrollToEnd: (animated: boolean) => void,
) {
  const [isAtEnd, setAtEnd] = useState(true);
  /** The newest that was there when the reader left the end. */
  const [lastSeenId, setLastSeenId] = useState<string | null>(null);
  const last = messages.at(-1);

  const onLast = useEffectEvent(() => {
    if (last?.sender_id === me && last.sending === 'waiting') scrollToEnd(true);
  });
  useEffect(() => onLast(), [last?.id]);
  /** Why it did not leave, and what to do, stands below it. */
  const onFailed = useEffectEvent(() => {
    if (isAtEnd && last?.sending === 'failed') scrollToEnd(true);
  });
  useEffect(() => onFailed(), [last?.sending]);

  const stableHandlers = useStableHandlers({
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
      const isEnd = contentOffset.y + layoutMeasurement.height >= contentSize.height - END_DISTANCE;
      if (isEnd === isAtEnd) return;
      setAtEnd(isEnd);
      setLastSeenId(last?.id ?? null);
    },
    /** What takes room from the list (a longer text, a keyboard) doesn't cover the newest. */
    onLayout() {
      if (isAtEnd) scrollToEnd(false);
    },
  });
  const from = messages.findIndex(({ id }) => id === lastSeenId) + 1;
  const count =
    isAtEnd || !from ? 0 : messages.slice(from).filter(({ sender_id }) => sender_id !== me).length;
  return { count, ...stableHandlers, goToEnd: () => scrollToEnd(true) };
}
