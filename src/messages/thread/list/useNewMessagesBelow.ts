import { useEffect, useEffectEvent, useState } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { useStableHandlers } from '../../../core/hooks/useStableHandlers';
import type { ThreadMessage } from '../thread';

/** Within this distance of its end, the list counts as scrolled to the end. */
const END_DISTANCE = 80;

/** Counts the messages that arrived below the visible part. Own messages scroll to the end. */
export function useNewMessagesBelow(
  messages: ThreadMessage[],
  me: string | null,
  scrollToEnd: (animated: boolean) => void,
) {
  const [isAtEnd, setAtEnd] = useState(true);
  /** Newest message when the user scrolled away from the end. */
  const [lastSeenId, setLastSeenId] = useState<string | null>(null);
  const last = messages.at(-1);

  const onLast = useEffectEvent(() => {
    if (last?.sender_id === me && last.sending === 'waiting') scrollToEnd(true);
  });
  useEffect(() => onLast(), [last?.id]);
  /** Scroll down to show the error and retry button of a failed message. */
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
    /** Keep the newest message visible when the keyboard or a growing input shrinks the list. */
    onLayout() {
      if (isAtEnd) scrollToEnd(false);
    },
  });
  const from = messages.findIndex(({ id }) => id === lastSeenId) + 1;
  const count =
    isAtEnd || !from ? 0 : messages.slice(from).filter(({ sender_id }) => sender_id !== me).length;
  return { count, ...stableHandlers, goToEnd: () => scrollToEnd(true) };
}
